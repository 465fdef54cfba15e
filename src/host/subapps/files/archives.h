#pragma once

#include "engine/files/zip_reader.h"
#include "engine/tasks/cancellation.h"
#include "host/services/dl/download.h"

/// Downloads archives and unpacks them into the folder of a sub-app. Workers do that; only the reports come on the main
/// thread.
namespace App::Main {

/// The path for the archive that is downloaded from `url`. It ends with the last name in the URL's path. When `taken`,
/// the list of the run's archives so far, has that path already, the name gets a number.
Engine::Text ArchivePath(const Engine::Text& folder, const Engine::Text& url, const std::vector<Engine::Text>& taken);

/// Whether an earlier run has left this very archive at `path`, so that nobody needs to download it again. The download
/// service itself only continues files that are incomplete.
Engine::Task<bool> HasArrived(Engine::Text path, int64_t size, Engine::Text md5);

/// Deletes what downloads of earlier versions have left in the folder: all but the archives that come from these addresses.
Engine::Task<> KeepArchives(Engine::Text folder, std::vector<Engine::Text> urls);

/// Starts to download an archive. A server that announces more than `size` bytes, when the catalog tells the size, is
/// refused. Without a `checksumType` the archive isn't checked.
Pivra::DL::IDownloadDetailPtr DownloadArchive(const Engine::Text& url, const Engine::Text& path, int64_t size,
                                              const Engine::Text& checksumType, const Engine::Text& checksum);
/// Deletes an archive whose download has ended with a wrong checksum. What other errors leave can be continued.
Engine::Task<> DeleteIfSpoilt(Engine::Text path, Engine::ErrorPtr error);
/// Whether an archive holds an assembly, which the app would run, or can't be read.
Engine::Task<bool> MayHoldCode(Engine::Text path);

/// The archives of one run.
///
///     const auto archives = co_await Archives::Open(paths);
///     for (size_t i = 0; i < archives->Count(); ++i) co_await archives->Unpack(i, folder, token, onFile);
///     co_await CheckFileCount(folder, archives->FileCount());
class Archives : public std::enable_shared_from_this<Archives> {
 public:
  using Ptr = std::shared_ptr<const Archives>;

  /// Opens all archives. Throws `InvalidDataException` when one of them has a name that leads out of the folder.
  static Engine::Task<Ptr> Open(std::vector<Engine::Text> paths);
  explicit Archives(const std::vector<Engine::Text>& paths);  ///< The same, blocking.

  size_t Count() const { return _readers.size(); }
  /// The number of files in all archives. Folders don't count, nor do the files that tell what is installed, which are
  /// never unpacked.
  int32_t FileCount() const;

  int64_t Size() const { return _size; }  ///< The bytes of the archives themselves.
  /// The bytes that the files take on the disk, less those that they replace.
  Engine::Task<int64_t> RoomFor(Engine::Text folder) const;

  /// Replaces what is there, file by file. `onFile` is called after each, on the main thread and before the task ends.
  /// When the disk is full, the files of all archives are deleted. Otherwise no game could save its progress any more.
  Engine::Task<> Unpack(size_t index, Engine::Text folder, Engine::CancelToken token, Engine::Action<> onFile) const;

 private:
  void UnpackHere(size_t index, const Engine::Text& folder, const Engine::CancelToken& token,
                  const Engine::Action<>& onFile) const;
  void DeleteFiles(const Engine::Text& folder) const;

  std::vector<std::unique_ptr<Engine::ZipReader>> _readers;
  int64_t _size = 0;
};

/// Fails with a `FileNumberMismatch` when the folder and its sub-folders have fewer files. They may have more, because
/// older files stay. When the task ends, the files are safe from a power cut, so that the marker can be written next.
Engine::Task<> CheckFileCount(Engine::Text folder, int64_t atLeast);

}  // namespace App::Main
