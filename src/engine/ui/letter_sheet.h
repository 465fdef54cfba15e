#pragma once

#include <map>
#include <optional>

#include "engine/ui/font_face.h"

namespace Engine {

/// A texture with letters that were drawn once, and that many texts share. All letters of one text lie on the same sheet.
/// When the last sheet is full a new one is begun; a sheet goes when nothing shows its texture any more.
///
///     std::vector<LetterSheet::Key> keys = ...;
///     const LetterSheet& sheet = LetterSheet::With(keys);
///     geometry.AddQuad(place, sheet.Find(keys[0])->uv, color);   // to be drawn with `sheet.texture`
class LetterSheet {
 public:
  struct Key {
    const Font::Face* face;
    uint32_t glyph;
    int32_t pixels;  ///< The font's size.
    FontStyle style;
    auto operator<=>(const Key&) const = default;
  };
  struct Letter {
    Rect place;  ///< From where the pen stands, in pixels.
    Rect uv;
    bool hasColors;
  };

  /// A sheet with all these letters. A text that no sheet could hold gets smaller ones: this changes their `pixels`.
  static const LetterSheet& With(std::vector<Key>& letters);
  static void Forget(const Font::Face& face);

  explicit LetterSheet(int32_t size) : texture(std::make_shared<Texture>(size, size)) {}
  const Letter* Find(const Key& key) const;  ///< Null for letters without a picture.

  const std::shared_ptr<Texture> texture;

 private:
  bool HasAll(const std::vector<Key>& letters) const;
  bool AddAll(const std::vector<Key>& letters);
  bool Add(const Key& key);

  int32_t _x = 1, _y = 1, _rowHeight = 0;  // Rows are filled from the left, and from the bottom up.
  std::map<Key, std::optional<Letter>> _letters;
};

}  // namespace Engine
