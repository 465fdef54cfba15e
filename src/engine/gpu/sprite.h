#pragma once

#include "engine/gpu/texture.h"

namespace Engine {

/// The settings of a picture file. They stand in a file beside it: "ball.png.settings" may hold `{"pixelsPerUnit": 50}`.
/// The first three are for sprites.
class SpriteSettings {
  REFLECT()
 public:
  float pixelsPerUnit = 100;
  Vector2 pivot = {0.5f, 0.5f};     ///< Given from the lower left corner in parts of the size.
  Vector4 border;                   ///< The widths of the left, bottom, right and top border in pixels.
  WrapMode wrap = WrapMode::Clamp;  ///< What models show where their texture coordinates lead out of the picture.
  /// `Point` keeps the pixels of a small picture sharp where it is drawn large. With `Bilinear`, a picture that grows or
  /// shrinks jumps from one of its smaller versions to the next.
  FilterMode filter = FilterMode::Trilinear;
  /// Keeps smaller versions of a picture without a border, for where it looks small. They take a third more memory.
  bool mipmaps = true;
};

/// A part of a texture that can be shown in the world or on a canvas.
class Sprite : public Object {
  REFLECT()
 public:
  /// Makes a sprite of the whole texture, with the pivot in its middle.
  static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture);
  /// `pivot` is given from the lower left corner in parts of the size, from 0 to 1. `border` holds the widths of the
  /// left, bottom, right and top border in pixels.
  static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture, const Rect& rect, const Vector2& pivot,
                                        float pixelsPerUnit = 100, const Vector4& border = {});

  PROPERTY const std::shared_ptr<Texture>& GetTexture() const { return _texture; }
  /// The sprite's place in the texture, in pixels from the lower left corner.
  PROPERTY const Rect& GetRect() const { return _rect; }
  /// The pivot in pixels from the lower left corner of the rectangle.
  PROPERTY const Vector2& Pivot() const { return _pivot; }
  PROPERTY float PixelsPerUnit() const { return _pixelsPerUnit; }
  PROPERTY const Vector4& Border() const { return _border; }
  PROPERTY Rect UvRect() const;  ///< The sprite's place in the texture, from 0 to 1 on both axes.

 private:
  MARK(Stored) std::shared_ptr<Texture> _texture;
  MARK(Stored) Rect _rect;
  MARK(Stored) Vector2 _pivot;
  MARK(Stored) float _pixelsPerUnit = 100;
  MARK(Stored) Vector4 _border;
};

/// Sprites by name that share one texture.
class SpriteAtlas : public Object {
  REFLECT()
 public:
  std::shared_ptr<Sprite> GetSprite(std::string_view name) const;  ///< The sprite with this name, or none.
  PROPERTY int32_t Count() const { return static_cast<int32_t>(sprites.size()); }
  std::vector<std::shared_ptr<Sprite>> sprites;
};

}  // namespace Engine
