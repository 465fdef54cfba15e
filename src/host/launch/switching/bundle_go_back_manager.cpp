/*
 * Turns a sub-app's "Back" and "Quit" into scene switches, with a fallback at each stage. Back
 * begins an ordinary session while the newest module scene isn't known to belong to another
 * sub-app, and otherwise becomes Quit. Quit tries the go-back manager's way out and, failing that,
 * launches the main sub-app. An exception caught on the way is logged and leads to the next
 * fallback.
 */
#include "host/launch/switching/bundle_go_back_manager.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;
using Pivra::Impl::Scene::Nimbra::SceneGoBackInfo;
using Pivra::Impl::Scene::Nimbra::SceneGoBackInfoPtr;
using Switch = Pivra::Scene;

namespace {

/// Whether the user stays when the manager gives no session. Out of a game there is always a way.
bool IsLastPlace(const std::shared_ptr<Switch::ISceneGoBackManager>& manager) {
  const SubAppPtr running = SubAppSystem::Running();
  return (running && running->IsRoot()) || (manager && manager->Peek(Switch::Tag::Normal));
}

}  // namespace

Switch::ISwitchSessionPtr BundleGoBackManager::SubAppGoBack(const Switch::ISwitchSceneAnimationPtr& anim) {
  if (!_current) return GoRoot(anim);
  // Copied so that the predicate doesn't depend on _current. With the history A1, A2, B1 and B
  // current, B1 is passed over and A2 is chosen.
  const Text current = _current->SubAppId();
  return GoBackInternal([current](SceneGoBackInfoPtr entry) { return entry->SubAppId() != current; }, anim);
}

void BundleCastingHandler::OnBack(const Value& data) {
  if (Switch::HasSession()) return Log::Info("当前场景跳转未结束,忽略Back请求");
  const SubAppPtr running = SubAppSystem::Running();
  const Text current = running ? running->Id() : Text();
  try {
    const auto manager = Switch::GoBackManager();
    // Null also when the entry is of another type, which then counts as no previous module.
    const auto previous =
        std::dynamic_pointer_cast<SceneGoBackInfo>(manager ? manager->Peek(Switch::Tag::Module) : nullptr);
    // In "game", a previous module of "game" takes this branch, while one of "main" goes straight
    // to OnQuit.
    if (!previous || previous->SubAppId().IsEmpty() || previous->SubAppId() == current) {
      const Switch::ISwitchSessionPtr session = Switch::GoBackSession(AnimationIn(data));
      if (session) return Forget(Switch::BeginSession(session));
      if (IsLastPlace(manager)) return;
    }
  } catch (...) {
    Log::Exception();  // a game's own manager mustn't keep anybody in
  }
  OnQuit(data);
}

void BundleCastingHandler::OnQuit(const Value& data) {
  if (Switch::HasSession()) return Log::Info("当前场景跳转未结束,忽略Quit请求");
  Forget(Quit(data, _mainSubAppId));
}

// The parameters are taken by value because the coroutine can outlive the call that started it.
Task<> BundleCastingHandler::Quit(Value data, Text mainSubAppId) {
  try {
    const auto manager = Switch::GoBackManager();
    const auto leading = std::dynamic_pointer_cast<AppMainGoBackManager>(manager);
    const Switch::ISwitchSessionPtr session = leading ? leading->SubAppGoBack(AnimationIn(data)) : nullptr;
    if (session) {
      co_await Switch::BeginSession(session);
      co_return;
    }
    // Staying put needs a manager that can lead out of sub-apps; with another kind, the main
    // sub-app is launched.
    if (leading && IsLastPlace(manager)) co_return;
    // Drops the history, which would otherwise still hold the scenes from before the launch.
    if (manager) manager->Clear();
  } catch (...) {
    Log::Exception();
  }
  // There is no other way, or the sub-app that it leads to has been deleted meanwhile.
  if (!Switch::HasSession()) co_await SubAppSystem::LaunchAsync(mainSubAppId, SubAppLaunchMode::Single);
}

}  // namespace App::Main
