/*
 * Checks a table whose entries live inside the objects they stand for, so that an object leaves
 * the table by being destroyed, by Leave or by being added for another owner.
 */
#include "engine/core/by_hash.h"

#include <gmock/gmock.h>

namespace Engine {
namespace {

struct Thing {
  int number;
  ByHash<Thing>::Entry entry{*this};
};

TEST(ByHash, FindsWhatAnOwnerHasTheNewestFirst) {
  ByHash<Thing> table;
  std::vector<std::unique_ptr<Thing>> things;
  const auto of = [&](size_t owner) {
    std::vector<int> numbers;
    table.Visit(owner, [&](const Thing& thing) { numbers.push_back(thing.number); });
    return numbers;
  };
  EXPECT_THAT(of(0), testing::IsEmpty());

  constexpr int kOwners = 300, kThings = 3000;  // the table grows several times
  for (int i = 0; i < kThings; ++i) {
    // Owners are multiples of 64, so their low six bits are all zero and can't tell them apart.
    things.push_back(std::make_unique<Thing>(i));
    table.Add(things.back()->entry, static_cast<size_t>(i % kOwners) * 64);
  }
  for (int i = 0; i < kThings; ++i) {
    // Destroys things 300 to 599, 1200 to 1499 and 2100 to 2399 while the table still links them.
    if (i / kOwners % 3 == 1) things[static_cast<size_t>(i)] = nullptr;
  }
  things[7]->entry.Leave();
  table.Add(things[8]->entry, 9 * 64);  // which another one owns from now on

  for (int owner = 0; owner < kOwners; ++owner) {
    std::vector<int> expected;
    // Thing 8 joined owner 9 last, so it comes before 2709 and 2409.
    if (owner == 9) expected.push_back(8);
    for (int i = kThings - kOwners + owner; i >= 0; i -= kOwners) {
      if (i / kOwners % 3 != 1 && i != 7 && i != 8) expected.push_back(i);
    }
    EXPECT_EQ(of(static_cast<size_t>(owner) * 64), expected) << owner;
  }
  EXPECT_THAT(of(1), testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
