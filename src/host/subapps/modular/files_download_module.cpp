#include "host/subapps/modular/files_download_module.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;

namespace {

const Text& RequireId(const Text& subAppId) {
  if (subAppId.IsBlank()) throw ArgumentNullException("subAppId");
  SubAppManageUtil::RequireSafeName(subAppId, "subAppId");
  return subAppId;
}

}  // namespace

BasicSubAppFilesDownloadModule::BasicSubAppFilesDownloadModule(const Text& subAppId, const Text& language)
    : _subAppId(RequireId(subAppId)),
      _language(language.IsEmpty() ? Pivra::Device::Language() : language),
      _targetDirectory(SubAppSystem::RequireManager()->GetResourceDownloadPath(subAppId)),
      _subAppModel(SubAppDataService::Require()->GetData(subAppId)),
      _installer(subAppId, _targetDirectory, SubAppInstaller::kOfScheduler) {}

Text BasicSubAppFilesDownloadModule::DownloadTempDirectory() const {
  return SubAppManageUtil::ArchivesFolder(_subAppId);
}

Task<> BasicSubAppFilesDownloadModule::StartDownload(CancelToken token, Action<float> progress) {
  const auto self = shared_from_this();
  const auto report = [&](float value) {
    if (progress) progress(value);
  };
  report(0);
  co_await _installer.Run(_subAppModel, [this] { return Wanted(); }, token, [&] { report(Progress()); });
  report(1);
}

float BasicSubAppFilesDownloadModule::Progress() const {
  const SubAppInstaller::State& now = _installer.Now();
  return static_cast<float>(now.downloaded * 0.8 + now.unpacked * 0.2);
}

}  // namespace App::Main
