#include "host/subapps/install/bundle_sub_app_downloader.h"

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/files/files.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/fidi/fidi.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/files/archives.h"
#include "host/subapps/files/folder_lock.h"
#include "host/subapps/install/bundle_sub_app_download_manager.h"
#include "host/subapps/install/install_report.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::IDestroyablePtr;

using KeyResourceModel = BundleSubAppDataModel::KeyResourceModel;
using ResourceModelPtr = BundleSubAppDataModel::ResourceModelPtr;

namespace {

constexpr double kReportInterval = 0.1;
constexpr const char* kNothingToDownload = "没有可以下载的内容";

ErrorPtr DownloadError(DL::ErrorType type, const Text& text) {
  return std::make_shared<DL::DownloadErrorException>(type, text);
}

bool IsOfDownload(const ErrorPtr& error) { return dynamic_cast<const DL::DownloadErrorException*>(error.get()); }

int32_t PercentOf(int64_t part, int64_t whole) {
  if (whole <= 0) return 0;
  const float percent = static_cast<float>(part) / static_cast<float>(whole) * 100;
  return static_cast<int32_t>(std::clamp(percent, 0.f, 100.f));
}

}  // namespace

BundleSubAppDownloader::BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                                               SegmentsDownloadPolicy segDownPolicy, const Text& lang)
    : _subAppId(subAppId),
      _resRoot(resRoot),
      _tempFolder(SubAppManageUtil::ArchivesFolder(subAppId)),
      _room(resRoot, _tempFolder),
      _segDownPolicy(segDownPolicy),
      _lang(lang.IsEmpty() ? Device::Language() : lang),
      _manager(manager) {
  SubAppManageUtil::RequireSafeName(subAppId, "subAppId");
  FiDi::CreateDirectory(resRoot);
}

BundleSubAppDownloader::BundleSubAppDownloader(const ManagerPtr& manager, const Text& subAppId, const Text& resRoot,
                                               bool includeAllSegments, const Text& lang)
    : BundleSubAppDownloader(manager, subAppId, resRoot,
                             includeAllSegments ? SegmentsDownloadPolicy::All : SegmentsDownloadPolicy::None, lang) {}

Task<> BundleSubAppDownloader::StartDownload() {
  const auto self = shared_from_this();
  if (_status != DL::DownloadStatus::Ready) co_return;
  _status = DL::DownloadStatus::Running;
  ClearUp();
  _startTime = Clock::Seconds();
  try {
    co_await Run();
  } catch (...) {
    if (_cancellation.IsCancellationRequested()) co_return;  // `Stop` reports the end itself
    const ErrorPtr error = CurrentError();
    if (IsDiskFull(*error)) Log::Error(error->Message());
    else if (!IsOfDownload(error)) Log::Exception(error);
    Error(error, false);
  }
}

void BundleSubAppDownloader::ClearUp() {
  _downPercent = _unzipPercent = 0;
  _totalSize = _lastSize = _receiveSize = _finishedSize = 0;
  _zipFiles.clear();
  _filesCount = _filesLeft = 0;
  _stageName = "N/A";
}

Task<> BundleSubAppDownloader::Run() {
  const CancelToken token = _cancellation.Token();
  // Waits for other runs that work on this folder or have the same archives. All runs take the two locks in this order,
  // so that no two wait for each other.
  const auto lock = co_await FolderLock::Take(_resRoot, token);
  const auto tempLock = co_await FolderLock::Take(_tempFolder, token);
  ErrorPtr error;
  try {
    co_await Install();
  } catch (...) {
    error = CurrentError();
  }
  if (!error || token.IsCancellationRequested()) co_return;
  if (IsDiskFull(*error)) co_await _room.Free();
  // The archives may be the reason, so the next attempt downloads them again.
  else if (!IsOfDownload(error)) co_await FiDi::DeleteAsync(_tempFolder);
  error->Throw();
}

