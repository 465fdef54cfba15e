/*
 * Checks how cheat entries are built: the factories turn their optional arguments into a table of
 * functions, and the tests read that table back through Get. Number fields take a step and a range
 * later through chained setters, which other kinds refuse. The last test calls the static
 * functions with no module registered and expects a logged error, not an exception.
 */
#include "host/services/cheat/cheat.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"

using namespace Engine;
using namespace Pivra;
using Entry = Cheat::Entry;
using Function = Entry::Function;

namespace {

Value Get(const Cheat::EntryPtr& entry, Function function) { return entry->Functions().Get(function); }

}  // namespace

TEST(CheatEntry, KeepsOnlyStepsThatMatter) {
  EXPECT_TRUE(Entry::IntField("n", 5)->Functions().IsEmpty());
  EXPECT_EQ(Get(Entry::IntField("n", 5, nullptr, false, 2), Function::ValueChangeDelta), Value(2));
  // A float step very close to 1 counts as no step: 1.00005 is dropped, 1.001 is stored.
  EXPECT_TRUE(Entry::FloatField("f", 5, nullptr, false, 1.00005f)->Functions().IsEmpty());
  EXPECT_EQ(Get(Entry::FloatField("f", 5, nullptr, false, 1.001f), Function::ValueChangeDelta), Value(1.001f));
}

TEST(CheatEntry, StepKeepsItsKindOfNumber) {
  auto speed = Entry::FloatField("speed", 1);
  EXPECT_EQ(speed->SetValueChangeDelta(2), speed);
  EXPECT_EQ(Get(speed, Function::ValueChangeDelta), Value(2));
  speed->SetValueChangeDelta(0.5)->SetRangeLimit(0, 10);
  EXPECT_EQ(Get(speed, Function::ValueChangeDelta), Value(0.5f));
  EXPECT_EQ(Get(speed, Function::LimitRange).As<std::shared_ptr<Cheat::FunctionRange>>()->Max(), 10);
}

TEST(CheatEntry, OnlyNumbersHaveRanges) {
  for (const auto& entry : {Entry::BoolField("b", true), Entry::StringField("s", "x"), Entry::Button("x", nullptr)}) {
    // Counted beforehand because a button already holds its click event; a refused setter must
    // leave nothing half added.
    const size_t functions = entry->Functions().Count();
    EXPECT_THROW(entry->SetRangeLimit(0, 1), NotSupportedException);
    EXPECT_THROW(entry->SetValueChangeDelta(1), NotSupportedException);
    EXPECT_EQ(entry->Functions().Count(), functions);
  }
}

TEST(CheatEntry, CarriesItsCallbacks) {
  // The click event is entered even when its handler is null.
  EXPECT_TRUE(Entry::Button("x", nullptr)->Functions().Has(Function::ClickEvent));
  Text picked;
  auto entry = Entry::ListOptionsField("colour", "red", {"red", "blue"}, [&](const Text& value) { picked = value; });
  EXPECT_EQ(entry->Value(), Value("red"));
  EXPECT_EQ(Get(entry, Function::AvailableValues).As<std::vector<Text>>(), (std::vector<Text>{"red", "blue"}));
  Get(entry, Function::ValueChangeNotify).As<Action<Text>>()("blue");
  EXPECT_EQ(picked, "blue");
}

TEST(Cheat, DoesNothingWithoutItsModule) {
  ConsoleLines console;
  EXPECT_FALSE(Cheat::IsShown());
  EXPECT_FALSE(Cheat::Invoke("group", "name"));
  EXPECT_FALSE(Cheat::GetGroup("group"));
  Cheat::AddCheatGroup("group", {Entry::Button("x", nullptr)});
  EXPECT_THAT(console.Take(), testing::Each("Error: 无法找到名为Cheat的bootstrapper!"));
}
