#include "engine/application/preferences.h"

#include <gtest/gtest.h>

#include "engine/application/app.h"
#include "engine/files/temporary_folder.h"

namespace Engine {
namespace {

TEST(Preferences, StayInTheirDataFolder) {
  TemporaryFolder folder;
  App::Configure({.data = folder / "one"});
  Preferences::SetInt("../../two/preferences/starts", -3);
  Preferences::SetText("language", "中文\n");
  App::Configure({.data = folder / "two"});
  EXPECT_EQ(Preferences::GetInt("starts", 7), 7);
  EXPECT_EQ(Preferences::GetText("language"), "");
  App::Configure({.data = folder / "one"});
  EXPECT_EQ(Preferences::GetInt("../../two/preferences/starts"), -3);
  EXPECT_EQ(Preferences::GetText("language"), "中文\n");
  EXPECT_EQ(Preferences::GetInt("language"), 0);
}

}  // namespace
}  // namespace Engine
