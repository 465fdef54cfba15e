#include "host/scenes/scene_switch_session.h"

#include "engine/content/scene_loading.h"
#include "engine/core/guarded.h"
#include "engine/core/stand_in.h"
#include "engine/scene/hot_code.h"
#include "engine/scene/patience.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using ::Pivra::Scene;
using Phase = Scene::MiddlewareProcessPhase;
using Animation = Scene::ISwitchSceneAnimation;
using App::Main::SubApp;
using App::Main::SubAppSystem;
using SessionState = Scene::SwitchSessionState;
using Engine::LoadSceneMode;

namespace {

constexpr const char* kLoadingScene = "__Loading__";
constexpr double kPatience = 5;  // in seconds, with the animation of a game that ends

Task<> LoadLoadingScene() {
  const SceneOperationPtr loading = SceneLoading::LoadAsync(kLoadingScene, LoadSceneMode::Single);
  co_await *loading;
}

/// A switch that failed may have left the loading scene, which has no button. The game can show another scene then.
Task<> LeaveLoadingScene() {
  co_await Delay(0.5);
  if (Scene::HasSession() || Engine::Scene::Active()->Name() != kLoadingScene) co_return;
  const auto game = SubAppSystem::Running();
  if (game && game->State() == SubApp::StateValue::Running) SubAppSystem::GotStuck()(game);
}

/// Whole milliseconds: what is left of the last one doesn't count.
Task<> Stay(float seconds) {
  if (!(seconds > 0)) return Task<>::Completed();
  constexpr float kLongest = 2e9f;
  return Delay(static_cast<int32_t>(std::min(seconds * 1000, kLongest)) / 1000.0);
}

}  // namespace

Task<> SceneSwitchSession::Begin() { co_await BeginTask(LoadSceneMode::Single); }
Task<Res::ISceneResPtr> SceneSwitchSession::BeginAdditive() { return BeginTask(LoadSceneMode::Additive); }

Task<Res::ISceneResPtr> SceneSwitchSession::BeginTask(Engine::LoadSceneMode loadSceneMode) {
  const auto self = shared_from_this();
  if (_state != SessionState::Ready || std::exchange(_hasBegun, true)) {
    throw Scene::SwitchSceneAlreadyStartedException();
  }
  const bool isBegunByGame = HotCode::Calling() != nullptr;
  try {
    co_return co_await Switch(loadSceneMode);
  } catch (...) {
    if (isBegunByGame && !_isDisposed) Log::Exception();  // the game may not look at the task
    Dispose();
    if (loadSceneMode == LoadSceneMode::Single) Forget(LeaveLoadingScene());
    throw;
  }
}

Task<Res::ISceneResPtr> SceneSwitchSession::Switch(Engine::LoadSceneMode loadSceneMode) {
  const auto self = shared_from_this();
  co_await RunPhase(Phase::PrepareUnloadPrevious);
  _state = SessionState::Started;
  _loadSceneMode = loadSceneMode;
  const bool isAdditive = loadSceneMode == LoadSceneMode::Additive;

  co_await Animate(&Animation::CurrentToLoadingPhase);
  co_await RunPhase(Phase::BeforeUnloadPrevious);
  if (!isAdditive) co_await Step(LoadLoadingScene());
  co_await RunPhase(Phase::AfterUnloadPrevious);
  SceneLoading::SetPriority(LoadingPriority::High);
  co_await Animate(&Animation::LoadingPhaseComplete);
  co_await RunPhase(Phase::BeforeLoadTarget);

  const Task<> stay = Stay(_minLoadingSceneStayTime);
  const Task<Res::ISceneResPtr> target = LoadTargetScene(isAdditive);
  co_await Step(WhenAll({target, stay}));
  _state = SessionState::SceneLoaded;
  if (_leaveLoadingMode == Scene::LeaveLoadingMode::AfterSceneLoaded || _endSignalSent) co_await End();
  co_return target.Result();
}