Task<> BundleSubAppDownloader::Install() {
  const CancelToken token = _cancellation.Token();
  _stageName = "integrityCheck";
  co_await SubAppManageUtil::DeleteIncomplete(_resRoot);
  token.ThrowIfCancellationRequested();
  const SubAppModelPtr installed = SubAppCacheInfoCenter::GetCache(_subAppId, _resRoot);
  _offered = SubAppDataService::Require()->GetData(_subAppId);
  if (_offered) co_await KeepArchives(_tempFolder, _offered->Addresses());
  const Resources files = BundleSubAppDataModel::SubAppModel::EachOnce(WillDownloadFiles(installed, true));
  for (const auto& file : files) _totalSize += std::max<int64_t>(file->FileSize, 0);

  _stageName = "downloadFilesCheck";
  co_await Delay(0.001);
  token.ThrowIfCancellationRequested();
  if (files.empty()) throw DL::DownloadErrorException(DL::ErrorType::DataEmpty, kNothingToDownload);

  _stageName = "downloading";
  _room.Expect(files);
  _filesCount = _filesLeft = static_cast<int32_t>(files.size());
  for (const auto& file : files) {
    --_filesLeft;
    co_await DownFileAsync(file);
    token.ThrowIfCancellationRequested();
  }

  _stageName = "unzipping";
  _downPercent = 100;  // callers see that this goes on, also when the catalog tells no sizes
  co_await UnzipFiles(installed, files);
  token.ThrowIfCancellationRequested();
  if (!Device::IsDebugBuild()) {
    for (const Text& archive : _zipFiles) co_await FiDi::DeleteAsync(archive);
  }
  co_await Finish(installed);
}

Task<> BundleSubAppDownloader::DownFileAsync(ResourceModelPtr file) {
  const CancelToken token = _cancellation.Token();
  ErrorPtr last = DownloadError(DL::ErrorType::DataEmpty, kNothingToDownload);
  for (const Text& url : file->DownloadUrls) {
    const Text path = ArchivePath(_tempFolder, url, _zipFiles);
    if (co_await HasArrived(path, file->FileSize, file->FileHash)) {
      FollowProgress(1, file->FileSize);
      co_return AddArchive(path, file->FileSize);
    }
    for (int32_t attempt = 1; attempt <= RETRY_TIMES; ++attempt) {
      const DL::IDownloadDetailPtr detail = DownloadArchive(url, path, file->FileSize, "md5", file->FileHash);
      const auto* keyed = dynamic_cast<const KeyResourceModel*>(file.get());
      Log::Info(
          fmt::format("downloading {}, from: {} to {}, try: {}", keyed ? keyed->Key : "default", url, path, attempt));

      while (!detail->IsDone()) {
        co_await Delay(kReportInterval);
        if (Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) {
          detail->Dispose();
          Error(DownloadError(DL::ErrorType::NetworkError, "网络被关闭"), true);
          _exception->Throw();
        }
        if (token.IsCancellationRequested()) {
          detail->Dispose();
          token.ThrowIfCancellationRequested();
        }
        if (!detail->Exception()) FollowProgress(detail->Progress(), file->FileSize);
        ReportProgress();
      }
      last = detail->Exception();
      if (last) {
        Log::Error(
            fmt::format("down url error: {} {} {}\n{}", url, detail->HttpCode(), last->ToText(), last->StackTrace()));
      }
      detail->Dispose();
      if (!last) co_return AddArchive(path, file->FileSize);
      if (IsDiskFull(*last)) last->Throw();
      co_await DeleteIfSpoilt(path, last);
      _lastSize = _receiveSize;
    }
  }
  last->Throw();
}

void BundleSubAppDownloader::AddArchive(const Text& path, int64_t size) {
  _zipFiles.push_back(path);
  _finishedSize += size;
}

void BundleSubAppDownloader::FollowProgress(float progress, int64_t fileSize) {
  _receiveSize = _finishedSize + static_cast<int64_t>(progress * static_cast<float>(fileSize));
  _downPercent = PercentOf(std::max(_receiveSize, _lastSize), _totalSize);
}

