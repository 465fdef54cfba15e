#pragma once

#include "engine/tweens/tween.h"

namespace Engine {

/// Moves along a Catmull-Rom line through points, at an even speed.
class PathTween : public Tween {
 public:
  PathTween(Ref<Transform> target, std::vector<Vector3> points, int32_t resolution, bool isFlat);

 protected:
  void Begin() override;
  void Apply(float progress) override;

 private:
  Vector3 At(float t) const;

  Ref<Transform> _target;
  std::vector<Vector3> _points;
  std::vector<float> _lengths;
  int32_t _resolution;
  bool _isFlat;
};

}  // namespace Engine
