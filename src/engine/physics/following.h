#pragma once

#include <algorithm>
#include <cmath>

#include "engine/scene/frame.h"
#include "engine/scene/transform.h"

namespace Engine {

/// How kinematic bodies follow their objects, which code moves.
///
/// Most code moves an object once a frame, but some frames have no step of the physics, and others have several. So bodies
/// follow a little later, and in each step go the way that code went in as much time, however long the frames are. Where
/// `OnFixedUpdate` has moved an object, the body arrives in the same step.
class Following {
 public:
  void BeginFrame() { _moved = Time::Now() - Time::Delta(); }  ///< Before the steps of a frame.
  void BeginStep() {
    // Long frames need a long delay, or bodies would wait for the next one. It shrinks slowly while frames are short, and at
    // once after a stall, or after a time without bodies.
    constexpr double kFaster = 1.005, kLongest = 2;
    _followed = std::max(_followed, _moved - kLongest * Frame::Unstepped());
    const double step = Time::FixedDelta(), left = _moved - _followed;
    const double timeLeft = std::max(left / kFaster, step);
    _followed += left * step / timeLeft;
    _timeLeft = static_cast<float>(timeLeft);
  }

  /// The seconds that a body has to reach its object. `version` is what its transform had before the steps of the frame.
  float TimeLeft(const Transform& transform, uint32_t version) const {
    return transform.Version() == version ? _timeLeft : Time::FixedDelta();
  }
  /// The present version, which tells the next move.
  static uint32_t VersionOf(const Transform& transform) {
    transform.ToWorld();
    return transform.Version();
  }

  /// Whether code has put the object somewhere else, rather than moved it. Then nothing on the way is pushed. `turn` is in
  /// radians.
  static bool IsLeap(float way, float turn) {
    constexpr float kFarthest = 3, kWidest = 1.6f;
    return way > kFarthest || std::fabs(turn) > kWidest;
  }

  /// The number of parts in which physics does a step, so that a body that goes so far in it passes through nothing that it
  /// should push. `size` is the sum of the radii of the two.
  static int PartsOf(float way, float size) {
    constexpr float kMost = 8;
    return static_cast<int>(std::clamp(std::ceil(4 * way / size), 1.f, kMost));
  }

 private:
  double _moved = 0;     // when code last moved things, on the game clock
  double _followed = 0;  // up to when the bodies have followed
  float _timeLeft = 0;
};

}  // namespace Engine
