#pragma once

#include "host/gameplay/painting/paint_base.h"

namespace Lumora::Nimbra::Paint {

/// Paints a picture onto a canvas with a brush, and tells how much of it is covered.
///
///     var painter = NoAlphaCoverPaintManager.Instance;
///     painter.Init("Wall", brush, picture, null, 0.5f, null, 512);
///     wallMaterial.MainTexture = painter.GetRenderTexture();
///     painter.Painting(finger, true, true);             // in each frame of a touch
///     painter.EndPaint();                               // at its end
///     if (painter.GetProgress(0.5f) > 0.9f) ...
///
/// Beside the canvas there is a second texture, the progress. What was painted is white there, the rest black. Reading it
/// takes a while, so don't ask for the progress in each frame.
class CoverPaintBase : public PaintBase {
  REFLECT()
 public:
  bool progressAntiColor = false;  ///< Swaps black and white in the progress. Set it before `Init`.
  /// Where two touches lie further apart than this, with `lerp` more is painted between them.
  float PaintMaxDistance = 0.2f;

  /// Begins with a new canvas, on which `originTexture` is copied if there is one. The model is any object whose name
  /// contains `modelName`. Without a camera, the main one is taken.
  void Init(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& brushTexture,
            const std::shared_ptr<Engine::Texture>& pictureTexture,
            const std::shared_ptr<Engine::Texture>& originTexture, float brushScale,
            const Engine::Ref<Engine::Camera>& camera, int32_t renderTextureSize);
  /// Goes on with another model and a new canvas. The progress stays.
  void ChangePaintTarget(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& originTexture,
                         int32_t renderTextureSize);
  /// How often the picture is repeated over the canvas. Its `Wrap` has to be `Repeat`; otherwise there is one picture, whose
  /// border is drawn out over the rest.
  void SetPaintTextureScale(const Engine::Vector2& scale) { _pictureTextureScale = scale; }
  void EndPaint();

  void Painting(const Engine::Vector2& screenPosition, bool recordProgress, bool lerp);
  void PaintingProgress(const Engine::Vector2& screenPosition, bool lerp);  ///< Leaves the canvas as it is.
  void PaintingByUV(const Engine::Vector2& UV, bool recordProgress, bool lerp);
  void PaintingProgressByUV(const Engine::Vector2& UV, bool lerp);
  /// Paints a rectangle with the picture.
  void AreaPaint(const Engine::Vector2& uvStartPos, const Engine::Vector2& uvEndPos, bool recordProgress);

  /// From now on the brush paints one colour. With `changeBrushSize` it gets the size of this brush's picture.
  void SetPaintColor(const std::shared_ptr<Engine::Texture>& brushTexture, const Engine::Color& color,
                     bool changeBrushSize);
  /// From now on the brush paints this picture, each part of it in its place.
  virtual void SetBrushTexture(const std::shared_ptr<Engine::Texture>& brushTexture,
                               const std::shared_ptr<Engine::Texture>& pictureTexture, bool changeBrushSize) = 0;
  virtual std::shared_ptr<Engine::Texture> GetPaintTexture() const = 0;  ///< What the brush paints.
  PROPERTY std::shared_ptr<Engine::RenderTexture> ColorTexture() const { return _colorTexture; }
  std::shared_ptr<Engine::RenderTexture> GetRenderTexture() const { return _renderTexture; }  ///< The canvas.

  std::shared_ptr<Engine::RenderTexture> GetProgressTexture() const { return _progressTexture; }
  void SetProgressTexture(const std::shared_ptr<Engine::Texture>& texture);
  void ResetProgressTexture();
  /// The painted share, from 0 to 1. A pixel counts as painted when its progress is above `minWhiteValue`. Only each tenth
  /// pixel in each direction is looked at.
  float GetProgress(float minWhiteValue);
  /// The same for a part of the canvas, whose place and size go from 0 to 1. It is not a number for an empty part.
  float GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                    float minWhiteValue);
  /// The share of pixels that are painted and also lie where `limitTexture` isn't transparent.
  float GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                    const std::shared_ptr<Engine::Texture>& limitTexture, float minWhiteValue);
  float GetProgressTextureRValue(const Engine::Vector2& uv);

  virtual void Destroy();  ///< Frees all textures. `Init` begins anew.

 protected:
  HIDDEN virtual void CreateMaterials() = 0;
  /// Draws one stamp of the brush about a place of the canvas.
  HIDDEN virtual void OnDrawEachCoord(float x, float y) = 0;

  HIDDEN std::shared_ptr<Engine::Material> _material, _progressMat, _areaPaintMat, _areaPaintProgressMat;
  HIDDEN std::shared_ptr<Engine::RenderTexture> _whiteBrushTexture;

 private:
  struct Block {
    int32_t x, y, width, height;
  };
  HIDDEN void MakeCanvas(const std::shared_ptr<Engine::Texture>& originTexture, int32_t size);
  HIDDEN void PaintAtScreen(const Engine::Vector2& screenPosition, bool canvas, bool progress, bool lerp);
  HIDDEN void PaintAt(const Engine::Vector2& uv, bool canvas, bool progress, bool lerp);
  HIDDEN void Stroke(bool canvas, bool progress, bool lerp);
  HIDDEN std::vector<Engine::Vector2> PlacesBetween() const;
  HIDDEN void UpdateBrushData(const Engine::Vector2& uv);
  HIDDEN Block BlockOf(float x, float y, float width, float height) const;
  HIDDEN bool IsPainted(const Engine::Color32& progress, float minWhiteValue) const;
  HIDDEN Engine::Color Unpainted() const { return progressAntiColor ? Engine::Color::White() : Engine::Color::Black(); }

  HIDDEN std::shared_ptr<Engine::RenderTexture> _renderTexture, _progressTexture, _colorTexture;
  HIDDEN std::shared_ptr<Engine::Texture> _progressReaderTex, _limitProgressReaderTex;
  HIDDEN Engine::Vector2 _lastUVPos = kNowhere;
  HIDDEN Engine::Vector2 _pictureTextureScale = {1, 1};
  HIDDEN bool _destroyed = false;
};

}  // namespace Lumora::Nimbra::Paint
