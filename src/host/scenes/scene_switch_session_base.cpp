/*
 * Collects the middlewares of a scene switch and runs those of one phase at a time. Plain
 * callbacks are wrapped into middlewares with a fixed phase, so they go through `AddMiddleware`
 * into the same list. When a derived session asks for a phase, a copy of the list is filtered by
 * it and worked through one by one. After each one that ran, a disposed session drops the rest by
 * throwing.
 */
#include "host/scenes/scene_switch_session_base.h"

#include "engine/core/original_of.h"
#include "engine/tasks/cancellation.h"
#include "host/services/log/log.h"
#include "host/services/scene/middlewares.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using ::Pivra::Scene;
using Phase = Scene::MiddlewareProcessPhase;
using SessionPtr = Scene::ISwitchSessionPtr;

void SceneSwitchSessionBase::AddMiddlewares(const std::vector<Scene::ISwitchSceneMiddlewarePtr>& middlewares) {
  for (const auto& middleware : middlewares) AddMiddleware(middleware);
}
void SceneSwitchSessionBase::AddMiddleware(const Scene::ISwitchSceneMiddlewarePtr& middleware) {
  if (!middleware) throw ArgumentNullException("middleware");
  // Compares pointers: the same object is kept once, but a callback added twice runs twice, since
  // each call wraps it in a new middleware.
  if (std::ranges::find(_middlewares, middleware) == _middlewares.end()) _middlewares.push_back(middleware);
}
void SceneSwitchSessionBase::RemoveMiddleware(const TypeInfo& t, bool) {
  const TypeInfo& middlewares = TypeOf<Scene::ISwitchSceneMiddleware>();
  if (!middlewares.Accepts(t)) {
    throw InvalidOperationException(fmt::format("类型{}必须实现接口{}", t.FullName(), middlewares.FullName()));
  }
  std::erase_if(_middlewares, [&](const auto& middleware) { return t.Accepts(ClassOf(*middleware)); });
}

void SceneSwitchSessionBase::AddBeforeProcess(Action<> process) {
  AddMiddleware(std::make_shared<Scene::ActionMiddleware>(std::move(process), Phase::BeforeLoadTarget));
}
void SceneSwitchSessionBase::AddBeforeProcess(Delegate<Task<>()> process) {
  AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(std::move(process), Phase::BeforeLoadTarget));
}
void SceneSwitchSessionBase::AddBeforeProcess(Action<SessionPtr> process) {
  AddMiddleware(std::make_shared<Scene::ActionMiddleware>(std::move(process), Phase::BeforeLoadTarget));
}
void SceneSwitchSessionBase::AddBeforeProcess(Delegate<Task<>(SessionPtr)> process) {
  AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(std::move(process), Phase::BeforeLoadTarget));
}
void SceneSwitchSessionBase::AddAfterProcess(Action<> process) {
  AddMiddleware(std::make_shared<Scene::ActionMiddleware>(std::move(process), Phase::AfterLoadTarget));
}
void SceneSwitchSessionBase::AddAfterProcess(Delegate<Task<>()> process) {
  AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(std::move(process), Phase::AfterLoadTarget));
}
void SceneSwitchSessionBase::AddAfterProcess(Action<SessionPtr> process) {
  AddMiddleware(std::make_shared<Scene::ActionMiddleware>(std::move(process), Phase::AfterLoadTarget));
}
void SceneSwitchSessionBase::AddAfterProcess(Delegate<Task<>(SessionPtr)> process) {
  AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(std::move(process), Phase::AfterLoadTarget));
}
// `SceneSwitchSession` sets its state to `Ended` before this phase, so `Dispose` called from such
// a callback returns at once.
void SceneSwitchSessionBase::AddCompleteCallback(Action<> callback) {
  AddMiddleware(std::make_shared<Scene::ActionMiddleware>(std::move(callback), Phase::Complete));
}

void SceneSwitchSessionBase::LogError(const Text& text) { Log::Error(text); }

Task<> SceneSwitchSessionBase::InvokeMiddlewares(std::vector<Scene::ISwitchSceneMiddlewarePtr> mws, Phase phase) {
  // `mws` is a copy, so the session's list stays whole for later phases. A middleware that adds
  // another one while it runs affects only phases that haven't begun: added during
  // `BeforeLoadTarget`, one for `AfterLoadTarget` still runs, one for `BeforeLoadTarget` doesn't.
  std::erase_if(
      mws, [phase](const auto& middleware) { return !IsAlive(middleware) || middleware->ProcessPhase() != phase; });
  return InvokeMiddlewares(std::move(mws));
}

Task<> SceneSwitchSessionBase::InvokeMiddlewares(std::vector<Scene::ISwitchSceneMiddlewarePtr> mws) {
  const SessionPtr self = shared_from_this();
  // Stable, so the order of adding holds within both groups: async A, sync B, async C, sync D run
  // as B, D, A, C, and `waiting` points at A.
  const auto waiting = std::stable_partition(
      mws.begin(), mws.end(), [](const auto& middleware) { return !middleware->IsAsyncProcess(); });
  for (auto next = mws.begin(); next != mws.end(); ++next) {
    if (!IsAlive(*next)) continue;  // one before it may have ended the sub-app
    if (next < waiting) (*next)->Process(self);
    else co_await (*next)->ProcessAsync(self);
    // Also checked after the last one, so that the caller doesn't go on with a switch that a
    // middleware has disposed.
    ThrowIfDisposed();
  }
}

Task<> SceneSwitchSessionBase::InvokeCollection(std::vector<Value> collection) {
  const SessionPtr self = shared_from_this();
  for (const Value& callback : collection) {
    // Empty entries are skipped, and one of an unknown kind is only logged, so the callbacks after
    // it still run.
    if (!callback) continue;
    if (callback.Is<Action<>>()) callback.As<Action<>>()();
    else if (callback.Is<Action<SessionPtr>>()) callback.As<Action<SessionPtr>>()(self);
    else if (callback.Is<Delegate<Task<>()>>()) co_await callback.As<Delegate<Task<>()>>()();
    else if (callback.Is<Delegate<Task<>(SessionPtr)>>()) co_await callback.As<Delegate<Task<>(SessionPtr)>>()(self);
    else LogError(callback.ToText() + "在场景切换中不被支持");
  }
}

void SceneSwitchSessionBase::ThrowIfDisposed() const {
  if (_isDisposed) throw OperationCanceledException({}, "The scene switch has been disposed.");
}

}  // namespace Pivra::Impl::Scene::Nimbra
