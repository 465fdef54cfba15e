/*
 * Encodes and decodes the same pairs in both directions, then feeds the decoder blanks, which it
 * skips, and malformed text, which must throw.
 */
#include "engine/files/base64.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Base64, ReadsWhatItWrites) {
  for (auto [bytes, text] : std::initializer_list<std::pair<const char*, const char*>>{
           {"", ""},
           {"f", "Zg=="},
           {"fo", "Zm8="},
           {"foo", "Zm9v"},
           {"\xff\xfe\xfd", "//79"},
           {"foobar", "Zm9vYmFy"}}) {
    EXPECT_EQ(Base64::Encode(BytesOf(bytes)), text);
    EXPECT_EQ(ViewOf(Base64::Decode(text)), bytes);
  }
  EXPECT_EQ(ViewOf(Base64::Decode(" Zm9v\r\nYg==\t")), "foob");
}

TEST(Base64, RefusesEverythingElse) {
  // Padding is missing, misplaced or followed by more text, or a character lies outside the
  // alphabet with + and /.
  for (const char* text : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z=g=", "Zm9!", "Zm-_"}) {
    EXPECT_THROW(Base64::Decode(text), FormatException) << text;
  }
}
