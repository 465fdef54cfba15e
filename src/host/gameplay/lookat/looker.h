#pragma once

#include <deque>
#include <optional>

#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/basics/update_mode.h"

namespace Lumora::GamePlay {

/// Base of components that turn their `Pivot` towards a target or a finger. `Self` has the settings, and
/// `Rotate(deltaTime)`, which is called as its `Mode` says.
template <class Self>
class Looker : public Engine::Component {
 public:
  /// What is looked at: the target, or the finger at `CameraDepth` before `MouseCamera`.
  PROPERTY Engine::Vector3 TargetPos() const {
    if (Get().LookMode == Self::LookType::Object) return Get().Target->Position();
    const Engine::Vector3 finger = Engine::Input::MousePosition();
    return Get().MouseCamera->ScreenToWorld({finger.x, finger.y, Get().CameraDepth});
  }
  /// Whether there is something to turn and something to look at.
  bool CheckValid() const {
    return Get().Pivot && (Get().LookMode == Self::LookType::Object ? bool(Get().Target) : bool(Get().MouseCamera));
  }

 protected:
  void OnUpdate() override { RotateIn(UpdateMode::PerFrame, Engine::Time::Delta()); }
  void OnFixedUpdate() override { RotateIn(UpdateMode::Fixed, Engine::Time::FixedDelta()); }
  void OnLateUpdate() override { RotateIn(UpdateMode::Late, Engine::Time::Delta()); }

  /// Where the target was as many turns ago as there were frames to wait for at first. None while they last.
  HIDDEN std::optional<Engine::Vector3> NextTarget() {
    _delayBuffer.push_back(TargetPos());
    if (_frameCount >= 1) {
      --_frameCount;
      return std::nullopt;
    }
    const Engine::Vector3 oldest = _delayBuffer.front();
    _delayBuffer.pop_front();
    return oldest;
  }
  HIDDEN int32_t _frameCount = 0;
  HIDDEN std::deque<Engine::Vector3> _delayBuffer;

 private:
  const Self& Get() const { return static_cast<const Self&>(*this); }
  void RotateIn(UpdateMode mode, float deltaTime) {
    if (static_cast<UpdateMode>(Get().Mode) == mode) static_cast<Self&>(*this).Rotate(deltaTime);
  }
};

/// The rotation that undoes `rotation`, as far as floats near the identity allow.
Engine::Quaternion Undo(const Engine::Quaternion& rotation);

}  // namespace Lumora::GamePlay
