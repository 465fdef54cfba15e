/*
 * Checks colours, gradients and random numbers, each by direct calls without shared fixtures.
 * Colours are parsed from text and turned to hue and back, gradients are evaluated between and
 * beyond their keys, and random ranges are tested at their ends.
 */
#include <gtest/gtest.h>

#include "engine/math/gradient.h"
#include "engine/math/random.h"

namespace Engine {
namespace {

TEST(Color, ReadsWhatPagesWrite) {
  const struct {
    // In the short forms each digit is doubled, so the 8 of "#f008" becomes 0x88 = 136. Without an
    // alpha the colour is opaque, and names may be in any case.
    std::string_view text;
    Color32 color;
  } cases[] = {{"#FF8000", {255, 128, 0, 255}}, {"#ff800080", {255, 128, 0, 128}}, {"#f00", {255, 0, 0, 255}},
               {"#f008", {255, 0, 0, 136}},     {"Red", {255, 0, 0, 255}},         {"navy", {0, 0, 128, 255}}};
  for (const auto& [text, expected] : cases) {
    Color color;
    EXPECT_TRUE(Color::TryParseHtml(text, color)) << text;
    EXPECT_EQ(ToColor32(color), expected) << text;
  }
  Color untouched{0.1f, 0.2f, 0.3f, 0.4f};
  // "#+12345" has a valid length, so only a check of each character refuses it; a number parser
  // might take the sign.
  for (std::string_view text : {"", "#", "#12", "#12345", "#GG0000", "#+12345", "pinkish", "FF0000"}) {
    EXPECT_FALSE(Color::TryParseHtml(text, untouched)) << text;
  }
  // A failed parse must leave the caller's colour as it was.
  EXPECT_EQ(untouched.r, 0.1f);
  // 0.5 * 255 = 127.5 is rounded up to 128, or 80 in hex.
  EXPECT_EQ((Color{1, 0.5f, 0, 1}.ToHtml()), "FF8000FF");
}

TEST(Color, KeepsItsHue) {
  // Red, green and blue are the largest channel in turn, as the hue is found differently for each.
  for (const Color& color : {Color{1, 0.5f, 0.25f, 1}, Color{0.2f, 0.9f, 0.4f, 1}, Color{0.1f, 0.1f, 0.8f, 1}}) {
    float hue = 0, saturation = 0, value = 0;
    color.ToHsv(hue, saturation, value);
    const Color back = Color::FromHsv(hue, saturation, value);
    EXPECT_NEAR(back.r, color.r, 1e-5f);
    EXPECT_NEAR(back.g, color.g, 1e-5f);
    EXPECT_NEAR(back.b, color.b, 1e-5f);
  }
}

TEST(Gradient, MixesColoursAndOpacityApart) {
  Gradient gradient;
  EXPECT_EQ(gradient.Evaluate(0.5f), (Color{1, 1, 1, 1}));
  gradient.SetColorKeys({{{0, 0, 1, 0}, 1}, {{1, 0, 0, 0}, -0.25f}});
  gradient.SetAlphaKeys({{0.5f, 0}});
  EXPECT_EQ(gradient.Evaluate(-1), (Color{1, 0, 0, 0.5f}));
  // The key at -0.25 keeps its time: (0.375 + 0.25) / 1.25 = 0.5, halfway from red to blue. The
  // alpha of colour keys is ignored.
  EXPECT_EQ(gradient.Evaluate(0.375f), (Color{0.5f, 0, 0.5f, 0.5f}));
}

TEST(Random, StaysWithinItsRange) {
  for (int i = 0; i < 1000; ++i) {
    // Whole numbers leave out the upper end, while floats may reach it.
    const int32_t whole = Random::Range(-2, 2);
    EXPECT_TRUE(whole >= -2 && whole < 2) << whole;
    const float part = Random::Range(-1.f, 1.f);
    EXPECT_TRUE(part >= -1 && part <= 1) << part;
  }
  EXPECT_EQ(Random::Range(5, 5), 5);
  // An empty or reversed range gives its first number.
  EXPECT_EQ(Random::Range(5, 1), 5);
  EXPECT_EQ(Random(7).NextDouble(), Random(7).NextDouble());
}

}  // namespace
}  // namespace Engine
