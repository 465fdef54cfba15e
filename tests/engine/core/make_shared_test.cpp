/*
 * Checks that MakeShared behaves as std::make_shared does with ownership, a throwing constructor,
 * shared_from_this and alignment.
 */
#include "engine/core/make_shared.h"

#include <stdexcept>

#include <gtest/gtest.h>

namespace Engine {
namespace {

struct Lantern {
  explicit Lantern(int& alive, bool breaks = false) : _alive(alive) {
    // Thrown before the count goes up, as no destructor runs for an object whose constructor
    // failed.
    if (breaks) throw std::runtime_error("broken");
    ++_alive;
  }
  ~Lantern() { --_alive; }

 private:
  int& _alive;
};

TEST(MakeShared, EndsTheObjectWithItsLastOwner) {
  int alive = 0;
  auto lantern = MakeShared<Lantern>(alive);
  // A weak pointer may outlast the object, but mustn't keep it alive.
  const std::weak_ptr<Lantern> seen = lantern;
  EXPECT_EQ(alive, 1);
  lantern.reset();
  EXPECT_EQ(alive, 0);
  EXPECT_TRUE(seen.expired());
  EXPECT_THROW(MakeShared<Lantern>(alive, true), std::runtime_error);
  EXPECT_EQ(alive, 0);
}

TEST(MakeShared, GivesObjectsWhatTheyAskFor) {
  struct Known : std::enable_shared_from_this<Known> {};
  const auto known = MakeShared<Known>();
  // Works only if MakeShared fills in the weak pointer that the base class holds.
  EXPECT_EQ(known->shared_from_this(), known);
  struct alignas(64) Wide {
    char bytes[64];
  };
  // 64 is more than ordinary allocation usually promises, so the type's own alignment has to be
  // asked for.
  EXPECT_EQ(reinterpret_cast<uintptr_t>(MakeShared<Wide>().get()) % 64, 0u);
  EXPECT_EQ(reinterpret_cast<uintptr_t>(MakeShared<long double>().get()) % alignof(long double), 0u);
}

}  // namespace
}  // namespace Engine
