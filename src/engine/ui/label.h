#pragma once

#include "engine/ui/graphic.h"

namespace Engine {

struct ShapedText;
struct TextLayout;

/// A font from a TrueType or OpenType file. Letters that it lacks are taken from the system's fonts, so that Chinese,
/// Latin, Arabic and emoji are shown everywhere.
class Font : public Object {
  REFLECT()
 public:
  static std::shared_ptr<Font> Default();
  HIDDEN static std::shared_ptr<Font> Decode(const Bytes& file);  ///< None when it is no font file.
  ~Font() override;

  /// The app's language, as a tag such as "zh". It decides where languages write the same letter in different forms.
  HIDDEN static std::string& Language();

  struct Face;
  HIDDEN const Face& GetFace() const { return *_face; }

 private:
  explicit Font(std::shared_ptr<const Face> face);
  std::shared_ptr<const Face> _face;
};

enum class FontStyle { Normal, Bold, Italic, BoldItalic };
enum class TextAnchor {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
enum class HorizontalOverflow { Wrap, Overflow };
enum class VerticalOverflow {
  Truncate,  ///< Lines that don't fit are left out, except for the first.
  Overflow
};

/// Shows text on a canvas. Long lines are wrapped.
class Label : public Graphic {
  REFLECT()
 public:
  PROPERTY const Text& GetText() const { return _text; }
  void SetText(Text text);
  PROPERTY std::shared_ptr<Font> GetFont() const;  ///< The label's font, which is the default one unless it was set.
  void SetFont(std::shared_ptr<Font> font);
  PROPERTY int32_t FontSize() const { return _fontSize; }
  void SetFontSize(int32_t size);
  PROPERTY FontStyle Style() const { return _style; }
  void SetStyle(FontStyle style);
  PROPERTY TextAnchor Alignment() const { return _alignment; }
  void SetAlignment(TextAnchor alignment);
  PROPERTY HorizontalOverflow GetHorizontalOverflow() const { return _horizontalOverflow; }
  void SetHorizontalOverflow(HorizontalOverflow overflow);
  PROPERTY VerticalOverflow GetVerticalOverflow() const { return _verticalOverflow; }
  void SetVerticalOverflow(VerticalOverflow overflow);
  PROPERTY float LineSpacing() const { return _lineSpacing; }
  void SetLineSpacing(float spacing);

  PROPERTY float PixelsPerUnit() const;
  PROPERTY float PreferredWidth() const;   ///< The width that the text takes in one line.
  PROPERTY float PreferredHeight() const;  ///< The height that the text takes at the label's present width.
  /// The size that any text would take with this label's settings. Lines are wrapped at the width of `extents`, unless
  /// that is 0.
  Vector2 Measure(const Text& text, const Vector2& extents = {}) const;
  /// The line, without any width, behind which the next letter would stand, in the label's own space.
  HIDDEN Rect EndOfText() const;
  PROPERTY std::shared_ptr<Texture> MainTexture() const override { return _letters; }

 protected:
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override;

 private:
  MARK(Stored) Text _text = "";
  MARK(Stored) std::shared_ptr<Font> _font;
  MARK(Stored) int32_t _fontSize = 14;
  MARK(Stored) FontStyle _style = FontStyle::Normal;
  MARK(Stored) TextAnchor _alignment = TextAnchor::UpperLeft;
  MARK(Stored) HorizontalOverflow _horizontalOverflow = HorizontalOverflow::Wrap;
  MARK(Stored) VerticalOverflow _verticalOverflow = VerticalOverflow::Truncate;
  MARK(Stored) float _lineSpacing = 1;
  const std::shared_ptr<const ShapedText>& Shaped() const;
  TextLayout Lines() const;
  void Touch();

  mutable std::shared_ptr<const ShapedText> _shaped;  // perhaps of an earlier text; none when the font has changed
  std::shared_ptr<Texture> _letters;
};

}  // namespace Engine
