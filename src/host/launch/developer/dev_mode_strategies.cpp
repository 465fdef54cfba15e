#include "host/launch/developer/dev_mode_strategies.h"

#include "engine/core/console.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "host/animation/keyframes/simple_animation_database.h"
#include "host/assets/content_catalogs.h"
#include "host/base/json/lm_json.h"
#include "host/hotcode/domains/interpreter_shells.h"
#include "host/launch/startup/launch_common.h"
#include "host/services/log/log.h"
#include "host/services/scene/scene.h"

namespace App::Main {

using namespace Brannock;
using namespace Engine;
using namespace Lumora::Corla;
using Lumora::Nimbra::Assets::ContentCatalogs;
using Pivra::Log;

namespace {

constexpr int32_t kCompileAtLoad = 2;  // the interpreter's flags

/// Relative to the working folder, as the project has it.
Text Config(std::string_view name) { return fmt::format("{}/{}", DevMode::CONFIG_FOLDER, name); }
Text Assembly(std::string_view name) { return fmt::format("{}/{}", DevMode::ASSEMBLY_FOLDER, name); }

/// None when there is no such file, or a blank one.
LMJsonObjectPtr ReadJson(const Text& path) {
  return Files::FileExists(path) ? LMJson::Deserialize(Unicode::Decode(ViewOf(Files::ReadAll(path)))) : nullptr;
}

bool IsOfTheProject(const SubAppPtr& subApp) { return subApp->Id() == DevMode::SUBAPP_ID || subApp->Id() == "main"; }

}  // namespace

SubAppPtr DevModeSubAppLoader::Load(const Text& subAppId, SubAppLaunchMode launchMode) {
  if (subAppId != DevMode::SUBAPP_ID) return _bundleLoader.Load(subAppId, launchMode);

  const Text ownOptions = Config("launchOptions.dev.json");
  const auto options = ReadJson(Files::FileExists(ownOptions) ? ownOptions : Config("launchOptions.json"));
  const auto entries = ReadJson(Config("entries.json"));
  auto arguments = std::make_shared<SubAppLaunchArgs>();
  if (entries) arguments->Entries = BundleSubAppLoader::ReadEntries(*entries);
  if (options) arguments->Options = options->AsDictionary();
  arguments->NoSceneSwitching = noSceneSwitching;
  return std::make_shared<SubApp>(
      DevMode::SUBAPP_ID, launchMode, arguments, SubAppVersionInfo::FromJson(ReadJson(Config("app.version.json"))));
}
Task<SubAppPtr> DevModeSubAppLoader::LoadAsync(Text, SubAppLaunchMode) { throw NotImplementedException(); }

HalvDomainPtr DevModeAppDomainLoader::Load(const Text& codeName) {
  if (codeName != DevMode::SUBAPP_ID) return _bundleLoader.Load(codeName);
  const Text path = Assembly("_Hotfix.dll");
  if (!Files::FileExists(path)) throw FileNotFoundException(path);
  return HalvDomain::RegisterAppDomain(codeName, Files::ReadAll(path), kCompileAtLoad);
}
Task<HalvDomainPtr> DevModeAppDomainLoader::LoadAsync(Text codeName) {
  if (codeName != DevMode::SUBAPP_ID) co_return co_await _bundleLoader.LoadAsync(codeName);
  co_return Load(codeName);
}

IDomainShellPtr DevModeDaemonAppDomainLoader::Load() {
  const Text path = Assembly("_Daemon.dll");
  if (!Files::FileExists(path)) {
    Console::Info("FileNotFoundException: " + path);
    return nullptr;
  }
  return InterpreterDomainShell::Load(path, Files::ReadAll(path), kCompileAtLoad);
}
Task<IDomainShellPtr> DevModeDaemonAppDomainLoader::LoadAsync() { throw NotImplementedException(); }

Task<> DevModePreloadingResLoader::Preload(SubAppPtr subApp) {
  if (!IsOfTheProject(subApp)) return _bundleLoader->Preload(subApp);
  ContentCatalogs::Clear();
  LaunchCommon::LoadSimpleAnimationLibrary(subApp->Id(), DevMode::CONFIG_FOLDER);
  return Task<>::Completed();
}
Task<> DevModePreloadingResLoader::UnloadAll(SubAppPtr subApp) {
  if (!IsOfTheProject(subApp)) return _bundleLoader->UnloadAll(subApp);
  ContentCatalogs::Clear(subApp->Id());
  Lumora::Nimbra::SimpleAnim::SimpleAnimationDatabase::Clear(subApp->Id());
  return Task<>::Completed();
}

void DevModeSubAppStartingStageHandler::Handle(const SubAppPtr& subApp) {
  const auto first = subApp->GetEntry(nullptr);
  if (!first) return;
  Log::Error(
      "The open scene has no key in a catalog. Coming back from another sub-app will lead to the first entry of "
      "entries.json: " +
      first->resKey);
  using Switch = Pivra::Scene;
  Switch::SetCurrentSceneTag(first->resKey, Switch::LoadFrom::AssetBundle, Switch::Tag::Normal);
}
Task<> DevModeSubAppStartingStageHandler::HandleAsync(SubAppPtr) { throw NotSupportedException(); }

}  // namespace App::Main
