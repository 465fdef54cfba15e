#pragma once

#include "host/services/scene/scene.h"

namespace Pivra::Impl::Scene::Nimbra {

using ::Pivra::Scene;

/// What every scene switch has: its target, its state, and the middlewares that run at its phases.
class SceneSwitchSessionBase : public Scene::ISwitchSession,
                               public std::enable_shared_from_this<SceneSwitchSessionBase> {
  REFLECT()
 public:
  Engine::Text TargetScene() const override { return _targetScene; }
  Scene::Tag Tag() const override { return _tag; }
  float MinLoadingSceneStayTime() const override { return _minLoadingSceneStayTime; }
  void SetMinLoadingSceneStayTime(float value) override { _minLoadingSceneStayTime = value; }
  Scene::LeaveLoadingMode LeaveLoadingMode() const override { return _leaveLoadingMode; }
  void SetLeaveLoadingMode(Scene::LeaveLoadingMode value) override { _leaveLoadingMode = value; }
  Engine::LoadSceneMode LoadSceneMode() const override { return _loadSceneMode; }
  Scene::SwitchSessionState State() const override { return _state; }

  void AddMiddlewares(const std::vector<Scene::ISwitchSceneMiddlewarePtr>& middlewares) override;
  void AddMiddleware(const Scene::ISwitchSceneMiddlewarePtr& middleware) override;
  /// Removes all middlewares that are a `t`, including those of derived classes, whether `exactMatch` is set or not.
  void RemoveMiddleware(const Engine::TypeInfo& t, bool exactMatch = false) override;
  template <class T>
  void RemoveMiddleware(bool exactMatch = false) {
    RemoveMiddleware(Engine::TypeOf<T>(), exactMatch);
  }

  void AddBeforeProcess(Engine::Action<> process) override;
  void AddBeforeProcess(Engine::Delegate<Engine::Task<>()> process) override;
  void AddBeforeProcess(Engine::Action<Scene::ISwitchSessionPtr> process) override;
  void AddBeforeProcess(Engine::Delegate<Engine::Task<>(Scene::ISwitchSessionPtr)> process) override;
  void AddAfterProcess(Engine::Action<> process) override;
  void AddAfterProcess(Engine::Delegate<Engine::Task<>()> process) override;
  void AddAfterProcess(Engine::Action<Scene::ISwitchSessionPtr> process) override;
  void AddAfterProcess(Engine::Delegate<Engine::Task<>(Scene::ISwitchSessionPtr)> process) override;
  void AddCompleteCallback(Engine::Action<> callback) override;

  /// Gives it another target.
  virtual void Redirect(const Engine::Text& sceneName, Scene::LoadFrom loadFrom, Scene::Tag tag) = 0;

 protected:
  SceneSwitchSessionBase(Engine::Text targetScene, Scene::Tag tag) : _targetScene(std::move(targetScene)), _tag(tag) {}

  virtual void LogError(const Engine::Text& text);
  /// The session's middlewares of this phase, as they are now: the synchronous ones first, then the others, one after
  /// the other. An error ends the phase.
  Engine::Task<> InvokeMiddlewares(std::vector<Scene::ISwitchSceneMiddlewarePtr> mws,
                                   Scene::MiddlewareProcessPhase phase);
  Engine::Task<> InvokeMiddlewares(std::vector<Scene::ISwitchSceneMiddlewarePtr> mws);
  /// Callbacks of any kind that `AddBeforeProcess` takes.
  Engine::Task<> InvokeCollection(std::vector<Engine::Value> collection);
  void ThrowIfDisposed() const;  ///< What is left of a switch that was disposed before its end is dropped.

  Engine::Text _targetScene;
  Scene::Tag _tag;
  float _minLoadingSceneStayTime = 0;
  Scene::LeaveLoadingMode _leaveLoadingMode = Scene::LeaveLoadingMode::AfterSceneLoaded;
  Engine::LoadSceneMode _loadSceneMode = Engine::LoadSceneMode::Single;
  Scene::SwitchSessionState _state = Scene::SwitchSessionState::Ready;
  std::vector<Scene::ISwitchSceneMiddlewarePtr> _middlewares;  // each once
  bool _isDisposed = false;                                    // before its end
};

}  // namespace Pivra::Impl::Scene::Nimbra
