#pragma once

#include <vector>

#include "host/services/fidi/file_directory_provider.h"

namespace Pivra::Impl::FiDi::Default {

/// One copy or move, as the list of its files. `Run` does them on the calling thread, `RunAsync` beside it.
///
/// A file that fails doesn't keep the others from being done. The first error is thrown at the end; the others stand on
/// the console.
class Transfer {
 public:
  enum class Kind { Copy, Move };

  /// Checks what is asked for and makes the target's folder. Touches no file yet.
  Transfer(Kind kind, FileDirectoryProvider& provider, const Engine::Text& from, const Engine::Text& to);

  void Run() const;  ///< Does the work inside this call, without needing the main loop.
  /// Does the work on a worker. All errors arrive through the task.
  static Engine::Task<> RunAsync(Kind kind, FileDirectoryProvider provider, Engine::Text from, Engine::Text to);

 private:
  struct File {
    Engine::Text from;
    Engine::Text to;
    Engine::Text url;  ///< The URL of a file in the app package; empty for all others.
  };

  void AddFile(FileDirectoryProvider& provider, const Engine::Text& from, const Engine::Text& to);
  void AddFolder(FileDirectoryProvider& provider, const Engine::Text& from, const Engine::Text& to);
  void Finish(const std::vector<Engine::ErrorPtr>& errors) const;

  Kind _kind;
  Engine::Text _emptied;  ///< The folder that a move leaves behind, if any.
  std::vector<File> _files;
};

}  // namespace Pivra::Impl::FiDi::Default
