/*
 * Derives the values of a camera and of a frame that shaders read, and sends them to the device
 * one by one. The constructor of `GCameraData` turns a descriptor and a viewport into vectors and
 * matrices, bringing the projection into the device's form before it combines and inverts it.
 * `CameraBuffer` then walks two tables that pair shader names with members, so that one row serves
 * both the current and the previous view. `FrameBuffer::Now` samples the clock, the fog and the
 * frame counter once, and `SetupProperties` sends that snapshot.
 */
#include "host/render/pipeline/constants.h"

#include "engine/drawing/rendering.h"
#include "engine/scene/frame.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/math/math_utils.h"

namespace Vesko {
namespace {

using Shaders::Input;

// Gives the factors with which a shader gets the distance from a depth d, as 1 / (z * d + w). With
// near 0.5 and far 100, a is 200 and b is 0.01. The reversed form is then {199, 1, 1.99, 0.01}:
// depth 1 leads to 1 / 2 = 0.5 and depth 0 to 1 / 0.01 = 100. The other form is {-199, 200, -1.99,
// 2}, where depth 0 leads to 0.5 and depth 1 to 100.
Vector4 ZBufferParams(float near, float far, bool isReversed) {
  // A plane at almost 0 makes its quotient 0 instead of infinite, which keeps infinities out of
  // the result.
  const float a = std::fabs(near) < 1e-6f ? 0 : far / near, b = std::fabs(far) < 1e-6f ? 0 : 1 / far;
  if (isReversed) return {a - 1, 1, (a - 1) * b, b};
  return {1 - a, a, (1 - a) * b, a * b};
}

// One row of the tables below. The pointer to a member isn't bound to an object, so the same row
// reads from `current` and from `previous`.
template <class T>
struct Member {
  int32_t id, previousId;
  T GCameraData::* member;
};

/// The names under which shaders know the members.
std::span<const Member<Vector4>> VectorMembers() {
  // The table is static, so the returned span stays valid after the call. A new vector in
  // `GCameraData` needs a row here, or `SetCameraProperties` will not send it.
  static const Member<Vector4> members[] = {
      {Input::WorldSpaceCameraPos, Input::PrevWorldSpaceCameraPos, &GCameraData::worldSpaceCameraPos},
      {Input::ScreenParams, Input::PrevScreenParams, &GCameraData::screenParams},
      {Input::ZBufferParams, Input::PrevZBufferParams, &GCameraData::zBufferParams},
      {Input::ProjectionParams, Input::PrevProjectionParams, &GCameraData::projectionParams},
      {Input::OrthoParams, Input::PrevOrthoParams, &GCameraData::orthoParams},
      {Input::RebuildParams, Input::PrevRebuildParams, &GCameraData::rebuildParams}};
  return members;
}
std::span<const Member<Matrix4x4>> MatrixMembers() {
  // Names and members differ in places: the `CameraProjectionMatrix` pair reads `rawProj`, while
  // `ProjectionMatrix` reads `proj`, which is in the device's form.
  static const Member<Matrix4x4> members[] = {
      {Input::CameraToWorldMatrix, Input::PrevCameraToWorldMatrix, &GCameraData::cameraToWorldMatrix},
      {Input::WorldToCameraMatrix, Input::PrevWorldToCameraMatrix, &GCameraData::worldToCameraMatrix},
      {Input::CameraProjectionMatrix, Input::PrevCameraProjectionMatrix, &GCameraData::rawProj},
      {Input::CameraInvProjectionMatrix, Input::PrevCameraInvProjectionMatrix, &GCameraData::rawInvProj},
      {Input::ViewMatrix, Input::PrevViewMatrix, &GCameraData::view},
      {Input::ProjectionMatrix, Input::PrevProjectionMatrix, &GCameraData::proj},
      {Input::ViewAndProjectionMatrix, Input::PrevViewAndProjectionMatrix, &GCameraData::viewProj},
      {Input::InverseViewMatrix, Input::PrevInverseViewMatrix, &GCameraData::inverseView},
      {Input::InverseProjectionMatrix, Input::PrevInverseProjectionMatrix, &GCameraData::inverseProj},
      {Input::InverseViewAndProjectionMatrix, Input::PrevInverseViewAndProjectionMatrix, &GCameraData::inverseViewProj},
      {Input::NoJitterCameraProjectionMatrix, Input::PrevNoJitterCameraProjectionMatrix, &GCameraData::noJitterRawProj},
      {Input::NoJitterViewAndProjectionMatrix, Input::PrevNoJitterViewAndProjectionMatrix,
       &GCameraData::noJitterViewProj}};
  return members;
}

/// A time of 0 or fog without a depth would give what no shader can count with.
float Finite(float value) { return std::isfinite(value) ? value : 0; }

}  // namespace

GCameraData::GCameraData(const CameraDescriptor& descriptor, const Rect& viewport, bool renderToTexture) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  const float w = viewport.width, h = viewport.height, near = descriptor.near, far = descriptor.far;
  // The picture is turned over only when it goes to a texture on a device whose texture
  // coordinates start at the top. The sign in `projectionParams.x` and the projection matrices use
  // this same flag and must agree.
  const bool isFlipped = renderToTexture && device.UVStartAsTop;
  const float size = descriptor.orthographicSize;
  worldSpaceCameraPos = {descriptor.position.x, descriptor.position.y, descriptor.position.z, 1};
  screenParams = {w, h, 1 + 1 / w, 1 + 1 / h};
  zBufferParams = ZBufferParams(near, far, device.ReversedZBuffer);
  projectionParams = {isFlipped ? -1.f : 1.f, near, far, 1 / far};
  // The first two are half the width and half the height of an orthographic view: a size of 5 at
  // 1920 by 1080 gives 8.89 and 5. The lower bound keeps a height of 0 out of the division.
  orthoParams = {size * w / std::max(0.000001f, h), size, 0, descriptor.orthographic ? 1.f : 0.f};
  rebuildParams = RenderingUtils::ComputeRebuildParams(
      static_cast<int32_t>(w), std::max(static_cast<int32_t>(h), 1), descriptor.orthographic ? size : descriptor.fov,
      descriptor.orthographic);
  cameraToWorldMatrix = descriptor.localToWorldMatrix;
  worldToCameraMatrix = descriptor.worldToLocalMatrix;
  // `view` and `worldToCameraMatrix` come from different matrices of the descriptor, so one can't
  // stand in for the other.
  view = descriptor.worldToCameraMatrix;
  rawProj = descriptor.projectionMatrix;
  noJitterRawProj = descriptor.noJitterProjectionMatrix;
  rawInvProj = rawProj.Inverse();
  // On Vulkan the rotation is applied only when drawing straight to the screen. Both projections
  // get it, so that the ones with and without jitter still differ by the jitter alone.
  if (device.GraphicsType == Engine::GraphicsApi::Vulkan && !renderToTexture) {
    noJitterRawProj = GlobalUtils::VulkanRotate * noJitterRawProj;
    rawProj = GlobalUtils::VulkanRotate * rawProj;
  }
  auto onDevice = [&](const Matrix4x4& projection) {
    return RenderingUtils::GetGPUProjectionMatrix(projection, isFlipped, device.ReversedZBuffer);
  };
  // This has to come before the inverses below, as `inverseProj` is taken from the `proj` that is
  // set here.
  SetVP(view, onDevice(rawProj));
  noJitterViewProj = onDevice(noJitterRawProj) * view;
  inverseView = MathUtils::FastInverse(view);
  inverseProj = proj.Inverse();
  // The inverse of a product is the product of the inverses in the opposite order: `viewProj` is
  // `proj * view`, so the inverse view stands on the left.
  inverseViewProj = inverseView * inverseProj;
}

