/*
 * Checks rotations, matrices, planes, bounds and vectors against results that can be worked out by
 * hand. Rotations are mostly judged by where they take a direction, since two quaternions of
 * opposite sign are the same rotation. ExpectNear allows for rounding, while exact comparisons are
 * kept for results that have to come out exactly.
 */
#include <gtest/gtest.h>

#include "engine/core/exception.h"
#include "engine/math/matrix.h"
#include "engine/math/shapes.h"
#include "support/near.h"

namespace Engine {
namespace {

TEST(Quaternion, TurnsAboutZThenXThenY) {
  ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3{0, 0, 1}, {1, 0, 0});
  ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3{0, 0, 1}, {0, -1, 0});
  ExpectNear(Quaternion::Euler(0, 0, 90) * Vector3{1, 0, 0}, {0, 1, 0});
  // The order shows here: about x first, up becomes forward, and about y forward becomes right.
  // The other way round, up would end as forward.
  ExpectNear(Quaternion::Euler(90, 90, 0) * Vector3{0, 1, 0}, {1, 0, 0});
}

TEST(Quaternion, ReadsItsAnglesBackFromZeroTo360) {
  // At x = 90 the turns about y and z share one axis, so the whole turn is given to y and z comes
  // back as 0.
  for (const Vector3& angles : {Vector3{10, 20, 30}, Vector3{300, 350, 190}, Vector3{0, 180, 0}, Vector3{90, 40, 0}}) {
    ExpectNear(Quaternion::Euler(angles).EulerAngles(), angles, 0.05f);
  }
  // Straight down the angles aren't unique, but the rotation is.
  const Quaternion down = Quaternion::Euler(270, 30, 50);
  // Multiplying by (0, 0, 0, -1) flips all four signs, which leaves the rotation as it is but not
  // the numbers compared.
  EXPECT_TRUE(Quaternion::IsSame(Quaternion::Euler(down.EulerAngles()), down) ||
              Quaternion::IsSame(Quaternion::Euler(down.EulerAngles()) * Quaternion{0, 0, 0, -1}, down));
}

TEST(Quaternion, ReadsItsAnglesBackCloseToTheVertical) {
  // Near the vertical the sine of x hardly changes, so an angle taken from it alone would be too
  // coarse for this tolerance.
  for (float x : {89.5f, 89.9f, 270.1f}) ExpectNear(Quaternion::Euler(x, 40, 30).EulerAngles(), {x, 40, 30}, 0.05f);
  // A tiny negative angle plus 360 is rounded to 360 itself as a float, which is outside the
  // range.
  for (float tiny : {-1e-9f, -1e-6f, 0.f}) {
    const Vector3 angles = Quaternion{tiny, tiny, tiny, 1}.EulerAngles();
    EXPECT_TRUE(angles.x < 360 && angles.y < 360 && angles.z < 360);
  }
}

TEST(Quaternion, GoesTheShorterWay) {
  // From 350 to 10 degrees the short way is 20 degrees through 0. Their w have opposite signs, cos
  // 175° and cos 5°, so mixing them as they are would go the long way.
  const Quaternion from = Quaternion::Euler(0, 350, 0), to = Quaternion::Euler(0, 10, 0);
  for (const Quaternion& middle : {Quaternion::Slerp(from, to, 0.5f), Quaternion::Lerp(from, to, 0.5f),
                                   Quaternion::LerpUnclamped(from, to, 0.5f)}) {
    ExpectNear(middle * Vector3{0, 0, 1}, {0, 0, 1}, 1e-3f);
  }
}

