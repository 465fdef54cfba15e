#pragma once

#include "engine/gpu/command_buffer.h"
#include "host/render/math/geometry.h"

/// The blocks of constants that all shaders of the kit read. Their members stand one behind another, as on the device.
namespace Vesko {

/// One camera's view. The names in the shaders are those of `Shaders::Input`, in the same order.
struct GCameraData {
  GCameraData() = default;
  GCameraData(const CameraDescriptor& descriptor, const Rect& viewport, bool renderToTexture);
  /// Changes the view without its inverses.
  void SetVP(const Matrix4x4& newView, const Matrix4x4& newProjection);

  Vector4 worldSpaceCameraPos;
  Vector4 screenParams;
  Vector4 zBufferParams;  ///< Leads from a depth to the distance.
  Vector4 projectionParams;
  Vector4 orthoParams;
  Vector4 rebuildParams;
  Matrix4x4 cameraToWorldMatrix;
  Matrix4x4 worldToCameraMatrix;
  Matrix4x4 rawProj;
  Matrix4x4 rawInvProj;
  Matrix4x4 view;
  Matrix4x4 proj;  ///< The projection in the device's own form.
  Matrix4x4 viewProj;
  Matrix4x4 inverseView;
  Matrix4x4 inverseProj;
  Matrix4x4 inverseViewProj;
  Matrix4x4 noJitterRawProj;
  Matrix4x4 noJitterViewProj;
};
static_assert(sizeof(GCameraData) == 864);

/// A camera's view now and in its last picture.
struct CameraBuffer {
  CameraBuffer() = default;
  CameraBuffer(const CameraDescriptor& descriptor, bool renderToTexture)
      : current(descriptor, descriptor.pixelRect, renderToTexture), previous(current) {}
  /// Sets the values one by one, for devices without blocks of constants.
  void SetCameraProperties(Engine::CommandBuffer& commands) const;
  void SetLegacyCameraProperties(Engine::CommandBuffer& commands) const;  ///< Under the names of older shaders.

  GCameraData current;
  GCameraData previous;
};

/// Time, fog and the like.
struct FrameBuffer {
  static FrameBuffer Now();
  void SetupProperties(Engine::CommandBuffer& commands) const;

  Vector4 time;
  Vector4 sinTime;
  Vector4 cosTime;
  Vector4 deltaTime;
  Engine::Color subtractiveShadowColor;
  Engine::Color fogColor;
  Vector4 fogParams;
  Vector4 frameParams;
};
static_assert(sizeof(FrameBuffer) == 128);

}  // namespace Vesko
