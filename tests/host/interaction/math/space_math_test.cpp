/*
 * Checks geometry helpers for angles and projections, for lines that cross a sphere, and for
 * rectangles on a screen. The first two groups call plain functions with numbers that can be
 * checked by hand. The rectangle tests need a canvas and a screen of fixed size, which their
 * fixture provides.
 */
#include "engine/gpu/screen.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "host/interaction/math/sphere_math.h"
#include "host/interaction/math/ui_math.h"
#include "host/interaction/math/vector_math.h"
#include "support/near.h"

namespace Engine {
namespace {

using namespace Lumora::Nimbra::Math;

TEST(VectorMath, MeasuresAnglesRoundAnAxis) {
  struct Case {
    Vector3 origin, target, axis;
    float angle;
  };
  // The sign follows the axis, so turning the axis round turns 90 into -90. Opposite vectors give
  // -180, not 180, and a zero vector gives 0.
  for (const auto& [origin, target, axis, angle] :
       {Case{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, 90}, Case{{1, 0, 0}, {0, 1, 0}, {0, 0, -1}, -90},
        Case{{2, 0, 0}, {3, 0, 0}, {0, 0, 1}, 0}, Case{{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, -180},
        Case{{1, 0, 4}, {-1, 0, -4}, {0, 1, 0}, -180}, Case{{0, 0, 0}, {0, 1, 0}, {0, 0, 1}, 0}}) {
    EXPECT_NEAR(VectorMath::GetVectorAngle(origin, target, axis), angle, 1e-3f);
  }
  // The parts along the axis are dropped first, which leaves (1,0,0) and (0,0,1).
  EXPECT_NEAR(VectorMath::GetProjectionAngle({1, 5, 0}, {0, -2, 1}, {0, 1, 0}), -90, 1e-3f);
}

TEST(VectorMath, ProjectsAndTurns) {
  EXPECT_EQ(VectorMath::VectorProjection(Vector2{3, 4}, Vector2{2, 0}), (Vector2{3, 0}));
  EXPECT_EQ(VectorMath::VectorProjectionSurface({3, 4, 5}, {0, 2, 0}), (Vector3{3, 0, 5}));
  const Quaternion quarter = VectorMath::GetOffsetByAngleAxis({0, 1, 0}, 90);
  // The offset from the centre is (1,0,0). The quarter turn about y makes it (0,0,-1), and the
  // centre is added again.
  ExpectNear(VectorMath::GetPositionAfterRotate({2, 0, 0}, {1, 0, 0}, quarter), {1, 0, -1});
  // The rotations apply from left to right: z goes to x, and then x goes to y.
  ExpectNear(VectorMath::GetVector3Rotate({0, 0, 1}, quarter, Quaternion::Euler(0, 0, 90)), {0, 1, 0});
  const Quaternion tiny = Quaternion::Euler(0, 0.01f, 0);
  // A turn of 0.01 degrees would move this point by about 0.17. This overload leaves such a small
  // turn out, while the one with a third argument carries it out.
  EXPECT_EQ(VectorMath::GetVector3Rotate({1000, 0, 0}, tiny), (Vector3{1000, 0, 0}));
  EXPECT_NE(VectorMath::GetVector3Rotate({1000, 0, 0}, tiny, {}), (Vector3{1000, 0, 0}));
}

TEST(SphereMath, FindsWhereALineLeaves) {
  const Vector3 center{1, 2, 3};
  EXPECT_EQ(SphereMath::PositionTest({1, 2, 4}, center, 2), 1);
  EXPECT_EQ(SphereMath::PositionTest({1, 2, 5}, center, 2), 0);
  EXPECT_EQ(SphereMath::PositionTest({1, 2, 6}, center, 2), -1);
  for (const Vector3& way : {Vector3{10, 0, 0}, Vector3{0, -10, 0}, Vector3{0, 0, 10}, Vector3{3, 4, 5}}) {
    const Vector3 expected = center + way.Normalized() * 2;
    ExpectNear(SphereMath::GetIntersectionPoint(center, center + way, center, 2), expected);
    // The ends may come in either order; what counts is that one is inside and the other outside.
    ExpectNear(SphereMath::GetIntersectionPoint(center + way, center, center, 2), expected);
  }
  ExpectNear(SphereMath::GetIntersectionPoint({2, 2, 3}, {-9, 2, 3}, center, 2), {-1, 2, 3});
  ConsoleLines console;
  // The second end is exactly on the sphere, which does not count as a crossing. The result is
  // then the zero vector and a warning.
  EXPECT_EQ(SphereMath::GetIntersectionPoint(center, {1, 2, 5}, center, 2), Vector3());
  EXPECT_THAT(console.Take(), ElementsAre("Warning: 线段两点均在球内或球外，无交点！"));
}

class UiMath : public World {
 protected:
  // Members are made before this body runs, so the canvas already exists when the screen gets its
  // size.
  UiMath() { Screen::SetSize(200, 100); }
  // Both anchors are at the lower left corner, so the anchored position counts from there.
  Ref<UiTransform> AddRectangle(const Vector2& center, const Vector2& size) {
    Ref<UiTransform> rectangle = SceneObject::Create("rectangle")->AddComponent<UiTransform>();
    rectangle->Owner()->SetParent(canvas->Owner(), false);
    rectangle->SetAnchors({}, {});
    rectangle->SetSizeDelta(size);
    rectangle->SetAnchoredPosition(center);
    return rectangle;
  }
  Ref<Canvas> canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
};

TEST_F(UiMath, FindsPointsOfTheScreenInRectangles) {
  Ref<UiTransform> rectangle = AddRectangle({50, 30}, {40, 20});
  // Corner 2 is the upper right one: (50 + 20, 30 + 10).
  EXPECT_EQ(UIMath::GetUIPoints(rectangle, nullptr)[2], (Vector2{70, 40}));
  const auto uv = [&](const Vector2& screen) {
    const Vector2 place = UIMath::ScreenPositionToUV(screen, rectangle->Owner(), nullptr);
    return Vector3{place.x, place.y, 0};
  };
  ExpectNear(uv({50, 30}), {0.5f, 0.5f, 0});
  // The left edge is at 30 and the width is 40, so x = (20 - 30) / 40 = -0.25. Places outside are
  // not clamped.
  ExpectNear(uv({20, 40}), {-0.25f, 1, 0});
  rectangle->SetLocalEulerAngles({0, 0, 90});
  // The quarter turn takes the corner offset (20,10) to (-10,20), which puts that corner at
  // (40,50).
  ExpectNear(uv({40, 50}), {1, 1, 0});
}

TEST_F(UiMath, TellsWhatIsOnTheScreen) {
  // One corner, at (5,5), is on the screen, and that is enough.
  EXPECT_TRUE(UIMath::IsUIInScreen(AddRectangle({0, 0}, {10, 10}), nullptr));
  EXPECT_FALSE(UIMath::IsUIInScreen(AddRectangle({-20, 0}, {10, 10}), nullptr));
  EXPECT_FALSE(UIMath::IsUIInScreen(AddRectangle({100, 50}, {200, 100}), nullptr)) << "its corners are on the border";
}

}  // namespace
}  // namespace Engine
