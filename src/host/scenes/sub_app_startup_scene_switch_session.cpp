#include "host/scenes/sub_app_startup_scene_switch_session.h"

#include "host/lifecycle/sub_app_system.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using App::Main::SubApp;
using App::Main::SubAppEntryData;
using App::Main::SubAppEntryDataPtr;
using App::Main::SubAppPtr;
using App::Main::SubAppSystem;

namespace {

/// Out of a game there is always a way, even if the game has changed what its host needs to find the next one. Whoever has
/// asked for the switch may try another one first.
Task<> LeaveAnotherWay() {
  co_await Delay(0.5);
  const SubAppPtr running = SubAppSystem::Running();
  const bool isAway = running && running->IsRoot();
  if (!::Pivra::Scene::HasSession() && !isAway) SubAppSystem::GotStuck()(running);
}

}  // namespace

Task<> SubAppStartupSceneSwitchSession::Begin() {
  const auto self = shared_from_this();
  SubAppPtr subApp;
  try {
    subApp = co_await SubAppSystem::CreateAsync(_subAppId);
    if (!subApp) throw NullReferenceException(fmt::format("There is no sub-app {}.", _subAppId));
  } catch (...) {
    Forget(LeaveAnotherWay());
    throw;
  }
  _subApp = subApp;
  const auto args = subApp->LaunchArgs();
  args->EntryResKey = _targetScene;
  if (!subApp->GetEntry(_targetScene)) {  // the user was in a scene that the sub-app never begins with
    std::vector<SubAppEntryDataPtr> entries(args->Entries.begin(), args->Entries.end());
    entries.push_back(std::make_shared<SubAppEntryData>(SubAppEntryData{.resKey = _targetScene}));
    args->Entries = Array<SubAppEntryDataPtr>(std::span<const SubAppEntryDataPtr>(entries));
  }
  co_await subApp->StartupAsync(Animation);
}

Task<> SubAppStartupSceneSwitchSession::End() {
  const auto self = shared_from_this();
  while (_subApp &&
         (_subApp->State() == SubApp::StateValue::Loaded || _subApp->State() == SubApp::StateValue::Starting)) {
    co_await Delay(0.1);
  }
}

Task<Res::ISceneResPtr> SubAppStartupSceneSwitchSession::BeginAdditive() {
  return Task<Res::ISceneResPtr>::Failed(NotSupportedException().Share());
}

}  // namespace Pivra::Impl::Scene::Nimbra
