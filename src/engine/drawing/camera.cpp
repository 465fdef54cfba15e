/*
 * Holds the enabled cameras, converts points between the world and their pictures, and draws the
 * frame. One shared `drawing` state joins these parts: cameras enter and leave its list as they
 * are enabled and disabled, and it keeps the pipeline, the current camera and a record of the last
 * picture. DrawFrame joins the frame's drawing step at startup. Unless the record shows that the
 * picture would stay the same, it clears the screen, hands the cameras to the pipeline and
 * submits. Camera::Render goes through the same Draw for one camera, even inside another drawing,
 * so the nesting is counted.
 */
#include "engine/drawing/camera.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/core/stored_members.h"
#include "engine/drawing/built_in_pipeline.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/changes.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/temporaries.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

/// All that a camera adds to the screen's picture while it sees nothing.
struct PlainCamera {
  CameraClear clear;
  Color background;
  // In pixels, not fractions, so that a resized screen makes the comparison fail.
  Rect pixels;
  bool operator==(const PlainCamera&) const = default;
};

struct {
  // In the order of enabling, which settles ties between equal depths. The pointers don't own
  // their cameras.
  std::vector<Camera*> enabled;
  Ref<Camera> current;
  std::shared_ptr<PipelineSettings> settings;  // those that made the pipeline
  std::shared_ptr<RenderPipeline> pipeline;
  int32_t depth = 0;  // how many drawings go on, one inside the other
  Event<> beginning;
  Event<> overlays;
  // Of the screen's last picture:
  std::vector<PlainCamera> cameras;
  uint64_t changeCount = 0;
  double time = 0;
} drawing;

// Replaces the pipeline when the active settings differ from those that made it, but not while a
// drawing goes on, because the outer Render still runs on the old object. Without settings, or
// when they deliver no pipeline, the built-in one steps in.
RenderPipeline& CurrentPipeline() {
  const auto& wanted = PipelineSettings::Active();
  if (!drawing.pipeline || (drawing.depth == 0 && wanted != drawing.settings)) {
    if (drawing.pipeline) Guarded([] { drawing.pipeline->Dispose(); });
    // Noted before the attempt, so that settings which fail to make a pipeline are not asked again
    // in each frame.
    drawing.settings = wanted;
    drawing.pipeline = nullptr;
    if (wanted) Guarded([&] { drawing.pipeline = wanted->CreatePipeline(); });
    if (!drawing.pipeline) drawing.pipeline = std::make_shared<BuiltInPipeline>();
  }
  return *drawing.pipeline;
}

void Draw(const std::vector<Ref<Camera>>& cameras) {
  RenderPipeline& pipeline = CurrentPipeline();
  if (drawing.depth > 0 && !pipeline.DrawsInside()) return;
  ++drawing.depth;
  Guarded([&] { pipeline.Render({}, cameras); });
  // An inner drawing leaves the device's state to the outermost one, which resets it at its end.
  if (--drawing.depth > 0) return;
  // An error in the middle of a pass may have left these behind.
  Gpu::SetDepthState(std::nullopt);
  Gpu::SetDepthBias(0, 0);
}

Matrix4x4 Turned() { return Matrix4x4::Scale({1, 1, -1}); }  // the view looks along -z

}  // namespace

void Camera::OnEnable() { drawing.enabled.push_back(this); }
void Camera::OnDisable() { std::erase(drawing.enabled, this); }

Ref<Camera> Camera::Main() {
  const auto found = std::ranges::find_if(
      drawing.enabled, [](const Camera* camera) { return camera->isMain && !camera->IsDestroyed(); });
  return found == drawing.enabled.end() ? nullptr : *found;
}
Ref<Camera> Camera::Current() { return drawing.current; }
std::vector<Ref<Camera>> Camera::All() {
  std::vector<Ref<Camera>> all(drawing.enabled.begin(), drawing.enabled.end());
  std::erase(all, nullptr);  // destroyed in this frame
  // Stable, so cameras of equal depth keep the order of enabling: A, B and C with depths 0, -1 and
  // 0 draw as B, A, C.
  std::ranges::stable_sort(all, {}, [](const Ref<Camera>& camera) { return camera->depth; });
  return all;
}

std::vector<DrawnCamera> Camera::Drawn() {
  auto cameras = All();
  std::erase_if(cameras, [](const Ref<Camera>& camera) { return camera->target != nullptr; });
  return CurrentPipeline().Order(cameras);
}

