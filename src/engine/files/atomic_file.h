#pragma once

#include "engine/files/stream.h"

namespace Engine {

/// A file that appears at its path only when it is complete. Until then, the path keeps its old content. An error, a
/// full disk or the end of the process changes nothing there and leaves nothing behind.
///
///     AtomicFile file(path);
///     file.Content().Write(answer);
///     file.Content().Flush();         // only where it must outlast a power cut: this waits for the disk
///     file.Commit();
class AtomicFile {
 public:
  explicit AtomicFile(std::string_view path);  ///< Its folder must exist.
  AtomicFile(const AtomicFile&) = delete;
  ~AtomicFile();

  Stream& Content() { return *_content; }
  void Commit(bool overwrite = true);

 private:
  Text _path;
  Text _temporary;
  StreamPtr _content;
  bool _isNamed;  ///< The temporary file; otherwise it gets its name last.
};

/// A path in the same folder as `path`, at which there is no file yet.
Text TemporaryBeside(std::string_view path);

}  // namespace Engine
