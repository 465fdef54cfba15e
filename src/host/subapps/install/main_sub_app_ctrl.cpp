#include "host/subapps/install/main_sub_app_ctrl.h"

#include <filesystem>

#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "engine/tasks/workers.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/time/stopwatch.h"
#include "host/lifecycle/dotted_version.h"
#include "host/services/cheat/cheat.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/install/bundle_sub_app_downloader.h"
#include "host/subapps/install/folder_copy.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;

namespace {

constexpr const char* kDiskIsFull = "disk is almost full";
constexpr uintmax_t kRoomForSaves = 1 << 20;  // in bytes

const std::shared_ptr<Log::ILogger>& Logger() {
  static const auto logger = Log::GetLogger("MainSubAppCtrl");
  return logger;
}
void LogInfo(const Value& line) {
  if (Logger()) Logger()->Info(line);
}
void LogError(const Value& line) {
  if (Logger()) Logger()->Error(line);
}

/// The version of a folder, or none when its version file can't be read.
SubAppVersionInfoPtr VersionOf(const Text& folder) {
  try {
    auto version = SubAppManageUtil::LoadVersion(folder);
    DottedVersion::Parse(version->Version());
    return version;
  } catch (...) {
    Log::Exception();
    return nullptr;
  }
}

SubAppVersionInfoPtr VersionOrZero(const Text& folder) {
  auto version = VersionOf(folder);
  return version ? version : std::make_shared<SubAppVersionInfo>();
}

void DeleteFolder(const Text& folder) {
  if (SubAppManageUtil::DirectoryExists(folder)) FiDi::Delete(folder);
}

/// Looks at the backup folder that a start has left behind when it was broken off. Of the two folders, the one that is
/// complete and newer stays. When both have the same version, an earlier app was copying the update over the current
/// folder, so only the backup is complete. Gives true when the backup was an update that was ready to be put in place.
bool SettleBackup(const Text& current, const Text& backup) {
  if (!SubAppManageUtil::DirectoryExists(backup)) return false;
  const bool isBackupWhole = SubAppManageUtil::IsValid(backup, false);
  const auto currentVersion = VersionOrZero(current), backupVersion = VersionOrZero(backup);
  if (isBackupWhole && !currentVersion->GreaterThan(backupVersion, true)) Files::Move(backup, current, true);
  DeleteFolder(backup);
  return isBackupWhole && backupVersion->GreaterThan(currentVersion, true);
}

/// Makes the next version in a folder of its own. In the last step, that folder and the current one change places.
void PutInPlace(const Text& update, const Text& current, const Text& next) {
  if (SubAppManageUtil::DirectoryExists(current)) CopySubAppFiles(current, next);
  CopySubAppFiles(update, next);
  SubAppManageUtil::WriteIntegrityFile(next);
  Files::Move(next, current, true);
}

/// Brings all languages that the current copy has. It may be long until the next update, and the device may speak another
/// one of them by then.
class MainUpdate : public BundleSubAppDownloader {
 public:
  using BundleSubAppDownloader::BundleSubAppDownloader;

 protected:
  SubAppInstaller::Wish Wanted() const override {
    SubAppInstaller::Wish wish = BundleSubAppDownloader::Wanted();
    const auto offered = SubAppDataService::Require()->GetData(SubAppId());
    for (const auto& archive : offered ? offered->LangResources : nullptr) {
      if (archive && HasLanguage(archive->Key)) wish.languages.push_back(archive->Key);
    }
    return wish;
  }

 private:
  static bool HasLanguage(const Text& key) {
    return std::ranges::any_of(SubAppManageUtil::LanguageFolders(key), [](const std::string& folder) {
      return SubAppManageUtil::DirectoryExists(fmt::format("{}/{}", MainSubAppFolder::ResourceRoot(), folder));
    });
  }
};

}  // namespace

Text MainSubAppCtrl::ResourceRootFromPersistantData(const Text& folder) {
  return fmt::format("{}/{}", SubAppManageUtil::PersistantDataPath, folder);
}
Text MainSubAppCtrl::ResourceRootFromStreamingAssets(const Text& folder) {
  return fmt::format("{}/{}", SubAppManageUtil::StreamingAssetDataPath, folder);
}

