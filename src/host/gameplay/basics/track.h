#pragma once

#include "engine/ui/ui_transform.h"
#include "host/gameplay/basics/curve_utils.h"

namespace Lumora::GamePlay {

/// A smooth way through objects of the scene, which a designer places. The way follows them when they move.
///
///     {"type": "Lumora.GamePlay.Track", "Path": ["#Gate", "#Tree", "#House"], "Tension": 0.2}
///
///     bird.Position = track.Get(elapsed / duration, out Vector3 velocity);
template <class Place>
class TrackThrough : public Engine::Component {
 public:
  Engine::Array<Engine::Ref<Place>> Path;
  Engine::Vector3 V0;  ///< The velocity at the first point.
  Engine::Vector3 V1;  ///< The velocity at the last point.
  float Tension = 0;   ///< These three shape the curve: see `CurveUtils`.
  float Continuity = 0;
  float Bias = 0;
  bool DrawGizmos = true;  ///< Whether an editor shows the way.

  void CreateCurve();  ///< Reads the places of the objects. `Get` does this, too.
  /// The place at `t`, from 0 to 1, and the velocity there.
  Engine::Vector3 Get(float t, MARK(Out) Engine::Vector3& velocity);
  Engine::Vector3 Get(float t) {
    Engine::Vector3 velocity;
    return Get(t, velocity);
  }

 protected:
  void OnCreate() override { CreateCurve(); }

 private:
  HIDDEN std::vector<Engine::Vector3> poses;
};

/// Goes through places of the world.
class Track : public TrackThrough<Engine::Transform> {
  REFLECT()
};

/// Goes through widgets, by their places between their anchors.
class Track2D : public TrackThrough<Engine::UiTransform> {
  REFLECT()
};

}  // namespace Lumora::GamePlay
