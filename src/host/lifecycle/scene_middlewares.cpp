/*
 * Two steps of a scene switch, both skipped for additive loads. Once the previous scene is
 * unloaded, the first sets the current code scene to null; once the target is loaded, the second
 * looks for its class in the running sub-apps' code and starts it. If that scene isn't ready yet,
 * a WaitForSceneReadyContext combines a caster message with polling to hold the step back.
 */
#include "host/lifecycle/scene_middlewares.h"

#include <ranges>

#include "engine/core/clock.h"
#include "host/hotcode/world/scene_launcher.h"
#include "host/hotcode/world/scene_world.h"
#include "host/lifecycle/scene_code.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Brannock;
using namespace Engine;
using Pivra::Log;
using Switch = Pivra::Scene;

Switch::MiddlewareProcessPhase HalvUnloadCurrentSceneMiddleware::ProcessPhase() const {
  return Switch::MiddlewareProcessPhase::AfterUnloadPrevious;
}
void HalvUnloadCurrentSceneMiddleware::Process(const Switch::ISwitchSessionPtr& session) {
  if (session->LoadSceneMode() != LoadSceneMode::Additive) SWorld::SwitchScene(nullptr);
}
Task<> HalvUnloadCurrentSceneMiddleware::ProcessAsync(Switch::ISwitchSessionPtr) { throw NotSupportedException(); }

Switch::MiddlewareProcessPhase HalvSceneSwitchingMiddleware::ProcessPhase() const {
  return Switch::MiddlewareProcessPhase::AfterLoadTarget;
}
void HalvSceneSwitchingMiddleware::Process(const Switch::ISwitchSessionPtr&) { throw NotImplementedException(); }

Task<> HalvSceneSwitchingMiddleware::ProcessAsync(Switch::ISwitchSessionPtr session) {
  if (session->LoadSceneMode() == LoadSceneMode::Additive || SubAppSystem::StartedBy(session)) co_return;
  const auto subApps = SubAppSystem::LoadedSubApps();
  bool wasTried = false;
  // Goes from the end of the list, so the later sub-app wins when several have a class for the
  // scene.
  for (const auto& subApp : std::views::reverse(subApps)) {
    if (subApp->State() != SubApp::StateValue::Running || !subApp->Domain()) continue;
    wasTried = true;
    auto scene = HalvSceneLauncher::TryLaunch(session->TargetScene(), subApp->Domain()->ILDomain());
    if (!scene) continue;
    const auto isReady = IsSceneReady(scene);
    if (!isReady) throw NullReferenceException("The scene's class doesn't tell whether it is ready.");
    if (!*isReady) {
      co_await std::make_shared<WaitForSceneReadyContext>(subApp->Caster(), subApp)->WaitForCompletion();
    }
    co_return;
  }
  // Without a running sub-app that has code, nothing was tried and nothing is logged.
  if (wasTried) {
    Log::Error("当前运行的所有子包程序集中没有对应场景的可执行代码: scenePath: \"" + session->TargetScene() + "\"");
  }
}

Task<> WaitForSceneReadyContext::WaitForCompletion() {
  auto self = shared_from_this();
  constexpr double kPoll = 0.1, kPatience = 10, kPause = 2.9;  // in seconds
  _caster->Add("SceneReady", {self, &WaitForSceneReadyContext::OnSceneReady});
  const double start = Clock::Seconds();
  while (!IsOver()) {
    co_await Delay(kPoll);
    // Past 10 s a round takes 0.1 + 2.9 = 3 s, so the first error comes after about 13 s, and the
    // end of the wait may be noticed up to 3 s late.
    if (Clock::Seconds() - start <= kPatience) continue;
    co_await Delay(kPause);
    Log::Error("当前场景尚未发送Ready()通知，请检查场景准备代码！");
  }
}

void WaitForSceneReadyContext::OnSceneReady() {
  auto self = shared_from_this();
  // Names the same object and method as Add did. The loop sees the flag at its next check.
  _caster->Remove("SceneReady", {self, &WaitForSceneReadyContext::OnSceneReady});
  _sceneReady = true;
}

}  // namespace App::Main
