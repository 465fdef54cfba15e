/*
 * Widens a camera's view on screens narrower than the design, by a larger orthographic size or a
 * larger field of view. Both adapters calculate from the stored defaults and not from the camera's
 * present values, so repeated checks don't add up. The second one also offers the conversions by
 * themselves, for the present screen or for given sizes.
 */
#include "host/interaction/screen/camera_screen_adapter.h"

#include <cmath>

#include "engine/gpu/screen.h"
#include "engine/math/angles.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

constexpr float kAspect4x3 = 1.3333334f;
constexpr float kLeastChange = 0.005f;

template <class Adapter>
void TakeDefaults(Adapter& adapter) {
  // One positive default is enough to leave both alone, so whoever sets one must also set the
  // other if the camera's projection needs it.
  if (adapter.defaultFieldOfView > 0 || adapter.defaultSize > 0) return;
  const Ref<Camera> camera = adapter.Owner()->template GetComponent<Camera>();
  adapter.defaultFieldOfView = camera->fieldOfView;
  adapter.defaultSize = camera->orthographicSize;
}

float ScreenWidth() { return static_cast<float>(Screen::Width()); }
float ScreenHeight() { return static_cast<float>(Screen::Height()); }

}  // namespace

void CameraScreenAdapter::OnAwake() { TakeDefaults(*this); }

void CameraScreenAdapter::CheckScale(float width, float height) {
  const bool isWide = ScreenAdapterType == Interaction::ScreenAdapterType::Adapter16x9;
  const float target = isWide ? CameraScreenAdapterV2::AspectRatio16x9 : kAspect4x3;
  // On 1024 × 768 with a 16:9 design this is 1.78 * 0.75 = 1.33, so a size of 5 becomes 6.67.
  // Wider screens keep 1.
  const float factor = width / height < target ? target * (height / width) : 1;
  const Ref<Camera> camera = Owner()->GetComponent<Camera>();
  // Landscape multiplies the angle itself, which is only close to the exact width: 60 degrees
  // become 80 on 4:3, where `CalFOV` gives about 75. On 1080 × 1920 the factor is 3.16 and would
  // make 190 degrees of 60, more than a perspective can have; `CalFOV` gives about 123.
  if (camera->orthographic) camera->orthographicSize = factor * defaultSize;
  else if (width >= height) camera->fieldOfView = factor * defaultFieldOfView;
  else camera->fieldOfView = CameraScreenAdapterV2::CalFOV(defaultFieldOfView, target, width, height);
}

void CameraScreenAdapterV2::OnAwake() { TakeDefaults(*this); }

bool CameraScreenAdapterV2::IsNarrow() const {
  return AspectRatio16x9 - Owner()->GetComponent<Camera>()->Aspect() >= kLeastChange;
}

void CameraScreenAdapterV2::CheckScale(float width, float height) {
  const Ref<Camera> camera = Owner()->GetComponent<Camera>();
  const float aspect = camera->Aspect();
  // `_aspect` begins at 0, so the first check gets through. Later ones leave the camera alone
  // until its shape changes, which keeps values set by the `Apply` methods.
  if (std::fabs(aspect - _aspect) <= kLeastChange) return;
  _aspect = aspect;
  if (camera->orthographic) {
    camera->orthographicSize =
        IsNarrow() ? CalOrthographicSize(defaultSize, AspectRatio16x9, width, height) : defaultSize;
  } else {
    camera->fieldOfView = IsNarrow() ? CalFOV(defaultFieldOfView, AspectRatio16x9, width, height) : defaultFieldOfView;
  }
}

float CameraScreenAdapterV2::CalOrthographicSize(float size, float aspectRatio, float newWidth, float newHeight) {
  return newHeight / newWidth * size * aspectRatio;
}
float CameraScreenAdapterV2::CalOrthographicSize(float size) {
  return CalOrthographicSize(size, AspectRatio16x9, ScreenWidth(), ScreenHeight());
}
// Undoes `CalOrthographicSize(size)`; 0.5625 is 9 / 16. On 4:3, 6.67 goes back to 5.
float CameraScreenAdapterV2::CalOrthographicSizeTo16x9(float size) {
  return size * 0.5625f * (ScreenWidth() / ScreenHeight());
}

float CameraScreenAdapterV2::CalFOV(float fov, float aspectRatio, float newWidth, float newHeight) {
  // The visible height at a given distance grows with the tangent of half the angle, so the
  // tangent is scaled and not the angle.
  const float half = newHeight / newWidth * aspectRatio * Angles::Tan(fov / 2 * Angles::kToRadians);
  return 2 * Angles::Atan2(half, 1) * Angles::kToDegrees;
}
float CameraScreenAdapterV2::CalFOV(float fov) { return CalFOV(fov, AspectRatio16x9, ScreenWidth(), ScreenHeight()); }
// Here the present screen takes the place of the design and 16:9 that of the new screen, which
// reverses `CalFOV(fov)`.
float CameraScreenAdapterV2::CalFOVTo16x9(float fov) { return CalFOV(fov, ScreenWidth() / ScreenHeight(), 16, 9); }

// Converts on wide screens too, where the angle gets smaller than `fov`. `CheckScaleApplyFOV`
// leaves it as it is there.
void CameraScreenAdapterV2::ApplyFOV(float fov) { Owner()->GetComponent<Camera>()->fieldOfView = CalFOV(fov); }
void CameraScreenAdapterV2::ApplyOrthographicSize(float size) {
  Owner()->GetComponent<Camera>()->orthographicSize = CalOrthographicSize(size);
}
void CameraScreenAdapterV2::CheckScaleApplyFOV(float fov) {
  Owner()->GetComponent<Camera>()->fieldOfView = IsNarrow() ? CalFOV(fov) : fov;
}
void CameraScreenAdapterV2::CheckScaleApplyOrthographicSize(float size) {
  Owner()->GetComponent<Camera>()->orthographicSize = IsNarrow() ? CalOrthographicSize(size) : size;
}

}  // namespace Lumora::Nimbra::Interaction
