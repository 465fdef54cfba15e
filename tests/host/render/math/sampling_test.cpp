/*
 * Checks the evenly spread number sequences, the points made from them on a sphere, and the
 * hashes, first as single calls and then as jobs that fill whole arrays. The jobs are completed
 * before their arrays are read. Most of them create the array with the given allocator, while the
 * spiral job fills one that already has its length.
 */
#include "host/render/math/sampling.h"

#include <gtest/gtest.h>

#include "support/near.h"

namespace Vesko {
namespace {

using namespace MathUtils;
using Engine::Allocator;
using Engine::NativeArray;

TEST(Sampling, SpreadsNumbersEvenly) {
  EXPECT_EQ(RadicalInverse(1), 0.5f);
  // The bits are mirrored at the binary point: 3 is 11, which gives 0.11, or 0.75. In the same way
  // 8 is 1000 and gives 0.0001, or 0.0625.
  EXPECT_EQ(RadicalInverse(3), 0.75f);
  EXPECT_EQ(Hammersley(8, 16), (Vector2{0.5f, 0.0625f}));
  EXPECT_EQ(HaltonSeq(2, 2), 0.25f);
  EXPECT_NEAR(HaltonSeq(3, 3), 1.f / 9, 1e-6f);
  // The second argument is the base. Dividing by 1 never brings an index down to 0.
  EXPECT_THROW(HaltonSeq(3, 1), Engine::ArgumentOutOfRangeException) << "it would never end";
  // The first number runs from 0 to 2 and sets z to 1 minus itself; the second is the part of a
  // full turn.
  ExpectNear(SphereSample(1, 0.25f), {0, 1, 0});
  ExpectNear(SphereSample(2, 0), {0, 0, -1});
}

TEST(Sampling, HashesAsOthersDo) {
  EXPECT_EQ(uint32_t{SXXHash::Seed(0)}, 0x02CC5D05u);
  EXPECT_EQ(uint32_t{SXXHash::Seed(0).Eat(1)}, 0x8287B9F0u);
  const SXXHash4::Lanes lanes = SXXHash4::Seed({0, 1, 2, 3}).Eat({1, 1, 1, 1});
  // Each lane has to give what the single hash gives for that lane's seed.
  for (int32_t i = 0; i < 4; ++i) EXPECT_EQ(lanes[static_cast<size_t>(i)], uint32_t{SXXHash::Seed(i).Eat(1)});
}

TEST(Sampling, JobsFillWholeSequences) {
  NativeArray<Vector2> points;
  Job::ComputeHammersleySequence(100, points, Allocator::Temporary).Complete();
  EXPECT_EQ(points[8], Hammersley(8, 100));
  NativeArray<Vector3> half, whole;
  Job::ComputeSSSequence(points, half, Allocator::Temporary, true).Complete();
  Job::ComputeSSSequence(points, whole, Allocator::Temporary).Complete();
  EXPECT_TRUE(std::ranges::all_of(half, [](const Vector3& direction) { return direction.z >= 0; }));
  // z is 1 - 2 * i / 100, so point 50 lies at exactly 0 and only points 51 to 99 are below it.
  EXPECT_EQ(std::ranges::count_if(whole, [](const Vector3& direction) { return direction.z < 0; }), 49);
  NativeArray<float> halton;
  Job::ComputeHaltonSequence(4, 2, halton, Allocator::Temporary).Complete();
  EXPECT_EQ(halton[3], 0.75f);

  NativeArray<Vector2> spiral(3, Allocator::Temporary);
  Job::ComputeSprialSequence(spiral, 1).Complete();
  // 1 + 1 / 2 = 1.5, then 1.5 + 1 / 2.5 = 1.9.
  const float lengths[] = {1, 1.5f, 1.9f};  // they grow by the inverse of one more than the last
  for (int32_t i = 0; i < 3; ++i) EXPECT_NEAR(spiral[i].Length(), lengths[i], 0.01f);
  EXPECT_NEAR(spiral[0].x, 0.6754903f, 1e-5f);
}

}  // namespace
}  // namespace Vesko
