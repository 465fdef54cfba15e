#pragma once

#include "engine/files/stream.h"

namespace Engine {

/// A file that appears at its path only when it is complete. Until then, the path keeps its old content, and an error or a
/// full disk changes nothing there.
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

  /// Empties this folder, and from now on keeps there what isn't complete yet, if it is for a path beside or below the
  /// folder. So what a killed process leaves behind goes at the next start. Call it before other threads write files.
  static void SetWorkFolder(std::string_view folder);

 private:
  Text _path;
  Text _temporary;
  StreamPtr _content;
};

/// A path at which there is no file yet, and from where `Files::Move` brings one to `path` in a single step.
Text TemporaryFor(std::string_view path);

}  // namespace Engine
