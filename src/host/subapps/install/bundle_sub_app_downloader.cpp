/*
 * Runs one download of a sub-app, or of a single segment, and reports how it goes. `StartDownload`
 * hands the work to the installer and turns its outcome into a status. `Stop` may come at any
 * time, even before the start, and reports the end without waiting for the installer. Both ways
 * lead to `ReportEnd`, which tells the listeners, the owner's callback and the manager, and then
 * sends the analytics. The manager and the owner are held weakly, so either may be gone by then.
 */
#include "host/subapps/install/bundle_sub_app_downloader.h"

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/files/io_exception.h"
#include "host/services/fidi/fidi.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/install/bundle_sub_app_download_manager.h"
#include "host/subapps/install/install_report.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::IDestroyablePtr;

BundleSubAppDownloader::BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                                               SegmentsDownloadPolicy segDownPolicy, const Text& lang)
    : _subAppId(subAppId),
      _installer(subAppId, resRoot, SubAppInstaller::kOfManagers),
      _segDownPolicy(segDownPolicy),
      _lang(lang.IsEmpty() ? Device::Language() : lang),
      _manager(manager) {
  // A bad id throws out of the constructor, so such a download never gets into the manager's list.
  SubAppManageUtil::RequireSafeName(subAppId, "subAppId");
  FiDi::CreateDirectory(resRoot);
}

BundleSubAppDownloader::BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                                               bool includeAllSegments, const Text& lang)
    : BundleSubAppDownloader(manager, subAppId, resRoot,
                             includeAllSegments ? SegmentsDownloadPolicy::All : SegmentsDownloadPolicy::None, lang) {}

Task<> BundleSubAppDownloader::StartDownload() {
  // Keeps the object alive across the waiting, since the callbacks given to the installer hold
  // only `this`.
  const auto self = shared_from_this();
  // A download that was stopped while it waited, or that has been started before, isn't ready any
  // more and does nothing.
  if (_status != DL::DownloadStatus::Ready) co_return;
  _status = DL::DownloadStatus::Running;
  _startTime = Clock::Seconds();
  ErrorPtr error;
  try {
    co_await Run();
  } catch (...) {
    error = CurrentError();
  }
  if (_cancellation.IsCancellationRequested()) co_return;  // `Stop` reports the end itself
  if (!error) {
    _status = DL::DownloadStatus::Success;
    co_return ReportEnd();
  }
  const auto* ofDownload = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  // A full disk is nothing unexpected, so its message is enough. Download errors aren't logged
  // here, and anything else is logged as an exception.
  if (IsDiskFull(*error)) Log::Error(error->Message());
  else if (!ofDownload) Log::Exception(error);
  // A network error while the device is offline counts as stopped, not as failed.
  Error(error, ofDownload && ofDownload->ErrorType() == DL::ErrorType::NetworkError &&
                   Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected);
}

Task<> BundleSubAppDownloader::Run() {
  const auto offered = SubAppDataService::Require()->GetData(_subAppId);
  co_await _installer.Run(offered, [this] { return Wanted(); }, _cancellation.Token(), [this] { ReportProgress(); });
  // An installer without archives had nothing to fetch, and that is reported as an error rather
  // than a success.
  if (_installer.Now().archives > 0) co_return;
  co_await Delay(0.001);  // so that nobody gets a download that has failed already
  throw DL::DownloadErrorException(DL::ErrorType::DataEmpty, "没有可以下载的内容");
}

SubAppInstaller::Wish BundleSubAppDownloader::Wanted() const {
  return {.languages = {_lang}, .hasMain = true, .hasAllSegments = _segDownPolicy == SegmentsDownloadPolicy::All};
}

float BundleSubAppDownloader::Progress() const {
  const auto percentOf = [](float part) { return std::floor(part * 100); };
  const SubAppInstaller::State& now = _installer.Now();
  // Downloading makes up 80 percent and unpacking 20, each cut to whole percents first. With 0.505
  // downloaded and 0.255 unpacked that is (50 * 0.8 + 25 * 0.2) / 100 = 0.45.
  return std::clamp((percentOf(now.downloaded) * 0.8f + percentOf(now.unpacked) * 0.2f) / 100, 0.f, 1.f);
}

void BundleSubAppDownloader::ReportProgress() {
  if (_isDone) return;  // it was stopped, and ends with its next step
  const IDestroyablePtr owner = _destroyable.lock();
  // Once the owner is gone its callback must not run, and dropping it frees what it has captured.
  // The manager's listeners are still told below.
  if (!owner || owner->Destroyed()) {
    _destroyable.reset();
    _progressCallback = nullptr;
  } else if (_progressCallback) {
    // Calls a copy, because the callback may stop the download or set new callbacks, which
    // replaces `_progressCallback` while it runs.
    Guarded([&, callback = _progressCallback] { callback(Progress()); });
  }
  if (const ManagerPtr manager = _manager.lock()) manager->OnProgress().Trigger(shared_from_this());
}

