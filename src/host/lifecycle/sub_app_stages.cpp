// The way of a sub-app through its stages: the start, up to a ready entry scene, and the unloading.

#include "engine/core/stand_in.h"
#include "engine/hot/domain.h"
#include "engine/scene/patience.h"
#include "engine/scene/scene.h"
#include "engine/tasks/cancellation.h"
#include "engine/tweens/tween.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/world/scene_launcher.h"
#include "host/hotcode/world/scene_world.h"
#include "host/lifecycle/scene_code.h"
#include "host/lifecycle/startup_options_loader.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/services/scene/middlewares.h"

namespace App::Main {

using namespace Brannock;
using namespace Engine;
using namespace Lumora::Corla;
using Pivra::Cast;
using Pivra::Log;
using SceneService = Pivra::Scene;
using Phase = SceneService::MiddlewareProcessPhase;

namespace {

constexpr double kPatience = 5;  // in seconds, with what a game still does when it ends

/// Domains of sub-apps whose unloading failed before their domain's turn. They would keep the id from starting again.
std::vector<HalvDomainPtr>& Leftovers() {
  static auto& domains = *new std::vector<HalvDomainPtr>();
  return domains;
}

/// Hot code may give the member of an enumeration or its number.
template <class E>
E MemberOf(const Value& value) {
  return value.Is<int32_t>() ? static_cast<E>(value.As<int32_t>()) : value.As<E>();
}

/// What the games that go have installed has no part in the way to the next one.
void LeaveOthers(const SubApp& next) {
  for (const SubAppPtr& other : SubAppSystem::LoadedSubApps()) {
    if (other.get() == &next || other->LaunchMode() != SubAppLaunchMode::Single || !other->Domain()) continue;
    other->Domain()->ILDomain()->Raw()->Leave();
  }
}

void DropLeftovers() {
  for (const auto& domain : std::exchange(Leftovers(), {})) HalvDomain::UnRegisterAppDomain(domain);
}

}  // namespace

Task<> SubApp::HandleStage(SubAppStageValue stageVal) {
  auto self = shared_from_this();
  const auto handlers = _stageHandlers;
  for (const auto& handler : handlers) {
    if (!IsAlive(handler) || handler->Stage() != stageVal) continue;
    try {
      if (!handler->IsAsync()) {
        handler->Handle(self);
        continue;
      }
      const Task<> work = handler->HandleAsync(self);
      const bool isLastOfGame =
          stageVal >= SubAppStageValue::Destroying && std::dynamic_pointer_cast<IStandIn>(handler);
      if (!isLastOfGame || co_await WhenAny({work, Patience(kPatience)}) == 0) co_await work;
      else Log::Error("Nobody waits any longer for a last task of " + _id + ".");
    } catch (...) {
      Log::Exception();
    }
  }
}

SceneService::ISwitchSessionPtr SubApp::SwitchOfStart() const {
  return _startupSession ? _startupSession->Resolve<SceneService::ISwitchSession>() : nullptr;
}

void SubApp::SetSwitchOfStart(const SceneService::ISwitchSessionPtr& session) {
  const HotCode::HostWork work;  // it isn't the game's that asks for the start
  if (session) _startupSession->Set<SceneService::ISwitchSession>().ToSingleInstance(session);
  else if (_startupSession) _startupSession->Remove<SceneService::ISwitchSession>();
}

Task<> SubApp::StartupAsync(SceneService::ISwitchSceneAnimationPtr animation) {
  auto self = shared_from_this();
  if (_state != StateValue::Loaded) co_return;
  _state = StateValue::Starting;
  _startupSession = std::make_shared<Pellix>();

  if (_launchArgs->NoSceneSwitching) {
    const Text scene = Engine::Scene::Active()->Path();
    co_await StartupBeforeSceneLoads(scene);
    co_await StartupAfterSceneLoaded(scene);
    co_return;
  }
  auto entry = GetEntry(_launchArgs->EntryResKey);
  if (!entry) {
    Log::Info("当前subapp: " + _id + " 没有找到入口场景！");
    co_return;
  }

  if (_launchMode == SubAppLaunchMode::Single && !SceneService::IsSwitching()) LeaveOthers(*this);
  auto session = SceneService::GetOrCreateSession(
      entry->resKey, SceneService::LoadFrom::AssetBundle, SceneService::Tag::Normal, animation);
  if (!session) throw InvalidOperationException("The scene service isn't there: no sub-app can start.");
  session->SetLeaveLoadingMode(SceneService::LeaveLoadingMode::Manual);
  SetSwitchOfStart(session);
  using Step = Delegate<Task<>(SceneService::ISwitchSessionPtr)>;
  session->AddMiddleware(std::make_shared<SceneService::ActionMiddleware>(
      Action<>([self] { Forget(self->BeforeStart()); }), Phase::BeforeUnloadPrevious));
  session->AddMiddleware(std::make_shared<SceneService::AsyncActionMiddleware>(
      Step([self](const auto& at) { return self->StartupBeforeSceneLoads(at->TargetScene()); }),
      Phase::BeforeLoadTarget));
  session->AddMiddleware(std::make_shared<SceneService::AsyncActionMiddleware>(
      Step([self](const auto& at) { return self->StartupAfterSceneLoaded(at->TargetScene()); }),
      Phase::AfterLoadTarget));
  try {
    co_await SceneService::BeginSession(session);
  } catch (...) {
    SetSwitchOfStart(nullptr);
    if (!_unloading) SubAppSystem::GotStuck()(self);
    throw;
  }
  if (!_domain && !_unloading) SubAppSystem::GotStuck()(self);
}

Task<> SubApp::BeforeStart() {
  co_await HandleStage(SubAppStageValue::BeforeStart);
  if (_launchMode == SubAppLaunchMode::Multiple) co_return;  // the game beside it may wait for its tweens
  Log::Info("Tween.KillAll");
  Tweens::AbandonAll();
}

Task<> SubApp::StartupBeforeSceneLoads(Text) {
  auto self = shared_from_this();
  Log::Info("SubApp: " + _id + "@" + (_versionInfo ? _versionInfo->ToString() : Text()));
  SWorld::SwitchScene(nullptr);
  co_await SubAppSystem::TrySwitch(self);
  ThrowIfUnloaded();
  // Unloading an earlier record of the same id has killed the caster that both had.
  if (Cast::Get(_id, false) != _caster) _caster = Cast::Get(_id, true);

  co_await HandleStage(SubAppStageValue::Starting);
  const auto strategies = SubAppSystem::IOC();
  ThrowIfUnloaded();
  if (auto preloader = strategies->Resolve<ISubAppResPreloader>()) co_await preloader->Preload(self);
  ThrowIfUnloaded();
  co_await HandleStage(SubAppStageValue::StartDomainLoading);
  ThrowIfUnloaded();

  DropLeftovers();
  _domain = co_await HalvDomain::LoadAsync(_id, strategies->Resolve<IAppDomainLoader>());
  if (_unloading) HalvDomain::UnRegisterAppDomain(_domain);
  ThrowIfUnloaded();
  if (!_domain) {
    Log::Error("无法通过SubAppSystem加载名为：" + _id + " 的程序集！");
    co_return;
  }
  if (IsRoot()) _domain->ILDomain()->Raw()->SetMain();
  if (auto handler = strategies->Resolve<ISubAppCastingHandler>()) handler->AddListeners(_caster);
  co_await _domain->RunStartup(std::make_shared<SubAppStartupOptionsLoader>(_launchArgs->Options), _caster);
  ThrowIfUnloaded();
  CheckRedirect();
}

void SubApp::ThrowIfUnloaded() const {
  if (_unloading) throw OperationCanceledException({}, "The sub-app " + _id + " has been ended while it started.");
}

void SubApp::CheckRedirect() {
  auto session = SwitchOfStart();
  if (!session) return;
  auto startup = _domain->ILDomain()->GetType(HalvDomain::StartupClassName);
  if (!startup || !ILReflectCache::GetMethod(startup, "CheckRedirectEntry", 1)) return;
  const Value answer = ILReflectCache::Invoke(startup, nullptr, "CheckRedirectEntry", {session->TargetScene()});
  if (answer.IsNone()) return;
  const auto redirect = answer.As<Array<Value>>();
  if (redirect.Length() < 2) return;
  const Text sceneName = redirect[0].As<Text>();
  const auto loadFrom = MemberOf<SceneService::LoadFrom>(redirect[1]);
  const auto tag = redirect.Length() > 2 ? MemberOf<SceneService::Tag>(redirect[2]) : session->Tag();
  if (sceneName == session->TargetScene()) return;
  Log::Info("检测到子包初始化入口重定向至：" + sceneName);
  SceneService::SessionRedirect(session, sceneName, loadFrom, tag);
}

Task<> SubApp::StartupAfterSceneLoaded(Text sceneName) {
  auto self = shared_from_this();
  ThrowIfUnloaded();
  if (!_domain) {
    co_await LeaveLoadingScene();  // nobody else would, and it would stay for ever
    co_return;
  }
  co_await HandleStage(SubAppStageValue::StartSceneLoading);
  ThrowIfUnloaded();
  auto scene = HalvSceneLauncher::TryLaunch(sceneName, _domain->ILDomain());
  if (!scene) {
    Log::Error("当前子包: " + _id + " 程序集中没有对应场景的可执行代码: scenePath: \"" + sceneName + "\"");
    co_await EndStartupSession();
  } else if (IsSceneReady(scene).value_or(false)) {
    co_await EndStartupSession();
  } else {
    _domain->Bridge()->Caster()->Add(
        Enum(Bridging::HalvBridgingMessages::SceneReady), {shared_from_this(), &SubApp::EndStartupSessionByEvent});
  }
}

void SubApp::EndStartupSessionByEvent() {
  _domain->Bridge()->Caster()->Remove(
      Enum(Bridging::HalvBridgingMessages::SceneReady), {shared_from_this(), &SubApp::EndStartupSessionByEvent});
  Forget(EndStartupSession());
}

Task<> SubApp::LeaveLoadingScene() {
  auto self = shared_from_this();
  const auto session = SwitchOfStart();
  if (!session) co_return;
  try {
    co_await session->End();
  } catch (...) {
    Log::Exception();  // the scene is there all the same
  }
  SetSwitchOfStart(nullptr);
}

Task<> SubApp::EndStartupSession() {
  auto self = shared_from_this();
  co_await LeaveLoadingScene();
  if (_state == StateValue::Unloaded) co_return;
  _state = StateValue::Running;
  if (auto ended = std::exchange(_startupSession, nullptr)) ended->Dispose();
  Forget(HandleStage(SubAppStageValue::Started));
}

Task<> SubApp::UnloadAsyncInternal() {
  if (!_unloading) {
    const TaskSource<> unloaded;
    _unloading = unloaded.Get();
    Forget(Unload(unloaded));
  }
  return _unloading;
}

Task<> SubApp::Unload(TaskSource<> unloaded) {
  auto self = shared_from_this();
  ErrorPtr failure;
  try {
    co_await HandleStage(SubAppStageValue::Destroying);
    _onDispose.Trigger(self);
    if (auto preloader = SubAppSystem::IOC()->Resolve<ISubAppResPreloader>()) co_await preloader->UnloadAll(self);
    if (_domain) HalvDomain::UnRegisterAppDomain(_domain);
    _ioc->Dispose();
    Cast::Kill(_caster);
    co_await HandleStage(SubAppStageValue::Destroyed);
  } catch (...) {
    failure = CurrentError();
    if (_domain) Leftovers().push_back(_domain);
  }
  _state = StateValue::Unloaded;
  Forget(LeaveLoadingScene());  // a sub-app that was still starting can't do so any more
  if (failure) unloaded.SetError(failure);
  else unloaded.SetResult();
}

}  // namespace App::Main
