#pragma once

#include "engine/gpu/texture.h"

namespace Engine {

/// A part of a texture, as it is shown in the world or on a canvas.
class Sprite : public Object {
  REFLECT()
 public:
  /// All of the texture, about its middle.
  static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture);
  /// `pivot` is a part of the size, from the lower left; `border` holds left, bottom, right and top in pixels.
  static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture, const Rect& rect, const Vector2& pivot,
                                        float pixelsPerUnit = 100, const Vector4& border = {});

  PROPERTY const std::shared_ptr<Texture>& GetTexture() const { return _texture; }
  PROPERTY const Rect& GetRect() const { return _rect; }    ///< In the texture's pixels, from the lower left.
  PROPERTY const Vector2& Pivot() const { return _pivot; }  ///< In pixels from the rectangle's corner.
  PROPERTY float PixelsPerUnit() const { return _pixelsPerUnit; }
  PROPERTY const Vector4& Border() const { return _border; }
  PROPERTY Rect UvRect() const;  ///< The rectangle as a part of the texture, from 0 to 1.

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
  std::shared_ptr<Sprite> GetSprite(std::string_view name) const;  ///< None when there is no such.
  PROPERTY int32_t Count() const { return static_cast<int32_t>(sprites.size()); }
  std::vector<std::shared_ptr<Sprite>> sprites;
};

}  // namespace Engine
