#pragma once

#include <random>

#include "engine/math/vector.h"

namespace Engine {

/// Random numbers. The static functions differ in every run and may be called from any thread. An object gives the same
/// numbers for the same seed, on every machine.
class Random {
  REFLECT()
 public:
  explicit Random(int32_t seed);
  double NextDouble();  ///< A number from 0 up to 1, but never 1 itself.
  /// A number from `min` up to `max`, but never `max` itself, unless `max` is no more than `min`: then it is `min`.
  int32_t NextInt(int32_t min, int32_t max);

  static float Range(float min, float max);  ///< A number from `min` to `max`, both included.
  /// A number from `min` up to `max`, but never `max` itself, unless `max` is no more than `min`: then it is `min`.
  static int32_t Range(int32_t min, int32_t max);
  PROPERTY static float Value();           ///< A number from 0 to 1.
  PROPERTY static Vector2 InsideCircle();  ///< A random point inside the circle of radius 1.
  PROPERTY static Vector3 InsideSphere();

 private:
  std::mt19937_64 _engine;
};

}  // namespace Engine
