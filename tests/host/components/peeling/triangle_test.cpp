#include "host/components/peeling/triangle.h"

#include <fmt/format.h>

#include "support/near.h"

namespace App::Main::TinyModule::Peel::Internal {
namespace {

using namespace Engine;

TEST(PeelGeometry, FindsWhereAnEdgeMeetsABall) {
  const Segment edge{{0, 0, 0}, {4, 0, 0}};
  const struct {
    Vector3 center;
    float radius;
    int32_t count;
    float first, second;
  } cases[] = {
      {{2, 1, 0}, 1, 2, 2, 2},    // it only touches the ball
      {{2, 0, 0}, 1, 2, 1, 3},    // it goes through
      {{0, 0, 0}, 1, 1, 1, 1},    // it begins inside
      {{4, 0, 0}, 1, 1, 3, 5},    // it ends inside
      {{1, 0, 0}, 1, 1, 2, 2},    // its end doesn't count
      {{2, 0, 0}, 9, 0, 11, 11},  // it lies wholly inside
      {{2, 3, 0}, 1, 0, 2, 2},    // it passes by
  };
  for (const auto& [center, radius, count, first, second] : cases) {
    SCOPED_TRACE(fmt::format("{} {} {}", center.x, center.y, radius));
    Vector3 a, b;
    EXPECT_EQ(edge.GetSegmentCrossSphere(center, radius, a, b), count);
    ExpectNear(a, {first, 0, 0});
    ExpectNear(b, {second, 0, 0});
  }
  EXPECT_FALSE((Segment{{1, 1, 1}, {1, 1, 1}}.IsInLine({1, 1, 1})));
}

TEST(PeelGeometry, TellsHowATriangleMeetsABall) {
  const Triangle triangle{{0, 0, 0}, {0, 4, 0}, {4, 0, 0}};
  const struct {
    Vector3 center;
    float radius;
    const char* expected;  // crossings of each edge, corners inside, the nearest point inside
  } cases[] = {
      {{1, 1, 0.4f}, 0.5f, "000 000 1"},  // through its middle
      {{2, 0, 0}, 0.5f, "002 000 0"},     // on an edge
      {{0, 0, 0}, 1, "101 100 0"},        // at a corner
      {{-1, 0, 0}, 1, "000 000 0"},       // the corner lies on the surface
      {{1, 1, 0}, 10, "000 111 1"},       // around it
      {{1, 1, 1}, 0.5f, "000 000 0"},     // above it
  };
  for (const auto& [center, radius, expected] : cases) {
    const Triangle::CrossSphereInfo info = triangle.CrossSphere(center, radius);
    const std::string found =
        fmt::format("{}{}{} {:d}{:d}{:d} {:d}", info.ValidCrossCount0, info.ValidCrossCount1, info.ValidCrossCount2,
                    info.ContainPoint0, info.ContainPoint1, info.ContainPoint2, info.IsIncludePoint);
    EXPECT_EQ(found, expected);
    EXPECT_EQ(info.IsCross(), found != "000 000 0") << expected;
    EXPECT_EQ(info.IsAllContain(), radius == 10);
  }
}

TEST(PeelGeometry, DividesTrianglesAtTheMiddleOfTheirEdges) {
  Triangle parts[4];
  Triangle{{0, 0, 0}, {0, 4, 0}, {4, 0, 2}}.SubDivision(parts[0], parts[1], parts[2], parts[3]);
  const Vector3 expected[4][3] = {
      {{0, 0, 0}, {0, 2, 0}, {2, 0, 1}},
      {{0, 4, 0}, {2, 2, 1}, {0, 2, 0}},
      {{4, 0, 2}, {2, 0, 1}, {2, 2, 1}},
      {{0, 2, 0}, {2, 2, 1}, {2, 0, 1}}};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(parts[i].Point0, expected[i][0]) << i;
    EXPECT_EQ(parts[i].Point1, expected[i][1]) << i;
    EXPECT_EQ(parts[i].Point2, expected[i][2]) << i;
  }
}

}  // namespace
}  // namespace App::Main::TinyModule::Peel::Internal
