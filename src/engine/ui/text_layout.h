#pragma once

#include "engine/ui/font_face.h"

namespace Engine {

/// A text in lines, each of letters at their places.
///
///     TextLayout(font->GetFace(), "Hello", 14).AddTo(*geometry, place, TextAnchor::MiddleCenter, kWhite, 1);
struct TextLayout {
  struct Line {
    std::vector<ShapedGlyph> glyphs;
    float width = 0;
  };

  /// Lines are wrapped at `wrapWidth`, unless that is 0.
  TextLayout(const Font::Face& face, std::string_view text, float size, FontStyle style = FontStyle::Normal,
             float lineSpacing = 1, float wrapWidth = 0);
  float Height() const { return lineHeight * static_cast<float>(lines.size()); }
  /// `detail` is how many pixels a unit has: letters are drawn as large as they show, and so stay sharp.
  void AddTo(UiGeometry& geometry, const Rect& place, TextAnchor alignment, const Color32& color, float detail) const;

  std::vector<Line> lines;
  float width = 0;
  float lineHeight = 0;
  float ascent = 0;
};

}  // namespace Engine
