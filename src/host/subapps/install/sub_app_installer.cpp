#include "host/subapps/install/sub_app_installer.h"

#include <ranges>

#include "engine/core/guarded.h"
#include "engine/core/handle.h"
#include "engine/core/unicode.h"
#include "engine/files/io_exception.h"
#include "host/services/fidi/fidi.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "host/subapps/files/folder_lock.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Util = SubAppManageUtil;
using SubAppModel = BundleSubAppDataModel::SubAppModel;

namespace {

ErrorPtr Refusal(const char* why) {
  return std::make_shared<DL::DownloadErrorException>(DL::ErrorType::ChecksumMismatch, why);
}

/// Whether nobody on the way can change what comes from this address.
bool IsSecure(const Text& url) { return Unicode::ToLower(url).starts_with("https://"); }

void End(DL::IDownloadDetail* download) {
  Guarded([&] { download->Dispose(); });
}

bool HasNoAddress(const BundleSubAppDataModel::ResourceModelPtr& file) {
  return file && file->DownloadUrls.Span().empty();
}

}  // namespace

SubAppInstaller::SubAppInstaller(const Text& subAppId, const Text& folder, const Manner& manner)
    : _subAppId(subAppId),
      _folder(folder),
      _archivesFolder(Util::ArchivesFolder(subAppId)),
      _manner(manner),
      _room(folder, _archivesFolder) {}

void SubAppInstaller::ClearUp() {
  _state = {};
  _files.clear();
  _markers.clear();
  _changes.clear();
  _zipFiles.clear();
  _finishedSize = 0;
}

Task<> SubAppInstaller::Run(SubAppModelPtr offered, Delegate<Wish()> wish, CancelToken token, Action<> onProgress) {
  ClearUp();
  _offered = std::move(offered);
  _token = std::move(token);
  _onProgress = std::move(onProgress);
  _state.stage = _manner.opening;
  // All runs take the two locks in this order, so that no two wait for each other.
  const auto lock = co_await FolderLock::Take(_folder, _token);
  const auto archivesLock = co_await FolderLock::Take(_archivesFolder, _token);
  ErrorPtr error;
  try {
    co_await Install(wish());
  } catch (...) {
    error = CurrentError();
  }
  if (error && IsDiskFull(*error)) co_await _room.Free();
  if (error) error->Throw();
}

Task<> SubAppInstaller::Install(Wish wish) {
  co_await CheckFolder(wish.hasMain);
  _state.stage = _manner.comparing;
  if (!_offered) co_return;
  co_await KeepArchives(_archivesFolder, _offered->Addresses());
  WillDownloadFiles(wish);
  const Resources files = SubAppModel::EachOnce(_files);
  if (files.empty()) co_return;

  _state.stage = "downloading";
  _state.archives = _state.archivesLeft = static_cast<int32_t>(files.size());
  for (const auto& file : files) _state.size += std::max<int64_t>(file->FileSize, 0);
  _room.Expect(files);
  for (const auto& file : files) {
    --_state.archivesLeft;
    co_await DownFileAsync(file);
  }

  _state.stage = "unzipping";
  _state.downloaded = 1;  // callers see that this goes on, also when the catalog tells no sizes
  ErrorPtr error;
  try {
    co_await UnzipFiles();
  } catch (...) {
    error = CurrentError();
  }
  // The archives may be the reason of an error, so the next attempt downloads them again.
  const bool isKept = _manner.keepsArchives && (error ? _token.IsCancellationRequested() : Device::IsDebugBuild());
  if (!isKept) {
    for (const Text& archive : _zipFiles) co_await FiDi::DeleteAsync(archive);
  }
  if (error) error->Throw();

  _state.stage = "success";
  co_await SaveCacheInfo();
  WriteIntegrityFiles();
}

