/*
 * Decides from marker files whether a sub-app or one of its segments is installed, and reads and
 * writes the small files in such a folder. CheckInit has to run first, because folders of the app
 * package are recognised by the path it stores; they pass the marker checks, and writing or
 * removing a single marker there does nothing. IsValid builds on CheckIntegrity, and LoadVersion
 * on IsValid, so a folder without its marker shows a default version. The video functions choose
 * the root folder of a sub-app first and then the language folder in it.
 */
#include "host/subapps/catalog/sub_app_manage_util.h"

#include "engine/application/app.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/files/path_util.h"
#include "host/base/json/lm_json.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using Pivra::FiDi;
using Pivra::Log;

namespace {

// Gives both stored folders one spelling, because IsInPackage compares paths as plain text.
Text WithSlashes(const Text& path) {
  std::string result = path.String();
  std::ranges::replace(result, '\\', '/');
  return result;
}

// Looks at the first 16 bytes only. The buffer starts out zeroed, so an empty file counts as
// spoilt, while a file holding just "{}" leaves 14 zeros of 16 and passes.
bool IsSpoilt(const Text& path) {
  std::array<uint8_t, 16> start{};
  Files::Open(path, Files::Mode::Existing, Files::Access::Read)->Read(start);
  return std::ranges::count(start, 0) == std::ssize(start);
}

// The pattern ".integrity*" finds the marker of the whole sub-app as well as those of segments,
// such as ".integrity_zh".
FiDi::Texts MarkersIn(const Text& folder) {
  if (!SubAppManageUtil::DirectoryExists(folder)) return FiDi::Texts(size_t{0});
  return FiDi::GetFiles(folder, fmt::format("{}*", SubAppManageUtil::INTEGRITY_FILE_NAME));
}

std::string_view NameOrNull(const Text& segment) { return segment == nullptr ? "null" : segment.View(); }

}  // namespace

void SubAppManageUtil::CheckInit() {
  StreamingAssetDataPath = WithSlashes(Engine::App::StreamingAssetsPath());
  PersistantDataPath = WithSlashes(Engine::App::PersistentDataPath());
}