Task<> MainSubAppCtrl::Initialize() {
  SubAppManageUtil::CheckInit();
  if (const auto group = Cheat::GetGroup("NIMBRA")) {
    group->AddCheat(Cheat::Entry::Button("清理主包", [] {
      for (const char* folder : {FOLDER_NAME, UPDATE_FOLDER_NAME, BACKUP_FOLDER_NAME}) {
        DeleteFolder(ResourceRootFromPersistantData(folder));
      }
      Log::Info("主体子包清理完毕！建议重启app！");
    }));
  }
  // A download may have filled the disk just before the app was killed.
  const Text archives = SubAppManageUtil::ArchivesFolder();
  std::error_code none;
  if (std::filesystem::space(archives.View(), none).available < kRoomForSaves) co_await FiDi::DeleteAsync(archives);
  if (!MainSubAppFolder::IsOfProduct()) co_await TryCopyFromUpdateFolder();

  const Text folder = ResourceRootFromPersistantData(FOLDER_NAME);
  const bool isGood = SubAppManageUtil::IsValid(folder, false) && SubAppManageUtil::IsIntact(folder);
  if (!isGood) co_return co_await CopyFromStreamingAssets();
  const auto current = VersionOrZero(folder);
  const auto builtIn = SubAppManageUtil::LoadVersion(ResourceRootFromStreamingAssets(FOLDER_NAME));
  const bool isOutdated = builtIn->GreaterThan(current, true);
  LogInfo(fmt::format("当前版本：{}, 包内版本：{}, doCopy: {}", current->ToString(), builtIn->ToString(),
                      isOutdated ? "True" : "False"));
  if (!isOutdated) co_return MainSubAppFolder::SetIsBuiltIn(false);
  LogInfo("检测到SteramingAssets版本更新，正在拷贝最近版本。。");
  co_await CopyFromStreamingAssets();
}

Task<> MainSubAppCtrl::TryCopyFromUpdateFolder() {
  const Text current = ResourceRootFromPersistantData(FOLDER_NAME);
  const Text update = ResourceRootFromPersistantData(UPDATE_FOLDER_NAME);
  const Text backup = ResourceRootFromPersistantData(BACKUP_FOLDER_NAME);
  try {
    if (co_await Workers::Run([=] { return SettleBackup(current, backup); })) _updated = true;
  } catch (...) {
    Log::Exception();
  }
  if (!Device::HasFreeDiskSpace()) co_return LogError(kDiskIsFull);
  if (!SubAppManageUtil::DirectoryExists(update)) co_return LogInfo("线上更新包不存在，忽略。");
  if (!SubAppManageUtil::IsValid(update, false)) {
    LogInfo("线上更新的包体内容不完整，忽略。");
    co_return co_await FiDi::DeleteAsync(update);
  }
  const Stopwatch stopwatch("TryCopyFromUpdateFolder");
  const auto version = VersionOf(update);
  if (!version || !version->GreaterThan(VersionOrZero(current), true)) {
    LogError("线上更新的包体版本低于(或等于)当前版本！");
    co_return co_await FiDi::DeleteAsync(update);
  }
  ErrorPtr error;
  try {
    co_await Workers::Run([=] { PutInPlace(update, current, backup); });
  } catch (...) {
    error = CurrentError();
  }
  if (error) {
    Log::Exception(error);
    co_return co_await FiDi::DeleteAsync(backup);
  }
  Log::Info("主体子包线上更新完毕");
  _updated = true;
}

Task<> MainSubAppCtrl::CopyFromStreamingAssets() {
  try {
    co_await TryCopyFromStreamingAssetsFolder();
    MainSubAppFolder::SetIsBuiltIn(false);
  } catch (const IOException& error) {
    MainSubAppFolder::SetIsBuiltIn(true);
    Log::Error(fmt::format("{}\n{}", error.Message(), error.StackTrace()));
  } catch (...) {
    MainSubAppFolder::SetIsBuiltIn(true);
    Log::Exception();
  }
  // When a later copy has filled the disk, the main sub-app's own has all its files, but no marker.
  const Text from = ResourceRootFromStreamingAssets(FOLDER_NAME), to = ResourceRootFromPersistantData(FOLDER_NAME);
  if (!SubAppManageUtil::CheckIntegrity(to)) co_await Workers::Run([=] { DeleteSubAppFiles(from, to); });
}

