#include "host/subapps/managers/bundle_sub_app_manager.h"

#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"
#include "host/lifecycle/dotted_version.h"
#include "host/services/cheat/cheat.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/segments_download_util.h"
#include "host/subapps/catalog/server/bundle_sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "host/subapps/files/folder_lock.h"
#include "host/subapps/schedule/super_download_man.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

using Model = BundleSubAppDataModel;
using SubAppModelPtr = Model::SubAppModelPtr;

namespace {

/// The beginnings of those main versions with which a sub-app counts as outdated when it needs a newer main version.
constexpr std::string_view kIncompatibleVersions[] = {"0.4."};

SubAppModelPtr Offered(const Text& id) {
  const auto catalog = SubAppDataService::Require();
  return catalog->HasData() ? catalog->GetData(id) : nullptr;
}

/// The archive of the device's language, or none.
Model::KeyResourceModelPtr LanguageIn(const Array<Model::KeyResourceModelPtr>& languages) {
  const Text language = Device::Language();
  const auto* const found = std::ranges::find_if(
      languages, [&](const auto& resource) { return resource && Unicode::EqualsIgnoreCase(resource->Key, language); });
  return found == languages.end() ? nullptr : *found;
}

/// Whether an update has come while the device spoke another language, and so has left this one as it was.
bool IsLanguageOutdated(const SubAppModelPtr& installed, const SubAppModelPtr& offered) {
  const auto present = LanguageIn(installed->LangResources), latest = LanguageIn(offered->LangResources);
  return present && offered->IsValidResource(latest) && present->FileHash != latest->FileHash;
}

/// A version that can't be read, which only a maker's mistake brings, counts as the lowest.
DottedVersion Parse(const Text& version) {
  try {
    return DottedVersion::Parse(version);
  } catch (...) {
    Log::Exception();
    return {};
  }
}

/// Removes a segment from the record. Without its marker it isn't installed.
void RemoveSegmentCacheInfo(const Text& folder, const SubAppModelPtr& record, const Text& segmentName) {
  const auto& segments = record->SegmentResources;
  auto* const found = std::ranges::find_if(segments, [&](const auto& resource) {
    return resource && resource->SectionInfo().SectionName != nullptr &&
           resource->SectionInfo().SectionName == segmentName;
  });
  if (found == segments.end()) return;
  std::vector<Model::KeyResourceModelPtr> others(segments.begin(), found);
  others.insert(others.end(), found + 1, segments.end());
  record->SegmentResources = Array<Model::KeyResourceModelPtr>(std::span<const Model::KeyResourceModelPtr>(others));
  SubAppDataHelper::SaveCacheInfo(folder, record);
}

/// Deletes the folder, and the archives that were downloaded for it, once more when nobody works on them any longer. A
/// stopped download may still write its last files, and an update by the scheduler would leave a folder with only the
/// changed files.
Task<> DeleteLeftovers(Text folder, Text archives) {
  for (const Text& place : {folder, archives}) {
    const auto lock = co_await FolderLock::Take(place, {});
    if (SubAppManageUtil::DirectoryExists(place)) co_await FiDi::DeleteAsync(place);
  }
}

Task<bool> Finished(auto work) {
  try {
    return Task<bool>::Completed(work());
  } catch (...) {
    return Task<bool>::Failed(CurrentError());
  }
}

}  // namespace

BundleSubAppManager::BundleSubAppManager()
    : _isTestMode(Device::IsDebugBuild()),
      _logger(Log::GetLogger("BundleSubAppManager", Log::LogLevel::Error)),
      _infoCache(_logger) {
  SubAppDataService::SetInstance(std::make_shared<Launcher::BundleSubAppDataService>());
  if (const auto group = Cheat::GetGroup("NIMBRA")) {
    group->AddCheat(Cheat::Entry::Button("清理子包", [root = ResourceRoot()] {
      if (SubAppManageUtil::DirectoryExists(root)) FiDi::Delete(root);
      FiDi::ClearDirectory("abcache", FiDi::PathType::PersistantPath);
      Log::Info("子包清理完毕！建议重启app！");
    }));
  }
}

void BundleSubAppManager::LogInfo(const Value& line) const {
  if (_logger) _logger->Info(line);
}
void BundleSubAppManager::LogError(const Value& line) const {
  if (_logger) _logger->Error(line);
}

void BundleSubAppManager::SetIsTestMode(bool value) {
  if (Device::IsDebugBuild()) _isTestMode = value;
}

