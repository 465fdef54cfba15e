#pragma once

#include "engine/ui/gui.h"
#include "host/services/scene/scene.h"

namespace App::Main {

/// A small window over the app with its memory, its frame rate, and how long the last scene took to load. It can be dragged.
///
///     SystemStat::Toggle();
class SystemStat : public Engine::Component {
  REFLECT()
 public:
  static constexpr int32_t WINDOW_HEIGHT = 90;

  class LoadingEnterMiddleware;
  class LoadingLeaveMiddleware;

  PROPERTY static Engine::Ref<SystemStat> Instance() { return _instance; }  ///< None while there is no window.
  static void Open();
  static void Close();
  static void Show() { Open(); }
  static void Remove() { Close(); }
  static void Toggle();

  void BeginLoading();
  void EndLoading(const Engine::Text& sceneName);

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnGui() override;

 private:
  HIDDEN void DrawContent() const;

  static inline Engine::Ref<SystemStat> _instance;
  Engine::Rect _rect1, _rect2;  // the places of the figures and of the loading time in the window
  Engine::Rect _position;
  float _fps = 0;
  int32_t _frameCount = 0;
  double _lastInterval = 0;  // when the frame rate was last measured, in seconds of real time
  double _loadingSince = 0;
  bool _isLoading = false;
  float _loadTime = 0;
};

/// These two measure every change of scenes while there is a window.
class SystemStat::LoadingEnterMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::PrepareUnloadPrevious;
  }
  bool IsAsyncProcess() const override { return false; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr) override { throw Engine::NotImplementedException(); }
};
class SystemStat::LoadingLeaveMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::Complete;
  }
  bool IsAsyncProcess() const override { return false; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr) override { throw Engine::NotImplementedException(); }
};

}  // namespace App::Main
