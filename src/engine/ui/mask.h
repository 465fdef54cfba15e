#pragma once

#include "engine/gpu/property_block.h"
#include "engine/ui/graphic.h"

namespace Engine {

/// Clips everything below to the shape of the graphic beside it, or to the rectangle when there is none.
class Mask : public Component {
  REFLECT(Requires(UiTransform))
 public:
  PROPERTY bool ShowsGraphic() const { return _showsGraphic; }
  void SetShowsGraphic(bool shows);

  /// A mask lets through what lies in a rectangle of its own space, as far as a texture's alpha says.
  struct Shape {
    Rect place;
    Rect uv = {0, 0, 1, 1};
    std::shared_ptr<Texture> texture;
  };
  HIDDEN Shape GetShape();
  /// The nearest enabled mask above an object, or none.
  HIDDEN static Ref<Mask> Above(const SceneObject& object);
  /// Whether a mask above an object hides what the object shows at a point of the screen.
  HIDDEN static bool Hides(const SceneObject& object, const Vector2& screen, const Ref<Camera>& camera);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Draw(const UiGeometry& geometry, const std::shared_ptr<Texture>& texture);
  std::shared_ptr<UiGeometry> _drawn;  // in `_picture`
  std::shared_ptr<RenderTexture> _picture;
  MARK(Stored) bool _showsGraphic = true;
};

/// A widget's shader, in which the fragment part can call `Shown(worldPosition)`. That says how much of a pixel the masks
/// above let through, from 0 to 1. Up to four masks inside one another count, from the innermost.
std::string ClippedToMasks(std::string_view shader);
/// Tells such a shader of a mask and those above it, and returns their number.
size_t ClipTo(Ref<Mask> innermost, Gpu::PropertyBlock& own);

/// The part of a widget's triangles that lies in the rectangles of a mask and those above it. This is for materials that
/// know nothing of masks.
std::shared_ptr<UiGeometry> CutTo(Ref<Mask> innermost, const UiGeometry& geometry, const Transform& widget);

}  // namespace Engine
