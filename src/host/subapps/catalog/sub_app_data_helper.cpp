/*
 * Stores the server's last catalog as a file under the persistent data folder, and works out the
 * ids, the server address and the picture size that describe this app and device to the server.
 * Failures in saving or loading the catalog are logged and not passed on, so a caller sees only a
 * missing catalog. The records of installed folders are handed on to SubAppCacheInfoCenter. Init
 * runs at most once and is triggered by GetServerUrl, so the choice of server is offered as soon
 * as an address is needed.
 */
#include "host/subapps/catalog/sub_app_data_helper.h"

#include <cstdlib>

#include "engine/application/app.h"
#include "engine/core/unicode.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/scene/hot_code.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/product/server/lm_server_data_request.h"
#include "host/services/cheat/cheat.h"
#include "host/services/fidi/fidi.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;
using Lumora::Nimbra::Product::LMServerDataRequest;

namespace {

Text ServerDataPath() {
  return fmt::format("{}/{}/{}", Engine::App::PersistentDataPath(), SubAppManageUtil::SUB_APP_FOLDER_NAME,
                     SubAppDataHelper::SERVER_DATA_FILE_NAME);
}

// Call it only inside a catch block, because it logs the exception being handled at that moment.
void LogError() {
  if (const auto logger = SubAppDataHelper::Logger()) logger->Exception(CurrentError());
}

}  // namespace

// Looked up on the first call and kept for the rest of the run. Callers check for none before
// using it.
const std::shared_ptr<Log::ILogger>& SubAppDataHelper::Logger() {
  static const auto logger = Log::GetLogger("SubAppDataService");
  return logger;
}

void SubAppDataHelper::SaveServerData(const Value& data) {
  try {
    Files::CreateParent(ServerDataPath());
    AtomicFile file(ServerDataPath());  // without waiting for the disk: after a power cut, the server is asked again
    file.Content().Write(BytesOf(LMJson::Serialize(data)).Span());
    file.Commit();
  } catch (...) {
    LogError();
  }
}

// A missing file and a blank one give none silently, while a file that can't be read or parsed
// gives none and is logged.
Value SubAppDataHelper::LoadServerData(const TypeInfo& type) {
  const Text path = ServerDataPath();
  if (!FiDi::Exists(path)) return {};
  try {
    const Text json = Unicode::DecodeUtf8(ViewOf(FiDi::ReadAllBytes(path)));
    const LMJsonObjectPtr tree = json.IsBlank() ? nullptr : LMJson::DeserializeSafeMode(json);
    return tree ? tree->To(type) : Value();
  } catch (...) {
    LogError();
    return {};
  }
}

SubAppDataHelper::SubAppModelPtr SubAppDataHelper::ReadCacheInfo(const Text& id, const Text& folder) {
  return SubAppCacheInfoCenter::GetCache(id, folder);
}
void SubAppDataHelper::SaveCacheInfo(const Text& folder, const SubAppModelPtr& record) {
  SubAppCacheInfoCenter::SaveCache(folder, record);
}

// With the project code "abc", the main sub-app becomes "abc.main". Other ids pass unchanged.
Text SubAppDataHelper::GetServerSubAppId(const Text& id) {
  return id == MainSubAppFolder::SUBAPP_ID ? CorlaCfg::App()["project_code"] + ".main" : id;
}

Text SubAppDataHelper::GetAppId() { return _customAppId.IsEmpty() ? Engine::App::Identifier() : _customAppId; }

// The environment variable goes before the configuration, and an unset variable counts like an
// empty one. A value without "://" gets https in front, and one without a final slash gets it. The
// fallback of LMServerDataRequest is returned as it comes, without either step.
Text SubAppDataHelper::GetServerUrl() {
  Init();
  Text address = std::getenv("NIMBRA_PACKAGE_SERVER");
  if (address.IsEmpty()) address = CorlaCfg::App()["package_server"];
  if (address.IsEmpty()) return LMServerDataRequest::GetFernholdBaseUrl("package");
  if (address.View().find("://") == std::string_view::npos) address = "https://" + address;
  return address.View().ends_with('/') ? address : Text(address + "/");
}

bool SubAppDataHelper::IsSD() { return Device::Overall() == Sys::PerfLevel::Poor; }
// A weak device gives "X2" or "x2", others "X4" or "x4".
Text SubAppDataHelper::GetFidelityString(bool isUpper) {
  return fmt::format("{}{}", isUpper ? 'X' : 'x', IsSD() ? 2 : 4);
}

BundleSubAppDataModel::SectionInfo SubAppDataHelper::GetSegmentInfo(const Text& key) {
  return BundleSubAppDataModel::SectionInfo::Parse(key);
}
Text SubAppDataHelper::GetSectionName(const Text& key, const Text& sectionType) {
  const auto section = GetSegmentInfo(key);
  // The test for none comes first, so that a key without a section doesn't match when the wanted
  // type is none too.
  return section.SectionType != nullptr && section.SectionType == sectionType ? section.SectionName : nullptr;
}
bool SubAppDataHelper::MatchSectionName(const Text& key, const Text& sectionType, const Text& sectionName) {
  const Text name = GetSectionName(key, sectionType);
  // A key without a fitting section never matches, even if the wanted name is none.
  return name != nullptr && name == sectionName;
}

void SubAppDataHelper::Init() {
  static bool isDone = false;
  // Marked as done before the work, so when the cheat group is missing, later calls don't try
  // again.
  if (std::exchange(isDone, true)) return;
  // The position in this list is the server mode, so the order must stay. It is static because the
  // callback below uses it long after Init has returned.
  static const std::vector<Text> modes{"内测", "正式", "外测"};
  const auto group = Cheat::GetGroup("NIMBRA");
  if (!group) return;
  // Keeps the index inside the list: a mode of -1 shows the first entry, and 7 the last.
  const auto mode = static_cast<size_t>(std::clamp(LMServerDataRequest::ServerMode(), 0, 2));
  group->AddCheat(Cheat::Entry::ListOptionsField("子包服务器", modes[mode], modes, [](const Text& chosen) {
    const auto option = std::ranges::find(modes, chosen);
    if (option != modes.end()) LMServerDataRequest::SetServerMode(static_cast<int32_t>(option - modes.begin()));
  }));
}

}  // namespace App::Main
