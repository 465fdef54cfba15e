/*
 * Draws each camera through a `RenderContext`, from culling to image effects. One culling result
 * serves two renderer lists, split by queue into opaque and translucent, with the sky and the far
 * plane drawn between them. Active effects then pass the finished picture along through borrowed
 * textures into the camera's target.
 */
#include "engine/drawing/built_in_pipeline.h"

#include <limits>

#include "engine/core/guarded.h"
#include "engine/drawing/light.h"
#include "engine/drawing/render_context.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

// `hasSkybox` can be true here for a camera that clears to a colour, so the mode is tested as
// well; otherwise its background would be left uncleared.
void Clear(const Camera& camera, bool hasSkybox) {
  switch (camera.clear) {
    case CameraClear::Nothing: return;
    case CameraClear::Depth: return DrawNow::Clear(true, false, {});
    case CameraClear::Skybox:
    case CameraClear::Color:
      return DrawNow::Clear(true, !hasSkybox || camera.clear == CameraClear::Color, camera.background);
  }
}

// Keeps the order of the components, which is the order in which the effects are applied.
std::vector<Ref<IImageEffect>> EffectsOf(const Ref<Camera>& camera) {
  std::vector<Ref<IImageEffect>> effects;
  for (const Ref<Component>& component : camera->Owner()->GetComponents<Component>()) {
    auto effect = component->IsActiveAndEnabled() ? component.As<IImageEffect>() : nullptr;
    if (effect) effects.push_back(std::move(effect));
  }
  return effects;
}

void DrawCamera(const RenderContext& context, const Ref<Camera>& camera) {
  const std::optional<CullingParameters> parameters = CullingParameters::Of(*camera);
  // Without culling parameters the camera is left out entirely: not even its target is cleared.
  if (!parameters) return;
  Camera::SetCurrent(camera);
  // What its renderers tell may draw other cameras, so nothing is bound before.
  RendererListSettings seen{
      .tags = {"SRPDefaultUnlit", "Always", "ForwardBase"},
      .results = CullingResults(*parameters),
      .camera = camera,
      .lastQueue = RendererList::kLastOpaque};
  seen.sorting = SortingCriteria::kOrder | SortingCriteria::kQueue;
  // Copied before front-to-back is added to `seen` below, so the translucent list sorts by depth
  // in one direction only. Its queues start right after the last opaque one, so nothing is drawn
  // twice.
  const RendererListSettings later = [&] {
    RendererListSettings translucent = seen;
    translucent.firstQueue = RendererList::kLastOpaque + 1;
    translucent.lastQueue = std::numeric_limits<int32_t>::max();
    translucent.sorting |= SortingCriteria::kBackToFront;
    return translucent;
  }();
  if (camera->opaqueSorting != OpaqueSorting::None) seen.sorting |= SortingCriteria::kFrontToBack;

  context.SetUpCamera(camera);
  const std::vector<Ref<IImageEffect>> effects = EffectsOf(camera);
  const Rect pixels = camera->PixelRect();
  std::shared_ptr<RenderTexture> picture = camera->target;
  if (!effects.empty()) {
    picture = RenderTexture::Borrow(camera->PixelWidth(), camera->PixelHeight(), 24);
    // Follows `SetUpCamera` so that the borrowed picture is the target in force when clearing and
    // drawing begin.
    Gpu::DrawInto(picture, {0, 0, pixels.width, pixels.height});
  }
  const Ref<Skybox> sky = camera->Owner()->GetComponent<Skybox>();
  Clear(*camera, (sky && sky->Enabled() && sky->material) || Rendering::Sky());
  context.Draw(std::move(seen));
  context.DrawSkybox(camera);
  // Comes after the sky and before translucent things, which can then blend over it. The near
  // plane is drawn last, but still before the effects, so they work on it too.
  context.DrawPlane(camera, CameraPlane::Far);
  context.Draw(later);
  context.DrawPlane(camera, CameraPlane::Near);

  for (size_t i = 0; i < effects.size(); ++i) {
    const bool isLast = i + 1 == effects.size();
    const auto next = isLast ? camera->target : RenderTexture::Borrow(camera->PixelWidth(), camera->PixelHeight(), 24);
    // Stays false if the effect throws. The unchanged picture is then copied on, so the next
    // effect or the target doesn't get a half-drawn one.
    bool isDone = false;
    Guarded([&] {
      effects[i]->OnRenderImage(picture, next);
      isDone = true;
    });
    if (!isDone) Graphics::Blit(picture, next);  // as if there were no such effect
    RenderTexture::Return(picture);
    picture = next;
  }
}

}  // namespace

void BuiltInPipeline::Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) {
  for (const Ref<Camera>& camera : cameras) {
    // Guarded one by one, so a camera that fails doesn't keep the following ones from being drawn.
    if (camera) Guarded([&] { DrawCamera(context, camera); });
  }
}

}  // namespace Engine
