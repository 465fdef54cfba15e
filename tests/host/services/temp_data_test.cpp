/*
 * Checks a store of typed values under text keys, some of which vanish when they are first read.
 * The store is static, so the fixture installs its bootstrapper and then empties it before each
 * test.
 */
#include "host/services/temp_data/temp_data.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/services/temp_data/bootstrapper.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::LMJsonObjectPtr;

struct TempDataTest : testing::Test {
  TempDataTest() {
    Bootstrapper::AddBootstrapper("TempData", std::make_shared<Impl::TempData::Bootstrapper>());
    TempData::Clear();
  }
};

TEST_F(TempDataTest, OneTimeValueGoesWithItsFirstReadOfWhateverKind) {
  TempData::SetInt("a", 3, true);
  EXPECT_TRUE(TempData::Has("a"));
  EXPECT_EQ(TempData::GetInt("a"), 3);
  EXPECT_EQ(TempData::GetInt("a"), 0);
  TempData::SetInt("a", 3, true);
  // Asking for the wrong kind yields the default, and yet it uses up the one-time value.
  EXPECT_EQ(TempData::GetString("a", "x"), "x");
  EXPECT_FALSE(TempData::Has("a"));
}

TEST_F(TempDataTest, EachThreadFindsItsValues) {
  const auto play = [](const char* name) {
    for (int i = 0; i < 2000; ++i) {
      // The thread's name is part of the key, so the two threads never touch the same entry and
      // only the store itself is shared.
      const Text key = fmt::format("{} {}", name, i);
      TempData::SetInt(key, i, true);
      EXPECT_EQ(TempData::GetInt(key, -1), i);
    }
  };
  std::thread other(play, "other");
  play("own");
  other.join();
}

TEST_F(TempDataTest, KindsArentConverted) {
  TempData::SetInt("a", 3);
  // The stored 3 doesn't become 3.0: a read of another kind gets its default. The value isn't a
  // one-time one, so it survives these reads.
  EXPECT_EQ(TempData::GetFloat("a", 1.5f), 1.5f);
  EXPECT_TRUE(TempData::GetBool("a", true));
  EXPECT_EQ(TempData::GetString("a", "x"), "x");
  EXPECT_EQ(TempData::GetInt("a"), 3);
  // A null text counts as a value: it replaces the 3 and is returned in place of the default.
  TempData::SetString("a", nullptr);
  EXPECT_EQ(TempData::GetString("a", "x"), nullptr);
  EXPECT_EQ(TempData::GetInt("a", 7), 7);
}

TEST_F(TempDataTest, JsonIsACopy) {
  Dictionary<Text, Value> record{{"score", 5}};
  TempData::SetJson("j", record);
  record["score"] = 6;
  LMJsonObjectPtr stored = TempData::GetJson("j");
  ASSERT_TRUE(stored);
  // The record was changed to 6 after it had been stored, but the store still says 5.
  EXPECT_EQ(stored->AsDictionary()->Get("score")->AsInt(), 5);
  TempData::SetJson("j", nullptr);
  // A stored null wins over the fallback here too.
  EXPECT_FALSE(TempData::GetJson("j", stored));
}

TEST_F(TempDataTest, ClearsWhatThePredicatePicks) {
  for (const char* key : {"map.x", "shop", "map.y"}) TempData::SetBool(key, true);
  // A null predicate picks nothing, unlike Clear() without an argument; otherwise "shop" would be
  // gone below.
  TempData::Clear(nullptr);
  TempData::Clear([](const Text& key) { return key.View().starts_with("map."); });
  EXPECT_FALSE(TempData::Has("map.x"));
  EXPECT_FALSE(TempData::Has("map.y"));
  EXPECT_TRUE(TempData::Has("shop"));
}

TEST_F(TempDataTest, NeedsAKey) {
  EXPECT_THROW(TempData::SetInt(nullptr, 1), ArgumentNullException);
  EXPECT_THROW(TempData::GetInt(nullptr), ArgumentNullException);
  EXPECT_THROW(TempData::Has(nullptr), ArgumentNullException);
}
