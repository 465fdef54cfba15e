#include "host/base/files/string_extensions.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace Engine;

TEST(StringExtensions, WritesDigestsInHexadecimal) {
  EXPECT_EQ(StringExtensions::ToMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(StringExtensions::ToMD5("abc", true), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(StringExtensions::ToSHA1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(StringExtensions::ToMD5(""), "");
  EXPECT_EQ(StringExtensions::ToSHA1(nullptr), nullptr);
}

TEST(StringExtensions, MakesUrlsOfPaths) {
  const std::string here = std::filesystem::current_path().string();
  EXPECT_EQ(StringExtensions::ToUWRUrl("x/../a#b.wav"), "file://" + here + "/a%23b.wav");
  EXPECT_EQ(StringExtensions::ToUWRUrl("jar:file:///base.apk!/assets/../#1"), "jar:file:///base.apk!/assets/../%231");
  EXPECT_EQ(StringExtensions::ToUWRUrl("file:///a"), "file:///a");
}
