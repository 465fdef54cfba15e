#pragma once

#include "host/gameplay/painting/cover_paint_base.h"

namespace Lumora::Nimbra::Paint {

/// Paints in layers: the present picture or colour lies over what was painted before with others.
///
///     var painter = WithAlphaBlendPaintManager.Instance;
///     painter.Init("Cake", brush, icing, cake, WithAlphaBlendPaintManager.PaintType.UI, 0.5f, null, 512);
///     image.Texture = painter.GetResultRenderTexture();
///     painter.Painting(finger, true);
///     painter.SetPaintColor(brush, Color.White, true);      // the icing stays
class WithAlphaBlendPaintManager {
  REFLECT()
 public:
  enum class PaintType { Model, UI };

  PROPERTY static const std::shared_ptr<WithAlphaBlendPaintManager>& Instance();
  /// The painter that the strokes go to: `NoAlphaCoverPaintManager` or `UIPaintManager`.
  PROPERTY std::shared_ptr<CoverPaintBase> CoverPaintManager() const;

  /// `backgroundColor` is seen where nothing was painted and `originTexture` is transparent.
  void Init(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& brushTexture,
            const std::shared_ptr<Engine::Texture>& pictureTexture,
            const std::shared_ptr<Engine::Texture>& originTexture, const Engine::Color& backgroundColor,
            PaintType paintType, float brushScale, const Engine::Ref<Engine::Camera>& camera,
            int32_t renderTextureSize);
  void Init(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& brushTexture,
            const std::shared_ptr<Engine::Texture>& pictureTexture,
            const std::shared_ptr<Engine::Texture>& originTexture, PaintType paintType, float brushScale,
            const Engine::Ref<Engine::Camera>& camera, int32_t renderTextureSize);
  void Init(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& brushTexture,
            const std::shared_ptr<Engine::Texture>& pictureTexture,
            const std::shared_ptr<Engine::Texture>& originTexture, const Engine::Color& backgroundColor,
            float brushScale, const Engine::Ref<Engine::Camera>& camera, int32_t renderTextureSize);
  void ChangePaintType(PaintType paintType) { _paintType = paintType; }
  std::shared_ptr<Engine::RenderTexture> GetResultRenderTexture() const { return _resultRenderTexture; }
  void ResetPaint(const std::shared_ptr<Engine::Texture>& originTexture);  ///< Wipes all paint off.

  void Painting(const Engine::Vector2& screenPosition, bool lerp);
  void PaintingByUV(const Engine::Vector2& UV, bool lerp);
  void AreaPaint(const Engine::Vector2& uvStartPos, const Engine::Vector2& uvEndPos);
  void EndPaint() { CoverPaintManager()->EndPaint(); }

  // Each of these two begins a new layer.
  void SetPaintColor(const std::shared_ptr<Engine::Texture>& brushTexture, const Engine::Color& color,
                     bool changeBrushSize);
  void SetBrushTexture(const std::shared_ptr<Engine::Texture>& brushTexture,
                       const std::shared_ptr<Engine::Texture>& pictureTexture, bool changeBrushSize);
  /// How often the picture is repeated over the canvas, see `CoverPaintBase.SetPaintTextureScale`.
  void SetPaintTextureScale(const Engine::Vector2& scale);

  /// The share that the present layer covers. Only what is covered wholly counts, whatever `minWhiteValue` is.
  float GetProgress(float minWhiteValue);
  float GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                    float minWhiteValue);
  float GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                    const std::shared_ptr<Engine::Texture>& limitTexture, float minWhiteValue);

  void SetUVIndex(int32_t index) { CoverPaintManager()->SetUVIndex(index); }
  void SetBrushScale(float scale) { CoverPaintManager()->SetBrushScale(scale); }
  PROPERTY float PaintMaxDistance() const { return CoverPaintManager()->PaintMaxDistance; }
  void SetPaintMaxDistance(float distance) { CoverPaintManager()->PaintMaxDistance = distance; }
  PROPERTY Engine::Vector2 TextureCoord() const { return CoverPaintManager()->TextureCoord(); }

  void Destroy();  ///< Ends this one and both painters.

 private:
  HIDDEN void ShowPaint(bool clearColor);
  HIDDEN void SaveToCache();

  HIDDEN PaintType _paintType = PaintType::Model;
  HIDDEN Engine::Color _backgroundColor;
  HIDDEN std::shared_ptr<Engine::Material> _blendMaterial;
  HIDDEN std::shared_ptr<Engine::RenderTexture> _resultRenderTexture;  // what is shown
  HIDDEN std::shared_ptr<Engine::RenderTexture> _cacheRenderTexture;   // all but the present layer
};

}  // namespace Lumora::Nimbra::Paint
