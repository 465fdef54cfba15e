#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"

namespace AlphaMask {

/// Marks an object as a mask, for tools.
class AlphaMask : public Engine::Component {
  REFLECT()
};

}  // namespace AlphaMask

namespace Lumora::Nimbra::Art {

/// Shows a drawing stroke by stroke. The strokes are drawn into a texture, which the materials of `ResultsObjects` get as
/// "_MaskTex". When the component is disabled, the strokes disappear one by one; with its object, all at once.
class GraffitiTextureAnimation : public Engine::Component {
  REFLECT()
 public:
  using Objects = std::vector<Engine::Ref<Engine::SceneObject>>;
  std::shared_ptr<Objects> GraffitiObjects = std::make_shared<Objects>();  ///< The strokes, in their order.
  std::shared_ptr<Objects> ResultsObjects = std::make_shared<Objects>();
  float Doodletime = 0.5f;  ///< The seconds between two strokes.

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  using SelfRef = Engine::Ref<GraffitiTextureAnimation>;
  static Engine::Routine SetMaterials(SelfRef self);
  static Engine::Routine ShowStrokes(SelfRef self);
  std::shared_ptr<Engine::RenderTexture> _graffitiRT;
  Engine::Ref<Engine::Camera> _camera;
  bool _isAnimation = false;
};

/// Draws a texture once through a material, and gives the result to the renderer beside it.
class SaveMaterialResults : public Engine::Component {
  REFLECT()
 public:
  std::shared_ptr<Engine::Material> ProcessingMaterial;
  std::shared_ptr<Engine::Texture> SourceTex;

 protected:
  void OnEnable() override;
};

}  // namespace Lumora::Nimbra::Art

namespace LightMap {

/// How a renderer of a template was lit when its light was baked.
struct RendererInfo {
  REFLECT(struct)
  Engine::Ref<Engine::Renderer> renderer;
  int32_t lightmapIndex = 0;  ///< Among the template's own lightmaps.
  Engine::Vector4 lightmapOffsetScale;
};

/// Brings a template's baked light along, into scenes with other lightmaps.
class TemplateLightmapSaver : public Engine::Component {
  REFLECT()
 public:
  using Textures = std::vector<std::shared_ptr<Engine::Texture>>;
  std::shared_ptr<std::vector<RendererInfo>> m_RendererInfo = std::make_shared<std::vector<RendererInfo>>();
  std::shared_ptr<Textures> m_Lightmaps = std::make_shared<Textures>();
  void Sysc() { UpdateLightMap(); }  ///< Does it again, after the scene's lightmaps have changed.
  void UpdateLightMap();

 protected:
  void OnCreate() override { UpdateLightMap(); }
};

}  // namespace LightMap