// The inverses and the matrices without jitter keep their old values, so a caller that needs them
// has to renew them itself.
void GCameraData::SetVP(const Matrix4x4& newView, const Matrix4x4& newProjection) {
  view = newView;
  proj = newProjection;
  viewProj = proj * view;
}

void CameraBuffer::SetCameraProperties(Engine::CommandBuffer& commands) const {
  for (const auto& [id, previousId, member] : VectorMembers()) {
    commands.SetGlobalVector(id, current.*member);
    commands.SetGlobalVector(previousId, previous.*member);
  }
  for (const auto& [id, previousId, member] : MatrixMembers()) {
    commands.SetGlobalMatrix(id, current.*member);
    commands.SetGlobalMatrix(previousId, previous.*member);
  }
}

void CameraBuffer::SetLegacyCameraProperties(Engine::CommandBuffer& commands) const {
  commands.SetGlobalMatrix(Shaders::LegacyInput::ProjectionMatrix, current.proj);
  commands.SetGlobalMatrix(Shaders::LegacyInput::ViewAndProjectionMatrix, current.viewProj);
}

FrameBuffer FrameBuffer::Now() {
  using Engine::Rendering;
  namespace Time = Engine::Time;
  const auto t = static_cast<float>(Time::Now());
  const float delta = Time::Delta(), smoothed = Time::SmoothDelta();
  const float density = Rendering::FogDensity(), start = Rendering::FogStart(), end = Rendering::FogEnd();
  // At t = 10, `time` is {0.5, 10, 20, 30}. The linear fog is a factor and an offset for the
  // distance: from 10 to 110 they are -0.01 and 1.1, which gives 1 at the start, 0.5 at 60 and 0
  // at the end. If start and end are equal, both become 0. The frame number is exact as a float up
  // to 16777216.
  return {
      .time = {t / 20, t, 2 * t, 3 * t},
      .sinTime = {std::sin(t / 8), std::sin(t / 4), std::sin(t / 2), std::sin(t)},
      .cosTime = {std::cos(t / 8), std::cos(t / 4), std::cos(t / 2), std::cos(t)},
      .deltaTime = {delta, Finite(1 / delta), smoothed, Finite(1 / smoothed)},
      .subtractiveShadowColor = Rendering::SubtractiveShadowColor(),
      .fogColor = Rendering::FogColor(),
      .fogParams = {density * 1.201122f, density / 0.6931472f, Finite(-1 / (end - start)), Finite(end / (end - start))},
      .frameParams = {static_cast<float>(Engine::Frame::Count()), 0, 0, 0}};
}

void FrameBuffer::SetupProperties(Engine::CommandBuffer& commands) const {
  commands.SetGlobalVector(Input::Time, time);
  commands.SetGlobalVector(Input::SinTime, sinTime);
  commands.SetGlobalVector(Input::CosTime, cosTime);
  commands.SetGlobalVector(Input::DeltaTime, deltaTime);
  commands.SetGlobalColor(Input::SubtractiveShadowColor, subtractiveShadowColor);
  commands.SetGlobalColor(Input::FogColor, fogColor);
  commands.SetGlobalVector(Input::FogParams, fogParams);
  commands.SetGlobalVector(Input::FrameParams, frameParams);
}

}  // namespace Vesko
