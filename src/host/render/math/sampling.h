/*
 * Provides sample sequences as jobs, a generator that steps along a spiral, and a hash for
 * repeatable pseudo-random numbers. A hash starts from a number or `Seed`, each `Eat` returns a
 * new one with more data worked in, and the conversion to a plain number does the last mixing.
 * `SXXHash4` sends each of its four lanes through the same steps.
 */
#pragma once

#include <array>
#include <bit>

#include "engine/jobs/jobs.h"
#include "engine/jobs/native_array.h"
#include "host/render/math/math_utils.h"

namespace Vesko {

/// The sequences of `MathUtils`, made by jobs. The arrays belong to the caller, who may read them once the handle is
/// complete.
namespace MathUtils::Job {

using Engine::Allocator;
using Engine::JobHandle;
using Engine::NativeArray;

JobHandle ComputeSprialSequence(const NativeArray<Vector2>& points, float radius, const JobHandle& dependency = {});
JobHandle ComputeHammersleySequence(int32_t samples, NativeArray<Vector2>& points, Allocator allocator,
                                    const JobHandle& dependency = {});
JobHandle ComputeSSSequence(const NativeArray<Vector2>& points, NativeArray<Vector3>& sequence, Allocator allocator,
                            bool halfSphere = false, const JobHandle& dependency = {});
JobHandle ComputeHaltonSequence(int32_t count, int32_t radix, NativeArray<float>& sequence, Allocator allocator,
                                const JobHandle& dependency = {});

}  // namespace MathUtils::Job

/// Points on a spiral, each turned by the golden angle from the one before, which covers a disc evenly.
class Sprial {
  REFLECT(struct)
 public:
  static Sprial Create(float radius) { return Sprial(radius); }
  Engine::Vector2 Next();

 private:
  explicit Sprial(float radius) : _angle{0, radius} {}
  // Must not be 0, as `Next` divides by it.
  float _r = 1;
  Engine::Vector2 _angle;
};

/// Makes a number of other numbers that looks random:
///
///     uint32_t color = SXXHash::Seed(7).Eat(x).Eat(y);
class SXXHash {
  REFLECT(struct)
 public:
  HIDDEN static constexpr uint32_t primeA = 2654435761, primeB = 2246822519, primeC = 3266489917, primeD = 668265263,
                                   primeE = 374761393;

  constexpr SXXHash(uint32_t accumulator = 0) : accumulator(accumulator) {}
  static constexpr SXXHash Seed(int32_t seed) { return static_cast<uint32_t>(seed) + primeE; }
  // The rotation and product after each number make the order of the numbers count.
  constexpr SXXHash Eat(int32_t data) const {
    return RotateLeft(accumulator + static_cast<uint32_t>(data) * primeC, 17) * primeD;
  }
  // The argument's type picks the constants, so a byte 5 and an int 5 are worked in differently. A
  // `uint32_t` needs a cast, since it converts to either type equally well.
  constexpr SXXHash Eat(uint8_t data) const { return RotateLeft(accumulator + data * primeE, 11) * primeA; }
  constexpr operator uint32_t() const {
    // Works on a copy, so more can be eaten after reading. The shifts carry high bits down into
    // the low ones, which the products alone can't do.
    uint32_t hash = accumulator;
    hash ^= hash >> 15;
    hash *= primeB;
    hash ^= hash >> 13;
    hash *= primeC;
    return hash ^ hash >> 16;
  }
  static constexpr uint32_t RotateLeft(uint32_t data, int32_t steps) { return std::rotl(data, steps); }

  uint32_t accumulator;
};

/// Four such hashes side by side.
class SXXHash4 {
 public:
  using Lanes = std::array<uint32_t, 4>;

  constexpr SXXHash4(const Lanes& accumulator) : accumulator(accumulator) {}
  constexpr SXXHash4(const SXXHash& hash)
      : accumulator{hash.accumulator, hash.accumulator, hash.accumulator, hash.accumulator} {}
  static constexpr SXXHash4 Seed(const std::array<int32_t, 4>& seed) {
    // Takes the raw accumulator; returning the hash itself would convert it and mix too early.
    return Each([&](size_t i) { return SXXHash::Seed(seed[i]).accumulator; });
  }
  constexpr SXXHash4 Eat(const std::array<int32_t, 4>& data) const {
    return Each([&](size_t i) { return SXXHash(accumulator[i]).Eat(data[i]).accumulator; });
  }
  constexpr operator Lanes() const {
    // Here the return type `uint32_t` calls the conversion, and with it the last mixing.
    return Each([&](size_t i) -> uint32_t { return SXXHash(accumulator[i]); });
  }
  static constexpr Lanes RotateLeft(const Lanes& data, int32_t steps) {
    return Each([&](size_t i) { return SXXHash::RotateLeft(data[i], steps); });
  }

  // Being const, it rules out assignment: keep what `Eat` returns in a new variable.
  const Lanes accumulator;

 private:
  template <class F>
  static constexpr Lanes Each(F lane) {
    return {lane(0), lane(1), lane(2), lane(3)};
  }
};

}  // namespace Vesko
