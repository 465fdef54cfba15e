#include "engine/ui/text_layout.h"

#include <algorithm>

namespace Engine {

TextLayout::TextLayout(const Font::Face& face, std::string_view text, float size, FontStyle style, float lineSpacing,
                       float wrapWidth)
    : lineHeight(face.LineHeight(size) * lineSpacing), ascent(face.Ascent(size)) {
  for (const ShapedText& paragraph : face.Shape(text, size, style)) {
    size_t begin = 0;
    do {
      const size_t end = wrapWidth > 0 ? paragraph.BreakWithin(begin, wrapWidth) : paragraph.glyphs.size();
      Line line;
      for (size_t i = begin; i < end; ++i) {
        line.glyphs.push_back(paragraph.glyphs[i]);
        line.glyphs.back().x = line.width + paragraph.glyphs[i].x;
        line.width += paragraph.glyphs[i].advance;
      }
      // Blanks at the end of a line take no room.
      float blank = 0;
      for (size_t i = end; i > begin && paragraph.glyphs[i - 1].isBlank; --i) blank += paragraph.glyphs[i - 1].advance;
      line.width -= blank;
      width = std::max(width, line.width);
      lines.push_back(std::move(line));
      begin = end;
    } while (begin < paragraph.glyphs.size());
  }
}

void TextLayout::AddTo(UiGeometry& geometry, const Rect& place, TextAnchor alignment, const Color32& color,
                       float detail) const {
  const auto column = static_cast<float>(static_cast<int32_t>(alignment) % 3) / 2;
  const auto row = static_cast<float>(static_cast<int32_t>(alignment) / 3) / 2;
  float y = place.y + place.height - (place.height - Height()) * row - ascent;
  for (const Line& line : lines) {
    const float x = place.x + (place.width - line.width) * column;
    for (const ShapedGlyph& glyph : line.glyphs) {
      const FontAtlas::Entry* entry = FontAtlas::Find(glyph, detail);
      if (!entry) continue;
      const Rect corner{
          x + glyph.x + entry->place.x, y + glyph.y + entry->place.y, entry->place.width, entry->place.height};
      geometry.AddQuad(corner, entry->uv, color);
    }
    y -= lineHeight;
  }
}

}  // namespace Engine
