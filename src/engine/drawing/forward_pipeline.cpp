/*
 * Draws base cameras and their overlays in passes, and holds the stock pass for the sun's shadow.
 * `Render` turns each base camera into a stack, `DrawStack` draws its cameras into a picture of
 * one size, and `DrawCamera` culls, lets the renderer add its passes and runs them by event. The
 * renderer carries the list of passes and the default target between these steps. A pass names its
 * targets in `Configure`, draws in `Execute` and gives back what it took in `CleanUp`, once all
 * passes of the camera have run.
 */
#include "engine/drawing/forward_pipeline.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/scene_object.h"

namespace Engine {

// The target stays with the pass for later cameras, until it names another one. The same goes for
// what `SetClear` sets.
void ForwardPass::SetTarget(TargetName color, TargetName depth) { _target.emplace(std::move(color), std::move(depth)); }
void ForwardPass::SetClear(bool color, bool depth, const Color& background) {
  _clearsColor = color;
  _clearsDepth = depth;
  _background = background;
}

void ForwardRenderer::SetUpLights(const RenderContext& context, const ForwardView& view) {
  context.SetLights(view.results.Lights());
}
void ForwardRenderer::AddFeatures(const ForwardView& view) {
  for (const auto& feature : _data->features) {
    if (feature && feature->active) feature->AddPasses(*this, view);
  }
}
// Holds for the cameras that follow as well, since nothing in the pipeline sets it back.
void ForwardRenderer::SetCameraTarget(TargetName color, TargetName depth) {
  _target = {std::move(color), std::move(depth)};
}

/// Draws each base camera, and over it its overlays.
class ForwardPipeline : public RenderPipeline {
 public:
  ForwardPipeline(std::shared_ptr<const ForwardPipelineSettings> settings, std::unique_ptr<ForwardRenderer> renderer)
      : _settings(std::move(settings)), _renderer(std::move(renderer)) {
    Graphics::SetPipelineName("Forward");
  }
  // `Render` and `Order` both lead to the renderer, so neither may be called after this.
  void Dispose() override {
    _renderer.reset();
    Graphics::SetPipelineName(nullptr);
  }

  void Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) override {
    for (const Ref<Camera>& camera : cameras) {
      if (camera) Guarded([&] { DrawStack(context, StackOf(camera)); });
    }
  }
  std::vector<DrawnCamera> Order(const std::vector<Ref<Camera>>& cameras) const override {
    std::vector<DrawnCamera> order;
    for (const Ref<Camera>& base : cameras) {
      for (const Ref<Camera>& camera : StackOf(base)) {
        const Ref<ForwardCamera> own = camera->Owner()->GetComponent<ForwardCamera>();
        // `own` may be null for the base, but not for an overlay: `StackOf` takes those with a
        // `ForwardCamera` alone.
        order.push_back({camera, camera == base     ? CameraClear::Color
                                 : own->clearsDepth ? CameraClear::Depth
                                                    : CameraClear::Nothing});
      }
    }
    return order;
  }

 private:
  /// A base camera and its overlays. That of an overlay is empty.
  std::vector<Ref<Camera>> StackOf(const Ref<Camera>& base) const {
    const Ref<ForwardCamera> own = base->Owner()->GetComponent<ForwardCamera>();
    if (own && own->isOverlay) return {};
    std::vector<Ref<Camera>> stack{base};
    if (own && _renderer->StacksCameras()) {
      for (const Ref<Camera>& overlay : *own->overlays) {
        const auto settings = overlay ? overlay->Owner()->GetComponent<ForwardCamera>() : nullptr;
        if (settings && settings->isOverlay && overlay->IsActiveAndEnabled()) stack.push_back(overlay);
      }
    }
    return stack;
  }