// A viewport of {0.5, 0, 0.5, 1} on a target of 1920 x 1080 gives {960, 0, 960, 1080}.
Rect Camera::PixelRect() const {
  const auto width = static_cast<float>(target ? target->Width() : Screen::Width());
  const auto height = static_cast<float>(target ? target->Height() : Screen::Height());
  return {viewport.x * width, viewport.y * height, viewport.width * width, viewport.height * height};
}
// Stores fractions of the present target, so the rectangle grows and shrinks with it later.
void Camera::SetPixelRect(const Rect& pixels) {
  const auto width = static_cast<float>(target ? target->Width() : Screen::Width());
  const auto height = static_cast<float>(target ? target->Height() : Screen::Height());
  viewport = {pixels.x / width, pixels.y / height, pixels.width / width, pixels.height / height};
}
int32_t Camera::PixelWidth() const { return static_cast<int32_t>(PixelRect().width); }
int32_t Camera::PixelHeight() const { return static_cast<int32_t>(PixelRect().height); }

float Camera::Aspect() const {
  if (_aspect) return *_aspect;
  const Rect pixels = PixelRect();
  // An empty picture counts as square, which avoids a division by zero.
  return pixels.height > 0 ? pixels.width / pixels.height : 1;
}
void Camera::SetAspect(float aspect) { _aspect = aspect; }
void Camera::ResetAspect() { _aspect.reset(); }

Matrix4x4 Camera::ViewMatrix() const {
  if (_view) return *_view;
  const Ref<Transform> place = GetTransform();
  // The transform's scale is left out, so a scaled object doesn't distort the view. For an
  // unturned camera at z = -10, the world's origin first lands at z = 10 and then, turned, at -10.
  return Turned() * Matrix4x4::Place(place->Position(), place->Rotation(), {1, 1, 1}).Inverse();
}
void Camera::SetViewMatrix(const Matrix4x4& matrix) { _view = matrix; }
void Camera::ResetViewMatrix() { _view.reset(); }

Matrix4x4 Camera::ProjectionMatrix() const {
  if (_projection) return *_projection;
  if (!orthographic) return Matrix4x4::Perspective(fieldOfView, Aspect(), nearPlane, farPlane);
  // A size of 5 with an aspect of 2 shows 20 units across and 10 from bottom to top.
  const float width = orthographicSize * Aspect();
  return Matrix4x4::Orthographic(-width, width, -orthographicSize, orthographicSize, nearPlane, farPlane);
}
void Camera::SetProjectionMatrix(const Matrix4x4& matrix) { _projection = matrix; }
void Camera::ResetProjectionMatrix() { _projection.reset(); }

Matrix4x4 Camera::DeviceProjection(const Matrix4x4& projection, bool intoTexture) {
  return Gpu::OnDevice(projection, intoTexture);
}

