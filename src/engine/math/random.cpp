/*
 * Draws numbers from a 64-bit Mersenne Twister, either one owned by an object or one per thread
 * for the static functions. Those need no lock, as no two threads share an engine.
 */
#include "engine/math/random.h"

#include "engine/math/angles.h"

namespace Engine {
namespace {

Random& Shared() {
  thread_local Random shared(static_cast<int32_t>(std::random_device{}()));
  return shared;
}

}  // namespace

Random::Random(int32_t seed) : _engine(static_cast<uint32_t>(seed)) {}

// Keeps 53 bits, as many as a double holds exactly, so the largest result is 1 - 2^-53.
double Random::NextDouble() { return static_cast<double>(_engine() >> 11) * 0x1p-53; }

int32_t Random::NextInt(int32_t min, int32_t max) {
  if (max <= min) return min;
  // Subtracting in 64 bits avoids overflow for ranges wider than `int32_t`.
  const auto count = static_cast<double>(int64_t{max} - min);
  return static_cast<int32_t>(min + static_cast<int64_t>(NextDouble() * count));
}

float Random::Value() { return static_cast<float>(static_cast<double>(Shared()._engine() >> 11) / (0x1p53 - 1)); }
float Random::Range(float min, float max) { return min + (max - min) * Value(); }
int32_t Random::Range(int32_t min, int32_t max) { return Shared().NextInt(min, max); }

Vector2 Random::InsideCircle() {
  const float angle = Range(0.f, 360.f) * Angles::kToRadians;
  // Area grows with the square of the radius, so without the root points would crowd the centre.
  return Vector2{Angles::Cos(angle), Angles::Sin(angle)} * std::sqrt(Value());
}
Vector3 Random::InsideSphere() {
  const float z = Range(-1.f, 1.f), angle = Range(0.f, 360.f) * Angles::kToRadians, around = std::sqrt(1 - z * z);
  return Vector3{around * Angles::Cos(angle), around * Angles::Sin(angle), z} * std::cbrt(Value());
}

}  // namespace Engine