Task<> SubAppInstaller::CheckFolder(bool hasMain) {
  const bool isDefective = hasMain && Util::IsValid(_folder, true) && !Util::IsValid(_folder, false);
  if (isDefective) Util::RemoveMarkers(_folder);
  if (isDefective || _manner.beginsAnew) co_await Util::DeleteIncomplete(_folder);
  // After a run that was broken off, the record must be read from the disk, and not from memory.
  if (!Util::IsValid(_folder, true)) SubAppCacheInfoCenter::Expire(_subAppId);
  _installed = SubAppCacheInfoCenter::GetCache(_subAppId, _folder);
}

/// Finds out what is to come, and which markers change with it.
void SubAppInstaller::WillDownloadFiles(const Wish& wish) {
  if (wish.hasMain) {
    // An archive without an address can't be downloaded, so it must not count as installed either.
    Resources unaddressed;
    if (_manner.skipsUnaddressed) {
      std::ranges::copy_if(_offered->SegmentResources, std::back_inserter(unaddressed), &HasNoAddress);
    }
    std::vector<Text> markers{nullptr};
    if (wish.hasAllSegments && unaddressed.empty()) markers.emplace_back(Util::ALL_SEGMENTS);
    Compare(markers, Util::IsValid(_folder, true),
            [wish, offered = _offered->Without(unaddressed)](const SubAppModelPtr& installed, bool readOnly) {
              Resources files;
              for (const Text& language : wish.languages) {
                std::ranges::copy(offered->GetDownloadFiles(language, installed, wish.hasAllSegments, readOnly),
                                  std::back_inserter(files));
              }
              return files;
            });
  }
  const bool isCurrent = wish.hasMain || IsCurrent();
  for (const Text& name : wish.segments) {
    Compare({name}, Util::CheckIntegrity(_folder, name),
            [=, offered = _offered, language = wish.languages.front()](const SubAppModelPtr& installed, bool readOnly) {
              return offered->GetSegmentFiles(name, installed, language, isCurrent, readOnly);
            });
  }
}

void SubAppInstaller::Compare(const std::vector<Text>& markers, bool isMarked, const Comparison& compare) {
  Resources files = compare(_installed, true);
  // Without its marker, nothing counts that the record lists. The last run was killed between writing the two, and if
  // nothing were downloaded now, no run would ever write the marker.
  if (files.empty() && !isMarked) files = compare(std::make_shared<SubAppModel>(), true);
  if (files.empty()) return;
  if (_manner.skipsUnaddressed && std::ranges::any_of(files, &HasNoAddress)) {
    return Log::Warning(fmt::format("The segment {} of {} has an archive without an address.", markers[0], _subAppId));
  }
  _changes.push_back(compare);
  std::ranges::copy(markers, std::back_inserter(_markers));
  std::ranges::copy(files, std::back_inserter(_files));
}

/// Whether the sub-app is there in the very version that the catalog offers. Until it is, its segments stay as they
/// are, since they belong to the one that is there.
bool SubAppInstaller::IsCurrent() const {
  if (_installed->DefaultResource) return _offered->IsCurrent(*_installed);
  // What has come with the app has no archives on record, but a version.
  const Text folder = SubAppPlaces::Of(_subAppId).whole;
  return folder != nullptr && Util::LoadVersion(folder)->Version() == _offered->VersionCode;
}

Task<> SubAppInstaller::DownFileAsync(ResourceModelPtr file) {
  ErrorPtr last = std::make_shared<DL::DownloadErrorException>(DL::ErrorType::DataEmpty, "没有可以下载的内容");
  for (const Text& url : file->DownloadUrls) {
    const Text path = ArchivePath(_archivesFolder, url, _zipFiles);
    const bool hasArrived = co_await HasArrived(path, file->FileSize, file->FileHash);
    for (int32_t attempt = 1; attempt <= _manner.attempts; ++attempt) {
      last = hasArrived ? nullptr : co_await DownloadUrl(url, path, file, attempt);
      if (!last) {
        _zipFiles.push_back(path);
        _finishedSize += file->FileSize;
        co_return;
      }
      if (IsDiskFull(*last)) last->Throw();
      co_await DeleteIfSpoilt(path, last);
    }
  }
  last->Throw();
}

