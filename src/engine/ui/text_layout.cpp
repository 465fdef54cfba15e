/*
 * Cuts shaped paragraphs into lines and turns these into textured quads. The constructor measures
 * once, in reading order; advances are parts of the font's size, so they are multiplied by `size`
 * to get lengths on the canvas. Its lines are views into the text's paragraphs and copy no
 * letters. `AddTo` can then run for different places and alignments, since `PlaceOf` works out a
 * line's place from the stored widths.
 */
#include "engine/ui/text_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/letter_sheet.h"

namespace Engine {
namespace {

/// How many letters go into a line: up to the last word that fits, or the last letter of one that is too long.
size_t CountThatFits(std::span<const ShapedLetter> letters, float width) {
  using enum ShapedLetter::Break;
  float used = 0;
  size_t words = 0, pieces = 0;
  for (size_t i = 0; i < letters.size(); ++i) {
    used += letters[i].advance;
    // Breaks behind a letter are noted after this test, so the one that overflows goes to the next
    // line. With a width of 3 and advances of 1, "ab cd" gives 3: "c" overflows, and the last
    // break is behind the blank. Blanks may overflow, as they are cut off later. Without an
    // earlier break the line grows too wide, but it never stays empty, which the constructor's
    // loop needs to end.
    if (used > width && !letters[i].isBlank && pieces > 0) return words > 0 ? words : pieces;
    if (letters[i].breakAfter == Allowed) words = i + 1;
    if (letters[i].breakAfter != Never) pieces = i + 1;
  }
  return letters.size();
}

/// How large letters are drawn. The few letters of a title may fill the screen, while those of a long text are stretched
/// from a certain size on, since they share a texture.
int32_t PixelsFor(float wanted, size_t count) {
  // The limit falls with the count: 1024 pixels for one letter, about 512 for 8, and 256 from 32
  // on.
  constexpr float kFewestPixels = 4, kMostPixels = 256, kMostForTitles = 1024, kRoom = 1448.f * 1448;  // half a sheet
  const float most =
      std::clamp(std::sqrt(kRoom / static_cast<float>(std::max<size_t>(count, 1))), kMostPixels, kMostForTitles);
  return static_cast<int32_t>(std::lrint(std::clamp(wanted, kFewestPixels, most)));
}

}  // namespace

TextLayout::TextLayout(const ShapedText& text, const Font::Face& font, float size, float lineSpacing, float wrapWidth)
    : size(size), lineHeight(font.LineHeight() * size * lineSpacing), ascent(font.Ascent() * size) {
  for (const auto& paragraph : text.paragraphs) {
    std::span<const ShapedLetter> rest = *paragraph;
    // Runs at least once, so that an empty paragraph still takes up a line.
    do {
      // The small addition keeps rounding from wrapping a text whose own width is given as
      // `wrapWidth`.
      const size_t count = wrapWidth > 0 ? CountThatFits(rest, (wrapWidth + 0.01f) / size) : rest.size();
      Line line{rest.first(count)};
      rest = rest.subspan(count);
      while (!line.letters.empty() && line.letters.back().isBlank)
        line.letters = line.letters.first(line.letters.size() - 1);
      for (const ShapedLetter& letter : line.letters) line.width += letter.advance * size;
      width = std::max(width, line.width);
      lines.push_back(line);
    } while (!rest.empty());
  }
}

Rect TextLayout::PlaceOf(size_t line, const Rect& place, TextAnchor alignment) const {
  // The anchor's number holds both directions: 5 gives column 1, the right edge, and row 0.5, the
  // middle. The y axis points up, so row 0 is the top.
  const auto column = static_cast<float>(static_cast<int32_t>(alignment) % 3) / 2;
  const auto row = static_cast<float>(static_cast<int32_t>(alignment) / 3) / 2;
  const float top = place.y + place.height - (place.height - Height()) * row;
  return {place.x + (place.width - lines[line].width) * column, top - lineHeight * static_cast<float>(line + 1),
          lines[line].width, lineHeight};
}

std::shared_ptr<Texture> TextLayout::AddTo(UiGeometry& geometry, const Rect& place, TextAnchor alignment,
                                           const Color32& color, float detail, FontStyle style) const {
  size_t count = 0;
  for (const Line& line : lines) count += line.letters.size();
  const int32_t pixels = PixelsFor(size * detail, count);
  std::vector<LetterSheet::Key> keys;
  std::vector<Vector2> pens;  // for each key
  for (size_t line = 0; line < lines.size(); ++line) {
    // A copy, because the layout itself has to stay in reading order.
    std::vector<ShapedLetter> letters(lines[line].letters.begin(), lines[line].letters.end());
    ShapedText::OrderForDisplay(letters);
    const Rect room = PlaceOf(line, place, alignment);
    Vector2 pen{room.x, room.y + room.height - ascent};
    for (const ShapedLetter& letter : letters) {
      if (!letter.isBlank) {
        keys.push_back({letter.face, letter.glyph, pixels, style});
        pens.push_back(pen + Vector2{letter.x, letter.y} * size);
      }
      pen.x += letter.advance * size;
    }
  }

  // All letters are requested together, since the quads share the one texture that is returned.
  const LetterSheet& sheet = LetterSheet::With(keys);
  for (size_t i = 0; i < keys.size(); ++i) {
    const LetterSheet::Letter* letter = sheet.Find(keys[i]);
    if (!letter) continue;
    const float scale = size / static_cast<float>(keys[i].pixels);
    const Rect& from = letter->place;
    // Letters with colours of their own take only the text's opacity.
    geometry.AddQuad({pens[i].x + from.x * scale, pens[i].y + from.y * scale, from.width * scale, from.height * scale},
                     letter->uv, letter->hasColors ? Color32{255, 255, 255, color.a} : color);
  }
  return sheet.texture;
}

}  // namespace Engine
