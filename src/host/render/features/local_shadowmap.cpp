/*
 * Draws the things around `Center` into a small depth map of their own and offers it to the
 * shaders. OnRegister makes the constant buffers and a hidden orthographic camera below this
 * object. PreRender then makes sure of the map, fits the camera to the box, culls, draws the
 * casters and publishes matrix, texture and keyword; EndRender turns the keywords off again.
 * OnUnregister frees the buffers, the map and the camera.
 */
#include "host/render/features/local_shadowmap.h"

namespace Vesko {
namespace {

using Names = Shaders::ShadowsConstants;

}  // namespace

Bounds LocalShadowmap::CasterBounds() const {
  // The empty bounds are a marker too: PreRender compares against them to skip the drawing.
  return Center ? Bounds{Center->Position(), Size} : GeometricUtils::EmptyBounds;
}

void LocalShadowmap::OnRegister() {
  _cameraCBuffer.Ensure();
  _casterCBuffer.Ensure();
  // A camera that is still there is reused, but the settings below are applied to it each time.
  if (!_shadowCamera) {
    const auto object = Engine::SceneObject::Create(Owner()->Name() + "_camera");
    object->hideFlags = kHideAndDontSave;
    object->GetTransform()->SetParent(GetTransform(), false);
    _shadowCamera = object->AddComponent<Engine::Camera>();
  }
  // The pipeline never draws it as a camera of its own.
  GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(_shadowCamera->Owner())->SetRenderType(RenderType::Unknown);
  _shadowCamera->orthographic = true;
  _shadowCamera->SetEnabled(false);
  // With a square view, one orthographic size covers width and height alike.
  _shadowCamera->SetAspect(1);
  _shadowCamera->viewport = {0, 0, 1, 1};
  _shadowCamera->clear = Engine::CameraClear::Depth;
  _shadowCamera->nearPlane = 0.05f;
}
void LocalShadowmap::OnUnregister() {
  _cameraCBuffer.Dispose();
  _casterCBuffer.Dispose();
  NativeUtils::ReleaseRenderTexture(_localShadowmap);
  // The camera's object was made here, so all of it is destroyed, not just the component.
  if (_shadowCamera) Engine::Destroy(_shadowCamera->Owner());
}

/// Puts the camera before the box, seen along the object's forward axis.
void LocalShadowmap::SetupCamera() const {
  const Engine::Ref<Engine::Transform> place = _shadowCamera->GetTransform();
  // Clears any turn of its own, so that the camera looks along the object's forward axis. This
  // must come before the corners are converted, as they are measured along the camera's axes.
  place->SetLocalRotation({});
  std::array<Vector3, 8> corners;
  GeometricUtils::SetupCorners(CasterBounds(), corners);
  // Cameras are never scaled, whatever the object's scale is.
  Bounds box{place->DirectionToLocal(corners[0]), {}};
  for (const Vector3& corner : corners) box.Include(place->DirectionToLocal(corner));
  Vector3 eye = box.center;
  // Steps back by the near plane so that it just touches the box: if the box begins at z = -1, the
  // eye goes to -1.05.
  eye.z = box.Min().z - _shadowCamera->nearPlane;
  // The corners were only turned, never shifted, so turning the eye back the same way gives its
  // world position.
  place->SetPosition(place->DirectionToWorld(eye));
  // The larger half side is taken so that the whole box fits the square map: half sides of 1 and 2
  // give 2.
  _shadowCamera->orthographicSize = std::max(box.Extents().x, box.Extents().y);
  _shadowCamera->farPlane = FarPlane;
  _shadowCamera->layers = Layer;
  _shadowCamera->target = _localShadowmap;
}

ShadowCasterBuffer LocalShadowmap::CasterOf(const CameraBuffer& view) const {
  const Vector4 forward = view.current.cameraToWorldMatrix.GetColumn(2);
  // The size of a texel in the world. For an orthographic view, 2 / m00 is the full width: m00 =
  // 0.5 gives 4, and over 128 texels that is 0.03125, or 0.078125 when soft. Biases given in
  // texels thus keep pace with the resolution and the size of the box.
  const float texel = 2 / view.current.proj.m00 / static_cast<float>(_localShadowmap->Width()) * (Soft ? 2.5f : 1);
  return {{-forward.x, -forward.y, -forward.z, 0}, {-DepthBias * texel, -NormalBias * texel, 0, 0}};
}

void LocalShadowmap::PreRender(const Engine::RenderContext& context, const std::vector<Engine::Ref<Engine::Camera>>&) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  // Comes before SetupCamera, which makes the map the camera's target. A resolution of zero or
  // less gives a map of one texel.
  NativeUtils::EnsureRenderTexture(
      _localShadowmap,
      {.width = std::max(Resolution, 1),
       .height = std::max(Resolution, 1),
       .format = Engine::PixelFormat::Depth16,
       .depthBits = device.ShadowmapDepthBit,
       .isShadowMap = device.ShadowmapFormat},
      device.ShadowmapFilterMode, Engine::WrapMode::Clamp);
  SetupCamera();
  auto culling = Engine::CullingParameters::Of(*_shadowCamera);
  // Returns before any keyword is turned on, so without a centre the shaders aren't told of a map.
  if (!culling || CasterBounds() == GeometricUtils::EmptyBounds) return;
  culling->options = Engine::CullingParameters::kOcclusion | Engine::CullingParameters::kForLight;
  culling->mostVisibleLights = 0;
  culling->shadowDistance = 0;
  // Leaves one processor free but asks for at least one job: 8 processors give 7 jobs, and a
  // single one gives 1.
  culling->portalJobs = std::max(device.ProcessorCount - 1, 1);