/// Checks all archives before the old version's marker is deleted, so that a bad archive, or one for which there is no room,
/// doesn't cost the old version.
Task<> BundleSubAppDownloader::UnzipFiles(SubAppModelPtr installed, Resources files) {
  const CancelToken token = _cancellation.Token();
  const auto archives = co_await Archives::Open(_zipFiles);
  co_await _room.Check(archives);
  co_await SubAppCacheInfoCenter::SaveWithoutAsync(_subAppId, _resRoot, installed, files);
  RemoveIntegrityFiles();
  int64_t fileCount = 0;
  for (size_t i = 0; i < archives->Count(); ++i) {
    co_await Delay(kReportInterval);
    token.ThrowIfCancellationRequested();
    Log::Info("unzip file: " + _zipFiles[i]);
    co_await archives->Unpack(i, _resRoot, token, nullptr);
    fileCount += archives->FileCount(i);
    co_await CheckFileCount(_resRoot, fileCount);
    _unzipPercent = PercentOf(static_cast<int64_t>(i) + 1, static_cast<int64_t>(archives->Count()));
    if (!_isDone) ReportProgress();
  }
}

Task<> BundleSubAppDownloader::Finish(SubAppModelPtr installed) {
  _downPercent = _unzipPercent = 100;
  _stageName = "success";
  WillDownloadFiles(installed, false);
  co_await SubAppCacheInfoCenter::SaveCacheAsync(_subAppId, _resRoot, installed);
  _cancellation.Token().ThrowIfCancellationRequested();
  WriteIntegrityFiles();
  _status = DL::DownloadStatus::Success;
  ReportEnd();
}

float BundleSubAppDownloader::Progress() const {
  const float percent = static_cast<float>(_downPercent) * 0.8f + static_cast<float>(_unzipPercent) * 0.2f;
  return std::clamp(percent / 100, 0.f, 1.f);
}

void BundleSubAppDownloader::ReportProgress() {
  const IDestroyablePtr owner = _destroyable.lock();
  if (!owner || owner->Destroyed()) {
    _destroyable.reset();
    _progressCallback = nullptr;
  } else if (_progressCallback) {
    Guarded([&, callback = _progressCallback] { callback(Progress()); });
  }
  if (const ManagerPtr manager = _manager.lock()) manager->OnProgress().Trigger(shared_from_this());
}

void BundleSubAppDownloader::Stop() {
  const auto self = shared_from_this();
  if (!_cancellation.IsCancellationRequested()) _cancellation.Cancel();
  Error(DownloadError(DL::ErrorType::Cancelled, "下载被主动取消"), true);
}

void BundleSubAppDownloader::Error(const ErrorPtr& error, bool isStopped) {
  if (_exception) return;
  _status = isStopped ? DL::DownloadStatus::Stopped : DL::DownloadStatus::Failed;
  _exception = error;
  if (!_isDone) ReportEnd();
}

void BundleSubAppDownloader::ReportEnd() {
  const auto self = shared_from_this();
  _isDone = true;
  Guarded([&] { _complete(); });
  const IDestroyablePtr owner = _destroyable.lock();
  _destroyable.reset();
  _progressCallback = nullptr;
  if (const auto callback = std::exchange(_doneCallback, nullptr); callback && owner && !owner->Destroyed()) {
    Guarded([&] { callback(!_exception); });
  }
  if (const ManagerPtr manager = _manager.lock()) manager->OnDone().Trigger(self);
  SendAnalytics();
}

