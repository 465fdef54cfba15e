/*
 * Carries out a scene switch by creating and starting a whole sub-app with the target scene as its
 * entry; End then waits until that start is over.
 */
#include "host/launch/scenes/sub_app_startup_scene_switch_session.h"

#include "host/lifecycle/sub_app_system.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using App::Main::SubApp;
using App::Main::SubAppPtr;
using App::Main::SubAppSystem;

Task<> SubAppStartupSceneSwitchSession::Begin() {
  const auto self = shared_from_this();
  const SubAppPtr subApp = co_await SubAppSystem::CreateAsync(_subAppId);
  if (!subApp) throw NullReferenceException(fmt::format("There is no sub-app {}.", _subAppId));
  // Set only once the sub-app exists, so End returns at once when creating it has failed.
  _subApp = subApp;
  subApp->LaunchArgs()->EntryResKey = _targetScene;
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
  // The refusal comes as a failed task, so the caller meets it on awaiting, not at the call.
  return Task<Res::ISceneResPtr>::Failed(NotSupportedException().Share());
}

}  // namespace Pivra::Impl::Scene::Nimbra
