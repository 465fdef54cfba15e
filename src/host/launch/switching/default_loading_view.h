#pragma once

#include "engine/animator/animator.h"
#include "engine/math/animation_curve.h"
#include "engine/ui/canvas.h"

namespace App::Main {

/// The view over a scene switch. It fades in, shows a windmill when the switch takes long, and fades out once
/// `SetCompleted` was called. All of it goes by real time, so that it works over a paused game.
class DefaultLoadingView : public Engine::Component {
  REFLECT(Requires(Engine.OpacityGroup), Requires(Engine.Animator))
 public:
  MARK(Unsaved) int32_t stage = 0;  ///< 1 once it has faded in, 2 once the windmill shows.

  /// The switch has ended. `parent` is destroyed after the fade; none stands for the view's own object.
  void SetCompleted(Engine::Ref<Engine::SceneObject> parent);

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;

 private:
  HIDDEN static Engine::Routine Play(Engine::Ref<DefaultLoadingView> view);

  MARK(Stored) float _spinSpeed = 90;  // degrees a second
  MARK(Stored) Engine::Ref<Engine::SceneObject> _mill;
  MARK(Stored) std::shared_ptr<Engine::AnimationCurve> _fadeAnim;  // from the progress to the opacity; none is a line
  MARK(Stored) float _fadeInTime = 0.2f;
  MARK(Stored) float _fadeOutTime = 0.2f;
  MARK(Stored) float _waitTime = 1;  // until the windmill comes

  Engine::Ref<Engine::OpacityGroup> _canvasGroup;
  Engine::Ref<Engine::Animator> _animator;
  float _fadeTime = 0;
  float _fadeTimeValue = 0;
  bool _completed = false;
  double _waitTimeBase = 0;
  double _waitTimeOffset = 0;
  Engine::Ref<Engine::SceneObject> _parent;
};

}  // namespace App::Main