// Projected x and y run from -1 to 1 and are moved to 0 to 1, so the middle is 0.5. The distance
// comes from the view matrix alone and is negative behind the camera.
Vector3 Camera::WorldToViewport(const Vector3& point) const {
  const Matrix4x4 view = ViewMatrix();
  const Vector3 place = (ProjectionMatrix() * view).ProjectPoint(point);
  return {(place.x + 1) / 2, (place.y + 1) / 2, -view.TransformPoint(point).z};
}
Vector3 Camera::ViewportToWorld(const Vector3& point) const {
  const Ray ray = ViewportRay(point);
  const Matrix4x4 view = ViewMatrix();
  // The distance counts along the camera's own axis.
  const float begin = -view.TransformPoint(ray.origin).z, slope = -view.TransformVector(ray.direction).z;
  // With the ray's origin at distance 0.3 and a slope of 0.8, a wanted distance of 10 lies at (10
  // - 0.3) / 0.8 = 12.125 along the ray. A ray that gains no distance can't reach it and yields
  // its origin.
  return slope == 0 ? ray.origin : ray.GetPoint((point.z - begin) / slope);
}
Vector3 Camera::ScreenToViewport(const Vector3& point) const {
  const Rect pixels = PixelRect();
  return {(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height, point.z};
}
Vector3 Camera::WorldToScreen(const Vector3& point) const {
  const Vector3 place = WorldToViewport(point);
  const Rect pixels = PixelRect();
  return {pixels.x + place.x * pixels.width, pixels.y + place.y * pixels.height, place.z};
}
Vector3 Camera::ScreenToWorld(const Vector3& point) const { return ViewportToWorld(ScreenToViewport(point)); }
Ray Camera::ScreenRay(const Vector3& point) const { return ViewportRay(ScreenToViewport(point)); }
// Takes the same picture point back into the world at both ends of the depth range. The ray
// therefore begins on the near plane, not at the camera, and this works for perspective and
// orthographic views alike.
Ray Camera::ViewportRay(const Vector3& point) const {
  const Matrix4x4 back = (ProjectionMatrix() * ViewMatrix()).Inverse();
  const float x = point.x * 2 - 1, y = point.y * 2 - 1;
  const Vector3 near = back.ProjectPoint({x, y, -1}), far = back.ProjectPoint({x, y, 1});
  return Ray::From(near, far - near);
}

void Camera::Render() {
  // The current camera and the active texture are put back afterwards, so that an outer drawing
  // can go on where it was.
  const Ref<Camera> around = std::exchange(drawing.current, Ref<Camera>(this));
  const auto active = RenderTexture::Active();
  if (drawing.depth == 0) Guarded([] { drawing.beginning(); });
  Draw({this});
  drawing.current = around;
  RenderTexture::SetActive(active);
}

void Camera::CopySettings(Ref<Camera> from) {
  if (!from) throw ArgumentNullException("from");
  StoredCopier().Copy(from, Ref<Camera>(this));
}

void Camera::SetCurrent(Ref<Camera> camera) { drawing.current = camera; }
Event<Ref<Camera>, CameraPlane>& Camera::PlaneDrawn() {
  // Never deleted, so it stays usable while other static objects are destroyed at exit.
  static auto& planeDrawn = *new Event<Ref<Camera>, CameraPlane>();
  return planeDrawn;
}

namespace {

/// What the cameras would draw, if that is no more than their backgrounds. Everything else may move at any time.
std::optional<std::vector<PlainCamera>> PlainCameras(const std::vector<Ref<Camera>>& cameras) {
  // The noted settings count too: after the active ones are removed, their pipeline is still in
  // place until the next drawing replaces it.
  if (!Renderer::Enabled().empty() || PipelineSettings::Active() || drawing.settings) return std::nullopt;
  std::vector<PlainCamera> plain;
  for (const Ref<Camera>& camera : cameras) {
    const bool hasSky =
        camera->clear == CameraClear::Skybox && (Rendering::Sky() || camera->Owner()->GetComponent<Skybox>());
    const bool hasEffects = std::ranges::any_of(camera->Owner()->GetComponents<IImageEffect>(), [](const auto& effect) {
      return effect.template As<Component>()->Enabled();
    });
    if (camera->target || hasSky || hasEffects) return std::nullopt;
    plain.push_back({camera->clear, camera->background, camera->PixelRect()});
  }
  return plain;
}

/// Whether the screen already shows what this frame would draw. Should something have changed that nobody notices, it is
/// seen a second later.
bool IsUnchanged(const std::vector<Ref<Camera>>& cameras) {
  constexpr double kLongest = 1;
  auto plain = PlainCameras(cameras);
  // The change count was taken after the last submit, so that frame's own work doesn't count as a
  // change.
  const bool isSame = plain && *plain == drawing.cameras && Gpu::ChangeCount() == drawing.changeCount &&
                      Time::UnscaledNow() - drawing.time < kLongest && RenderTexture::Screen()->IsCreated();
  if (!isSame) drawing.cameras = std::move(plain).value_or(std::vector<PlainCamera>());
  return isSame;
}

/// Blackens the screen, unless a camera draws over all of it anyway. The last frame has left no depths.
void ClearScreen(const std::vector<Ref<Camera>>& cameras) {
  const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
  if (cameras.empty() && !Gpu::IsStarted()) return;
  // One camera must cover the screen alone; two halves side by side don't count, and the screen is
  // cleared.
  const bool isCovered = std::ranges::any_of(
      cameras, [&](const Ref<Camera>& camera) { return !camera->target && camera->PixelRect() == screen; });
  Gpu::DrawInto(nullptr, screen);
  if (isCovered) Gpu::BoundTarget().depth->Lost();
  else DrawNow::Clear(true, true, Color::Black());
}

/// A frame's pictures: all cameras in their order, then what lies over them.
void DrawFrame() {
  // Comes before the cameras are listed, so what its listeners enable or move still counts in this
  // frame. It is raised even if the frame then turns out unchanged.
  Guarded([] { drawing.beginning(); });
  const std::vector<Ref<Camera>> cameras = Camera::All();
  if (IsUnchanged(cameras)) return;
  ClearScreen(cameras);
  const auto now = static_cast<float>(Time::Now());
  // After 40 seconds this is {2, 40, 80, 120}.
  Graphics::SetGlobalVector(Shader::PropertyId("_Time"), {now / 20, now, now * 2, now * 3});
  Draw(cameras);
  drawing.current = nullptr;
  Renderer::EndFrame();
  Guarded([] { drawing.overlays(); });
  // The overlays may have left a texture bound, whose depths must be kept.
  if (Gpu::BoundTarget().isScreen) Gpu::Discard(false, true);  // the next frame begins with new depths
  Gpu::Temporaries::ReleaseAll();
  Gpu::Submit();  // without a window, nobody else does
  drawing.changeCount = Gpu::ChangeCount();
  drawing.time = Time::UnscaledNow();
}

// Its initializer runs at program start and adds DrawFrame to the frame's drawing step.
const bool joined = [] {
  Frame::At(Frame::Drawing) += &DrawFrame;
  return true;
}();

}  // namespace

Event<>& Rendering::Beginning() { return drawing.beginning; }
Event<>& Rendering::Overlays() { return drawing.overlays; }

}  // namespace Engine
