#pragma once

#include "host/services/scene/scene.h"

namespace Pivra {

/// Calls a function at one phase of a switch.
///
///     Scene::AddDefaultMiddleware(std::make_shared<Scene::ActionMiddleware>(
///         [] { HideMenu(); }, Scene::MiddlewareProcessPhase::BeforeUnloadPrevious));
class Scene::ActionMiddleware : public ISwitchSceneMiddleware {
  REFLECT()
 public:
  ActionMiddleware(Engine::Action<> action, MiddlewareProcessPhase phase) : _action(std::move(action)), _phase(phase) {}
  ActionMiddleware(Engine::Action<ISwitchSessionPtr> action, MiddlewareProcessPhase phase)
      : _action1(std::move(action)), _phase(phase) {}

  MiddlewareProcessPhase ProcessPhase() const override { return _phase; }
  bool IsAsyncProcess() const override { return false; }
  void Process(const ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(ISwitchSessionPtr session) override;

 private:
  Engine::Action<> _action;
  Engine::Action<ISwitchSessionPtr> _action1;
  MiddlewareProcessPhase _phase;
};

/// Calls an asynchronous function at one phase of a switch, which waits for it.
class Scene::AsyncActionMiddleware : public ISwitchSceneMiddleware {
  REFLECT()
 public:
  AsyncActionMiddleware(Engine::Delegate<Engine::Task<>()> func, MiddlewareProcessPhase phase)
      : _func(std::move(func)), _phase(phase) {}
  AsyncActionMiddleware(Engine::Delegate<Engine::Task<>(ISwitchSessionPtr)> func, MiddlewareProcessPhase phase)
      : _func1(std::move(func)), _phase(phase) {}

  MiddlewareProcessPhase ProcessPhase() const override { return _phase; }
  bool IsAsyncProcess() const override { return true; }
  void Process(const ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(ISwitchSessionPtr session) override;

 private:
  Engine::Delegate<Engine::Task<>()> _func;
  Engine::Delegate<Engine::Task<>(ISwitchSessionPtr)> _func1;
  MiddlewareProcessPhase _phase;
};

/// Releases the scenes that `Scene::AddSceneAsync` has added, when a switch has loaded its new scene. Every session has
/// one.
class Scene::DestroyAddedScenesMiddleware : public ISwitchSceneMiddleware {
  REFLECT()
 public:
  MiddlewareProcessPhase ProcessPhase() const override { return MiddlewareProcessPhase::AfterLoadTarget; }
  bool IsAsyncProcess() const override { return false; }
  void Process(const ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(ISwitchSessionPtr session) override;
};

}  // namespace Pivra