/// Gives the download's error, or none. After an error the next attempt follows, but when this fails, the run ends.
Task<ErrorPtr> SubAppInstaller::DownloadUrl(Text url, Text path, ResourceModelPtr file, int32_t attempt) {
  const bool isChecked = !_manner.takesUnchecked || !file->FileHash.IsEmpty();
  if (!isChecked && !IsSecure(url)) co_return Refusal("An archive without a checksum may only come by https.");
  if (!isChecked) Log::Warning("The catalog has no checksum for " + url);
  const auto* keyed = dynamic_cast<const BundleSubAppDataModel::KeyResourceModel*>(file.get());
  Log::Info(fmt::format("downloading {}, from: {} to {}", keyed ? keyed->Key : "default", url, path) +
            (_manner.attempts > 1 ? fmt::format(", try: {}", attempt) : ""));

  const auto detail = DownloadArchive(url, path, file->FileSize, isChecked ? "md5" : nullptr, file->FileHash);
  const Handle<DL::IDownloadDetail, &End> ending(detail.get());
  while (!detail->IsDone()) {
    co_await (_manner.interval > 0 ? Delay(_manner.interval) : Yield());
    _token.ThrowIfCancellationRequested();
    if (Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) {
      throw DL::DownloadErrorException(DL::ErrorType::NetworkError, "网络被关闭");
    }
    if (detail->Exception()) continue;
    const double received = double(_finishedSize) + detail->Progress() * double(file->FileSize);
    if (_state.size > 0) {
      _state.downloaded = std::clamp(static_cast<float>(received / double(_state.size)), _state.downloaded, 1.f);
    }
    _onProgress();
  }
  ErrorPtr error = detail->Exception();
  if (!error && !isChecked && co_await MayHoldCode(path)) {
    error = Refusal("An archive without a checksum has to be whole and without code.");
  }
  if (error) {
    Log::Error(
        fmt::format("down url error: {} {} {}\n{}", url, detail->HttpCode(), error->ToText(), error->StackTrace()));
  }
  co_return error;
}

Task<> SubAppInstaller::UnzipFiles() {
  // A bad archive is found here, and one for which there is no room, before the old version is touched.
  const auto archives = co_await Archives::Open(_zipFiles);
  co_await _room.Check(archives);
  _state.steps = _manner.countsFiles ? archives->FileCount() : static_cast<int32_t>(archives->Count());
  const Action<> step = [this] {
    _state.unpacked = static_cast<float>(++_state.stepsDone) / static_cast<float>(_state.steps);
    _onProgress();
  };
  for (size_t i = 0; i < archives->Count(); ++i) {
    co_await Delay(0.1, _token);
    if (i == 0) co_await RemoveIntegrityFiles();  // no earlier: from now on, a kill costs the old version
    Log::Info(_manner.unpacking + _zipFiles[i]);
    co_await archives->Unpack(i, _folder, _token, _manner.countsFiles ? step : nullptr);
    if (!_manner.countsFiles) step();
  }
  co_await CheckFileCount(_folder, archives->FileCount());
}

Task<> SubAppInstaller::RemoveIntegrityFiles() {
  return SubAppCacheInfoCenter::SaveWithoutAsync(_subAppId, _folder, _installed, _files, [this] {
    _token.ThrowIfCancellationRequested();  // the old version is still whole, and stays
    for (const Text& segment : _markers) Util::RemoveIntegrityFile(_folder, segment);
  });
}

Task<> SubAppInstaller::SaveCacheInfo() {
  for (const Comparison& change : _changes) change(_installed, false);
  return SubAppCacheInfoCenter::SaveCacheAsync(_subAppId, _folder, _installed);
}

void SubAppInstaller::WriteIntegrityFiles() {
  // The sub-app's own marker is written last, so that the others are there when it is.
  for (const Text& segment : std::views::reverse(_markers)) Util::WriteIntegrityFile(_folder, segment);
}

}  // namespace App::Main
