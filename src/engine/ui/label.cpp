/*
 * Brings a label's text to the screen in three steps: shaping it with the font, breaking it into
 * lines, and turning these into triangles. The shaped text is kept in `_shaped` until the text or
 * font changes; size, spacing and wrapping enter only with the lines, so changing them costs no
 * new shaping. Measuring and drawing share this path.
 */
#include "engine/ui/label.h"

#include <algorithm>

#include "engine/scene/scene_object.h"
#include "engine/ui/text_layout.h"

namespace Engine {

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
  // Shaped compares only the text, so without this it would go on using the glyphs of the old
  // font.
  _shaped = nullptr;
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
// Alignment moves the letters but doesn't change the room they need, so the layout stays.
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

const std::shared_ptr<const ShapedText>& Label::Shaped() const {
  if (!_shaped || _shaped->text != _text.View())
    _shaped = std::make_shared<const ShapedText>(_text, GetFont()->GetFace(), _shaped.get());
  return _shaped;
}

Vector2 Label::Measure(const Text& text, const Vector2& extents) const {
  const std::shared_ptr<Font> font = GetFont();
  // Another text than the label's own is shaped for this call alone and leaves the kept one
  // untouched.
  const auto shaped = text == _text ? Shaped() : std::make_shared<const ShapedText>(text, font->GetFace());
  const TextLayout layout(*shaped, font->GetFace(), static_cast<float>(_fontSize), _lineSpacing,
                          _horizontalOverflow == HorizontalOverflow::Wrap ? extents.x : 0);
  return {layout.width, layout.Height()};
}
float Label::PreferredWidth() const { return Measure(_text).x; }
float Label::PreferredHeight() const { return Measure(_text, GetRectangle()->GetRect().Size()).y; }

/// The text in lines, as the label's rectangle has room for them.
TextLayout Label::Lines() const {
  // A width of 0 stands for no wrapping, so a label that wraps in an empty rectangle passes 1
  // instead.
  const bool wraps = _horizontalOverflow == HorizontalOverflow::Wrap;
  return {*Shaped(), GetFont()->GetFace(), static_cast<float>(_fontSize), _lineSpacing,
          wraps ? std::max(GetRectangle()->GetRect().width, 1.f) : 0};
}

Rect Label::EndOfText() const {
  const std::vector<ShapedLetter>& letters = *Shaped()->paragraphs.back();
  float blanks = 0;  // at the end, which lines leave out
  for (auto letter = letters.rbegin(); letter != letters.rend() && letter->isBlank; ++letter) blanks += letter->advance;
  // An odd lowest level means that the paragraph runs from right to left and ends at the left of
  // its line. A number inside it has level 2, which is why one letter can't decide.
  const bool isRightToLeft = !letters.empty() && std::ranges::min(letters, {}, &ShapedLetter::level).level % 2 == 1;
  const TextLayout layout = Lines();
  const Rect line = layout.PlaceOf(layout.lines.size() - 1, GetRectangle()->GetRect(), _alignment);
  // Advances are parts of the font's size: 0.25 at size 20 makes 5.
  blanks *= static_cast<float>(_fontSize);
  return {isRightToLeft ? line.x - blanks : line.x + line.width + blanks, line.y, 0, line.height};
}

void Label::BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) {
  const Rect place = GetRectangle()->GetRect();
  TextLayout layout = Lines();
  if (_verticalOverflow == VerticalOverflow::Truncate && layout.lineHeight > 0) {
    // A height of 60 has room for three lines of 20 even if the division comes out just below 3.
    // At least one line stays, however low the rectangle is.
    const auto most = static_cast<size_t>(std::max(place.height / layout.lineHeight + 0.01f, 1.f));
    if (layout.lines.size() > most) layout.lines.resize(most);
  }
  _letters = layout.AddTo(*geometry, place, _alignment, ToColor32(GetColor() * Tint()), PixelsPerUnit(), _style);
}

}  // namespace Engine
