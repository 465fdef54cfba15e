#pragma once

#include "engine/math/animation_curve.h"
#include "engine/scene/component.h"
#include "host/interaction/math/omber/bezier_curve.h"

namespace Omber::Tween {

/// Shows how a curve is used: it puts a row of objects on one when it starts.
class BezierDemo : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) std::shared_ptr<BezierCurve> curve;
  std::shared_ptr<Engine::AnimationCurve> curve2;

 protected:
  void OnStart() override;
};

}  // namespace Omber::Tween
