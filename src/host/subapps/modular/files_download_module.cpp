#include "host/subapps/modular/files_download_module.h"

#include "engine/core/unicode.h"
#include "engine/files/io_exception.h"
#include "host/services/dl/dl.h"
#include "host/services/fidi/fidi.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/files/archives.h"
#include "host/subapps/files/folder_lock.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

namespace {

ErrorPtr Refusal(const char* why) {
  return std::make_shared<DL::DownloadErrorException>(DL::ErrorType::ChecksumMismatch, why);
}

/// Whether nobody on the way can change what comes from this address.
bool IsSecure(const Text& url) { return Unicode::ToLower(url).starts_with("https://"); }

}  // namespace

float BasicSubAppFilesDownloadModule::Progress() const {
  double progress = 0;
  if (_sizeTotal > 0) progress = double{_downloadedSize + _curDownSize} / static_cast<double>(_sizeTotal) * 0.8;
  if (_unzipFilesTotal != 0) progress += double(_unzippedFiles) / _unzipFilesTotal * 0.2;
  return static_cast<float>(std::clamp(progress, 0., 1.));
}

void BasicSubAppFilesDownloadModule::Report(float progress) const {
  if (_report) _report(progress);
}

Task<> BasicSubAppFilesDownloadModule::StartDownload(CancelToken token, Action<float> progress) {
  const auto self = shared_from_this();
  _report = std::move(progress);
  _stage = "downloadFileCheck";
  _unzipFilesTotal = _unzippedFiles = 0;
  _sizeTotal = 0;
  _downloadedSize = _curDownSize = 0;
  _downloadedFiles.clear();
  _room.emplace(TargetDirectory(), DownloadTempDirectory());
  Report(0);
  // All runs take the two locks in this order, so that no two wait for each other.
  const auto lock = co_await FolderLock::Take(TargetDirectory(), token);
  const auto archivesLock = co_await FolderLock::Take(DownloadTempDirectory(), token);

  ErrorPtr error;
  try {
    co_await Install(token);
  } catch (...) {
    error = CurrentError();
  }
  if (error && IsDiskFull(*error)) co_await _room->Free();
  if (error) error->Throw();
}

Task<> BasicSubAppFilesDownloadModule::Install(CancelToken token) {
  Task<Resources> found = GetDownloadFiles();
  if (!found) throw NullReferenceException("GetDownloadFiles");
  const Resources files = BundleSubAppDataModel::SubAppModel::EachOnce(co_await found);
  if (files.empty()) co_return Report(1);

  _stage = "downloading";
  _room->Expect(files);
  for (const auto& file : files) _sizeTotal += std::max<int64_t>(file->FileSize, 0);
  for (const auto& file : files) co_await DownloadFile(file, token);
  if (_downloadedFiles.empty()) co_return Report(1);

  ErrorPtr error;
  try {
    co_await Unpack(token);
  } catch (...) {
    error = CurrentError();
  }
  for (const Text& archive : _downloadedFiles) co_await FiDi::DeleteAsync(archive);
  if (error) error->Throw();

  co_await CheckFileCount(TargetDirectory(), _unzipFilesTotal);
  _stage = "success";
  Report(1);
  co_await SaveCacheInfo();
  WriteIntegrityFiles();
}

Task<> BasicSubAppFilesDownloadModule::DownloadFile(ResourceModelPtr file, CancelToken token) {
  ErrorPtr last;
  for (const Text& url : file->DownloadUrls) {
    Report(Progress());
    last = co_await DownloadUrl(url, file, token);
    if (!last) co_return;
    if (IsDiskFull(*last)) break;
  }
  if (last) last->Throw();
}

Task<ErrorPtr> BasicSubAppFilesDownloadModule::DownloadUrl(Text url, ResourceModelPtr file, CancelToken token) {
  _curDownSize = 0;
  const Text path = ArchivePath(DownloadTempDirectory(), url, _downloadedFiles);
  if (co_await HasArrived(path, file->FileSize, file->FileHash)) {
    AddArchive(path, file->FileSize);
    co_return nullptr;
  }
  const bool isChecked = !file->FileHash.IsEmpty();
  if (!isChecked && !IsSecure(url)) co_return Refusal("An archive without a checksum may only come by https.");
  if (!isChecked) Log::Warning("The catalog has no checksum for " + url);
  const auto* keyed = dynamic_cast<const BundleSubAppDataModel::KeyResourceModel*>(file.get());
  Log::Info(fmt::format("downloading {}, from: {} to {}", keyed ? keyed->Key : "default", url, path));
  const auto detail = DownloadArchive(url, path, file->FileSize, isChecked ? "md5" : nullptr, file->FileHash);

  ErrorPtr breach;
  try {
    while (!detail->IsDone()) {
      co_await Yield();
      token.ThrowIfCancellationRequested();
      if (Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) {
        throw DL::DownloadErrorException(DL::ErrorType::NetworkError, "网络被关闭");
      }
      if (detail->Exception()) continue;
      _curDownSize = detail->Progress() * static_cast<float>(file->FileSize);
      Report(Progress());
    }
  } catch (...) {
    breach = CurrentError();
  }
  ErrorPtr error = detail->Exception();
  if (!breach && !error && !isChecked && co_await MayHoldCode(path)) {
    error = Refusal("An archive without a checksum has to be whole and without code.");
  }
  if (!breach && error) {
    Log::Error(fmt::format("down url error: {} {} {}", url, detail->HttpCode(), error->ToText()));
    co_await DeleteIfSpoilt(path, error);
  } else if (!breach) {
    AddArchive(path, file->FileSize);
  }
  _curDownSize = 0;
  Report(Progress());
  detail->Dispose();
  if (breach) breach->Throw();
  co_return error;
}

void BasicSubAppFilesDownloadModule::AddArchive(const Text& path, int64_t size) {
  _downloadedFiles.push_back(path);
  _downloadedSize += static_cast<float>(size);
}

Task<> BasicSubAppFilesDownloadModule::Unpack(CancelToken token) {
  _stage = "unzipping";
  // A bad archive is found here, and one for which there is no room, before the old version's markers are deleted.
  const auto archives = co_await Archives::Open(_downloadedFiles);
  co_await _room->Check(archives);
  co_await RemoveIntegrityFiles();
  _unzipFilesTotal = archives->FileCount();
  for (size_t i = 0; i < archives->Count(); ++i) {
    Log::Info("unzipping file: " + _downloadedFiles[i]);
    co_await Delay(0.1, token);
    co_await archives->Unpack(i, TargetDirectory(), token, [this] {
      ++_unzippedFiles;
      Report(Progress());
    });
  }
}

}  // namespace App::Main