  const CameraDescriptor descriptor(*_shadowCamera);
  DrawCasters(context, *culling, CameraBuffer(descriptor, true));

  Matrix4x4 toMap, projection;
  ShadowUtils::ComputeDirectionShadowMatrices(
      0, {1, 1}, descriptor.worldToCameraMatrix, descriptor.projectionMatrix, toMap, projection);
  Engine::CommandBuffer commands;
  commands.SetGlobalMatrix(Names::WorldToLShadowMatrix, toMap);
  commands.SetGlobalTexture(Names::LShadowTexture, RenderTarget(_localShadowmap));
  commands.SetKeyword(Soft ? Names::Keywords::SoftLShadow : Names::Keywords::LShadow, true);
  context.Run(commands);
  context.Submit();
}

void LocalShadowmap::DrawCasters(const Engine::RenderContext& context, const Engine::CullingParameters& culling,
                                 const CameraBuffer& view) const {
  _cameraCBuffer.Value() = view;
  _casterCBuffer.Value() = CasterOf(view);
  Engine::CommandBuffer commands;
  _cameraCBuffer.Upload(commands, Shaders::Input::CameraCBuffer);
  _casterCBuffer.Upload(commands, Names::ShadowCasterCBuffer);
  _casterCBuffer.Value().SetShadowCasterProperties(commands);
  view.SetCameraProperties(commands);
  // The old contents needn't be loaded, since the depth is cleared before anything is drawn.
  commands.SetTarget(RenderTarget(_localShadowmap), Engine::LoadAction::DontCare);
  commands.SetGlobalMatrix(Shaders::LegacyInput::ViewAndProjectionMatrix, view.current.viewProj);
  commands.SetViewport(_shadowCamera->PixelRect());
  commands.ClearTarget(true, false);
  // The target, matrices and clear have to be run before the draw below, which relies on them.
  context.Run(commands);
  context.Draw({.tags = {Names::LShadowShaderType},
                .results = Engine::CullingResults(culling),
                .camera = _shadowCamera,
                .renderingLayers = RenderingLayer});
}

void LocalShadowmap::EndRender(const Engine::RenderContext& context) {
  Engine::CommandBuffer commands;
  // Both are turned off, whichever was on, so a change of `Soft` since PreRender leaves neither
  // behind.
  commands.SetKeyword(Names::Keywords::LShadow, false);
  commands.SetKeyword(Names::Keywords::SoftLShadow, false);
  context.Run(commands);
  context.Submit();
}

}  // namespace Vesko
