#pragma once

#include "engine/gpu/texture.h"
#include "engine/ui/label.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace Engine {

/// One letter's picture, in the face that has it.
struct ShapedGlyph {
  const Font::Face* face = nullptr;  ///< A fall-back where the label's own font lacks the letter.
  uint32_t index = 0;
  float x = 0, y = 0;  ///< From where the pen stands.
  float advance = 0;
  float size = 0;
  FontStyle style = FontStyle::Normal;
  bool isBlank = false;
  bool breaksAfter = false;  ///< A line may end behind it.
};

/// A paragraph in the order in which it is seen.
struct ShapedText {
  std::vector<ShapedGlyph> glyphs;
  /// Where the line that begins at `begin` ends: behind the last word that fits, or the last letter of one too long.
  size_t BreakWithin(size_t begin, float width) const;
};

/// A font file, opened, with what FreeType and HarfBuzz need of it.
struct Font::Face {
  explicit Face(Bytes file);
  ~Face();

  float LineHeight(float size) const;
  float Ascent(float size) const;
  /// One for each line of the text.
  std::vector<ShapedText> Shape(std::string_view text, float size, FontStyle style) const;
  bool Has(char32_t letter) const;

  void ShapeRun(const std::vector<char32_t>& letters, size_t begin, size_t end, float size, FontStyle style,
                ShapedText& into) const;

  /// The system's font for a letter, or this one when none has it.
  const Face& For(char32_t letter) const;

  Bytes content;
  FT_FaceRec_* face = nullptr;
  hb_font_t* shaper = nullptr;
};

/// Letters that were drawn once, in one texture for all fonts and sizes. When that is full, a larger one takes its place.
class FontAtlas {
 public:
  struct Entry {
    Rect place;  ///< From the pen, in the label's units.
    Rect uv;
  };
  /// Null for letters without a picture. `detail` is how many pixels a unit has.
  static const Entry* Find(const ShapedGlyph& glyph, float detail);
  static const std::shared_ptr<Texture>& GetTexture();
  /// A number that grows when the texture was full and was emptied. After that, all triangles with letters have to be
  /// made again.
  static int32_t Generation();
};

}  // namespace Engine
