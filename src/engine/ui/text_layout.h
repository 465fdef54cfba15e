#pragma once

#include "engine/ui/shaped_text.h"

namespace Engine {

/// A text in lines.
///
///     const TextLayout layout(ShapedText("Hello", font->GetFace()), font->GetFace(), 14);
///     const auto texture = layout.AddTo(*geometry, place, TextAnchor::MiddleCenter, kWhite, 1);
struct TextLayout {
  struct Line {
    std::span<const ShapedLetter> letters;  ///< Without the blanks at its end, which take no room.
    float width = 0;
  };

  /// Lines are wrapped at `wrapWidth`, unless that is 0. The text has to live as long as this.
  TextLayout(const ShapedText& text, const Font::Face& font, float size, float lineSpacing = 1, float wrapWidth = 0);
  float Height() const { return lineHeight * static_cast<float>(lines.size()); }
  /// Where a line stands when the text is aligned in `place`.
  Rect PlaceOf(size_t line, const Rect& place, TextAnchor alignment) const;
  /// Adds the letters' triangles, and returns the texture to draw them with. `detail` is how many pixels a unit has:
  /// letters are drawn as large as they show, and so stay sharp.
  std::shared_ptr<Texture> AddTo(UiGeometry& geometry, const Rect& place, TextAnchor alignment, const Color32& color,
                                 float detail, FontStyle style = FontStyle::Normal) const;

  std::vector<Line> lines;
  float size;
  float width = 0;
  float lineHeight;
  float ascent;
};

}  // namespace Engine
