/*
 * Pins down the results of the small mathematical helpers, above all at the ends of their ranges,
 * at zero and where two answers tie. The fast approximations are held to the rough values they
 * give, so a more exact version of FastSqrt would fail here too. Pairs that undo each other, such
 * as ToMorton and FromMorton, are checked by going there and back.
 */
#include "host/render/math/math_utils.h"

#include <gtest/gtest.h>

#include "engine/core/exception.h"
#include "support/near.h"

namespace Vesko::MathUtils {
namespace {

TEST(MathUtils, FindsPowersOfTwo) {
  struct Case {
    // The powers of two strictly above, not below and not above the value, then the rounded-down
    // logarithm and the number of leading zero bits. For 9 these are 16, 16, 8, 3 and 28. Zero has
    // no logarithm and gets all bits set, which is -1 in the signed version.
    uint32_t value, above, notBelow, notAbove, exponent, zeros;
  };
  for (const Case& c : {Case{8, 16, 8, 8, 3, 28}, Case{9, 16, 16, 8, 3, 28}, Case{1, 2, 1, 1, 0, 31},
                        Case{0, 1, 0, 0, ~0u, 32}, Case{1024, 2048, 1024, 1024, 10, 21}}) {
    EXPECT_EQ(GNearestTwoPower(c.value), c.above) << c.value;
    EXPECT_EQ(GENearestTwoPower(c.value), c.notBelow) << c.value;
    EXPECT_EQ(MinNearestTwoPower(c.value), c.notAbove) << c.value;
    EXPECT_EQ(TwoPower(c.value), c.exponent) << c.value;
    EXPECT_EQ(Clz(c.value), c.zeros) << c.value;
  }
  EXPECT_EQ(TwoPower(-5), -1);
  EXPECT_EQ(AlignUp(17, 16), 32u);
  EXPECT_EQ(AlignDown(17, 16), 16u);
}

TEST(MathUtils, MixesTheBitsOfPlaces) {
  // Each coordinate from 0 to 1 becomes 10 bits, and x takes the highest bit of every three: bits
  // 2, 5, 8 and so on up to 29. Going back is therefore exact only to about 1 / 1023.
  EXPECT_EQ(ToMorton(1, 0, 0), 0x24924924u);
  float x = 0, y = 0, z = 0;
  FromMorton(ToMorton(1, 0.5f, 0), x, y, z);
  EXPECT_EQ(x, 1);
  EXPECT_NEAR(y, 0.5f, 0.001f);
  EXPECT_EQ(z, 0);
}

TEST(MathUtils, IsFastAndRough) {
  EXPECT_NEAR(FastSqrt(4), 1.97748f, 1e-5f) << "not 2";
  EXPECT_EQ(FastAcos(1), 0);
  EXPECT_NEAR(FastAcos(-1), kPi, 1e-6f);
  EXPECT_NEAR(FastATan2(1, -1), kPi * 3 / 4, 0.005f);
  EXPECT_NEAR(FastATan2(-1, -1), -kPi * 3 / 4, 0.005f);
  const Matrix4x4 place = Matrix4x4::Place({1, 2, 3}, Quaternion::Euler(20, 30, 40), {1, 1, 1});
  ExpectNear((FastInverse(place) * place).TransformPoint({4, 5, 6}), {4, 5, 6});
}

TEST(MathUtils, WrapsIntoRanges) {
  // The integer version leaves out the upper end, so 10 wraps to 0, while the float version keeps
  // 10 as it is.
  EXPECT_EQ(Cycled(0, 10, 10), 0);
  EXPECT_EQ(Cycled(0, 10, -1), 9);
  EXPECT_EQ(Cycled(0.f, 10.f, 10.f), 10);
  EXPECT_EQ(Cycled(0.f, 10.f, 12.5f), 2.5f);
  EXPECT_NEAR(NormalizeRad(4), 4 - 2 * kPi, 1e-5f);
  // The range is above -180 up to and including 180, so 190 becomes 190 - 360 = -170 and 180
  // stays.
  EXPECT_EQ(NormalizeDeg(190), -170);
  EXPECT_EQ(NormalizeDeg(180), 180);
  EXPECT_EQ(Remap(5, 0, 10, 20, 40), 30);
  EXPECT_EQ(Factorial(5), 120);
  EXPECT_THROW(SnRatio(1, 8, 1), Engine::ArgumentOutOfRangeException);
}

TEST(MathUtils, TurnsAndMoves) {
  // The angles are in radians, and a turn about y comes back in z, not in y.
  ExpectNear(ToEuler(Quaternion::AngleAxis(30, {0, 1, 0})), {0, 0, kPi / 6});
  ExpectNear(ToEuler(Quaternion::AngleAxis(90, {1, 0, 0})), {kPi / 2, 0, 0}, 1e-3f);
  const Quaternion quarter = Quaternion::AngleAxis(90, {0, 0, 1});
  ExpectNear(Power(quarter, 2) * Vector3{1, 0, 0}, {-1, 0, 0});
  // Rounding can push w slightly above 1, where an arc cosine has no value, so Power must cope
  // with that.
  EXPECT_FALSE(std::isnan(Power({0, 0, 0, 1.0000001f}, 2).x));
  // A half turn less a quarter turn leaves a quarter turn.
  EXPECT_TRUE(Quaternion::IsSame(Subtract(quarter * quarter, quarter), quarter));
  Vector3 position, velocity;
  // At 1 the curve must have reached the second point with the second velocity.
  HermiteInterpolation({1, 0, 0}, {0, 1, 0}, {2, 0, 0}, {0, 0, 1}, position, velocity, 1);
  ExpectNear(position, {2, 0, 0});
  ExpectNear(velocity, {0, 0, 1});
}

TEST(MathUtils, KnowsTheSidesOfACube) {
  for (int32_t face = 0; face < 6; ++face) {
    EXPECT_EQ(CubemapFaceFromDirection(DirectionFromCubemapTexel(face, 0.6f, 0.3f)), face);
  }
  EXPECT_EQ(CubemapFaceFromDirection({1, 1, 0}), 0) << "x before y";
  EXPECT_EQ(CubemapFaceFromDirection({0, 1, 1}), 4) << "z before both";
  float all = 0;
  // Each of the 8 by 8 texels is 0.125 wide, and their solid angles add up to about 2.09.
  for (int32_t i = 0; i < 64; ++i) all += DifferentialSolidAngle(i % 8 / 8.f, static_cast<float>(i / 8) / 8.f, 0.125f);
  EXPECT_NEAR(all, 4 * kPi / 6, 0.02f) << "a face is a sixth of the sphere";
  const ONB basis({0, 0, 1});
  ExpectNear(basis.Local({0, 0, 2}), {0, 0, 2});
}

}  // namespace
}  // namespace Vesko::MathUtils