  void DrawStack(const RenderContext& context, std::vector<Ref<Camera>> stack) {
    const Ref<Camera> base = stack.empty() ? nullptr : stack.front();
    // `DrawCamera` reads the culling parameters without asking whether there are any, so cameras
    // that have none must leave the stack first.
    std::erase_if(stack, [](const Ref<Camera>& camera) { return !CullingParameters::Of(*camera); });
    // Overlays aren't drawn without their base. An overlay that was passed as a base ends here
    // too, with an empty stack.
    if (stack.empty() || stack.front() != base) return;
    for (const Ref<Camera>& camera : stack) {
      // The last camera is determined after the others were dropped, so that the picture still
      // reaches the target when the final overlay can't be drawn.
      Guarded([&] { DrawCamera(context, ViewOf(camera, base, camera == stack.back())); });
    }
    CommandBuffer commands;
    _renderer->Finish(commands);
    context.Run(commands);
    context.Submit();
  }

  ForwardView ViewOf(const Ref<Camera>& camera, const Ref<Camera>& base, bool isLast) const {
    ForwardView view;
    view.settings = _settings;
    view.camera = camera;
    view.isBase = camera == base;
    view.isLast = isLast;
    if (const Ref<ForwardCamera> own = camera->Owner()->GetComponent<ForwardCamera>()) {
      view.clearsDepth = own->clearsDepth;
      view.needsColorTexture = own->needsColorTexture;
      view.needsDepthTexture = own->needsDepthTexture;
    }
    // Overlays take the rectangle and size of their base, whatever their own are, because they
    // draw over the same picture.
    view.pixels = base->PixelRect();
    // The scale applies when the base has no target of its own. At 0.5, 1281 by 720 pixels become
    // 640 by 360; fractions are cut off, and neither side falls below 1.
    const float scale = base->target ? 1 : _settings->renderScale;
    view.target = {.width = std::max(static_cast<int32_t>(view.pixels.width * scale), 1),
                   .height = std::max(static_cast<int32_t>(view.pixels.height * scale), 1),
                   .depthBits = 24,
                   .samples = std::max(_settings->samples, 1)};
    view.shadowDistance = std::min(_settings->shadowDistance, camera->farPlane);
    return view;
  }

  void DrawCamera(const RenderContext& context, ForwardView view) {
    // Drops passes that were added for an earlier camera whose set-up broke off before they were
    // taken.
    _renderer->_passes.clear();
    CullingParameters culling = *CullingParameters::Of(*view.camera);
    culling.shadowDistance = view.shadowDistance;
    // One more for the sun: `mostLamps` 7 gives 8 lights, and 0 or less gives 1.
    culling.mostVisibleLights = std::clamp(_settings->mostLamps, 0, 7) + 1;
    _renderer->SetUpCulling(culling, view);
    Camera::SetCurrent(view.camera);  // for those who hear that they will be drawn
    view.results = CullingResults(culling);
    // Follows the culling, since receivers may have drawn other cameras in there and left the
    // context set up for those.
    context.SetUpCamera(view.camera);
    _renderer->SetUpLights(context, view);
    view.viewMatrix = view.camera->ViewMatrix();
    view.projection = Camera::DeviceProjection(view.camera->ProjectionMatrix(), view.camera->target != nullptr);
    _renderer->SetUp(context, view);

    // Takes the list out of the renderer, so that a pass that calls `Add` while it runs can't
    // disturb the loop.
    std::vector<ForwardPass*> passes = std::exchange(_renderer->_passes, {});
    std::ranges::stable_sort(passes, {}, &ForwardPass::event);
    for (ForwardPass* pass : passes) Guarded([&] { Run(context, view, *pass); });
    CommandBuffer commands;
    // No pass cleans up before all have run, so later ones can still read the textures of earlier
    // ones, such as the shadow map.
    for (ForwardPass* pass : passes) pass->CleanUp(commands);
    context.Run(commands);
  }

  void Run(const RenderContext& context, const ForwardView& view, ForwardPass& pass) {
    CommandBuffer commands;
    commands.SetViewProjection(view.viewMatrix, view.camera->ProjectionMatrix());
    // Must come before the target and the clearing are looked at, since this is where a pass sets
    // them.
    pass.Configure(commands, view.target);
    const auto& [color, depth] = pass._target ? *pass._target : _renderer->_target;
    if (color == depth) commands.SetTarget(color);  // with its own depth
    else commands.SetTarget(color, depth);
    if (pass._clearsColor || pass._clearsDepth) {
      commands.ClearTarget(pass._clearsDepth, pass._clearsColor, pass._background);
    }
    // The target has to be in place before `Execute`, which runs command buffers of its own.
    context.Run(commands);
    pass.Execute(context, view);
  }