Task<> MainSubAppCtrl::TryCopyFromStreamingAssetsFolder() {
  if (!Device::HasFreeDiskSpace()) throw IOException(kDiskIsFull);
  const auto describe = [](const Text& name, const Text& from, const Text& to) {
    LogInfo(fmt::format(
        "--TryCopyFromFolder---folderName: {}--streamingResRoot: {}--persistantResRoot: {}", name, from, to));
    return Stopwatch("TryCopyFromStreamingAssetsFolder-" + name);
  };

  // The main sub-app's version and marker are written at the very end. When this is broken off earlier, the next start
  // copies everything again.
  const Text mainFrom = ResourceRootFromStreamingAssets(FOLDER_NAME),
             mainTo = ResourceRootFromPersistantData(FOLDER_NAME);
  {
    const Stopwatch stopwatch = describe(FOLDER_NAME, mainFrom, mainTo);
    co_await Workers::Run([=] { CopySubAppFiles(mainFrom, mainTo, false); });
  }

  const auto folders = FiDi::GetDirectories(ResourceRootFromStreamingAssets(SubAppManageUtil::SUB_APP_FOLDER_NAME));
  LogInfo(fmt::format("--TryCopyFromStreamingAssetsFolder---dirs.Length:{}", folders.Span().size()));
  for (const Text& folder : folders) {
    std::string_view name = folder;
    while (name.ends_with('/')) name.remove_suffix(1);
    const Text folderName = fmt::format("{}/{}", SubAppManageUtil::SUB_APP_FOLDER_NAME, NameOf(name));
    const Text from = ResourceRootFromStreamingAssets(folderName), to = ResourceRootFromPersistantData(folderName);
    const auto version = SubAppManageUtil::LoadVersionQuick(from);
    if (SubAppManageUtil::IsValid(to, false) && !version->GreaterThan(VersionOrZero(to), true)) continue;

    const Stopwatch stopwatch = describe(folderName, from, to);
    // From the first file on, none of the archives that were downloaded counts, even when the copy fails. Where the disk
    // has no room to write that down, the old copy stays.
    const BundleSubAppDataModel::SubAppModel record{
        .VersionCode = version->Version(),
        .SegmentResources = SubAppDataHelper::ReadCacheInfo(folderName, to)->SegmentResources};
    co_await SubAppCacheInfoCenter::SaveCacheAsync(
        folderName, to, std::make_shared<BundleSubAppDataModel::SubAppModel>(record));
    co_await Workers::Run([=] { CopySubAppFiles(from, to); });
    SubAppManageUtil::WriteIntegrityFile(to);
  }

  co_await Workers::Run([=] { CopySubAppVersion(mainFrom, mainTo); });
  SubAppManageUtil::WriteIntegrityFile(mainTo);
  _updated = true;
}

void MainSubAppCtrl::CheckUpdate() { Forget(CheckUpdateFromServer(false)); }
void MainSubAppCtrl::ForceCheckUpdate() { Forget(CheckUpdateFromServer(true)); }

Task<> MainSubAppCtrl::CheckUpdateFromServer(bool force) {
  LogInfo("开始检测主体子包更新");
  const auto current = Version();
  const auto offered = SubAppDataService::Require()->GetData(SubAppDataHelper::GetServerSubAppId(SUBAPP_ID));
  if (!offered) co_return LogInfo("没有获取到可更新的数据，放弃更新。");
  if (DottedVersion::Parse(offered->VersionCode) <= DottedVersion::Parse(current->Version())) {
    if (!force) {
      co_return LogInfo(
          fmt::format("目标版本{}不大于当前版本{}，放弃更新。", offered->VersionCode, current->Version()));
    }
    LogInfo("忽略版本号强制更新");
  }
  if (!Device::HasFreeDiskSpace()) co_return LogInfo("设备空间不足，放弃更新");

  const Text folder = ResourceRootFromPersistantData(UPDATE_FOLDER_NAME);
  const auto download = std::make_shared<MainUpdate>(nullptr, SUBAPP_ID, folder, false);
  co_await download->StartDownload();
  const bool isDone = download->Status() == DL::DownloadStatus::Success;
  FiDi::Delete(fmt::format("{}/{}", folder, SubAppDataHelper::CACHE_FILE_NAME));
  download->Dispose();
  if (isDone) LogInfo("主体子包更新成功!");
}

}  // namespace App::Main
