/*
 * Draws a stack of cameras by choosing passes and the textures they share. For a camera,
 * `SetUpCulling` comes first, since it fetches the camera data that `SetUp` reads and `Finish`
 * lets go. `SetUp` trims the per-object data, works out `_states`, picks the attachments and
 * queues the passes. The attachments and part of `_states` are settled by the base camera and kept
 * for those stacked on it, so a base camera must come before them.
 */
#include "host/render/universal/forward_renderer.h"

namespace URendering {
namespace {

using Engine::CullingParameters;
using Engine::FilterMode;
using Engine::ForwardView;
using Engine::PerObjectData;

const RenderTarget kColorAttachment("_ColorAttachment"), kDepthAttachment("_DepthAttachment");

}  // namespace

void UForwardRendererData::Reload() {
  // The holder is made once and then refilled, so others that share the pointer see the reloaded
  // shaders.
  if (!Shaders) Shaders = std::make_shared<Vesko::ShaderAssets>();
  Shaders->Reload();
}
std::unique_ptr<Engine::ForwardRenderer> UForwardRendererData::CreateRenderer() {
  // The renderer's constructor reads `Shaders` without a null check, so they have to be loaded
  // first.
  Reload();
  return std::make_unique<UForwardRenderer>(*this);
}

UForwardRenderer::UForwardRenderer(const UForwardRendererData& data)
    : _opaquePass(UDrawObjectPass::QueueType::Opaque, 250, data.Shaders->ErrorShader()),
      _copyColorPass(data.Shaders->BlitShader()),
      _copyDepthPass(data.Shaders->CopyDepthShader()),
      _transparentPass(UDrawObjectPass::QueueType::Transparent, 450, data.Shaders->ErrorShader()),
      _alwaysPass(UDrawObjectPass::QueueType::Always, 451, data.Shaders->ErrorShader()),
      _finalBlitPass("FinalBlit", 1000, data.Shaders->BlitShader(), true) {}

void UForwardRenderer::SetUpCulling(CullingParameters& culling, ForwardView& view) {
  _uAdditionalCameraData = Vesko::GlobalUtils::GetOrAddComponent<UAdditionalCameraData>(view.camera->Owner());
  const Engine::ForwardPipelineSettings& settings = *view.settings;
  // Without lights that cast shadows, or with a distance of practically zero, looking for shadow
  // casters would be wasted work.
  if ((!settings.sunCastsShadows && !settings.lampsCastShadows) || view.shadowDistance < 1e-4f) {
    culling.options &= ~CullingParameters::kShadowCasters;
  }
  // Comes after the general settings and overrides them: an unlit camera gets no lights and no
  // shadows, whatever the settings allow.
  if (!_uAdditionalCameraData->RealtimeLighting) {
    culling.options &= ~(CullingParameters::kShadowCasters | CullingParameters::kLighting);
    culling.options |= CullingParameters::kNoPerObjectLights;
    culling.mostVisibleLights = 0;
    culling.shadowDistance = 0;
  }
  if (!_uAdditionalCameraData->BakedLighting) culling.options &= ~CullingParameters::kReflectionProbes;
}

void UForwardRenderer::SetUp(const Engine::RenderContext& context, ForwardView& view) {
  // What objects receive from lighting computed beforehand; `BakedLighting` switches it as a
  // whole.
  constexpr int32_t kBaked =
      PerObjectData::kLightProbe | PerObjectData::kReflectionProbes | PerObjectData::kLightProbeVolume |
      PerObjectData::kLightmaps | PerObjectData::kOcclusionProbe | PerObjectData::kOcclusionProbeVolume |
      PerObjectData::kShadowMask;
  const bool isLit = _uAdditionalCameraData->RealtimeLighting, isBaked = _uAdditionalCameraData->BakedLighting;
  if (!isLit) view.perObjectData &= ~PerObjectData::kLightIndices;
  if (!isBaked) view.perObjectData &= ~kBaked;
  // Both kinds of lighting use the light data, so it goes only when both are off. With baked light
  // alone, the light indices go but the light data stays.
  if (!isLit && !isBaked) view.perObjectData &= ~PerObjectData::kLightData;
  AddFeatures(view);
  // Has to run before `CreateAttachment` and `EnqueuePasses`, which decide by `_states`.
  UpdateStates(view);
  // A stacked camera skips this and draws on into the attachments of its base camera.
  if (view.isBase) CreateAttachment(context, view);
  SetCameraTarget(_colorAttachment, _depthAttachment);
  EnqueuePasses(view);
}

void UForwardRenderer::UpdateStates(const ForwardView& view) {
  using Engine::ForwardDownsampling;
  const auto downsampling = view.settings->downsampling;
  _states.IsBaseCamera = view.isBase;
  _states.FinalCamera = view.isLast;
  _states.CameraOpaqueTexture = view.needsColorTexture;
  _states.CameraDepthTexture = view.needsDepthTexture;
  // The number is a shift of width and height: a picture 1920 wide is copied at 960 for `Half` (1)
  // and at 480 for `Quarter` (2). Other settings copy it in full size.
  _states.CameraTextureDownSampling =
      !view.needsColorTexture                     ? 0
      : downsampling == ForwardDownsampling::Half ? 1
      : downsampling == ForwardDownsampling::Quarter
          ? 2
          : 0;
  const bool hasSamples = view.target.samples > 1;
  // Stacked cameras leave these two values alone, because the final blit of the last camera needs
  // the viewport and the choice of the base camera.
  if (view.isBase) {
    // The render scale counts only for cameras without a texture of their own. At a scale of 0.5,
    // for instance, the picture needs a texture that the final blit stretches to the viewport.
    const bool isScaled = !view.camera->target && view.settings->renderScale != 1;
    _states.BaseViewport = view.pixels;
    _states.Attachment = view.IsSceneView() || hasSamples || view.needsColorTexture || view.needsDepthTexture ||
                         !view.IsDefaultViewport() || isScaled;
  }
  // A stacked camera keeps the colors drawn before it and clears the depth only on request.
  _states.ClearColor = view.isBase;
  _states.ClearDepth = view.isBase || view.clearsDepth;
  _states.NeedDepthPrePass = view.needsDepthTexture && hasSamples;
}

void UForwardRenderer::CreateAttachment(const Engine::RenderContext& context, const ForwardView& view) {
  if (!_states.Attachment) {
    _colorAttachment = _depthAttachment = URenderingUtils::GetCameraTarget(view);
    return;
  }
  _colorAttachment = kColorAttachment;
  _depthAttachment = kDepthAttachment;
  Engine::RenderTextureSettings color = view.target, depth = view.target;
  // Color and depth live in separate textures, so the color texture carries no depth bits. Both
  // keep the size and sample count of the view's target.
  color.depthBits = 0;
  depth.format = Engine::PixelFormat::Depth32Float;
  depth.depthBits = 24;
  Engine::CommandBuffer commands;
  commands.GetTemporary(_colorAttachment.ID(), color, FilterMode::Bilinear);
  commands.GetTemporary(_depthAttachment.ID(), depth, FilterMode::Point);
  context.Run(commands);
}

// The passes are members used again for each camera, so whatever depends on the camera is set anew
// before a pass is added.
void UForwardRenderer::EnqueuePasses(const ForwardView& view) {
  Add(_globalBufferPass);
  if (_shadowPass.SetUp(view)) Add(_shadowPass);
  _opaquePass.SetTarget(_colorAttachment, _depthAttachment);
  const bool hasColor = view.camera->clear == Engine::CameraClear::Color;
  // A camera that doesn't clear to a color starts from transparent black, if it clears colors at
  // all.
  _opaquePass.SetClear(
      _states.ClearColor, _states.ClearDepth, hasColor ? view.camera->background : Engine::Color{0, 0, 0, 0});
  Add(_opaquePass);
  if (_states.IsBaseCamera) Add(_skyboxPass);
  if (_states.CameraOpaqueTexture) {
    _copyColorPass.Setup(_colorAttachment, _states.CameraTextureDownSampling);
    Add(_copyColorPass);
  }
  // Both branches fill the same depth texture, so just one may run. Pixels with several samples
  // need the extra drawing; otherwise a copy of the finished depth is enough.
  if (_states.NeedDepthPrePass) {
    Add(_depthPrepass);
  } else if (_states.CameraDepthTexture) {
    _copyDepthPass.Setup(_depthAttachment);
    Add(_copyDepthPass);
  }
  _transparentPass.SetTarget(_colorAttachment, _depthAttachment);
  Add(_transparentPass);
  if (_uAdditionalCameraData->SupportsAlwaysQueue) {
    // Clearing the depth, but not the color, lets these objects cover everything drawn before,
    // however near that was.
    _alwaysPass.SetClear(false, true);
    Add(_alwaysPass);
  }
  // Brings the picture to the camera's target once, after the last camera of the stack. Without
  // attachments the passes have drawn there directly.
  if (_states.FinalCamera && _states.Attachment) {
    _finalBlitPass.SetTarget(RenderTarget::CameraTarget(), RenderTarget::CameraTarget());
    _finalBlitPass.Setup(_colorAttachment, _states.BaseViewport);
    Add(_finalBlitPass);
  }
}

void UForwardRenderer::Finish(Engine::CommandBuffer& commands) {
  // Without attachments no temporary textures were taken, so there is nothing to release.
  if (_states.Attachment) {
    commands.ReleaseTemporary(kColorAttachment.ID());
    commands.ReleaseTemporary(kDepthAttachment.ID());
    _colorAttachment = _depthAttachment = RenderTarget::CameraTarget();
  }
  _uAdditionalCameraData = nullptr;
}

}  // namespace URendering