void BundleSubAppManager::Delete(const Text& id) {
  if (!SubAppManageUtil::IsSafeName(id)) {
    return Log::Error(fmt::format("\"{}\" is no sub-app, so nothing is deleted.", id));
  }
  for (const auto& download : std::vector(DownloadManager()->DownloadList())) {
    if (download->SubAppId() == id) DownloadManager()->Clean(download->Key(), true);
  }
  if (const auto scheduler = SubAppSuperDownloadMan::Current()) {
    for (const auto& entry : scheduler->Entries()) {
      if (entry->Options()->SubAppId() == id) entry->CancelDownload();
    }
  }
  const Text folder = GetResourceDownloadPath(id);
  SubAppManageUtil::RemoveMarkers(folder);  // first, in case the app is killed before all files are deleted
  if (SubAppManageUtil::DirectoryExists(folder)) FiDi::Delete(folder);
  Forget(DeleteLeftovers(folder, SubAppManageUtil::ArchivesFolder(id)));
}

bool BundleSubAppManager::IsInstalled(const Text& id, SegmentsDownloadPolicy policy) {
  if (!SubAppManageUtil::IsSafeName(id)) return false;
  if (id == MainSubAppFolder::SUBAPP_ID && MainSubAppFolder::IsBuiltIn()) return false;
  const SubAppPlaces places = SubAppPlaces::Of(id);
  const Text& folder = places.whole;
  if (folder != places.downloaded) return folder != nullptr;
  const auto answers = _infoCache.GetSubAppInfo(id);
  if (answers->HasInstallInfo()) return answers->Installed() && HasPolicySegments(id, policy);

  const auto remember = [&](bool isInstalled) {
    answers->SetInstalled(isInstalled);
    return isInstalled;
  };
  if (!SubAppManageUtil::IsValid(folder, false)) return remember(false);
  if (id == MainSubAppFolder::SUBAPP_ID) return true;

  const auto installed = SubAppDataHelper::ReadCacheInfo(id, folder);
  if (!installed->DefaultResource || !installed->CodeResource) return remember(!installed->VersionCode.IsEmpty());
  const bool hasLanguage = LanguageIn(installed->LangResources) != nullptr;
  if (const auto offered = Offered(id)) {
    return remember(hasLanguage || !LanguageIn(offered->LangResources)) && HasPolicySegments(id, policy);
  }
  return (hasLanguage || installed->LangResources.Span().empty()) && HasPolicySegments(id, policy);
}

bool BundleSubAppManager::HasPolicySegments(const Text& id, SegmentsDownloadPolicy policy) {
  if (policy == SegmentsDownloadPolicy::None || policy == SegmentsDownloadPolicy::All) return true;
  const auto offered = Offered(id);
  if (!offered ||
      std::ranges::find(offered->Tags, Text(SegmentsDownloadUtil::TAG_SPECIAL_SEGMENTS)) == offered->Tags.end()) {
    return true;
  }
  const auto segments = SegmentsDownloadUtil::GetPolicySegmentsComplex(id, policy, false);
  const Answers answers = IsInstalled(id, Names(segments.begin(), segments.end()));
  return std::ranges::all_of(answers, [](const auto& answer) { return answer.value; });
}

bool BundleSubAppManager::IsInstalled(const Text& id, const Text& segmentName) {
  return IsInstalled(id, Names{segmentName}).Get(segmentName);
}

BundleSubAppManager::Answers BundleSubAppManager::IsInstalled(const Text& id, const Names& segmentNames) {
  Answers answers;
  for (const Text& name : segmentNames) answers.Set(name, false);
  if (!IsInstalled(id)) {
    LogInfo("子包尚未安装，所以片段也未安装");
    return answers;
  }
  const Text folder = GetResourceDownloadPath(id);
  const auto installed = SubAppDataHelper::ReadCacheInfo(id, folder);
  for (auto& [name, isInstalled] : answers) {
    isInstalled = SubAppManageUtil::IsSafeName(name) && IsSegmentInstalled(id, folder, installed, name);
  }
  return answers;
}

bool BundleSubAppManager::IsSegmentInstalled(const Text& id, const Text& folder, const SubAppModelPtr& installed,
                                             const Text& name) {
  const auto answers = _infoCache.GetSegmentInfo(id, name);
  const auto deny = [&] {
    answers->SetInstalled(false);
    return false;
  };
  if (!SubAppManageUtil::CheckIntegrity(folder, name)) {
    RemoveSegmentCacheInfo(folder, installed, name);
    return deny();
  }
  if (answers->HasInstallInfo()) return answers->Installed();
  if (installed->SegmentResources.Span().empty()) {
    LogInfo("子包虽已安装，但缓存数据为空");
    return deny();
  }
  const auto offered = Offered(id);
  if (offered && !offered->GetSegmentFiles(name, installed, Device::Language(), false, true).empty()) return deny();
  return std::ranges::any_of(installed->SegmentResources, [&](const auto& resource) {
    return resource && SubAppDataHelper::MatchSectionName(resource->Key, "s", name);
  });
}

