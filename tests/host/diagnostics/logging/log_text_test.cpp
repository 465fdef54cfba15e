/*
 * Checks how log text is stripped of tags, how stack frames are shortened and how long text is
 * cut. The first two tests take std::regex as the reference and compare results on generated
 * texts. The third uses lines far too long for that, and the last pins the length limit.
 */
#include "host/diagnostics/logging/log_text.h"

#include <random>
#include <regex>

#include <gtest/gtest.h>

namespace Lumora::Nimbra::LogText {
namespace {

std::string Repeated(std::string_view piece, size_t count) {
  std::string text;
  while (count-- > 0) text += piece;
  return text;
}

/// Short enough for the library's patterns.
template <class Check>
void ForRandomTexts(std::vector<std::vector<std::string_view>> places, Check check) {
  // The fixed seed gives the same texts on each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (int round = 0; round < 1500; ++round) {
    std::string text;
    for (size_t place = 0, end = places.size() * (1 + random() % 2); place < end; ++place) {
      // One pick in eight takes its piece from a random place, which breaks the order and yields
      // almost-matches too.
      const auto& pieces = places[random() % 8 ? place % places.size() : random() % places.size()];
      text += pieces[random() % pieces.size()];
    }
    check(text);
  }
}

TEST(LogText, RemovesTagsAsThePatternDoes) {
  const std::regex pattern(R"(</?(b|i|size|color)=?[\d\w#'"]*?>)");
  ForRandomTexts(
      {{"<", "</", "a<"}, {"b", "i", "size", "color", "u"}, {"=", ""}, {"\"#F0\"", "'_'", "+2", " ", ""}, {">", ">x"}},
      [&](const std::string& text) { EXPECT_EQ(Plain(text), std::regex_replace(text, pattern, "")) << text; });
  EXPECT_EQ(Plain("<i中><i，>a\r\nb\rc\r<b>\n"), "<i，>a\nb\nc\n");
}

TEST(LogText, ShortensFramesAsThePatternDoes) {
  const std::regex pattern(R"(  at (.+) \(.+\) \[[\dx]+\] in (.+:\d+))");
  int shortened = 0;
  ForRandomTexts(
      {{"  at ", "x  at "},
       {"A.B", "", "C"},
       {" (int)", " ()", " (a (b))"},
       {" [0x01]", " [0x02]", " [0x1a]", " []"},
       {" in "},
       {"a.cs", "c:1", ""},
       {":12", ":3 x", ":"},
       {"\n", ""}},
      [&](const std::string& text) {
        EXPECT_EQ(WithShortFrames(text), std::regex_replace(text, pattern, "at $1 (at $2)")) << text;
        shortened += WithShortFrames(text) != text;
      });
  EXPECT_GT(shortened, 100);
}

TEST(LogText, TakesLongHostileLines) {
  for (std::string_view piece : {"<b", "b", "  at a (", "1] in ", ") [1"}) {
    // No piece completes a tag or a frame, so both functions must give back the full length.
    const std::string text = "  at <i" + Repeated(piece, 100'000) + ":1";
    EXPECT_EQ(Plain(text).Length(), text.size());
    EXPECT_EQ(WithShortFrames(text).size(), text.size());
  }
}

TEST(LogText, CountsUnitsAndKeepsPairsWhole) {
  EXPECT_EQ(Truncated(Repeated("中", 4000), "!"), Repeated("中", 4000));
  EXPECT_EQ(Truncated(Repeated("中", 4001), "!"), Repeated("中", 4000) + "!");
  // The emoji takes two UTF-16 units: 3999 + 2 is 4001, one over the limit. A cut at 4000 would
  // split the pair, so it goes as a whole.
  EXPECT_EQ(Truncated(Repeated("a", 3999) + "😀", "!"), Repeated("a", 3999) + "!");
}

}  // namespace
}  // namespace Lumora::Nimbra::LogText