TEST(Quaternion, LooksAndTurnsFromOneDirectionToAnother) {
  // The pairs include exact opposites, where the cross product gives no axis, and near opposites,
  // where it is very short. Straight up and down are hard for LookRotation, as they leave sideways
  // open.
  const Vector3 directions[] = {
      {0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {1, 2, -3}, {0, 1e-3f, -1}, {1e-3f, 0, 1}};
  for (const Vector3& from : directions) {
    ExpectNear(Quaternion::LookRotation(from) * Vector3{0, 0, 1}, from.Normalized());
    for (const Vector3& to : directions) {
      ExpectNear(Quaternion::FromTo(from, to) * from.Normalized(), to.Normalized());
    }
  }
  EXPECT_EQ(Quaternion::LookRotation({}), Quaternion());
}

TEST(Matrix4x4, PlacesAndReturns) {
  // Scale comes first, then rotation, then position: (0, 0, 1) becomes (0, 0, 2), then (2, 0, 0),
  // then (3, 2, 3).
  const Matrix4x4 place = Matrix4x4::Place({1, 2, 3}, Quaternion::Euler(0, 90, 0), {2, 2, 2});
  ExpectNear(place.TransformPoint({0, 0, 1}), {3, 2, 3});
  ExpectNear((place.Inverse() * place).TransformPoint({4, 5, 6}), {4, 5, 6});
  ExpectNear(place.LossyScale(), {2, 2, 2});
  EXPECT_EQ(place.m23, 3) << "row 2, column 3";
  EXPECT_EQ(place.GetColumn(3), (Vector4{1, 2, 3, 1}));
  EXPECT_EQ(Matrix4x4::Scale({1, 0, 1}).Inverse(), Matrix4x4()) << "there is no inverse";
  EXPECT_THROW(place.GetRow(4), ArgumentOutOfRangeException);
}

TEST(Matrix4x4, ProjectsWhatLiesBeforeTheCamera) {
  // The camera looks along -z, with depth -1 at the near plane and 1 at the far one. At 90 degrees
  // the view is as wide to each side as it is deep, so x = 101 at depth 101 lies on the edge.
  const Matrix4x4 projection = Matrix4x4::Perspective(90, 1, 1, 101);
  ExpectNear(projection.ProjectPoint({0, 0, -1}), {0, 0, -1});
  ExpectNear(projection.ProjectPoint({101, 0, -101}), {1, 0, 1});
}

TEST(Plane, IsHitOnlyBeforeTheRayAndTellsTheWayInAnyCase) {
  const Plane floor = Plane::Through({0, 1, 0}, {0, 2, 0});
  // Starts at a value that none of the rays gives, so that each call must be seen to write it,
  // even when it returns false.
  float along = 7;
  EXPECT_TRUE(floor.Raycast({{0, 5, 0}, {0, -1, 0}}, along));
  EXPECT_EQ(along, 3);
  EXPECT_FALSE(floor.Raycast({{0, 5, 0}, {0, 1, 0}}, along));
  EXPECT_EQ(along, -3);
  EXPECT_FALSE(floor.Raycast({{0, 5, 0}, {1, 0, 0}}, along));
  EXPECT_EQ(along, 0);
}

TEST(Bounds, GrowAndAreHit) {
  Bounds bounds = Bounds::FromCorners({-1, -1, -1}, {1, 1, 1});
  bounds.Include(Vector3{3, 0, 0});
  // The box now reaches from -1 to 3 in x, so the ray from -5 meets it after 4.
  EXPECT_EQ(bounds.center, (Vector3{1, 0, 0}));
  float distance = 0;
  EXPECT_TRUE(bounds.Raycast({{-5, 0, 0}, {1, 0, 0}}, distance));
  EXPECT_EQ(distance, 4);
  EXPECT_FALSE(bounds.Raycast({{-5, 0, 0}, {0, 1, 0}}, distance));
  EXPECT_FALSE(bounds.Raycast({{5, 0, 0}, {1, 0, 0}}, distance));
}

TEST(Vector3, NormalisesWhatIsTooShortToZero) {
  EXPECT_EQ((Vector3{9e-6f, 0, 0}.Normalized()), Vector3());
  EXPECT_EQ((Vector3{0, 3e-5f, 0}.Normalized()), (Vector3{0, 1, 0}));
  // The direction turns by half of 90 degrees while the length goes halfway from 1 to 2.
  ExpectNear(Vector3::Slerp({1, 0, 0}, {0, 2, 0}, 0.5f), Vector3{1, 1, 0}.Normalized() * 1.5f);
}

}  // namespace
}  // namespace Engine
