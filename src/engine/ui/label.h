#pragma once

#include "engine/ui/graphic.h"

namespace Engine {

struct TextLayout;

/// A font from a TrueType or OpenType file. Letters that it lacks are taken from the system's fonts, so that Chinese,
/// Latin and Arabic are shown everywhere.
class Font : public Object {
  REFLECT()
 public:
  static std::shared_ptr<Font> Default();
  HIDDEN static std::shared_ptr<Font> Decode(const Bytes& file);  ///< None when it is no font file.
  ~Font() override;

  struct Face;
  HIDDEN const Face& GetFace() const { return *_face; }

 private:
  explicit Font(std::unique_ptr<Face> face);
  std::unique_ptr<Face> _face;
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
enum class VerticalOverflow { Truncate, Overflow };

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
  /// The size that any text would take with this label's settings. `extents` limits the width and the height; 0 sets no
  /// limit.
  Vector2 Measure(const Text& text, const Vector2& extents = {}) const;
  PROPERTY std::shared_ptr<Texture> MainTexture() const override;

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
  TextLayout Arrange(const Text& text, float width) const;
  void Touch();
};

}  // namespace Engine
