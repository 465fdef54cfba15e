#include "host/lifecycle/sub_app_system.h"

#include <algorithm>

#include "engine/core/slow_assert.h"
#include "engine/core/stand_in.h"
#include "engine/scene/hot_code.h"
#include "host/lifecycle/scene_middlewares.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using Pivra::Log;
using Pivra::Scene;

namespace {

struct Registry {
  std::vector<SubAppPtr> loaded;
  std::vector<ISubAppStageHandlerPtr> stageHandlers;
  SubAppPtr current;
  Event<SubAppPtr> gotStuck;
};

Registry& State() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static Registry state;
  return state;
}

const SubAppSystem::IOCShellPtr& Shell() {
  static const auto shell = std::make_shared<SubAppSystem::IOCShell>();
  return shell;
}

template <class T>
void SetStrategy(const SubAppSystem::IOCShellPtr& shell, const std::shared_ptr<T>& strategy) {
  if (strategy) shell->IOC()->Set<T>(nullptr, true).ToSingleInstance(strategy);
  else shell->IOC()->Remove<T>();
}

/// The way back to the main sub-app leads through nothing that a game has installed or removed.
ISubAppLoaderPtr LoaderFor(const Text& subAppId) {
  if (!SubApp::IsRoot(subAppId)) return SubAppSystem::Loader();
  const HotCode::HostWork work;
  return SubAppSystem::Loader();
}

Task<> LogFailure(Task<> work) {
  try {
    co_await work;
  } catch (...) {
    Log::Exception();
  }
}

Task<> LaunchEntry(Text subAppId, int32_t entryIndex) {
  auto subApp = co_await SubAppSystem::CreateAsync(subAppId);
  if (!subApp) {
    Log::Error("不存在subAppId名为：\"" + subAppId + "\"的子包");
    co_return;
  }
  const auto& arguments = subApp->LaunchArgs();
  const auto entries = arguments->Entries.Span();
  if (entryIndex >= 0 && static_cast<size_t>(entryIndex) < entries.size() && entries[entryIndex]) {
    arguments->EntryResKey = entries[entryIndex]->resKey;
  }
  co_await subApp->StartupAsync();
}

}  // namespace

SubAppSystem::IOCShell::IOCShell() {
  Scene::AddDefaultMiddleware(std::make_shared<HalvSceneSwitchingMiddleware>());
  Scene::AddDefaultMiddleware(std::make_shared<HalvUnloadCurrentSceneMiddleware>());
}

void SubAppSystem::Configure(const Action<IOCShellPtr>& configure) {
  if (configure) configure(Shell());
}
std::shared_ptr<Pellix> SubAppSystem::IOC() { return Shell()->IOC(); }

ISubAppLoaderPtr SubAppSystem::Loader() {
  auto loader = IOC()->Resolve<ISubAppLoader>();
  if (!loader) throw NullReferenceException("请提前设置好SubAppLoader");
  return loader;
}
ISubAppManagerPtr SubAppSystem::Manager() { return IOC()->Resolve<ISubAppManager>(); }
ISubAppManagerPtr SubAppSystem::RequireManager() {
  auto manager = Manager();
  if (!manager) throw NullReferenceException("There is no sub-app manager.");
  return manager;
}

void SubAppSystem::AddGlobalStageHandler(const ISubAppStageHandlerPtr& handler) {
  if (!handler) throw ArgumentNullException("handler");
  auto& handlers = State().stageHandlers;
  std::erase_if(handlers, [](const auto& each) { return !IsAlive(each); });  // those of sub-apps that have ended
  if (std::ranges::find(handlers, handler) == handlers.end()) handlers.push_back(handler);
}
void SubAppSystem::RemoveGlobalStageHandler(const ISubAppStageHandlerPtr& handler) {
  std::erase(State().stageHandlers, handler);
}
const std::vector<ISubAppStageHandlerPtr>& SubAppSystem::GlobalStageHandlers() { return State().stageHandlers; }

const std::vector<SubAppPtr>& SubAppSystem::LoadedSubApps() { return State().loaded; }
SubAppPtr SubAppSystem::GetSubApp(const Text& subAppId) {
  const auto& loaded = State().loaded;
  const auto found = std::ranges::find(loaded, subAppId, [](const auto& subApp) { return subApp->Id(); });
  return found == loaded.end() ? nullptr : *found;
}
const SubAppPtr& SubAppSystem::CurrentSubApp() { return State().current; }
void SubAppSystem::SetCurrentSubApp(const SubAppPtr& value) { State().current = value; }
bool SubAppSystem::IsCurrentValid() { return IsSubAppValid(State().current); }
SubAppPtr SubAppSystem::Running() {
  if (IsCurrentValid()) return State().current;
  const auto& loaded = State().loaded;
  const auto left = std::find_if(loaded.rbegin(), loaded.rend(), [](const SubAppPtr& subApp) {
    return subApp->State() == SubApp::StateValue::Running;
  });
  return left == loaded.rend() ? nullptr : *left;
}
bool SubAppSystem::IsSubAppValid(const SubAppPtr& subApp) {
  return subApp && subApp->State() != SubApp::StateValue::Unloaded;
}

SubAppPtr SubAppSystem::StartedBy(const Scene::ISwitchSessionPtr& session) {
  const auto& loaded = State().loaded;
  const auto found = std::ranges::find_if(loaded, [&](const SubAppPtr& subApp) {
    const auto& start = subApp->StartupSession();
    return start && start->Resolve<Scene::ISwitchSession>() == session;
  });
  return found == loaded.end() ? nullptr : *found;
}
Event<SubAppPtr>& SubAppSystem::GotStuck() { return State().gotStuck; }

