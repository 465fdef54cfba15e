#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"

namespace Lumora::Nimbra::Water2D {

/// Makes the camera beside it draw into a texture.
class CameraCollection : public Engine::Component {
  REFLECT(Requires(Engine.Camera))
 public:
  MARK(Unsaved) Engine::Ref<Engine::Camera> camera;
  PROPERTY std::shared_ptr<Engine::RenderTexture> RenderTexture() const;

  /// Makes a new texture, `ambiguity` times as large as the main camera's picture. With 0 nothing changes.
  void RebuildRenderTexturesAll(float ambiguity);
  void PlayRenderer();  ///< Draws this frame only. The camera's object is active just as long.

 protected:
  void OnCreate() override;
  void OnDestroy() override;

 private:
  static Engine::Routine RenderCurrentFrame(Engine::Ref<CameraCollection> self);
};

/// Shows water before its background, on two quads that fill the view.
class ImageController : public Engine::Component {
  REFLECT()
 public:
  bool isFirstRender = true;  ///< The background is drawn once, at the start.
  Engine::Ref<CameraCollection> backgroundCollection;
  Engine::Ref<Engine::MeshRenderer> backgroundRenderer;
  int32_t backgroundHideFlags = 2;  ///< How an editor treats the quad.
  Engine::Ref<CameraCollection> waterCollection;
  Engine::Ref<Engine::MeshRenderer> waterRenderer;  ///< Its material may have the shader "Lumora/Water2D".
  int32_t waterHideFlags = 2;

  void SetTexture();  ///< Gives the cameras' textures to the quads.
  /// Makes a quad as large as a camera's view.
  void SetRendererScale(const Engine::Ref<Engine::Camera>& camera, const Engine::Ref<Engine::Transform>& trans);

 protected:
  void OnCreate() override;
  void OnStart() override;
};

}  // namespace Lumora::Nimbra::Water2D