  std::shared_ptr<const ForwardPipelineSettings> _settings;
  std::unique_ptr<ForwardRenderer> _renderer;
};

std::shared_ptr<RenderPipeline> ForwardPipelineSettings::CreatePipeline() {
  auto made = renderer ? renderer->CreateRenderer() : nullptr;
  if (!made) return nullptr;
  // `AddFeatures` finds the features through this, so it has to be set before the renderer draws.
  made->_data = renderer;
  return std::make_shared<ForwardPipeline>(
      std::static_pointer_cast<ForwardPipelineSettings>(shared_from_this()), std::move(made));
}

namespace {

const int32_t kShadowMap = Shader::PropertyId("_SunShadowMap"), kToShadow = Shader::PropertyId("_WorldToSunShadow");
constexpr std::string_view kKeyword = "SUN_SHADOW";

}  // namespace

// Looks at the first light alone, since the sun is at the front of the list when there is one. It
// also stores the resolution that `Configure` and `Execute` use, so it has to be called before the
// pass is added.
bool SunShadowPass::SetUp(const ForwardView& view) {
  if (!view.settings->sunCastsShadows || view.results.Lights().empty()) return false;
  const Ref<Light>& sun = view.results.Lights().front().light;
  _resolution = std::max(view.settings->shadowResolution, 1);
  return sun && sun->kind == LightKind::Directional && sun->shadows != LightShadows::None &&
         view.results.ShadowCasters(0);
}

void SunShadowPass::Configure(CommandBuffer& commands, const RenderTextureSettings&) {
  commands.GetTemporary(
      kShadowMap,
      {.width = _resolution,
       .height = _resolution,
       .format = PixelFormat::Depth16,
       .depthBits = 16,
       .isShadowMap = true},
      FilterMode::Bilinear);
  // The same name twice makes `Run` bind the map as one target with its own depth.
  SetTarget(TargetName(kShadowMap), TargetName(kShadowMap));
  SetClear(false, true);
}

void SunShadowPass::Execute(const RenderContext& context, const ForwardView& view) {
  const Ref<Light>& sun = view.results.Lights().front().light;
  // One slice out of one, which ends at the full shadow distance. Without a view the keyword stays
  // off, and the map is merely cleared.
  const auto shadow = view.results.DirectionalShadow(0, 0, 1, {1, 1, 1}, _resolution, sun->shadowNearPlane);
  if (!shadow) return;
  Matrix4x4 toMap = shadow->projection * shadow->view;
  if (Graphics::IsTopLeft()) toMap.SetRow(2, toMap.GetRow(2) * -1);  // depth is reversed there
  const Vector4 last = toMap.GetRow(3);
  // Moves -1 to 1 into the 0 to 1 of a texture by (row + w) / 2: with w = 1, -1 becomes 0 and 1
  // becomes 1. The depth has to be turned round before this.
  for (int32_t row = 0; row < 3; ++row) toMap.SetRow(row, (toMap.GetRow(row) + last) * 0.5f);
  CommandBuffer commands;
  // Pushes the stored depth back a little, so that lit surfaces don't shade themselves. It is set
  // back after drawing, or later passes would be shifted too.
  commands.SetDepthBias(1, 2.5f);
  commands.SetViewProjection(shadow->view, shadow->projection);
  context.Run(commands);
  context.DrawShadows({.results = view.results, .light = 0, .view = *shadow});
  // Without this, the second run would repeat the commands of the first.
  commands.Clear();
  commands.SetDepthBias(0, 0);
  commands.SetGlobalMatrix(kToShadow, toMap);
  commands.SetGlobalFloat(Shader::PropertyId("_SunShadowStrength"), sun->shadowStrength);
  commands.SetKeyword(kKeyword, true);
  context.Run(commands);
}

// The keyword goes off together with the map, so that a later camera without this pass doesn't
// read a texture that is gone.
void SunShadowPass::CleanUp(CommandBuffer& commands) {
  commands.ReleaseTemporary(kShadowMap);
  commands.SetKeyword(kKeyword, false);
}

}  // namespace Engine
