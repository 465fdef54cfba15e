/*
 * Checks that shapes work as reflected values, and how floats are compared and moved.
 */
#include "engine/math/shapes.h"

#include <gtest/gtest.h>

#include "engine/core/value.h"
#include "engine/math/floats.h"

namespace Engine {
namespace {

TEST(Shapes, AreValuesOfTheTypeTable) {
  const Value rect = Rect{1, 2, 3, 4};
  EXPECT_EQ(rect, Value(Rect{1, 2, 3, 4}));
  EXPECT_EQ(TypeOf<Rect>().FindProperty("width")->Get(rect), Value(3.f));
  EXPECT_EQ(TypeOf<Quaternion>().Create().As<Quaternion>(), Quaternion());
}

TEST(Floats, AreTheSameUpToRounding) {
  EXPECT_TRUE(Floats::IsSame(0.1f + 0.2f, 0.3f));
  // The tolerance grows with the size of the numbers: 0.5 is nothing beside a million, but 0.00001
  // beside 1 is a difference.
  EXPECT_TRUE(Floats::IsSame(1e6f, 1e6f + 0.5f));
  EXPECT_TRUE(Floats::IsSame(0, 1e-45f));
  EXPECT_FALSE(Floats::IsSame(0, 1e-40f));
  EXPECT_FALSE(Floats::IsSame(1, 1.00001f));
  EXPECT_EQ(Floats::MoveTowards(3, 1, 0.5f), 2.5f);
  // The target is only 0.25 away, so the step of 0.5 ends there.
  EXPECT_EQ(Floats::MoveTowards(3, 2.75f, 0.5f), 2.75f);
}

}  // namespace
}  // namespace Engine