void BundleSubAppDownloader::SetCallbacks(const IDestroyablePtr& owner, Action<float> onProgress, Action<bool> onDone) {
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
    if (_getCountryResult.IsEmpty()) _getCountryResult = InstallReport::AskRegion();
    const bool isError = _exception != nullptr;
    InstallReport::Values event;
    event.Set("eventType", !isError ? "SUCCESS" : InstallReport::IsCancellation(_exception) ? "CANCEL" : "ERROR");
    event.Set("subAppId", _subAppId);
    event.Set("from", InstallReport::RunningId());
    event.Set("duration", _startTime > 0 ? static_cast<int32_t>(Clock::Seconds() - _startTime) : 0);
    if (isError) event.Set("errorType", InstallReport::NameOf(_exception));
    event.Set("region", _getCountryResult);
    const auto network = static_cast<int32_t>(Device::NetworkInfo());
    const auto performance = static_cast<int32_t>(Device::Overall());
    if (isError) {
      event.Set("network", network);
      event.Set("progress", static_cast<int32_t>(Progress() * 10) * 10);
      event.Set("sizeTotal", _totalSize / 1'000'000);
      event.Set("stage", _stageName);
      event.Set("filesCount", _filesCount);
      event.Set("filesLeft", _filesLeft);
      event.Set("spec", performance);
      event.Set("lang", _lang);
    } else {
      event.Set("lang", _lang);
      event.Set("sizeTotal", _totalSize / 1'000'000);
      event.Set("network", network);
      event.Set("spec", performance);
    }
    return event;
  });
}

BundleSubAppDownloader::Resources BundleSubAppDownloader::WillDownloadFiles(const SubAppModelPtr& cacheInfo,
                                                                            bool readOnly) {
  if (!_offered) return {};
  const bool withSegments = _segDownPolicy == SegmentsDownloadPolicy::All;
  Resources files = _offered->GetDownloadFiles(_lang, cacheInfo, withSegments, readOnly);
  if (!readOnly || !files.empty() || SubAppManageUtil::IsValid(_resRoot, false)) return files;
  // Files that every sub-app needs are missing, so the record is wrong, and everything is downloaded again.
  *cacheInfo = {.Id = cacheInfo->Id};
  return _offered->GetDownloadFiles(_lang, cacheInfo, withSegments, readOnly);
}

void BundleSubAppDownloader::RemoveIntegrityFiles() {
  SubAppManageUtil::RemoveIntegrityFile(_resRoot);
  if (_segDownPolicy == SegmentsDownloadPolicy::All) {
    SubAppManageUtil::RemoveIntegrityFile(_resRoot, SubAppManageUtil::ALL_SEGMENTS);
  }
}

void BundleSubAppDownloader::WriteIntegrityFiles() {
  SubAppManageUtil::WriteIntegrityFile(_resRoot);
  if (_segDownPolicy == SegmentsDownloadPolicy::All) {
    SubAppManageUtil::WriteIntegrityFile(_resRoot, SubAppManageUtil::ALL_SEGMENTS);
  }
}

BundleSubAppDownloaderSegment::BundleSubAppDownloaderSegment(const ManagerPtr& manager, const Text& subAppId,
                                                             const Text& resRoot, const Text& segmentName)
    : BundleSubAppDownloader(manager, subAppId, resRoot, SegmentsDownloadPolicy::None), _segmentName(segmentName) {
  SubAppManageUtil::RequireSafeName(segmentName, "segmentName");
}

BundleSubAppDownloader::Resources BundleSubAppDownloaderSegment::WillDownloadFiles(const SubAppModelPtr& cacheInfo,
                                                                                   bool readOnly) {
  if (!Offered()) return {};
  const bool isCurrent = Offered()->IsCurrent(*cacheInfo);
  auto files = Offered()->GetSegmentFiles(_segmentName, cacheInfo, Language(), isCurrent, readOnly);
  if (!readOnly || !files.empty() || SubAppManageUtil::CheckIntegrity(ResRoot(), _segmentName)) return files;
  // The record has files whose installation was never marked as complete, so they are downloaded again.
  const auto nothing = std::make_shared<BundleSubAppDataModel::SubAppModel>();
  return Offered()->GetSegmentFiles(_segmentName, nothing, Language(), true, true);
}

void BundleSubAppDownloaderSegment::RemoveIntegrityFiles() {
  SubAppManageUtil::RemoveIntegrityFile(ResRoot(), _segmentName);
}

void BundleSubAppDownloaderSegment::WriteIntegrityFiles() {
  SubAppManageUtil::WriteIntegrityFile(ResRoot(), _segmentName);
}

}  // namespace App::Main
