#pragma once

#include "host/lifecycle/sub_app_strategies.h"
#include "host/services/scene/scene.h"

namespace App::Main {

/// Answers "Back" and "Quit", by which a sub-app's code leaves a scene or the whole sub-app. It may say them on any thread,
/// and gets its answer on the main thread.
class CastingHandler : public ISubAppCastingHandler, public std::enable_shared_from_this<CastingHandler> {
  REFLECT()
 public:
  void AddListeners(const Pivra::Cast::ICasterPtr& caster) override;
  virtual void OnBack(const Engine::Value& data) = 0;
  virtual void OnQuit(const Engine::Value& data) = 0;

 protected:
  /// The animation that a message brings along. With none, the switch takes the usual one, as it is when games have left.
  HIDDEN static Pivra::Scene::ISwitchSceneAnimationPtr AnimationIn(const Engine::Value& data);

 private:
  HIDDEN void HearBack(const Engine::Value& data);
  HIDDEN void HearQuit(const Engine::Value& data);
};

}  // namespace App::Main