bool SubAppManageUtil::IsSafeName(std::string_view name) {
  // The length 3 is given so that the zero character belongs to the set; without it the text would
  // end before that character. "a/b" and ".." are refused, while ".x" and "a..b" pass.
  return !name.empty() && name != "." && name != ".." && name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

void SubAppManageUtil::RequireSafeName(const Text& name, const char* parameter) {
  if (!IsSafeName(name)) throw ArgumentException(fmt::format("\"{}\" can't name a file or folder.", name), parameter);
}

// This is a comparison of beginnings, so the folder must be absolute and written with forward
// slashes like the stored path.
bool SubAppManageUtil::IsInPackage(const Text& folder) {
  // Before `CheckInit` the text is empty, and every path would begin with it.
  return !StreamingAssetDataPath.IsEmpty() && folder.View().starts_with(StreamingAssetDataPath);
}

// Needs the marker of the sub-app itself; a folder that has only segment markers isn't valid. The
// full check also wants the entries, the catalog and the DLL file.
bool SubAppManageUtil::IsValid(const Text& folder, bool quick) {
  if (!DirectoryExists(folder) || !CheckIntegrity(folder)) return false;
  return quick || std::ranges::all_of(std::array{FILE_NAME_ENTRIES, FILE_NAME_CATALOG, FILE_NAME_DLL},
                                      [&](const char* name) { return FileExists(PathUtil::Combine(folder, name)); });
}

// Checks only the files it finds, in subfolders too, so a needed file that is missing goes
// unnoticed here; IsValid covers the three fixed names. The first spoilt file ends the search.
bool SubAppManageUtil::IsIntact(const Text& folder) {
  if (IsInPackage(folder)) return true;
  for (const Files::Entry& entry : Files::List(folder, true)) {
    const std::string_view name = NameOf(entry.path);
    const bool isNeeded =
        name == FILE_NAME_ENTRIES || name == FILE_NAME_CATALOG || name == FILE_NAME_DLL || name.ends_with(".bundle");
    // IsSpoilt comes last because it opens the file, which is neither needed for other files nor
    // possible for a folder.
    if (!isNeeded || entry.isDirectory || !IsSpoilt(entry.path)) continue;
    Log::Error(entry.path + " is spoilt.");
    return false;
  }
  return true;
}

// A segment counts when it has its own marker or the one for all segments: for "zh" that is
// ".integrity_zh" or ".integrity____all-segments___". The plain ".integrity" doesn't vouch for a
// segment. A segment name that can't be part of a path throws, except for package folders, which
// return earlier.
bool SubAppManageUtil::CheckIntegrity(const Text& folder, const Text& segment) {
  if (IsInPackage(folder) || FileExists(GetIntegrityFileName(folder, segment))) return true;
  if (!segment.IsEmpty() && FileExists(GetIntegrityFileName(folder, ALL_SEGMENTS))) return true;
  Log::Info(fmt::format("子包文件夹{}, segment: {}不完整！", folder, segment.IsEmpty() ? "null" : segment.View()));
  return false;
}

// Write it after all the files it vouches for. The time inside is information only, since the
// checks here ask just whether the file exists.
void SubAppManageUtil::WriteIntegrityFile(const Text& folder, const Text& segment) {
  if (IsInPackage(folder)) return;
  FiDi::WriteAllText(GetIntegrityFileName(folder, segment), DateTime::Now().Format("yyyy-MM-dd HH:mm"));
  Log::Info(fmt::format("子包完整性文件写入完毕, at: {}, segment: {}", folder, NameOrNull(segment)));
}

void SubAppManageUtil::RemoveIntegrityFile(const Text& folder, const Text& segment) {
  if (IsInPackage(folder)) return;
  FiDi::Delete(GetIntegrityFileName(folder, segment));
  Log::Info(fmt::format("已删除子包完整性文件, at: {}, segment: {}", folder, NameOrNull(segment)));
}

Text SubAppManageUtil::GetIntegrityFileName(const Text& folder, const Text& segment) {
  if (segment.IsEmpty()) return PathUtil::Combine(folder, INTEGRITY_FILE_NAME);
  RequireSafeName(segment, "segment");
  return PathUtil::Combine(folder, fmt::format("{}_{}", INTEGRITY_FILE_NAME, segment));
}

bool SubAppManageUtil::HasMarker(const Text& folder) { return !MarkersIn(folder).Span().empty(); }
// Takes away the markers of the sub-app and of its segments alike. The other files stay, so
// DeleteIncomplete would then delete the folder.
void SubAppManageUtil::RemoveMarkers(const Text& folder) {
  for (const Text& marker : MarkersIn(folder)) FiDi::Delete(marker);
}

// One marker of any kind is enough to keep the folder. A first installation that is still going on
// has no marker yet, so don't call this for its folder. The path is taken by value so that it
// outlives the suspension.
Task<> SubAppManageUtil::DeleteIncomplete(Text folder) {
  if (!DirectoryExists(folder) || HasMarker(folder)) co_return;
  Log::Info("子包完整性出现缺陷，正在删除子包文件夹：" + folder);
  co_await FiDi::DeleteAsync(folder);
}

Text SubAppManageUtil::ArchivesFolder(std::string_view id) {
  return fmt::format("{}/dl_temp/{}", Engine::App::TemporaryCachePath(), id);
}

SubAppVersionInfoPtr SubAppManageUtil::LoadVersion(const Text& folder, const Text& fileName) {
  return LoadVersion(folder, fileName, false);
}
SubAppVersionInfoPtr SubAppManageUtil::LoadVersionQuick(const Text& folder, const Text& fileName) {
  return LoadVersion(folder, fileName, true);
}
// A missing name means "app.version.json". The folder is checked before the file, so a version
// file left in an incomplete folder is ignored; ReadVersion is the one that reads it anyway.
SubAppVersionInfoPtr SubAppManageUtil::LoadVersion(const Text& folder, const Text& fileName, bool quick) {
  const Text file = PathUtil::Combine(folder, fileName.IsEmpty() ? FILE_NAME_VERSION : fileName);
  if (!IsValid(folder, quick) || !FileExists(file)) return std::make_shared<SubAppVersionInfo>();
  const Text json = ReadAllText(file);
  Log::Info("[LoadVersion] " + json);
  return SubAppVersionInfo::FromJson(LMJson::Deserialize(json));
}

SubAppVersionInfoPtr SubAppManageUtil::ReadVersion(const Text& folder) {
  const Text file = PathUtil::Combine(folder, FILE_NAME_VERSION);
  // FromJson is given none when the file is missing, so the caller gets an object in that case
  // too.
  return SubAppVersionInfo::FromJson(FileExists(file) ? LMJson::Deserialize(ReadAllText(file)) : nullptr);
}

void SubAppManageUtil::WriteVersion(const SubAppVersionInfoPtr& version, const Text& path) {
  if (!version) throw ArgumentNullException("version");
  if (path.IsEmpty()) throw ArgumentNullException("path");
  FiDi::WriteAllText(path, version->ToJson());
}

// With the project code "abc", "launchOptions.abc.json" goes before "launchOptions.json". The
// choice depends on existence alone: if the first file is there but gives no JSON, the second
// isn't tried.
std::shared_ptr<LMJsonDictionary> SubAppManageUtil::ReadLaunchOptions(const Text& folder) {
  const ISubAppManagerPtr manager = SubAppSystem::Manager();
  const Text projectCode = manager ? manager->ProjectCode() : CorlaCfg::App()["project_code"];
  Text file = PathUtil::Combine(folder, fmt::format("launchOptions.{}.json", projectCode));
  if (!FileExists(file)) file = PathUtil::Combine(folder, FILE_NAME_LAUNCH_OPTIONS);
  if (!FileExists(file)) {
    Log::Info("在子包目录下没有options.json");
    return nullptr;
  }
  const LMJsonObjectPtr options = LMJson::Deserialize(ReadAllText(file));
  if (!options) Log::Error("无法读取子包目录下的options.json");
  return options ? options->AsDictionary() : nullptr;
}

// The main sub-app and the running one already know their resource root, so the places are looked
// up only for others. If the two places are the same, there is nothing to choose; otherwise the
// whole one is used when it is embedded, and the downloaded one if not.
Text SubAppManageUtil::GetVideoOwner(const Text& id) {
  if (id == MainSubAppFolder::SUBAPP_ID) return MainSubAppFolder::ResourceRoot();
  if (const auto running = SubAppSystem::Running(); running && running->Id() == id) {
    return running->LaunchArgs()->ResourceRoot;
  }
  const SubAppPlaces places = SubAppPlaces::Of(id);
  if (places.whole == places.downloaded) return places.whole;
  Log::Info("子包文件夹是无效的,尝试使用内置子包路径加载视频");
  if (places.IsEmbedded()) return places.whole;
  Log::Info("内置子包路径也是无效的,回滚使用普通子包路径");
  return places.downloaded;
}

// For "zht" this first tries "res#lang_zh/video/zht": the outer folder is shared, but the inner
// one keeps the language asked for. The last path, under "res", is returned without a check, so
// the caller must expect a folder that doesn't exist.
Text SubAppManageUtil::GetVideoRootPath(const Text& id, const Text& language) {
  const Text lang = Unicode::ToLower(language.IsEmpty() ? Pivra::Device::Language() : language);
  const Text root = GetVideoOwner(id);
  if (lang == "default") return PathUtil::Build(root, {"video", "default"});

  for (const std::string& folder : LanguageFolders(lang)) {
    const Text videos = PathUtil::Build(root, {folder, "video", lang});
    if (DirectoryExists(videos)) return videos;
  }
  return PathUtil::Build(root, {"res", "video", lang});
}

// The order is the order of search. "zht" gives "res#lang_zh", and "id" gives "res#lang_id" and
// then "res#lang_in". The comparison is exact, so pass the language in lower case, as
// GetVideoRootPath does.
std::vector<std::string> SubAppManageUtil::LanguageFolders(std::string_view language) {
  std::vector<std::string> folders{fmt::format("{}{}", LANGUAGE_FOLDER, language == "zht" ? "zh" : language)};
  if (language == "id") folders.push_back(fmt::format("{}in", LANGUAGE_FOLDER));
  return folders;
}

int32_t SubAppManageUtil::GetCurrentSubAppJitFlags() {
  try {
    const auto running = SubAppSystem::Running();
    if (!running) return 0;
    // Thrown for the catch below, so that missing options are logged and end in 0. No running
    // sub-app and no "jitFlags" entry also give 0, but silently.
    if (!running->LaunchArgs()->Options) throw NullReferenceException();
    const LMJsonObjectPtr flags = running->LaunchArgs()->Options->Get("jitFlags");
    return flags ? flags->AsInt() : 0;
  } catch (...) {
    Log::Exception();
    return 0;
  }
}

// A folder at the path isn't a file, so this gives false for it, and DirectoryExists does the
// reverse.
bool SubAppManageUtil::FileExists(const Text& path) { return FiDi::Exists(path).IsFile(); }
bool SubAppManageUtil::DirectoryExists(const Text& path) { return FiDi::Exists(path).IsDirectory(); }
Text SubAppManageUtil::ReadAllText(const Text& path) { return FiDi::ReadAllText(path); }
StreamPtr SubAppManageUtil::OpenRead(const Text& path) { return FiDi::Open(path, false); }
FiDi::Texts SubAppManageUtil::GetFiles(const Text& path) {
  return FiDi::GetFiles(path, "*", SearchOption::AllDirectories);
}

}  // namespace App::Main
