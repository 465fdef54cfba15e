#pragma once

#include "engine/math/animation_curve.h"
#include "engine/math/vector.h"

namespace Omber::Path {

/// A smooth path through positions, each of which belongs to a part of the way from 0 to 1.
///
///     OmberPath path;
///     path.AddKeyFrame(home, 0);
///     path.AddKeyFrame(school, 1);
///     path.Evaluate(0.5f);
class OmberPath {
  REFLECT()
 public:
  float totalDistance = 0;  ///< For the caller to use.

  void Reset();  ///< Forgets all positions.
  /// `percentage` is limited to 0 to 1.
  void AddKeyFrame(const Engine::Vector3& position, float percentage);
  Engine::Vector3 Evaluate(float percentage) const;

 private:
  Engine::AnimationCurve _xValueCurve, _yValueCurve, _zValueCurve;
};

}  // namespace Omber::Path