Task<SubAppPtr> SubAppSystem::CreateAsync(Text subAppId, SubAppLaunchMode launchMode) {
  auto loader = LoaderFor(subAppId);
  SubAppPtr subApp;
  if (loader->IsAsyncLoader()) {
    subApp = co_await loader->LoadAsync(subAppId, launchMode);
  } else {
    const HotCode::HostWork work;  // a game's own services may not find what it leads to
    subApp = loader->Load(subAppId, launchMode);
  }
  if (subApp) State().loaded.push_back(subApp);
  co_return subApp;
}
Task<SubAppPtr> SubAppSystem::LaunchAsync(Text subAppId, Scene::ISwitchSceneAnimationPtr anim,
                                          SubAppLaunchMode launchMode) {
  auto subApp = co_await CreateAsync(subAppId, launchMode);
  if (!subApp) throw NullReferenceException("There is no sub-app \"" + subAppId + "\" to launch.");
  co_await subApp->StartupAsync(anim);
  co_return subApp;
}
Task<SubAppPtr> SubAppSystem::LaunchAsync(Text subAppId, SubAppLaunchMode launchMode) {
  return LaunchAsync(std::move(subAppId), nullptr, launchMode);
}
void SubAppSystem::Launch(const Text& subAppId, const Scene::ISwitchSceneAnimationPtr& anim,
                          SubAppLaunchMode launchMode) {
  Forget(LogFailure(LaunchAsync(subAppId, anim, launchMode)));
}
void SubAppSystem::Launch(const Text& subAppId, SubAppLaunchMode launchMode) { Launch(subAppId, nullptr, launchMode); }
void SubAppSystem::Launch(const Text& subAppId, int32_t entryIndex) { Forget(LaunchEntry(subAppId, entryIndex)); }

Task<> SubAppSystem::TrySwitch(SubAppPtr subApp) {
  if (!subApp) throw ArgumentNullException("subApp");
  const auto& loaded = State().loaded;
  if (std::ranges::find(loaded, subApp) == loaded.end()) {
    throw InvalidOperationException("当前subapp并不存在与LoadedSubApps列表当初，请排查");
  }
  State().current = subApp;
  const auto hasToGo = [&](const SubAppPtr& other) {
    const bool isSingle = subApp->LaunchMode() == SubAppLaunchMode::Single;
    return other->Id() == subApp->Id() || (isSingle && other->LaunchMode() == SubAppLaunchMode::Single);
  };
  // Each unloading shortens the list, and others may do so meanwhile.
  for (size_t i = loaded.size(); i-- > 0;) {
    if (i >= loaded.size()) continue;
    auto other = loaded[i];
    if (other != subApp && hasToGo(other) && IsSubAppValid(subApp)) co_await UnloadAsync(other);
  }
}

Task<> SubAppSystem::UnloadAsync(SubAppPtr subApp) {
  const bool isAskedByGame = HotCode::Calling() != nullptr;
  if (IsSubAppValid(subApp)) co_await subApp->UnloadAsyncInternal();
  std::erase(State().loaded, subApp);
  if (State().current == subApp) State().current = nullptr;
  if (!isAskedByGame) co_return;
  MainThread::Post([subApp] {  // the game may have launched another one meanwhile
    if (State().loaded.empty()) GotStuck()(subApp);
  });
}
Task<bool> SubAppSystem::UnloadAsync(Text subAppId) {
  auto subApp = GetSubApp(subAppId);
  if (subApp) co_await UnloadAsync(subApp);
  co_return subApp != nullptr;
}
void SubAppSystem::Unload(const SubAppPtr& subApp) { Forget(LogFailure(UnloadAsync(subApp))); }
bool SubAppSystem::Unload(const Text& subAppId) {
  auto subApp = GetSubApp(subAppId);
  if (subApp) Unload(subApp);
  return subApp != nullptr;
}

ISubAppDownloadDetailPtr SubAppSystem::Download(const Text& subAppId) {
  auto manager = Manager();
  return manager ? manager->Download(subAppId) : nullptr;
}
bool SubAppSystem::IsInstalled(const Text& subAppId) {
  auto manager = Manager();
  return manager && manager->IsInstalled(subAppId);
}
void SubAppSystem::Delete(const Text& subAppId) {
  if (auto manager = Manager()) manager->Delete(subAppId);
}
Task<bool> SubAppSystem::NeedsUpdate(Text subAppId) {
  auto manager = Manager();
  co_return manager&& co_await manager->NeedsUpdate(subAppId);
}

void SubAppSystemIOCExtensions::SetAppDomainLoader(const SubAppSystem::IOCShellPtr& shell,
                                                   const std::shared_ptr<Brannock::IAppDomainLoader>& loader) {
  SetStrategy(shell, loader);
}
void SubAppSystemIOCExtensions::SetSubAppLoader(const SubAppSystem::IOCShellPtr& shell,
                                                const ISubAppLoaderPtr& loader) {
  SetStrategy(shell, loader);
}
void SubAppSystemIOCExtensions::SetResPreloader(const SubAppSystem::IOCShellPtr& shell,
                                                const ISubAppResPreloaderPtr& preloader) {
  SetStrategy(shell, preloader);
}
void SubAppSystemIOCExtensions::SetSubAppManager(const SubAppSystem::IOCShellPtr& shell,
                                                 const ISubAppManagerPtr& manager) {
  SetStrategy(shell, manager);
}
void SubAppSystemIOCExtensions::SetCastingHandler(const SubAppSystem::IOCShellPtr& shell,
                                                  const ISubAppCastingHandlerPtr& handler) {
  SetStrategy(shell, handler);
}

}  // namespace App::Main
