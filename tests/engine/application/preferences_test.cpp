/*
 * Checks that preferences belong to the data folder configured last, come back unchanged, and
 * touch the disk only for a new value.
 */
#include "engine/application/preferences.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/application/app.h"
#include "engine/files/temporary_folder.h"

namespace Engine {
namespace {

TEST(Preferences, StayInTheirDataFolder) {
  TemporaryFolder folder;
  App::Configure({.data = folder / "one"});
  // Taken as a path from one/preferences, this key would lead to two/preferences/starts, and the 7
  // expected below would be -3.
  Preferences::SetInt("../../two/preferences/starts", -3);
  Preferences::SetText("language", "中文\n");
  App::Configure({.data = folder / "two"});
  EXPECT_EQ(Preferences::GetInt("starts", 7), 7);
  EXPECT_EQ(Preferences::GetText("language"), "");
  App::Configure({.data = folder / "one"});
  EXPECT_EQ(Preferences::GetInt("../../two/preferences/starts"), -3);
  EXPECT_EQ(Preferences::GetText("language"), "中文\n");
  // A text that is no number reads as 0.
  EXPECT_EQ(Preferences::GetInt("language"), 0);
}

TEST(Preferences, AreOnlyWrittenWhenTheyChange) {
  TemporaryFolder folder;
  App::Configure({.data = folder.Path()});
  // The contents can't show whether the same value was written again, but the inode number can, as
  // it differs for a new file.
  const auto place = [&] {  // of the file on its disk; each writing makes a new file
    struct stat file{};
    EXPECT_EQ(stat((folder / "preferences/starts.txt").CString(), &file), 0);
    return file.st_ino;
  };
  Preferences::SetInt("starts", 1);
  const auto first = place();
  Preferences::SetInt("starts", 1);
  EXPECT_EQ(place(), first);
  Preferences::SetInt("starts", 2);
  EXPECT_NE(place(), first);
}

}  // namespace
}  // namespace Engine
