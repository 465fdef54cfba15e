/*
 * Checks a hash table that lists its keys by their places: a new key goes to the end, or into a
 * place that a removed one left. Growth, moves and values that change the table while they are
 * destroyed are covered as well.
 */
#include "engine/core/dictionary.h"

#include <gmock/gmock.h>

#include "engine/core/text.h"

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Dictionary, KeepsTheOrderOfInsertion) {
  // The second "b" changes the value but keeps the first one's place.
  Dictionary<Text, int> table{{"b", 1}, {"a", 2}, {"c", 3}, {"b", 4}};
  EXPECT_THAT(table.Keys(), ElementsAre("b", "a", "c"));
  EXPECT_EQ(table["b"], 4);
  table.Remove("b");
  table.Remove("a");
  table.Set("d", 5);
  table.Set("e", 6);
  table.Set("f", 7);
  // The place freed last is filled first: d takes that of a, e that of b, and f finds none and
  // goes to the end.
  EXPECT_THAT(table.Keys(), ElementsAre("e", "d", "c", "f"));
  EXPECT_FALSE(table.Add("c", 9));
  EXPECT_EQ(table.Get("c"), 3);
  EXPECT_EQ(table.Get("b", -1), -1);
}

TEST(Dictionary, FindsEveryKeyWhileItGrowsAndShrinks) {
  Dictionary<int, int> table;
  // Multiples of 4096 share their low twelve bits, so a table that went by those alone would have
  // them all collide.
  for (int i = 0; i < 3000; ++i) table[i * 4096] = i;
  for (int i = 0; i < 3000; i += 3) EXPECT_TRUE(table.Remove(i * 4096));
  for (int i = 0; i < 500; ++i) table[-i - 1] = i;
  EXPECT_EQ(table.Count(), 2500);
  for (int i = 0; i < 3000; ++i) EXPECT_EQ(table.Has(i * 4096), i % 3 != 0);
  for (int i = 0; i < 500; ++i) EXPECT_EQ(table.Get(-i - 1, -1), i);
}

TEST(Dictionary, IsEmptyAndUsableAfterAMove) {
  Dictionary<Text, int> table{{"a", 1}, {"b", 2}};
  table.Remove("a");
  Dictionary<Text, int> moved = std::move(table);
  // One place was free when the table was moved, and the emptied table mustn't remember it.
  EXPECT_EQ(table.Count(), 0);
  table.Set("c", 3);
  EXPECT_THAT(table.Keys(), ElementsAre("c"));
  EXPECT_THAT(moved.Keys(), ElementsAre("b"));
}

TEST(Dictionary, AValueMayChangeItWhileItGoes) {
  struct Busy {
    Dictionary<int, std::shared_ptr<Busy>>& table;
    ~Busy() {
      // A hundred insertions make the table grow while it is still removing this value, so Remove
      // and Clear must be done with their own changes before the value ends.
      for (int i = 100; i < 200; ++i) table.Set(i, nullptr);
    }
  };
  Dictionary<int, std::shared_ptr<Busy>> table;
  table.Set(1, std::make_shared<Busy>(table));
  table.Remove(1);
  EXPECT_EQ(table.Count(), 100);
  table.Set(2, std::make_shared<Busy>(table));
  table.Clear();
  EXPECT_EQ(table.Count(), 100);
}

}  // namespace
}  // namespace Engine
