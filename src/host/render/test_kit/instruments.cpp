/*
 * Puts figures about the running app where people can see them: the frame rate and the graphics
 * device on labels, and a camera's matrices in fields. The rate is worked out anew from frame
 * times, the device is read once at the start, and the matrices are read whenever the gizmos of
 * the selected object are drawn.
 */
#include "host/render/test_kit/instruments.h"

#include <cmath>
#include <numeric>

#include <fmt/format.h>

#include "engine/application/app.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/math/geometry.h"

namespace Vesko::Test {

void FrameDisplay::OnCreate() {
  if (targetFrameIndex > 0) Engine::App::SetFrameRate(targetFrameIndex);
}
void FrameDisplay::Show(float seconds) const {
  // A clock that stands still has no rate.
  Content->SetText(seconds > 0 ? fmt::format("{}", static_cast<int64_t>(std::floor(1 / seconds))) : "0");
}
void FrameDisplay::OnUpdate() {
  if (!Content) return;
  const float now = Engine::Time::Delta();
  // Here `_index` only counts: it wraps to 0 after 60 frames, and the text changes only then. A
  // shortest frame of 0.03 s shows 33.
  if (avg) {
    _delta = std::min(_delta, now);
    _index = (_index + 1) % _sum.size();
    if (_index != 0) return;
    Show(_delta);
    // The next 60 frames start from 1 s, so the rate they show can't fall below 1.
    _delta = 1;
  } else {
    _sum[_index] = now;
    _index = (_index + 1) % _sum.size();
    Show(std::accumulate(_sum.begin(), _sum.end(), 0.f) / static_cast<float>(_sum.size()));
  }
}

void GraphicsInfo::OnStart() {
  static constexpr std::string_view kNames[] = {
      "OpenGLCore", "OpenGLES3", "Direct3D11", "Direct3D12", "Metal", "Vulkan"};
  const DeviceCapabilities& device = GlobalUtils::Device();
  // The names have to stay in the order of the enum's values, which index them.
  if (GType) GType->SetText(kNames[static_cast<size_t>(device.GraphicsType)]);
  if (SM) SM->SetText(fmt::format("SM:{}", device.GraphicsLevel));
}

Engine::Ref<Engine::Camera> CameraInfo::TargetCamera() const { return Owner()->GetComponent<Engine::Camera>(); }
void CameraInfo::DrawGizmosSelected() {
  const auto camera = TargetCamera();
  if (!camera) return;
  worldToLocal = camera->GetTransform()->ToLocal();
  worldToCamera = camera->ViewMatrix();
  projectionGL = camera->ProjectionMatrix();
  viewProjGL = projectionGL * worldToCamera;
  projectionRT = RenderingUtils::GetGPUProjectionMatrix(projectionGL, true, true);
  viewProjRT = projectionRT * worldToCamera;
  frustumPlanes.resize(6);
  CameraFrustum(*camera).GetCullingPlanes(frustumPlanes, camera->GetTransform()->ToWorld(), {0, 0, 1, 1});
  const auto culling = Engine::CullingParameters::Of(*camera);
  // Without culling parameters, the fields below keep their earlier values.
  if (!culling) return;
  cullingMatrix = culling->matrix;
  origin = culling->origin;
  isOrthographic = culling->isOrthographic;
  cullingPlanes.clear();
  for (const Engine::Plane& plane : culling->planes) {
    cullingPlanes.push_back({plane.normal.x, plane.normal.y, plane.normal.z, plane.distance});
  }
}

}  // namespace Vesko::Test
