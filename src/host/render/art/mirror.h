#pragma once

#include <unordered_map>

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"

namespace Lumora::Nimbra::Art {

/// Makes the renderer beside it a mirror. Its materials get the reflected picture as "_Ref"; the shader "Lumora/Mirror"
/// shows it. It works in the built-in pipeline.
class Mirror : public Engine::Component, public Engine::IVisibilityReceiver {
  REFLECT()
 public:
  ~Mirror() override;
  bool m_DisablePixelLights = true;  ///< The reflection is drawn without lamps.
  int32_t m_TextureSize = 256;
  float m_ClipPlaneOffset = 0.07f;
  bool m_IsFlatMirror = true;  ///< The mirror faces up. Otherwise it always faces the camera.
  int32_t m_ReflectLayers = -1;

  void OnBecameVisible() override {}
  void OnBecameInvisible() override {}
  void OnWillBeDrawn() override;

 protected:
  void OnDisable() override;

 private:
  using CameraRef = Engine::Ref<Engine::Camera>;
  CameraRef CreateMirrorObjects(const CameraRef& camera);
  static void UpdateCameraModes(const CameraRef& from, const CameraRef& to);
  void DrawReflection(const CameraRef& camera, const CameraRef& reflection) const;

  std::unordered_map<int32_t, CameraRef> _reflectionCameras;  // by the ids of the cameras that see the mirror
  std::shared_ptr<Engine::RenderTexture> _reflectionTexture;
};

}  // namespace Lumora::Nimbra::Art
