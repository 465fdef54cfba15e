#pragma once

#include <optional>

#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "host/subapps/install/disk_room.h"
#include "host/subapps/modular/download_module.h"

namespace App::Main {

/// A module that installs archives of the catalog into a folder. Classes derived from it say which, and keep the record
/// and the markers that tell what is installed there.
///
/// The markers go when all archives have arrived and are good, and come back when everything is in place. In between
/// the folder counts as not installed. Another run for it waits until this one has ended.
class BasicSubAppFilesDownloadModule
    : public ISubAppDownloadModule,
      public std::enable_shared_from_this<BasicSubAppFilesDownloadModule> {
  REFLECT()
 public:
  using Text = Engine::Text;
  using ResourceModelPtr = BundleSubAppDataModel::ResourceModelPtr;
  using Resources = std::vector<ResourceModelPtr>;

  int32_t FileDownloaded() const override { return static_cast<int32_t>(_downloadedFiles.size()); }
  int64_t SizeTotal() const override { return _sizeTotal; }
  Engine::Task<> StartDownload(Engine::CancelToken token, Engine::Action<float> progress) override;
  Text GetStage() const override { return _stage; }

  PROPERTY virtual Text DownloadTempDirectory() const = 0;  ///< The folder into which the archives are downloaded.
  PROPERTY virtual Text TargetDirectory() const = 0;
  /// The progress from 0 to 1, of which the downloads make up 0.8 and the unpacking the rest.
  PROPERTY virtual float Progress() const;
  virtual void Dispose() {}  ///< Releases what a derived class holds after its run.

 protected:
  HIDDEN virtual Engine::Task<Resources> GetDownloadFiles() = 0;
  HIDDEN virtual Engine::Task<> RemoveIntegrityFiles() = 0;
  HIDDEN virtual Engine::Task<> SaveCacheInfo() = 0;
  HIDDEN virtual void WriteIntegrityFiles() = 0;

 private:
  HIDDEN Engine::Task<> Install(Engine::CancelToken token);
  HIDDEN Engine::Task<> DownloadFile(ResourceModelPtr file, Engine::CancelToken token);
  /// Gives the download's error, or none. After an error, the next address is tried.
  HIDDEN Engine::Task<Engine::ErrorPtr> DownloadUrl(Text url, ResourceModelPtr file, Engine::CancelToken token);
  HIDDEN void AddArchive(const Text& path, int64_t size);
  HIDDEN Engine::Task<> Unpack(Engine::CancelToken token);
  HIDDEN void Report(float progress) const;

  Engine::Action<float> _report;
  Text _stage;
  int32_t _unzipFilesTotal = 0;
  int32_t _unzippedFiles = 0;
  int64_t _sizeTotal = 0;
  float _downloadedSize = 0;  // of the finished files
  float _curDownSize = 0;     // of the one that is coming
  std::vector<Text> _downloadedFiles;
  HIDDEN std::optional<DiskRoom> _room;  // from the begin of the run on
};

}  // namespace App::Main
