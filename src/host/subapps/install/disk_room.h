#pragma once

#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "host/subapps/files/archives.h"

namespace App::Main {

/// The room on the disk for one installation. How much is needed is known only when all archives have come. When there
/// wasn't enough, the number is noted beside their folder. Later attempts with the same archives fail before they download
/// anything, until there is more room.
///
///     room.Expect(files);             // before the first request
///     co_await room.Check(archives);  // when all have come
///     co_await room.Free();           // after the error of a full disk
class DiskRoom {
 public:
  DiskRoom(Engine::Text folder, Engine::Text archivesFolder)
      : _folder(std::move(folder)), _archivesFolder(std::move(archivesFolder)) {}

  // These throw the error of a full disk.
  void Expect(const BundleSubAppDataModel::SubAppModel::Resources& archives);
  Engine::Task<> Check(Archives::Ptr archives);

  /// Deletes what the installation has left. Otherwise no game could save its progress any more.
  Engine::Task<> Free();

 private:
  void Require(int64_t bytes) const;

  Engine::Text _folder;
  Engine::Text _archivesFolder;
  Engine::Text _note;   // the path of a file for these very archives
  int64_t _needed = 0;  // in bytes, for the archives and, once they have come, for their files
};

}  // namespace App::Main
