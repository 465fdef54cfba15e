#pragma once

#include "engine/core/delegate.h"
#include "engine/drawing/camera.h"

namespace Lumora::Nimbra::Paint {

/// What all painters share: they find the place under a finger on a model's texture, and keep their pictures.
///
/// A place on a texture goes from (0, 0), its lower left corner, to (1, 1). (-1, -1) stands for no place.
class PaintBase {
  REFLECT()
 public:
  virtual ~PaintBase() = default;

  /// With 2, places are found by the mesh's second set of texture coordinates; otherwise by the first.
  void SetUVIndex(int32_t index) { _uvIndex = index; }
  /// The size of the brush's picture on the canvas: 1 draws a pixel of the brush as a pixel of the canvas.
  void SetBrushScale(float scale) { _brushScale = scale; }
  /// Called whenever the model was touched, before anything is painted.
  void SetPaintSuccessAction(Engine::Action<> action) { _paintSuccessAction = std::move(action); }
  // `SaveTexture` calls these two with the share of white and of black pixels, from 0 to 1.
  void SetWhiteProgressAction(Engine::Action<float> action) { _whiteProgressAction = std::move(action); }
  void SetBlackProgressAction(Engine::Action<float> action) { _blackProgressAction = std::move(action); }
  /// With `isShv`, a pixel that is brighter than `brightness` counts as white, and one as dark as that as black.
  /// Otherwise only pixels without any red, or with all of it, count.
  void UseSHV(bool isShv, float brightness);

  PROPERTY const Engine::Vector2& TextureCoord() const { return _textureCoord; }  ///< The last place that was touched.

  /// Makes a square texture to paint on.
  std::shared_ptr<Engine::RenderTexture> CreateRenderTexture(int32_t size) const;
  /// Makes a small square picture of one colour.
  std::shared_ptr<Engine::Texture> GetMiniTexture(const Engine::Color& color, int32_t size) const;

  /// Paints with a `PaintManager`. Other painters have `Painting`.
  virtual void OldPainting(const Engine::Vector2& screenPosition) { _screenPosition = screenPosition; }
  /// The place on the model's texture that lies under a point of the screen.
  virtual Engine::Vector2 ScreenPosToUV(const Engine::Vector2& screenPos);

  /// Copies a canvas into a texture that code can read, and gives it to `material`. With `isProgress` it counts the white
  /// and the black pixels; with `isSave` it writes the picture to `path`, as PNG.
  std::shared_ptr<Engine::Texture> SaveTexture(const std::shared_ptr<Engine::RenderTexture>& renderTexture,
                                               const std::shared_ptr<Engine::Material>& material, bool isProgress,
                                               bool isSave, const Engine::Text& path);

 protected:
  static constexpr Engine::Vector2 kNowhere = {-1, -1};
  HIDDEN bool HitUVPosition();
  HIDDEN void SetCamera(const Engine::Ref<Engine::Camera>& camera);
  HIDDEN bool IsModel(const Engine::Ref<Engine::SceneObject>& object) const;
  /// Half the side of a stamp.
  HIDDEN float StampRadius() const;
  /// The part of the canvas on which stamps at these places lie.
  HIDDEN Engine::Rect AreaOf(std::span<const Engine::Vector2> places) const;

  HIDDEN float _brushScale = 0.08f;
  HIDDEN int32_t _brushSize = 0;  // the width of the brush's picture
  HIDDEN int32_t _renderTextureSize = 1;
  HIDDEN int32_t _uvIndex = 1;
  HIDDEN Engine::Ref<Engine::Camera> _camera;
  HIDDEN Engine::Text _modelName;
  HIDDEN Engine::Action<> _paintSuccessAction;
  HIDDEN bool _isShv = false;
  HIDDEN float _brightness = 0;
  HIDDEN Engine::Vector2 _screenPosition;
  HIDDEN Engine::Vector2 _textureCoord;

 private:
  HIDDEN void CountPixels(const Engine::Texture& picture) const;
  HIDDEN Engine::Action<float> _whiteProgressAction, _blackProgressAction;
};

}  // namespace Lumora::Nimbra::Paint
