#pragma once

#include <span>

#include "engine/ui/font_face.h"

namespace Engine {

/// One picture of a text, which shows a letter, a part of one, or several that are written as one. Lengths are parts of
/// the font's size.
struct ShapedLetter {
  /// Whether a line may end behind it. Only a word that is wider than the line is broken within.
  enum class Break : uint8_t { Never, InWord, Allowed };

  const Font::Face* face = nullptr;  ///< Another one than the text's own where that lacks the letter.
  uint32_t glyph = 0;
  float x = 0, y = 0;  ///< From where the pen stands.
  float advance = 0;
  uint8_t level = 0;  ///< How deeply directions are nested: letters with an odd level go from right to left.
  bool isBlank = false;
  Break breakAfter = Break::Never;
};

/// A text as its fonts show it, for all sizes and widths. Letters stand in the order in which they are read, so that a
/// paragraph can be cut into lines; `OrderForDisplay` then puts those of one line into the order in which they are seen.
struct ShapedText {
  using Paragraph = std::vector<ShapedLetter>;

  /// A text that has grown or changed a little takes the other paragraphs over from the one `before`.
  ShapedText(std::string_view text, const Font::Face& font, const ShapedText* before = nullptr);
  static void OrderForDisplay(std::span<ShapedLetter> line);

  std::string text;
  std::vector<std::shared_ptr<const Paragraph>> paragraphs;

 private:
  const Font::Face* _font;
  std::string _language;
  std::vector<std::u32string> _letters;  // of each paragraph
};

}  // namespace Engine
