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
  double NextDouble();                        ///< From 0 up to, and without, 1.
  int32_t NextInt(int32_t min, int32_t max);  ///< Without `max`; `min` when that is no more.

  static float Range(float min, float max);        ///< Both ends are possible.
  static int32_t Range(int32_t min, int32_t max);  ///< Without `max`; `min` when that is no more.
  PROPERTY static float Value();                   ///< From 0 to 1.
  PROPERTY static Vector2 InsideCircle();          ///< Of radius 1.
  PROPERTY static Vector3 InsideSphere();

 private:
  std::mt19937_64 _engine;
};

}  // namespace Engine
