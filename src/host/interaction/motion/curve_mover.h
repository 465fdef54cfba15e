#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

/// Moves its object once along an arc, and then removes itself.
///
///     CurveMover.Move(ball, basket.Transform.Position, 1, Cheer);     // over the top, in one second
///
/// An ease is an `EaseKind` or an `AnimationCurve`.
class CurveMover : public Engine::Component {
  REFLECT()
 public:
  /// Starts a move that bends towards `direction`, by this part of the distance. While a move is running, another one is
  /// ignored unless `overwrite` is set. With `localSpace` all positions are relative to the object's parent.
  static Engine::Ref<CurveMover> Move(
      const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& target, const Engine::Vector3& direction,
      float duration = 1, Engine::Action<> onComplete = nullptr, float multiplier = 0.5f,
      const Engine::Value& ease = nullptr, bool overwrite = false, bool localSpace = false);
  /// The same with an arc that bends upwards.
  static Engine::Ref<CurveMover> Move(const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& target,
                                      float duration = 1, Engine::Action<> onComplete = nullptr,
                                      float multiplier = 0.5f, const Engine::Value& ease = nullptr,
                                      bool autoDestory = false, bool localSpace = false);

  void UpdateMidPoint(const Engine::Vector3& direction, float multiplier = 0.5f);
  void UpdateMidPoint(float multiplier = 0.5f);
  void SetTarget(const Engine::Vector3& value);  ///< Replaces the end alone, so the arc is bent in another way.
  void SetTarget(const Engine::Vector3& value, const Engine::Vector3& direction, float multiplier = 1);
  void SetEase(const Engine::Value& value);  ///< Sets the ease. None keeps the present one.

 protected:
  void OnUpdate() override;

 private:
  HIDDEN Engine::Vector3 target;
  HIDDEN Engine::Vector3 midPoint;
  HIDDEN float duration = 0;
  HIDDEN Engine::Action<> onComplete;
  HIDDEN bool localSpace = false;
  HIDDEN Engine::Vector3 origin;
  HIDDEN float timeNow = 0;
  HIDDEN Engine::Value ease;
};

}  // namespace Lumora::Nimbra::Interaction
