#pragma once

#include "engine/core/array.h"
#include "engine/ui/label.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace Engine {

/// A letter as pixels.
struct LetterPicture {
  static constexpr int32_t kLongestSide = 4000;  ///< Larger letters, which only damaged fonts have, aren't drawn.
  int32_t width = 0, height = 0;                 ///< 0 for letters without a picture, such as blanks.
  Array<Color> pixels;                           ///< Beginning with the lowest row.
  Rect place;                                    ///< From where the pen stands, in pixels.
  bool hasColors = false;                        ///< As emoji have. Other letters are white.
};

/// A font file, opened, with what FreeType and HarfBuzz need of it.
struct Font::Face {
  /// Throws `FormatException` when this is no font. `index` chooses among those that a collection (.ttc) holds.
  explicit Face(Bytes file, int32_t index = 0);
  ~Face();

  float LineHeight() const;  ///< As a part of the font's size.
  float Ascent() const;
  /// Whether the font can show a letter, which may have accents behind it.
  bool Has(std::u32string_view letter) const;
  LetterPicture Draw(uint32_t glyph, int32_t pixels, FontStyle style) const;

  Bytes content;
  FT_FaceRec_* face = nullptr;
  hb_font_t* shaper = nullptr;  ///< Its lengths are counted in the font's own units.
  float unit = 1;               ///< The length of such a unit, as a part of the font's size.
};

}  // namespace Engine
