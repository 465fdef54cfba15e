#pragma once

#include "engine/core/event.h"
#include "engine/gpu/material.h"
#include "engine/gpu/sprite.h"
#include "engine/ui/canvas.h"

namespace Engine {

struct UiVertex {
  REFLECT(struct)
  Vector3 position;
  Color32 color;
  Vector2 uv;
};

/// The triangles of a widget: three vertices each.
class UiGeometry {
  REFLECT()
 public:
  std::vector<UiVertex> vertices;
  void AddQuad(const Rect& place, const Rect& uv, const Color32& color);
};

/// A component beside a widget implements this to change the widget's triangles. It is only asked while it is active
/// and enabled.
class IGeometryModifier {
  REFLECT(interface)
 public:
  virtual ~IGeometryModifier() = default;
  virtual void Modify(const std::shared_ptr<UiGeometry>& geometry) = 0;
};

/// Base of everything that is seen on a canvas.
class Graphic : public Component {
  REFLECT(Requires(UiTransform))
 public:
  PROPERTY const Color& GetColor() const { return _color; }
  void SetColor(const Color& color);
  /// The widget's own material; none stands for the canvas's standard one.
  PROPERTY const std::shared_ptr<Material>& GetMaterial() const { return _material; }
  void SetMaterial(std::shared_ptr<Material> material);
  /// Whether masks above clip this widget. One with a material of its own is clipped to their rectangles.
  PROPERTY bool Maskable() const { return _maskable; }
  void SetMaskable(bool maskable);
  PROPERTY bool raycastTarget = true;  ///< Whether pointers can hit this widget.

  PROPERTY Ref<Canvas> GetCanvas() const;          ///< The canvas that shows this widget, or none.
  PROPERTY Ref<UiTransform> GetRectangle() const;  ///< The widget's rectangle, which is its object's transform.
  /// Multiplies the widget's colour, to show that it is pressed or disabled.
  HIDDEN void SetTint(const Color& tint);
  HIDDEN const Color& Tint() const { return _tint; }
  void MarkGeometryDirty();  ///< Has the widget's triangles made anew before the next drawing.
  void MarkLayoutDirty();

  /// Whether a pointer at this place of the screen hits the widget. `camera` is none on an overlay canvas.
  virtual bool IsHit(const Vector2& screen, Ref<Camera> camera) const;
  /// Call `MarkGeometryDirty` when an override gives another one than before.
  PROPERTY virtual std::shared_ptr<Texture> MainTexture() const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnParentChange() override;
  /// Adds the widget's triangles, in its own space.
  virtual void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) = 0;

 private:
  friend class CanvasPainter;
  std::shared_ptr<UiGeometry> _geometry;  // in its own space; none when it has to be made
  Color _tint = {1, 1, 1, 1};
  MARK(Stored) Color _color = { 1, 1, 1, 1 };
  MARK(Stored) std::shared_ptr<Material> _material;
  MARK(Stored) bool _maskable = true;
};

enum class ImageKind { Simple, Sliced, Tiled, Filled };
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

/// Shows a sprite on a canvas.
class Image : public Graphic {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<Sprite>& GetSprite() const { return _sprite; }
  void SetSprite(std::shared_ptr<Sprite> sprite);
  PROPERTY ImageKind Kind() const { return _kind; }
  void SetKind(ImageKind kind);
  PROPERTY FillMethod GetFillMethod() const { return _fillMethod; }
  void SetFillMethod(FillMethod method);
  /// The number of the edge or corner where the filling begins, counted from the lower left.
  PROPERTY int32_t FillOrigin() const { return _fillOrigin; }
  void SetFillOrigin(int32_t origin);
  PROPERTY float FillAmount() const { return _fillAmount; }
  void SetFillAmount(float amount);
  PROPERTY bool PreserveAspect() const { return _preserveAspect; }
  void SetPreserveAspect(bool preserve);
  PROPERTY float PixelsPerUnit() const;  ///< The number of the sprite's pixels in one unit of this canvas.
  void SetNativeSize();                  ///< Gives the rectangle the size of the sprite.
  PROPERTY std::shared_ptr<Texture> MainTexture() const override;

 protected:
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override;

 private:
  MARK(Stored) std::shared_ptr<Sprite> _sprite;
  MARK(Stored) ImageKind _kind = ImageKind::Simple;
  MARK(Stored) FillMethod _fillMethod = FillMethod::Horizontal;
  MARK(Stored) int32_t _fillOrigin = 0;
  MARK(Stored) float _fillAmount = 1;
  MARK(Stored) bool _preserveAspect = false;
};

/// Shows a texture on a canvas.
class RawImage : public Graphic {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<Texture>& GetTexture() const { return _texture; }
  void SetTexture(std::shared_ptr<Texture> texture);
  PROPERTY const Rect& UvRect() const { return _uvRect; }
  void SetUvRect(const Rect& rect);
  void SetNativeSize();
  PROPERTY std::shared_ptr<Texture> MainTexture() const override;

 protected:
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override;

 private:
  MARK(Stored) std::shared_ptr<Texture> _texture;
  MARK(Stored) Rect _uvRect = { 0, 0, 1, 1 };
};

}  // namespace Engine