Task<Res::ISceneResPtr> SceneSwitchSession::LoadTargetScene(bool additive) {
  const auto self = shared_from_this();
  const std::shared_ptr<Scene::ISceneActivator> activator =
      co_await _loader->Load(_targetScene, _loadFrom, _loadSceneMode);
  bool isHidden = activator && activator->IsAsyncOperation();
  try {
    ThrowIfDisposed();
    _targetSceneLoaded = true;
    co_await Animate(&Animation::LoadingToTargetPhase);
    if (!activator) throw NullReferenceException(fmt::format("The scene {} wasn't loaded.", _targetScene));

    if (!std::exchange(isHidden, false)) activator->Activate();
    else co_await Step(activator->ActivateAsync());
    if (additive) Engine::Scene::SetActive(activator->SceneRes()->Result().As<Ref<Engine::Scene>>());
    else Scene::SetCurrentSceneTag(_targetScene, _loadFrom, _tag);
    co_await RunPhase(Phase::AfterLoadTarget);
  } catch (...) {
    // Nobody else knows of a scene that a dropped switch has added, or would still have activated.
    if (_isDisposed && activator && (additive || isHidden)) activator->SceneRes()->Dispose();
    throw;
  }
  co_return activator->SceneRes();
}

Task<> SceneSwitchSession::End() {
  if (_state < SessionState::SceneLoaded) {
    _endSignalSent = true;
    return Task<>::Completed();
  }
  // Whoever asks again while the end steps run waits for them.
  if (!_ending || _ending.IsCompleted()) _ending = DoEnd();
  return _ending;
}

Task<> SceneSwitchSession::DoEnd() {
  const auto self = shared_from_this();
  if (_state != SessionState::SceneLoaded) {
    LogError(fmt::format("当前State：{},不能结束场景切换!", Value(_state).ToText()));
    co_return;
  }
  // A session that stayed `SceneLoaded` after a failure would keep every later switch from starting.
  struct Ending {
    ~Ending() {
      state = SessionState::Ended;
      SceneLoading::SetPriority(LoadingPriority::Normal);
    }
    SessionState& state;
  } const ending{_state};
  co_await Animate(&Animation::TargetPhaseComplete);
  _state = SessionState::Ended;
  co_await RunPhase(Phase::Complete);
}

void SceneSwitchSession::Dispose() {
  if (_state == SessionState::Ended) return;
  if (_state != SessionState::Ready) SceneLoading::SetPriority(LoadingPriority::Normal);
  _state = SessionState::Ended;
  _isDisposed = true;
  if (!_anim || !IsAlive(_anim)) return;
  Guarded([this] {
    if (const Task<> last = _anim->TargetPhaseComplete()) Forget(last);
  });
}

void SceneSwitchSession::Redirect(const Text& sceneName, Scene::LoadFrom loadFrom, Scene::Tag tag) {
  if (_targetSceneLoaded) throw NotSupportedException("重定向时机太晚，目标场景已经加载完毕。");
  _targetScene = sceneName;
  _loadFrom = loadFrom;
  _tag = tag;
}

Task<> SceneSwitchSession::Step(Task<> work) {
  const auto self = shared_from_this();
  co_await work;
  ThrowIfDisposed();
}
/// No animation is worth a scene that can't be left. That of a game that ends in this switch gets a few seconds, and goes
/// with the game's code.
Task<> SceneSwitchSession::Animate(Animated phase) {
  const auto self = shared_from_this();
  try {
    const Task<> playing = _anim && IsAlive(_anim) ? ((*_anim).*phase)() : Task<>();
    const bool isLeaving = HotCode::HasLeft(_animOwner);
    if (playing && (!isLeaving || co_await WhenAny({playing, Patience(kPatience)}) == 0)) co_await playing;
  } catch (...) {
    Log::Exception();
  }
  ThrowIfDisposed();
}
Task<> SceneSwitchSession::RunPhase(Phase phase) { return Step(InvokeMiddlewares(_middlewares, phase)); }

}  // namespace Pivra::Impl::Scene::Nimbra
