#pragma once

#include "engine/core/event.h"
#include "engine/tasks/cancellation.h"
#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_download.h"
#include "host/subapps/install/sub_app_installer.h"

namespace App::Main {

class BundleSubAppDownloadManager;

/// Brings one sub-app's folder to what the catalog offers.
///
///     auto download = std::make_shared<BundleSubAppDownloader>(nullptr, "s12", folder, SegmentsDownloadPolicy::None);
///     co_await download->StartDownload();
///     if (download->Status() == DL::DownloadStatus::Success) ...
///
/// Only archives that are missing or have changed are downloaded; `SubAppInstaller` tells the rest. Use it on the main
/// thread. A download can be started only once, and keeps itself alive while it runs.
class BundleSubAppDownloader : public virtual ISubAppDownloadDetail,
                               public std::enable_shared_from_this<BundleSubAppDownloader> {
  REFLECT()
 public:
  using Text = Engine::Text;
  using ManagerPtr = std::shared_ptr<BundleSubAppDownloadManager>;

  static constexpr const char* EVENT_NAME = "NIMBRA_SADL";
  /// How many attempts are made for each address of a file.
  static constexpr int32_t RETRY_TIMES = SubAppInstaller::kOfManagers.attempts;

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
  HIDDEN virtual SubAppInstaller::Wish Wanted() const;  ///< What this download brings.

 private:
  HIDDEN Engine::Task<> Run();
  HIDDEN void ReportProgress();
  HIDDEN void Error(const Engine::ErrorPtr& error, bool isStopped);
  HIDDEN void ReportEnd();
  HIDDEN void SendAnalytics();

  Text _subAppId;
  HIDDEN SubAppInstaller _installer;
  SegmentsDownloadPolicy _segDownPolicy;
  Text _lang;
  HIDDEN std::weak_ptr<BundleSubAppDownloadManager> _manager;

  Pivra::DL::DownloadStatus _status = Pivra::DL::DownloadStatus::Ready;
  bool _isDone = false;
  Engine::ErrorPtr _exception;
  HIDDEN Engine::Event<> _complete;
  HIDDEN Engine::CancelSource _cancellation;

  double _startTime = 0;  // by `Clock`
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
  HIDDEN SubAppInstaller::Wish Wanted() const override;

 private:
  Text _segmentName;
};

}  // namespace App::Main