void BundleSubAppDownloader::Stop() {
  // The end may take the download off the manager's list, which could hold the last reference.
  const auto self = shared_from_this();
  // The cancellation must come before the report: `StartDownload` looks at the token when the
  // installer returns, and would otherwise report a second end.
  if (!_cancellation.IsCancellationRequested()) _cancellation.Cancel();
  Error(std::make_shared<DL::DownloadErrorException>(DL::ErrorType::Cancelled, "下载被主动取消"), true);
}

void BundleSubAppDownloader::Error(const ErrorPtr& error, bool isStopped) {
  // The first error stays. A second `Stop` changes nothing and reports nothing.
  if (_exception) return;
  _status = isStopped ? DL::DownloadStatus::Stopped : DL::DownloadStatus::Failed;
  _exception = error;
  if (!_isDone) ReportEnd();
}

void BundleSubAppDownloader::ReportEnd() {
  const auto self = shared_from_this();
  // Set before anyone is told, so that a listener that calls `SetCallbacks` now gets its answer at
  // once and no more progress is reported.
  _isDone = true;
  Guarded([&] { _complete(); });
  const IDestroyablePtr owner = _destroyable.lock();
  _destroyable.reset();
  _progressCallback = nullptr;
  // The callback is taken out before it is called, so it can't run twice. `owner` was locked
  // above, before the reset, and stays alive during the call.
  if (const auto callback = std::exchange(_doneCallback, nullptr); callback && owner && !owner->Destroyed()) {
    Guarded([&] { callback(!_exception); });
  }
  // The manager comes after the callbacks, because this may start the next download.
  if (const ManagerPtr manager = _manager.lock()) manager->OnDone().Trigger(self);
  SendAnalytics();
}

void BundleSubAppDownloader::SetCallbacks(const IDestroyablePtr& owner, Action<float> onProgress, Action<bool> onDone) {
  // After the end `onDone` is called right here, whatever the owner is. Before it, callbacks
  // without a living owner are dropped, and new ones replace the old.
  if (_isDone) {
    if (onDone) onDone(!_exception);
  } else if (owner && !owner->Destroyed()) {
    _destroyable = owner;
    _progressCallback = std::move(onProgress);
    _doneCallback = std::move(onDone);
  }
}

void BundleSubAppDownloader::SendAnalytics() {
  InstallReport::Send(EVENT_NAME, [this] {
    // The region is asked for only once and then kept.
    if (_getCountryResult.IsEmpty()) _getCountryResult = InstallReport::AskRegion();
    const bool isError = _exception != nullptr;
    const SubAppInstaller::State& state = _installer.Now();
    InstallReport::Values event;
    event.Set("eventType", !isError ? "SUCCESS" : InstallReport::IsCancellation(_exception) ? "CANCEL" : "ERROR");
    event.Set("subAppId", _subAppId);
    event.Set("from", InstallReport::RunningId());
    // A download that was stopped while it waited has no start time, and its duration is 0.
    event.Set("duration", _startTime > 0 ? static_cast<int32_t>(Clock::Seconds() - _startTime) : 0);
    if (isError) event.Set("errorType", InstallReport::NameOf(_exception));
    event.Set("region", _getCountryResult);
    const auto network = static_cast<int32_t>(Device::NetworkInfo());
    const auto performance = static_cast<int32_t>(Device::Overall());
    if (isError) {
      event.Set("network", network);
      // Rounded down to tens: 0.57 gives 5 and is sent as 50.
      event.Set("progress", static_cast<int32_t>(Progress() * 10) * 10);
      event.Set("sizeTotal", state.size / 1'000'000);
      event.Set("stage", state.stage == nullptr ? "N/A" : state.stage);
      event.Set("filesCount", state.archives);
      event.Set("filesLeft", state.archivesLeft);
      event.Set("spec", performance);
      event.Set("lang", _lang);
    } else {
      event.Set("lang", _lang);
      event.Set("sizeTotal", state.size / 1'000'000);
      event.Set("network", network);
      event.Set("spec", performance);
    }
    return event;
  });
}

BundleSubAppDownloaderSegment::BundleSubAppDownloaderSegment(const ManagerPtr& manager, const Text& subAppId,
                                                             const Text& resRoot, const Text& segmentName)
    : BundleSubAppDownloader(manager, subAppId, resRoot, SegmentsDownloadPolicy::None), _segmentName(segmentName) {
  // The base class has checked only the id.
  SubAppManageUtil::RequireSafeName(segmentName, "segmentName");
}

SubAppInstaller::Wish BundleSubAppDownloaderSegment::Wanted() const {
  // Takes only the language from the base class, and names this one segment instead of the main
  // part.
  return {.languages = BundleSubAppDownloader::Wanted().languages, .segments = {_segmentName}};
}

}  // namespace App::Main
