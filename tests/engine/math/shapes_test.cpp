#include "engine/math/shapes.h"

#include <gtest/gtest.h>

#include "engine/core/value.h"

namespace Engine {
namespace {

TEST(Shapes, AreValuesOfTheTypeTable) {
  const Value rect = Rect{1, 2, 3, 4};
  EXPECT_EQ(rect, Value(Rect{1, 2, 3, 4}));
  EXPECT_EQ(TypeOf<Rect>().FindProperty("width")->Get(rect), Value(3.f));
  EXPECT_EQ(TypeOf<Quaternion>().Create().As<Quaternion>(), Quaternion());
}

}  // namespace
}  // namespace Engine
