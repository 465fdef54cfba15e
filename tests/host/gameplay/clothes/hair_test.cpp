/*
 * Checks one strand of hair: a curve through four control points, which is turned into a ribbon of
 * vertices in pairs, with texture coordinates and colours. `Grow` makes arrays for a number of
 * vertices and lays the strand out straight; the update methods then fill these arrays for the
 * tests to read. The strand keeps its control points and its `flipped` side between calls, so
 * later steps of a test build on earlier ones.
 */
#include "host/gameplay/clothes/tovrenna_calculate.h"
#include "support/near.h"

namespace Lumora::NonHotfix::Tovrenna {
namespace {

using namespace Engine;

class Hair : public testing::Test {
 protected:
  void Grow(int32_t count, float length) {
    vertices = Array<Vector3>(static_cast<size_t>(count));
    uvs = Array<Vector2>(static_cast<size_t>(count));
    colors = Array<Color>(static_cast<size_t>(count));
    strand.InitData(count, Array<Array<float>>(static_cast<size_t>(count)));
    strand.flipped = false;
    strand.ResetControlPoints(1, length);
  }

  TovrennaCalculate strand;
  Array<Vector3> vertices;
  Array<Vector2> uvs;
  Array<Color> colors;
  std::shared_ptr<Gradient> dye = std::make_shared<Gradient>();
};

TEST_F(Hair, IsACurveThroughItsPoints) {
  Grow(100, 2);
  strand.controlPoints[1] = {3, 1};
  strand.controlPoints[2] = {-1, 2};
  ExpectNear(strand.LagrangeStep(0), {0, 0, 0}, 1e-5f);
  // The last of 100 steps is 99, so a third of the way is 33 and two thirds are 66. There the
  // curve has to meet points 1 and 2 themselves, however sharply it bends.
  ExpectNear(strand.LagrangeStep(33), {3, 1, 0});
  ExpectNear(strand.LagrangeStep(66), {-1, 2, 0});
}

TEST_F(Hair, IsNeitherTooShortNorTooLong) {
  strand.ResetControlPoints(1, 2);
  strand.LimitLength(2);  // by half a unit each
  for (size_t i = 0; i < 4; ++i) EXPECT_FLOAT_EQ(strand.controlPoints[i].y, static_cast<float>(i) * 0.5f);
  // The least distance is 4 / 4 = 1. The tip goes from 1.5 to 1 beyond point 2, that is to 2;
  // point 2 then goes to 1 beyond point 1, to 1.5; point 1 comes last and goes to 1. The gaps
  // behind a moved point aren't widened again, so a single call doesn't give the full length.
  strand.EnsureMinimumLength(4);  // the tip moves away first, then those before it
  EXPECT_FLOAT_EQ(strand.controlPoints[1].y, 1);
  EXPECT_FLOAT_EQ(strand.controlPoints[2].y, 1.5f);
  EXPECT_FLOAT_EQ(strand.controlPoints[3].y, 2);
  strand.ResetControlPoints(0, 1);
  // Points without a distance have no direction to be moved in; the result must be zero and not
  // NaN.
  strand.EnsureMinimumLength(1);
  EXPECT_EQ(strand.controlPoints[3], Vector2()) << "points in one place stay there";
}

TEST_F(Hair, IsARibbon) {
  Grow(6, 1);
  strand.UpdatePositions(vertices, uvs, 1, 6, 0, 0, true, false, 0.1f);
  const Vector3 shaved[] = {
      {-0.1f, 0, 0}, {0.1f, 0, 0}, {-0.1f, 1 / 3.f, 0}, {0.1f, 1 / 3.f, 0}, {0.2f, 1 / 3.f, 0}, {0.1f, 1 / 3.f, 0}};
  for (size_t i = 0; i < 6; ++i) ExpectNear(vertices[i], shaved[i], 1e-4f);

  strand.UpdatePositions(vertices, uvs, 1, 6, 0, 0, false, false, 0.1f);
  const float z = 1 / 60.f;  // each pair lies so much further in front
  // The middle of a pair cancels the width. The first pair lies 0.1 behind the root, against the
  // direction of the strand, and the second takes the place of the root.
  ExpectNear((vertices[0] + vertices[1]) / 2, Vector3{0, -1 / 3.f, -z}.Normalized() * 0.1f, 1e-4f);
  ExpectNear((vertices[2] + vertices[3]) / 2, {0, 0, z}, 1e-4f);
}

TEST_F(Hair, TakesItsPictureFromAnAtlas) {
  Grow(10, 1);
  const float heights[] = {0.75f, 0.7913f, 0.8327f, 0.874f, 0.9153f};
  for (const bool flipped : {false, true}) {
    strand.flipped = flipped;
    strand.UpdateUVS(uvs, 33, 10, 0, false, false);
    // Both vertices of a pair share a height. Even ones get the right edge at 2/32 and odd ones
    // the left at 1/32, or the reverse when flipped.
    for (size_t i = 0; i < 10; ++i) {
      EXPECT_NEAR(uvs[i].y, heights[i / 2], 1e-4f);
      EXPECT_EQ(uvs[i].x, (i % 2 == 1) == flipped ? 0.0625f : 0.03125f);
    }
    // With this flag, the last pair no longer continues the strip but takes a place of its own in
    // the atlas.
    strand.UpdateUVS(uvs, 33, 10, 0, true, false);
    EXPECT_EQ(uvs[flipped ? 8 : 9].x, 0);
    EXPECT_EQ(uvs[flipped ? 9 : 8].x, 0.03125f);
    EXPECT_NEAR(uvs[8].y, 0.025f, 1e-6f);
  }
  strand.UpdateUVS(uvs, 33, 10, 0, true, true);
  EXPECT_EQ(uvs[8], Vector2());
}

TEST_F(Hair, IsDyedAndGetsWet) {
  Grow(10, 1);
  const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
  strand.InitColors(true, red, dye);
  EXPECT_FLOAT_EQ(dye->ColorKeys()[0].time, -0.26666665f);
  EXPECT_EQ(dye->ColorKeys()[0].color, green);
  strand.InitColors(false, red, dye);
  EXPECT_EQ(dye->ColorKeys()[0].time, 0);
  EXPECT_FLOAT_EQ(dye->AlphaKeys()[0].time, -0.26666665f);

  strand.UpdateColors(colors, false, dye, red, 0, 10, 0, false);
  EXPECT_EQ(colors[1], red);
  EXPECT_EQ(colors[8], green);
  // Full wetness darkens the colours to 0.65 of their value, at the root as well as at the tip.
  strand.UpdateColors(colors, false, dye, red, 1, 10, 0, false);
  EXPECT_NEAR(colors[0].r, 0.65f, 1e-5f);
  EXPECT_NEAR(colors[8].g, 0.65f, 1e-5f);
  strand.controlPoints[1] = {1, 0};  // a strand that lies flat shows no root
  strand.UpdateColors(colors, false, dye, red, 0, 10, 0, false);
  EXPECT_NEAR(colors[0].g, 1, 1e-3f);
  colors[1] = red;
  // Vertex 0 was green a moment ago. With the last flag it has to show the red given to its
  // neighbour, and undimmed, although the strand is half wet.
  strand.UpdateColors(colors, false, dye, red, 0.5f, 10, 0, true);
  EXPECT_EQ(colors[0], red);
  EXPECT_EQ(strand.lerpGradient->ColorKeys()[4].color, green);
  EXPECT_THROW(
      strand.UpdateColors(colors, false, std::make_shared<Gradient>(), red, 0, 10, 0, false), ArgumentException);
}

}  // namespace
}  // namespace Lumora::NonHotfix::Tovrenna
