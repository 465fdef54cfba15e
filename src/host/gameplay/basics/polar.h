#pragma once

#include "engine/math/vector.h"

namespace Lumora::GamePlay {

/// Directions as angles. A polar value is (radius, azimuth, elevation) in radians. The azimuth is the angle in the x-z
/// plane from x towards z, the elevation that above this plane.
class SPolar {
  REFLECT()
 public:
  static Engine::Vector3 FromDecare(const Engine::Vector3& v);
  static Engine::Vector3 ToDecare(const Engine::Vector3& s);
  /// Gives the value the radius 1 and angles in their usual range. A negative radius turns the elevation round.
  static void Normalize(Engine::Vector3& s);
};

/// Brings an angle into the range from -π to π.
float WrapRadians(float angle);

struct Bool3 {
  REFLECT(struct)
  bool x = false, y = false, z = false;
  PROPERTY bool xy() const { return x && y; }
  PROPERTY bool zx() const { return z && x; }
  PROPERTY bool yx() const { return y && x; }
};

}  // namespace Lumora::GamePlay
