#pragma once

#include "engine/tweens/tween.h"

namespace Engine {

/// Moves its target by steps whose strength may fade.
///
/// The target is shifted only after all other tweens have moved it, and put back as soon as the frame is drawn. So code and
/// other tweens always find it where it would be without the shake.
class ShakeTween : public Tween {
 public:
  using Get = Vector3 (Transform::*)() const;
  using Set = void (Transform::*)(const Vector3&);

  ShakeTween(Ref<Transform> target, Get get, Set set, Vector3 strength, int32_t vibrato, float randomness,
             bool snapping, bool fadeOut);
  static void ShowAll();

 protected:
  void Begin() override;
  void Apply(float progress) override;

 private:
  static void HideAll();
  static const bool joined;

  Ref<Transform> _shaken;
  Get _get;
  Set _set;
  bool _snapping;
  std::vector<Vector3> _steps;
  Vector3 _shift;         // what the shake adds now
  Vector3 _rest, _shown;  // without and with it, while it is shown
  bool _isListed = false;
};

}  // namespace Engine
