#pragma once

#include "engine/drawing/camera.h"
#include "engine/scene/scene_object.h"
#include "host/interaction/motion/tweens/omber_tween_base.h"

/// Tweens of the camera beside them, with the x of each value.
namespace Omber::Tween {

template <float Engine::Camera::* Setting>
class CameraTween : public OmberTweenBase {
 public:
  void UpdateTweener() override {
    if (targetCamera) targetCamera.Get()->*Setting = currentValue.x;
  }

 protected:
  void PreStart() override {
    targetCamera = Owner()->template GetComponent<Engine::Camera>();
    if (targetCamera) KeepStart({targetCamera.Get()->*Setting, 0, 0});
  }
  void OnUpdate() override {
    if (targetCamera) OmberTweenBase::OnUpdate();
  }

  Engine::Ref<Engine::Camera> targetCamera;
};

class OmberTweenCameraFieldOfView : public CameraTween<&Engine::Camera::fieldOfView> {
  REFLECT()
};
/// Changes the height of an orthographic view.
class OmberTweenCameraSize : public CameraTween<&Engine::Camera::orthographicSize> {
  REFLECT()
 protected:
  bool IsDue() const override { return accumulatedTime > startDelay; }
};

}  // namespace Omber::Tween
