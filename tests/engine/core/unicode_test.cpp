/*
 * Checks conversion between UTF-8 and UTF-16, decoding of files by their byte order mark, and the
 * handling of white space, case and lines. Bad input is replaced rather than refused.
 */
#include "engine/core/unicode.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

using namespace std::string_view_literals;

TEST(Unicode, TextSurvivesTheWayThroughUtf16) {
  // Half of a surrogate pair, written as three bytes, must survive the round trip. The literal is
  // split because the b would otherwise count as a digit of the escape.
  const std::string loneSurrogate =
      "a\xED\xA0\xBD"
      "b";
  for (const std::string& text : {std::string(), std::string("plain"), std::string("é 中 😀"), loneSurrogate}) {
    EXPECT_EQ(Unicode::FromUtf16(Unicode::ToUtf16(text)), text);
    EXPECT_EQ(Unicode::Utf16Length(text), Unicode::ToUtf16(text).size());
  }
  EXPECT_EQ(Unicode::ToUtf16("😀"), u"\xD83D\xDE00");
}

TEST(Unicode, BrokenBytesAreReplacedOneByOne) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"a\x80z", "a\uFFFDz"},
      {"\xC3", "\uFFFD"},
      {"\xE2\x82z", "\uFFFD\uFFFDz"},
      {"\xC0\xAF", "\uFFFD\uFFFD"},                      // an overlong slash must not become one
      {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond the last code point
  };
  for (const auto& [bytes, text] : cases) EXPECT_EQ(Unicode::Decode(bytes), text);
}

TEST(Unicode, AByteOrderMarkSelectsTheEncoding) {
  // The sv suffix keeps the zero bytes. The UTF-32 mark FF FE 00 00 begins like the UTF-16 one, so
  // the longer has to be tried first.
  const std::string_view cases[] = {
      "é😀"sv,
      "\xEF\xBB\xBFé😀"sv,
      "\xFF\xFE\xE9\x00\x3D\xD8\x00\xDE"sv,
      "\xFE\xFF\x00\xE9\xD8\x3D\xDE\x00"sv,
      "\xFF\xFE\x00\x00\xE9\x00\x00\x00\x00\xF6\x01\x00"sv,
      "\x00\x00\xFE\xFF\x00\x00\x00\xE9\x00\x01\xF6\x00"sv,
  };
  for (std::string_view bytes : cases) EXPECT_EQ(Unicode::Decode(bytes), "é😀");
  // The odd byte at the end is half a unit and becomes one replacement character.
  EXPECT_EQ(Unicode::Decode("\xFE\xFF\x00\x61\x00"sv), "a\uFFFD");
}

TEST(Unicode, TrimKnowsAllWhiteSpace) {
  EXPECT_EQ(Unicode::Trim(" \t\v\r\n\u0085\u00A0 a b \u2028\u3000\u1680"), "a b");
  EXPECT_EQ(Unicode::Trim("\u2003 \u202F"), "");
  EXPECT_EQ(Unicode::Trim("\u200B"), "\u200B");  // of no width, but no white space
}

TEST(Unicode, IgnoringCaseSortsAsUpperCase) {
  EXPECT_LT(Unicode::CompareIgnoreCase("/aB", "/ab/x"), 0);
  // Upper case decides: B (0x42) comes before _ (0x5F), while b (0x62) would come after it.
  EXPECT_LT(Unicode::CompareIgnoreCase("/ab/x", "/a_b"), 0);
  EXPECT_EQ(Unicode::CompareIgnoreCase("Straße ÉCOLE Ж", "sTRAßE école ж"), 0);
  EXPECT_LT(Unicode::CompareIgnoreCase("😀", "\uFF5E"), 0);  // by its first UTF-16 unit
  EXPECT_FALSE(Unicode::EqualsIgnoreCase("file", "f\u0131le"));
  EXPECT_EQ(Unicode::ToUpper("aé\u0131ß"), "AÉ\u0131ß");
  EXPECT_EQ(Unicode::ToLower("AÉΣ\u212A"), "aéσ\u212A");
}

TEST(Unicode, LinesEndInThreeWays) {
  // A line break ends a line and does not open another, so the two at the end give one empty line.
  EXPECT_EQ(Unicode::SplitLines("a\nb\r\nc\rd\n\n"), (std::vector<Text>{"a", "b", "c", "d", ""}));
  EXPECT_TRUE(Unicode::SplitLines("").empty());
}

}  // namespace
}  // namespace Engine
