/*
 * Evaluates small curves at chosen times and compares them with values worked out by hand. A first
 * table covers curves whose keys are given whole, and a second test covers the slopes that AddKey
 * finds by itself.
 */
#include "engine/math/animation_curve.h"

#include <limits>

#include <gtest/gtest.h>

namespace Engine {
namespace {

// As the slope out of a key it holds that key's value until the next key.
constexpr float kStep = std::numeric_limits<float>::infinity();

TEST(AnimationCurve, RunsThroughItsKeys) {
  struct Case {
    const char* what;
    AnimationCurve curve;
    float time, value;
  };
  // Keys are time, value, slope in, slope out. Level ends from (0, 0) to (4, 1) at time 1 give u =
  // 0.25 and 3u² - 2u³ = 0.15625. The steep start gives (u³ - 2u² + u) * 2 = 0.25 at u = 0.5.
  const Case cases[] = {
      {"no keys", AnimationCurve(), 1, 0},
      {"one key", AnimationCurve({{2, 5}}), 7, 5},
      {"before the first", AnimationCurve::Linear(1, 10, 3, 30), 0, 10},
      {"at a key", AnimationCurve::Linear(1, 10, 3, 30), 3, 30},
      {"straight line", AnimationCurve::Linear(1, 10, 3, 30), 1.5f, 15},
      {"line without length", AnimationCurve::Linear(1, 10, 1, 30), 1, 30},
      {"level at both ends", AnimationCurve({{0, 0}, {4, 1}}), 1, 0.15625f},
      {"keys in any order", AnimationCurve({{4, 1}, {0, 0}}), 1, 0.15625f},
      {"steep start", AnimationCurve({{0, 0, 0, 1}, {2, 0}}), 1, 0.25f},
      {"step", AnimationCurve({{0, 3, 0, kStep}, {1, 4}}), 0.99f, 3},
  };
  for (const Case& expected : cases)
    EXPECT_FLOAT_EQ(expected.curve.Evaluate(expected.time), expected.value) << expected.what;
}

TEST(AnimationCurve, SmoothsKeysThatAreAddedByValueAlone) {
  AnimationCurve straight;
  // Time 1 comes after 2, so slopes of keys already there must be worked out again.
  for (float time : {0.f, 2.f, 1.f, 4.f}) straight.AddKey(time, 3 * time);
  for (float time = 0; time <= 4; time += 0.25f) EXPECT_FLOAT_EQ(straight.Evaluate(time), 3 * time);

  // The result is the key's index in order of time: 0, 1, 2, 4.
  EXPECT_EQ(straight.AddKey(2, 0), 2) << "takes the place of the key at that time";
  EXPECT_EQ(straight.Length(), 4);
  AnimationCurve flat;
  flat.AddKey({0, 0, 0, 0});
  flat.AddKey({1, 1, 0, 0});
  EXPECT_FLOAT_EQ(flat.Evaluate(0.25f), AnimationCurve::EaseInOut(0, 0, 1, 1).Evaluate(0.25f));
  EXPECT_LT(flat.Evaluate(0.25f), 0.25f);
}

}  // namespace
}  // namespace Engine
