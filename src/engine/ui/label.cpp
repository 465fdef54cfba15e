#include "engine/ui/label.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene_object.h"
#include "engine/ui/font_face.h"

namespace Engine {

/// A text in lines, each of letters at their places. The first baseline lies at y = 0.
struct Label::Layout {
  struct Line {
    std::vector<ShapedGlyph> glyphs;
    float width = 0;
  };
  std::vector<Line> lines;
  float width = 0;
  float lineHeight = 0;
  float ascent = 0;
  float Height() const { return lineHeight * static_cast<float>(lines.size()); }
};

void Label::Touch() {
  MarkGeometryDirty();
  MarkLayoutDirty();
}

void Label::SetText(Text text) {
  if (text == nullptr) text = "";
  if (text == _text) return;
  _text = std::move(text);
  Touch();
}
std::shared_ptr<Font> Label::GetFont() const { return _font ? _font : Font::Default(); }
void Label::SetFont(std::shared_ptr<Font> font) {
  _font = std::move(font);
  Touch();
}
void Label::SetFontSize(int32_t size) {
  _fontSize = std::clamp(size, 1, 1000);
  Touch();
}
void Label::SetStyle(FontStyle style) {
  _style = style;
  Touch();
}
void Label::SetAlignment(TextAnchor alignment) {
  _alignment = alignment;
  MarkGeometryDirty();
}
void Label::SetHorizontalOverflow(HorizontalOverflow overflow) {
  _horizontalOverflow = overflow;
  Touch();
}
void Label::SetVerticalOverflow(VerticalOverflow overflow) {
  _verticalOverflow = overflow;
  Touch();
}
void Label::SetLineSpacing(float spacing) {
  _lineSpacing = spacing;
  Touch();
}

float Label::PixelsPerUnit() const {
  const Ref<Canvas> canvas = GetCanvas();
  return canvas ? canvas->Root()->ScaleFactor() : 1;
}

Label::Layout Label::Arrange(const Text& text, float width) const {
  const Font::Face& face = GetFont()->GetFace();
  const auto size = static_cast<float>(_fontSize);
  Layout layout;
  layout.lineHeight = face.LineHeight(size) * _lineSpacing;
  layout.ascent = face.Ascent(size);
  for (const ShapedText& paragraph : face.Shape(text.View(), size, _style)) {
    size_t begin = 0;
    do {
      const size_t end = width > 0 ? paragraph.BreakWithin(begin, width) : paragraph.glyphs.size();
      Layout::Line line;
      for (size_t i = begin; i < end; ++i) {
        line.glyphs.push_back(paragraph.glyphs[i]);
        line.glyphs.back().x = line.width + paragraph.glyphs[i].x;
        line.width += paragraph.glyphs[i].advance;
      }
      // Blanks at the end of a line take no room.
      float blank = 0;
      for (size_t i = end; i-- > begin && paragraph.glyphs[i].isBlank;) blank += paragraph.glyphs[i].advance;
      line.width -= blank;
      layout.width = std::max(layout.width, line.width);
      layout.lines.push_back(std::move(line));
      begin = end;
    } while (begin < paragraph.glyphs.size());
  }
  return layout;
}

Vector2 Label::Measure(const Text& text, const Vector2& extents) const {
  const Layout layout = Arrange(text, _horizontalOverflow == HorizontalOverflow::Wrap ? extents.x : 0);
  return {layout.width, layout.Height()};
}
float Label::PreferredWidth() const { return Measure(_text).x; }
float Label::PreferredHeight() const { return Measure(_text, GetRectangle()->GetRect().Size()).y; }
std::shared_ptr<Texture> Label::MainTexture() const { return FontAtlas::GetTexture(); }

void Label::BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) {
  const Rect place = GetRectangle()->GetRect();
  const bool wraps = _horizontalOverflow == HorizontalOverflow::Wrap;
  Layout layout = Arrange(_text, wraps ? std::max(place.width, 1.f) : 0);
  if (_verticalOverflow == VerticalOverflow::Truncate && layout.lineHeight > 0) {
    const auto most = static_cast<size_t>(std::max(place.height / layout.lineHeight + 0.01f, 0.f));
    if (layout.lines.size() > most) layout.lines.resize(most);
  }
  const auto column = static_cast<float>(static_cast<int32_t>(_alignment) % 3) / 2;
  const auto row = static_cast<float>(static_cast<int32_t>(_alignment) / 3) / 2;
  float y = place.y + place.height - (place.height - layout.Height()) * row - layout.ascent;
  const Color32 color = ToColor32(GetColor() * Tint());
  const float detail = PixelsPerUnit();  // letters are drawn as large as they show, and so stay sharp
  for (const Layout::Line& line : layout.lines) {
    const float x = place.x + (place.width - line.width) * column;
    for (const ShapedGlyph& glyph : line.glyphs) {
      const FontAtlas::Entry* entry = FontAtlas::Find(glyph, detail);
      if (!entry) continue;
      const Rect corner{
          x + glyph.x + entry->place.x, y + glyph.y + entry->place.y, entry->place.width, entry->place.height};
      geometry->AddQuad(corner, entry->uv, color);
    }
    y -= layout.lineHeight;
  }
}

}  // namespace Engine
