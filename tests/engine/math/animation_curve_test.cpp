#include "engine/math/animation_curve.h"

#include <limits>

#include <gtest/gtest.h>

#include "engine/core/value.h"
#include "engine/math/shapes.h"

namespace Engine {
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

TEST(AnimationCurve, GoesThroughItsKeysAlongTheirSlopes) {
  const AnimationCurve ease({{1, 10}, {0, 0}});  // in any order
  const AnimationCurve bent({{0, 0, 0, 4}, {2, 0, 4, 0}});
  const AnimationCurve step({{0, 1, 0, kInfinity}, {1, 2}, {2, 3, kInfinity, 0}});
  const struct {
    const AnimationCurve& curve;
    float time, value;
  } cases[] = {
      {ease, -1, 0},
      {ease, 0, 0},
      {ease, 0.25f, 1.5625f},
      {ease, 0.5f, 5},
      {ease, 1, 10},
      {ease, 9, 10},
      {bent, 0.5f, 0.75f},
      {bent, 1, 0},
      {bent, 1.5f, -0.75f},
      {step, 0.99f, 1},
      {step, 1, 2},
      {step, 1.99f, 2},
      {step, 2, 3},
      {AnimationCurve::Linear(0, 1, 4, 3), 1, 1.5f},
      {AnimationCurve::Linear(2, 1, 2, 3), 2, 3},
      {AnimationCurve::Constant(0, 1, 7), 0.3f, 7},
      {AnimationCurve(), 1, 0},
  };
  for (const auto& [curve, time, value] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << "at " << time;
}

TEST(Shapes, AreValuesOfTheTypeTable) {
  const Value rect = Rect{1, 2, 3, 4};
  EXPECT_EQ(rect, Value(Rect{1, 2, 3, 4}));
  EXPECT_EQ(TypeOf<Rect>().FindProperty("width")->Get(rect), Value(3.f));
  EXPECT_EQ(TypeOf<Quaternion>().Create().As<Quaternion>(), Quaternion());
}

}  // namespace
}  // namespace Engine
