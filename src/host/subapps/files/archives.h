#pragma once

#include "engine/files/zip_reader.h"
#include "engine/tasks/cancellation.h"

/// From downloaded archives to the files of a sub-app. All but the reports happens on workers.
namespace App::Main {

/// Where a run keeps the archive of `url`: under the last name of its path, or under one with a number when `taken`,
/// the run's archives so far, has that, or when it is no name.
Engine::Text ArchivePath(const Engine::Text& folder, const Engine::Text& url, const std::vector<Engine::Text>& taken);

/// The archives of one run.
///
///     const auto archives = co_await Archives::Open(paths);
///     for (size_t i = 0; i < archives->Count(); ++i) co_await archives->Unpack(i, folder, token, onFile);
///     co_await CheckFileCount(folder, archives->FileCount());
class Archives : public std::enable_shared_from_this<Archives> {
 public:
  using Ptr = std::shared_ptr<const Archives>;

  /// Opens them all, and looks at all names: `InvalidDataException` for one that leads out of the folder.
  static Engine::Task<Ptr> Open(std::vector<Engine::Text> paths);
  explicit Archives(const std::vector<Engine::Text>& paths);  ///< The same, blocking.

  size_t Count() const { return _readers.size(); }
  int32_t FileCount() const;  ///< Of all. Folders don't count, nor do markers, which are never unpacked.
  int32_t FileCount(size_t index) const;

  /// Replaces what is there, file by file. `onFile` is called after each, on the main thread and before the task ends.
  Engine::Task<> Unpack(size_t index, Engine::Text folder, Engine::CancelToken token, Engine::Action<> onFile) const;

 private:
  std::vector<std::unique_ptr<Engine::ZipReader>> _readers;
};

/// Fails with a `FileNumberMismatch` when the folder, with all below it, holds fewer files. It may hold more: older ones
/// stay. Otherwise the files outlast a power cut by its end, so that a marker that is written next tells the truth.
Engine::Task<> CheckFileCount(Engine::Text folder, int64_t atLeast);

}  // namespace App::Main
