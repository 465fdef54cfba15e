/*
 * Shows and removes the scene of an interaction by calling the story's hot code by name, and
 * leaves the sub-app. `Launch` finds the class for the scene, notes the domain and starts `Load`,
 * whose task stays in the `SubScene`. `Unload` waits for that same task and passes its result back
 * to the hot code.
 */
#include "host/story/common/sub_scene.h"

#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/lifecycle/message_names.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/story/common/story_model.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using namespace Brannock;
using App::Main::SubAppPtr;
using App::Main::SubAppSystem;

namespace {

// The parameters are taken by value because the coroutine goes on after `Launch` has returned,
// when references to its arguments could be dead.
Task<Value> Load(IDomainShellPtr domain, Text type, Text sceneKey, Pivra::Scene::ISwitchSceneAnimationPtr animation) {
  const ITypeShellPtr helper = domain ? domain->GetType("Brannock.SSceneHelper") : nullptr;
  const MethodInfo* launch = ILReflectCache::GetMethod(helper, "EasyLaunchSubScene", 3);
  if (!launch) throw InvalidOperationException("The story's code has no Brannock.SSceneHelper.");
  const Value launched = helper->Invoke(launch, {}, Arguments{type, sceneKey, animation});
  const Value info = co_await launched.As<Task<Value>>();
  if (info.IsNone()) throw InvalidOperationException(fmt::format("{} wasn't loaded.", sceneKey));
  co_return info;
}

}  // namespace

std::shared_ptr<SubScene> SubScene::Launch(const Text& sceneKey,
                                           const Pivra::Scene::ISwitchSceneAnimationPtr& animation) {
  const Text* type = StoryModel::TypeMapping()->Find(sceneKey);
  if (!type) {
    throw KeyNotFoundException(fmt::format("The story's code has no StoryModel.AddTypeMapping for {}.", sceneKey));
  }
  const auto scene = std::make_shared<SubScene>();
  const SubAppPtr subApp = SubAppSystem::Running();
  // Without a domain `_domain` stays null. `Load` then fails, so the error comes out of `Loading`
  // and not out of `Launch`.
  if (subApp && subApp->Domain()) scene->_domain = subApp->Domain()->ILDomain();
  scene->_loading = Load(scene->_domain, *type, sceneKey, animation);
  return scene;
}

Task<> SubScene::Unload(std::shared_ptr<SubScene> scene) {
  Value info;
  try {
    info = co_await scene->_loading;
  } catch (...) {
    co_return;  // whoever launched it knows
  }
  // Only a successful load gets here, so `_domain` isn't null. It is the domain that loaded the
  // scene, even if another sub-app is running by now.
  const ITypeShellPtr type = scene->_domain->GetType("Brannock.EasySubSceneInfo");
  if (const MethodInfo* unload = ILReflectCache::GetMethod(type, "Unload", 0)) type->Invoke(unload, info);
}

namespace {

Task<> LeaveWhenIdle(SubAppPtr subApp) {
  while (Pivra::Scene::HasSession()) co_await Yield();
  // Asked again after the wait, because the sub-app may have ended or given way to another one
  // that mustn't get this `Quit`.
  if (SubAppSystem::Running() == subApp) subApp->Caster()->Send(Enum(App::Main::MessageNames::Quit));
}

}  // namespace

bool LeaveSubApp() {
  const SubAppPtr subApp = SubAppSystem::Running();
  if (!subApp) return false;
  Forget(LeaveWhenIdle(subApp));
  // False only for a root sub-app with no scene change under way.
  return !subApp->IsRoot() || Pivra::Scene::HasSession();
}

}  // namespace Lumora::Nimbra::Story