bool BundleSubAppManager::NeedsUpdateSync(const Text& id) {
  if (!SubAppManageUtil::IsSafeName(id)) return false;
  const Text folder = SubAppPlaces::Of(id).whole;
  if (folder == nullptr) return false;
  const auto answers = _infoCache.GetSubAppInfo(id);
  if (answers->HasUpdateInfo()) return answers->NeedsUpdate();
  if (id == MainSubAppFolder::SUBAPP_ID && MainSubAppFolder::IsBuiltIn()) {
    LogInfo("当前主体子包使用的是streamingAssets数据");
    return false;
  }
  if (!SubAppDataService::Require()->HasData()) {
    LogInfo("服务器没有数据");
    return false;
  }

  const auto remember = [&](bool needsUpdate) {
    answers->SetNeedsUpdate(needsUpdate);
    return needsUpdate;
  };
  if (!SubAppManageUtil::IsValid(folder, false)) return remember(false);
  const auto version = SubAppManageUtil::LoadVersion(folder);
  const auto offered = Offered(id);
  if (!offered) return false;
  const Text mainVersion = MainSubAppFolder::Version()->Version();
  const Text& lowest = offered->LowestMainVersion;
  if (Parse(mainVersion) < Parse(lowest == nullptr ? "0.0.0" : lowest)) {
    return remember(
        std::ranges::any_of(kIncompatibleVersions, [&](auto start) { return mainVersion.View().starts_with(start); }));
  }
  const auto difference = Parse(offered->VersionCode) <=> Parse(version->Version());
  return remember(difference > 0 ||
                  (difference == 0 && IsLanguageOutdated(SubAppDataHelper::ReadCacheInfo(id, folder), offered)));
}

bool BundleSubAppManager::NeedsUpdateSegmentSync(const Text& id, const Text& segmentName) {
  return NeedsUpdateSegmentSync(id, Names{segmentName}).Get(segmentName);
}

BundleSubAppManager::Answers BundleSubAppManager::NeedsUpdateSegmentSync(const Text& id, const Names& segmentNames) {
  Answers answers;
  for (const Text& name : segmentNames) answers.Set(name, false);
  if (NeedsUpdateSync(id)) {
    LogInfo("子包版本过低，应当先升级子包才能下载片段");
    return answers;
  }
  if (!SubAppManageUtil::IsSafeName(id) || (id == MainSubAppFolder::SUBAPP_ID && MainSubAppFolder::IsBuiltIn())) {
    return answers;
  }
  const Text folder = GetResourceDownloadPath(id);
  const auto installed = SubAppDataHelper::ReadCacheInfo(id, folder);
  for (auto& [name, needsUpdate] : answers) {
    needsUpdate = SubAppManageUtil::IsSafeName(name) && IsSegmentOutdated(id, folder, installed, name);
  }
  return answers;
}

bool BundleSubAppManager::IsSegmentOutdated(const Text& id, const Text& folder, const SubAppModelPtr& installed,
                                            const Text& name) {
  const auto answers = _infoCache.GetSegmentInfo(id, name);
  if (answers->HasUpdateInfo()) return answers->NeedsUpdate();
  if (!SubAppManageUtil::CheckIntegrity(folder, name)) RemoveSegmentCacheInfo(folder, installed, name);
  const auto offered = Offered(id);
  if (!offered) return false;
  const auto files = offered->GetSegmentFiles(name, installed, Device::Language(), true, true);
  for (const auto& file : files) {
    LogInfo("NeedsUpdateSegmentSync: " + Lumora::Corla::LMJson::Serialize(Value(file->DownloadUrls)));
  }
  answers->SetNeedsUpdate(!files.empty());
  return !files.empty();
}

Task<bool> BundleSubAppManager::NeedsUpdate(Text id) {
  return Finished([&] { return NeedsUpdateSync(id); });
}
Task<bool> BundleSubAppManager::NeedsUpdateSegment(Text id, Text segmentName) {
  return Finished([&] { return NeedsUpdateSegmentSync(id, segmentName); });
}

SubAppVersionInfoPtr BundleSubAppManager::GetVersion(const Text& id) {
  if (id == MainSubAppFolder::SUBAPP_ID) return MainSubAppFolder::Version();
  return SubAppManageUtil::LoadVersion(GetSubAppResourceRoot(id));
}

ISubAppDownloadDetailPtr BundleSubAppManager::Download(const Text& id, bool includeAllSegments) {
  return DownloadManager()->Download(id, includeAllSegments, false);
}

}  // namespace App::Main
