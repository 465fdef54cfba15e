#pragma once

#include "host/gameplay/painting/cover_paint_base.h"

/// The painters. There is one of each at a time: `Instance` makes it, and `Destroy` ends it.
namespace Lumora::Nimbra::Paint {

/// What the cover painters have in common: a shader, and how its materials are set up.
class ShaderPainter : public CoverPaintBase {
  REFLECT()
 public:
  void SetBrushTexture(const std::shared_ptr<Engine::Texture>& brushTexture,
                       const std::shared_ptr<Engine::Texture>& pictureTexture, bool changeBrushSize) override;
  std::shared_ptr<Engine::Texture> GetPaintTexture() const override;

 protected:
  explicit ShaderPainter(std::string_view shader) : _shader(shader) {}
  HIDDEN void CreateMaterials() override;
  HIDDEN void OnDrawEachCoord(float x, float y) override;  // a square

 private:
  std::string_view _shader;
};

/// Paints on models. The picture covers the canvas even where it is transparent.
class NoAlphaCoverPaintManager : public ShaderPainter {
  REFLECT()
 public:
  HIDDEN NoAlphaCoverPaintManager() : ShaderPainter("Lumora/Quelmarch/TextureBrushNoAlpha") {}
  PROPERTY static const std::shared_ptr<NoAlphaCoverPaintManager>& Instance();
  void Destroy() override;
};

/// Paints on models with a round brush. Where the picture is transparent, the canvas stays as it is.
class WithAlphaCoverPaintManager : public ShaderPainter {
  REFLECT()
 public:
  HIDDEN WithAlphaCoverPaintManager() : ShaderPainter("Lumora/Quelmarch/TextureBrushWithAlpha") {}
  PROPERTY static const std::shared_ptr<WithAlphaCoverPaintManager>& Instance();
  void Destroy() override;

 protected:
  HIDDEN void OnDrawEachCoord(float x, float y) override;
};

/// Paints on pictures of a canvas of the UI.
class UIPaintManager : public ShaderPainter {
  REFLECT()
 public:
  HIDDEN UIPaintManager() : ShaderPainter("Lumora/Quelmarch/TextureBrush") {}
  PROPERTY static const std::shared_ptr<UIPaintManager>& Instance();
  Engine::Vector2 ScreenPosToUV(const Engine::Vector2& screenPos) override;
  void SetPaintTexture(const std::shared_ptr<Engine::Texture>& texture);  ///< From now on the brush paints this.
  void Destroy() override;
};

/// A simple painter, which stamps a coloured brush on a model.
class PaintManager : public PaintBase {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<PaintManager>& Instance();
  /// Called with the place of each stamp before it is drawn.
  Engine::Action<Engine::Vector2> onDrawEachCoordAction;

  void Init(const Engine::Text& modelName, const std::shared_ptr<Engine::Texture>& brushTexutre,
            const Engine::Color& color, int32_t renderTextureSize, const Engine::Ref<Engine::Camera>& camera);
  void InitRenderTexture(const Engine::Color& color);  ///< Fills the canvas.
  void SetBrushTexture(const std::shared_ptr<Engine::Texture>& texture);
  void SetBrushColor(const Engine::Color& color);
  std::shared_ptr<Engine::RenderTexture> GetRenderTexture() const { return _renderTexture; }
  void OldPainting(const Engine::Vector2& screenPosition) override;
  void Destroy();

 protected:
  HIDDEN virtual void OnDrawEachCoord(float x, float y);

 private:
  HIDDEN std::shared_ptr<Engine::RenderTexture> _renderTexture;
  HIDDEN std::shared_ptr<Engine::Material> _material;
};

}  // namespace Lumora::Nimbra::Paint
