#pragma once

#include "engine/core/event.h"
#include "engine/tasks/cancellation.h"
#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_download.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "host/subapps/install/disk_room.h"

namespace App::Main {

class BundleSubAppDownloadManager;

/// Brings one sub-app's folder to what the catalog offers.
///
///     auto download = std::make_shared<BundleSubAppDownloader>(nullptr, "s12", folder, SegmentsDownloadPolicy::None);
///     co_await download->StartDownload();
///     if (download->Status() == DL::DownloadStatus::Success) ...
///
/// Only archives that are missing or have changed are downloaded. Then the folder's marker is deleted, the archives are
/// unpacked, the record of what is installed is written, and the marker is written again. So whenever a run is broken
/// off, the folder either is the old version with its marker, or has no marker and counts as not installed. The next
/// run then begins with an empty folder, but it uses the archives that have arrived.
///
/// Use it on the main thread; workers do the work on files. A download can be started only once, and keeps itself alive
/// while it runs.
class BundleSubAppDownloader : public virtual ISubAppDownloadDetail,
                               public std::enable_shared_from_this<BundleSubAppDownloader> {
  REFLECT()
 public:
  using Text = Engine::Text;
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;
  using Resources = BundleSubAppDataModel::SubAppModel::Resources;
  using ManagerPtr = std::shared_ptr<BundleSubAppDownloadManager>;

  static constexpr const char* EVENT_NAME = "NIMBRA_SADL";
  static constexpr int32_t RETRY_TIMES = 3;  ///< How many attempts are made for each address of a file.

  /// Makes a download. Its progress and end are reported to `manager`, if there is one. Without a language, that of the
  /// device is used.
  BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                         SegmentsDownloadPolicy segDownPolicy, const Text& lang = nullptr);
  BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot, bool includeAllSegments,
                         const Text& lang = nullptr);

  /// Starts the download. The task ends with it, and never fails itself.
  Engine::Task<> StartDownload();

  Text Key() const override { return _subAppId; }
  Text SubAppId() const override { return _subAppId; }
  Pivra::DL::DownloadStatus Status() const override { return _status; }
  float Progress() const override;
  Engine::ErrorPtr Exception() const override { return _exception; }
  void Stop() override;  ///< Leaves `Stopped` and a cancellation error, even after a success. What is installed stays.
  void Dispose() override { Stop(); }
  void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                    Engine::Action<bool> onDone) override;
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

 protected:
  /// The archives that `cacheInfo`, the record of what is installed, lacks. Unless `readOnly`, they are added to it.
  HIDDEN virtual Resources WillDownloadFiles(const SubAppModelPtr& cacheInfo, bool readOnly);
  HIDDEN virtual void WriteIntegrityFiles();
  HIDDEN virtual void RemoveIntegrityFiles();

  /// The catalog's record of the sub-app, or none. It stays the same for the whole run: even when the server offers
  /// something newer meanwhile, only what was downloaded is recorded as installed.
  HIDDEN const SubAppModelPtr& Offered() const { return _offered; }
  HIDDEN const Text& ResRoot() const { return _resRoot; }
  HIDDEN const Text& Language() const { return _lang; }

 private:
  HIDDEN Engine::Task<> Run();
  HIDDEN Engine::Task<> Install();
  HIDDEN Engine::Task<> DownFileAsync(BundleSubAppDataModel::ResourceModelPtr file);
  HIDDEN Engine::Task<> UnzipFiles(SubAppModelPtr installed, Resources files);
  HIDDEN Engine::Task<> Finish(SubAppModelPtr installed);
  HIDDEN void ClearUp();
  HIDDEN void AddArchive(const Text& path, int64_t size);
  HIDDEN void FollowProgress(float progress, int64_t fileSize);
  HIDDEN void ReportProgress();
  HIDDEN void Error(const Engine::ErrorPtr& error, bool isStopped);
  HIDDEN void ReportEnd();
  HIDDEN void SendAnalytics();

  Text _subAppId;
  Text _resRoot;
  Text _tempFolder;
  HIDDEN DiskRoom _room;
  SegmentsDownloadPolicy _segDownPolicy;
  Text _lang;
  HIDDEN std::weak_ptr<BundleSubAppDownloadManager> _manager;
  HIDDEN SubAppModelPtr _offered;

  Pivra::DL::DownloadStatus _status = Pivra::DL::DownloadStatus::Ready;
  bool _isDone = false;
  Engine::ErrorPtr _exception;
  HIDDEN Engine::Event<> _complete;
  HIDDEN Engine::CancelSource _cancellation;

  int64_t _totalSize = 0;     // bytes
  int64_t _lastSize = 0;      // received when the last attempt failed, so that the progress never goes back
  int64_t _receiveSize = 0;   // of finished files and of the one that is coming
  int64_t _finishedSize = 0;  // of finished files
  int32_t _downPercent = 0;
  int32_t _unzipPercent = 0;
  int32_t _filesCount = 0;
  int32_t _filesLeft = 0;
  std::vector<Text> _zipFiles;

  double _startTime = 0;  // by `Clock`
  Text _stageName = "N/A";
  Text _getCountryResult;

  HIDDEN std::weak_ptr<Lumora::Corla::IDestroyable> _destroyable;
  Engine::Action<float> _progressCallback;
  Engine::Action<bool> _doneCallback;
};

/// Downloads one segment of a sub-app.
class BundleSubAppDownloaderSegment : public BundleSubAppDownloader, public virtual ISubAppSegmentDownloadDetail {
  REFLECT()
 public:
  BundleSubAppDownloaderSegment(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                                const Text& segmentName);

  static Text GetKey(const Text& subAppId, const Text& segmentName) { return subAppId + "~" + segmentName; }
  Text Key() const override { return GetKey(SubAppId(), _segmentName); }
  Text SegmentName() const override { return _segmentName; }

 protected:
  HIDDEN Resources WillDownloadFiles(const SubAppModelPtr& cacheInfo, bool readOnly) override;
  HIDDEN void WriteIntegrityFiles() override;
  HIDDEN void RemoveIntegrityFiles() override;

 private:
  Text _segmentName;
};

}  // namespace App::Main
