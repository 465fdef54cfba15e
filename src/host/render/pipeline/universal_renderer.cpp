/*
 * Draws one camera at a time by building a list of passes and running them in order of their
 * events. `Setup` empties the lists and limits the culling, `AddPass` may then add passes from
 * outside, and `Execute` makes the textures, adds the renderer's own passes, sorts, runs and
 * cleans up. The passes are members reused for each camera, so what one camera configured stays
 * until it is replaced. Overlays rely on this: only a base camera makes the textures and chooses
 * the targets, so it has to come first in its stack.
 */
#include "host/render/pipeline/universal_renderer.h"

#include <algorithm>
#include <limits>

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {
namespace {

using Engine::LoadAction;
using Shaders::TextureProperties;

std::vector<Engine::Text> DefaultShaderTypes() {
  return {VeskoRenderPipeline::ShaderTypes::Default, VeskoRenderPipeline::ShaderTypes::Additional};
}

/// What earlier cameras may have left switched on.
constexpr std::string_view kKeywords[] = {
    Shaders::LightConstants::Keywords::ClusterLight,
    Shaders::LightConstants::Keywords::ClassicLight,
    Shaders::LightConstants::Keywords::LightCookie,
    Shaders::GlobalIllumination::Subtractive,
    Shaders::GlobalIllumination::ShadowMask,
    Shaders::ShadowsConstants::Keywords::MainShadow,
    TextureProperties::Keywords::ScreenSpaceShadow,
    Shaders::ShadowsConstants::Keywords::SoftShadow,
    Shaders::ShadowsConstants::Keywords::OtherShadow,
    TextureProperties::Keywords::ColorTexture,
    TextureProperties::Keywords::DepthTexture,
    TextureProperties::Keywords::NormalTexture,
    TextureProperties::Keywords::Velocity,
    TextureProperties::Keywords::AmbientOcclusion};

void SetGlobalTextures(Engine::CommandBuffer& commands) {
  const VeskoRenderPipelineAsset& asset = *VeskoRenderPipeline::Asset();
  commands.SetGlobalTexture(Shaders::Noise::RankingTileXSPP, asset.Find(&AdditionalRenderAssets::rankingTile));
  commands.SetGlobalTexture(
      Shaders::Noise::OwenScrambledTexture, asset.Find(&AdditionalRenderAssets::owenScrambledNoise));
  commands.SetGlobalTexture(Shaders::Noise::ScramblingTileXSPP, asset.Find(&AdditionalRenderAssets::scramblingTile));
}

}  // namespace

// The numbers place passes between the named events: velocity at 201, temporal weights at 202,
// screen space shadows at 205 and ambient occlusion at 249. These lie from 150 up to 600, so
// `Execute` runs them after the camera's properties are set. The shaders come from the active
// asset, so the asset and its `Shaders` have to exist before a renderer is made.
VeskoUniversalRenderer::VeskoUniversalRenderer()
    : _screenSpaceShadowPass(static_cast<RenderPassEvent>(205)),
      _prepass(RenderPassEvent::AfterRenderingPrePasses),
      _velocityPass(static_cast<RenderPassEvent>(201)),
      _temporalWeightsPass(static_cast<RenderPassEvent>(202)),
      _ssaoPass(static_cast<RenderPassEvent>(249)),
      _gtaoPass(static_cast<RenderPassEvent>(249)),
      _opaquePass("DrawOpaque", RenderPassEvent::BeforeRenderingOpaques, DefaultShaderTypes(), true),
      _copyDepthPass(VeskoRenderPipeline::Asset()->Shaders->CopyDepthShader(), RenderPassEvent::AfterRenderingOpaques),
      _copyColorPass(VeskoRenderPipeline::Asset()->Shaders->BlitShader()),
      _transparentPass("DrawTransparent", RenderPassEvent::BeforeRenderingTransparents, DefaultShaderTypes(), false),
      _copyCameraTexturesPass(RenderPassEvent::AfterRenderingTransparents),
      _resolveMSAAPass("ResolveMSAA", RenderPassEvent::AfterRenderingTransparents,
                       VeskoRenderPipeline::Asset()->Shaders->BlitShader(), false),
      _finalBlitPass(
          "FinalBlit", RenderPassEvent::AfterRendering, VeskoRenderPipeline::Asset()->Shaders->BlitShader(), true) {}
VeskoUniversalRenderer::~VeskoUniversalRenderer() = default;

void VeskoUniversalRenderer::Dispose() {
  _shadowPass.Dispose();
  _lights.Dispose();
}

// Has to come before any `AddPass` for the camera, since it empties both lists. A UI camera culls
// with no shadows and no lights; other cameras take the light limit from the settings and the far
// plane as the shadow distance.
void VeskoUniversalRenderer::Setup(CameraData& cameraData) {
  _renderPasses.clear();
  _drawPasses.clear();
  _anyPassAfterPostProcessing = false;
  Engine::CullingParameters& culling = cameraData.cullingParameters;
  if (cameraData.renderPath == RenderPath::UI) {
    culling.options = Engine::CullingParameters::kNoPerObjectLights;
    culling.shadowDistance = 0;
    culling.mostVisibleLights = 0;
  } else {
    culling.shadowDistance = cameraData.frustum.far;
    culling.mostVisibleLights = VeskoRenderPipeline::Asset()->Lighting.MaxVisibleLightsCount();
  }
}

// Keeps only a pointer, so the pass has to live until `Execute` is done. Passes added before
// `Execute` stand ahead of the renderer's own and, at an equal event, run before them.
void VeskoUniversalRenderer::AddPass(VeskoRenderPass& pass, bool isDrawPass) {
  _renderPasses.push_back(&pass);
  if (pass.Event() >= RenderPassEvent::BeforeRenderingPostProcessing) _anyPassAfterPostProcessing = true;
  if (isDrawPass) _drawPasses.push_back(&pass);
}

void VeskoUniversalRenderer::Execute(const Engine::RenderContext& context, RenderingData& renderingData) {
  StartRendering(context, renderingData);
  std::exception_ptr failure;
  try {
    // `next` goes on from block to block, so no pass runs twice. With events 100, 205 and 700, the
    // first call runs 100 and stops at 205, the second runs 205 and the last runs 700.
    size_t next = 0;
    ExecuteBlock(context, renderingData, next, 150);  // shadows have views of their own
    SetupCameraProperties(context, renderingData);
    ExecuteBlock(context, renderingData, next, 600);
    context.InvokeRenderCallbacks();
    ForgetTargets();
    ExecuteBlock(context, renderingData, next, std::numeric_limits<int32_t>::max());
  } catch (...) {
    // The failure is held back until `EndRendering` has cleaned up, and then goes on to the
    // caller.
    failure = std::current_exception();
  }
  EndRendering(context, renderingData);
  if (failure) std::rethrow_exception(failure);
}

// Keywords are global and outlive a camera, so they are switched off first. `CreateAttachments`
// has to run before `InitializePasses`, which chooses passes and targets by the flags set there.
void VeskoUniversalRenderer::StartRendering(const Engine::RenderContext& context, RenderingData& renderingData) {
  Engine::CommandBuffer commands;
  for (std::string_view keyword : kKeywords) commands.SetKeyword(keyword, false);
  SetGlobalTextures(commands);
  CreateAttachments(commands, renderingData);
  SetupPreviousTextures(commands, renderingData.cameraData);
  context.Run(commands);
  if (renderingData.cameraData.renderPath == RenderPath::Forward) _lights.Setup(context, renderingData);
  if (!renderingData.cameraData.IsBaseCamera()) ForgetTargets();
  InitializePasses(context, renderingData);
}

/// Others may have drawn into targets of theirs meanwhile, so the next pass binds its own again.
void VeskoUniversalRenderer::ForgetTargets() { _colorAttachment = _depthAttachment = RenderTarget::Unknown(); }

void VeskoUniversalRenderer::CreateAttachments(Engine::CommandBuffer& commands, const RenderingData& renderingData) {
  const CameraData& camera = renderingData.cameraData;
  if (!camera.IsBaseCamera()) return;
  _colorAttachment = _depthAttachment = camera.cameraTarget;
  const CameraTextures &now = camera.currentCameraTextures, &before = camera.previousCameraTextures;
  const int32_t samples = camera.targetDescriptor.samples;
  const bool usesPrepass = renderingData.drawData.useDepthPrepass;
  // Depth alone asks for a prepass only when the picture has several samples; with one sample it
  // is copied after the opaque objects instead.
  _needPrepass = now.normal || now.velocity || (now.depth && samples > 1) ||
                 renderingData.shadowData.screenSpaceShadow || usesPrepass;
  _renderToAttachment =
      now != CameraTextures() || before != CameraTextures() || !camera.IsDefaultViewport() || camera.IsSceneView() ||
      camera.renderScale != 1 || camera.cameraStackInfo.anyPostProcessing || camera.cameraStackInfo.anyAttachment ||
      usesPrepass || samples > 1 || camera.antiAliasing != AntiAliasing::None || camera.hdr ||
      camera.fsr != AMDFSR::Disabled;
  // Two samples or more also set `_renderToAttachment`, so whenever a resolve is needed there is a
  // texture of the renderer's own to resolve from.
  _needResolveMSAA = samples >= 2 && (camera.cameraStackInfo.lastActiveIndex >= 0 || before.color);

  Engine::RenderTextureSettings color = camera.targetDescriptor, depth = camera.targetDescriptor;
  color.depthBits = 0;
  depth.depthBits = 24;
  depth.format = Engine::PixelFormat::Depth32Float;
  _colorTarget = _renderToAttachment ? VeskoAttachments::ColorAttachment : camera.cameraTarget;
  if (_renderToAttachment) {
    commands.GetTemporary(VeskoAttachments::ColorAttachment.ID(), color, Engine::FilterMode::Bilinear);
    commands.GetTemporary(VeskoAttachments::DepthAttachment.ID(), depth, Engine::FilterMode::Point);
  }
  if (_needResolveMSAA) {
    color.samples = depth.samples = 1;
    commands.GetTemporary(VeskoAttachments::NoMSAAColorAttachment.ID(), color, Engine::FilterMode::Bilinear);
    commands.GetTemporary(VeskoAttachments::NoMSAADepthAttachment.ID(), depth, Engine::FilterMode::Point);
  }
}

void VeskoUniversalRenderer::ClearAttachment(Engine::CommandBuffer& commands) const {
  if (_renderToAttachment) {
    commands.ReleaseTemporary(VeskoAttachments::ColorAttachment.ID());
    commands.ReleaseTemporary(VeskoAttachments::DepthAttachment.ID());
  }
  if (_needResolveMSAA) {
    commands.ReleaseTemporary(VeskoAttachments::NoMSAAColorAttachment.ID());
    commands.ReleaseTemporary(VeskoAttachments::NoMSAADepthAttachment.ID());
  }
}

// The keyword follows the cache: without a stored texture it is switched off, so a value left by
// another camera can't tell shaders that there is something to read.
void VeskoUniversalRenderer::SetupPreviousTextures(Engine::CommandBuffer& commands, const CameraData& cameraData) {
  static const std::pair<int32_t, std::string_view> kTextures[] = {
      {TextureProperties::PreviousColorTexture, ""},
      {TextureProperties::PreviousDepthTexture, TextureProperties::Keywords::PreviousDepth},
      {TextureProperties::PreviousNormalTexture, TextureProperties::Keywords::PreviousNormal},
      {TextureProperties::PreviousVelocityTexture, TextureProperties::Keywords::PreviousVelocity}};
  for (const auto& [id, keyword] : kTextures) {
    const auto texture = cameraData.camera->GetCacheTexture(id);
    commands.SetGlobalTexture(id, texture);
    if (!keyword.empty()) commands.SetKeyword(keyword, texture != nullptr);
  }
}

void VeskoUniversalRenderer::InitializePasses(const Engine::RenderContext& context, RenderingData& renderingData) {
  const CameraData& camera = renderingData.cameraData;
  if (camera.renderPath == RenderPath::UI) SetupUIPasses(renderingData);
  else SetupForwardPass(context, renderingData);
  // Comes after the passes are added, because `ConfigureRenderTarget` reaches only the draw passes
  // that are listed by then.
  if (camera.IsBaseCamera()) {
    if (_renderToAttachment) {
      ConfigureRenderTarget(VeskoAttachments::ColorAttachment, VeskoAttachments::DepthAttachment);
    } else {
      ConfigureRenderTarget(camera.cameraTarget, camera.cameraTarget);
    }
  }
  // Has to be stable, as passes with equal events rely on the order in which they were added. The
  // resolve and the copy of the camera's textures share `AfterRenderingTransparents`; the resolve
  // is added first, so its callback can still point the copy at the resolved picture.
  std::ranges::stable_sort(_renderPasses, {}, &VeskoRenderPass::Event);
  for (VeskoRenderPass* pass : _renderPasses) pass->PrepareRenderList(renderingData);
}

void VeskoUniversalRenderer::SetupForwardPass(const Engine::RenderContext& context, RenderingData& renderingData) {
  CameraData& camera = renderingData.cameraData;
  const CameraTextures &now = camera.currentCameraTextures, &before = camera.previousCameraTextures;
  // The UI path has this same pass clear the depth, which here would wipe what the opaque objects
  // wrote.
  _transparentPass.ConfigureClearFlag(false, false, {});

  // The prepass has drawn the depth already, unless each pixel has several samples. The opaque pass still tests and writes
  // it as usual, for shaders that take no part in the prepass.
  const bool hasDepth = _needPrepass && _renderToAttachment && camera.targetDescriptor.samples < 2;
  // With 4 samples, for example, `hasDepth` is false: the prepass gets no target to copy to, and
  // the opaque pass clears the depth and doesn't load it.
  _prepass.CopyDepthTarget = hasDepth ? VeskoAttachments::DepthAttachment : RenderTarget::Unknown();
  _opaquePass.ConfigureDepthAction(hasDepth ? LoadAction::Load : LoadAction::DontCare);
  if (camera.IsBaseCamera()) {
    if (camera.ambientOcclusion == AmbientOcclusion::GTAO) AddPass(_gtaoPass);
    if (camera.ambientOcclusion == AmbientOcclusion::SSAO) AddPass(_ssaoPass);
    if (camera.ambientOcclusion != AmbientOcclusion::None) AddPass(_temporalWeightsPass);
    AddPass(_skyBoxPass, true);
    _opaquePass.ConfigureClearFlag(true, !hasDepth, camera.camera->RenderCamera()->background);
  } else {
    _opaquePass.ConfigureClearFlag(false, !hasDepth, {});
  }

  Engine::CommandBuffer commands;
  if (_shadowPass.Setup(commands, renderingData)) AddPass(_shadowPass);
  context.Run(commands);
  // `RenderingMainShadow` is asked only after `_shadowPass.Setup` has seen this camera's data.
  if (renderingData.shadowData.screenSpaceShadow && _shadowPass.RenderingMainShadow()) AddPass(_screenSpaceShadowPass);
  if (_needPrepass) AddPass(_prepass);
  else if (now.depth) AddPass(_copyDepthPass);
  if (now.color) {
    _copyColorPass.SetDownSample(static_cast<int32_t>(camera.camera->ColorDownSampling));
    AddPass(_copyColorPass);
  }
  if (now.velocity) AddPass(_velocityPass);
  AddPass(_opaquePass, true);
  AddPass(_transparentPass, true);

  if (camera.IsBaseCamera() && _needResolveMSAA) {
    const RenderTarget& resolved = VeskoAttachments::NoMSAAColorAttachment;
    _resolveMSAAPass.ConfigureTarget(resolved, resolved);
    // The callback moves the draw passes and the readers of the picture over to the resolved
    // textures. It changes `_colorTarget` too, which overlays set up later start from.
    _resolveMSAAPass.Setup(_colorTarget, GraphicsExtension::GetViewport(camera.targetDescriptor), [this] {
      ConfigureRenderTarget(VeskoAttachments::NoMSAAColorAttachment, VeskoAttachments::NoMSAADepthAttachment);
    });
    AddPass(_resolveMSAAPass);
  }
  if (before != CameraTextures()) AddPass(_copyCameraTexturesPass);

  bool needsBlit = _renderToAttachment && camera.finalResolve;
  // Read before the post-processing pass is added, since `AddPass` may set the flag for that pass
  // itself.
  const bool isLast = !_anyPassAfterPostProcessing;
  if (_postProcessingPass.EnqueueEffects(camera)) {
    // The effects write straight to the camera's target when no pass was added for a later stage,
    // which saves the final blit. Otherwise `destination` is unknown and the blit stays.
    const bool writesTarget = needsBlit && isLast;
    _postProcessingPass.destination = writesTarget ? camera.cameraTarget : RenderTarget::Unknown();
    needsBlit = needsBlit && !writesTarget;
    AddPass(_postProcessingPass);
  }
  if (needsBlit) AddFinalBlit(camera);
}

// Colour is kept and only the depth is cleared, so the UI lies over what has been drawn already.
void VeskoUniversalRenderer::SetupUIPasses(const RenderingData& renderingData) {
  _transparentPass.ConfigureClearFlag(false, true, {});
  AddPass(_transparentPass, true);
  if (_renderToAttachment && renderingData.cameraData.finalResolve) AddFinalBlit(renderingData.cameraData);
}

// For a base camera, `ConfigureRenderTarget` sets the source once more after this. An overlay gets
// no such call during its setup, so the `_colorTarget` passed here is what counts.
void VeskoUniversalRenderer::AddFinalBlit(const CameraData& cameraData) {
  _finalBlitPass.ConfigureTarget(cameraData.cameraTarget, cameraData.cameraTarget);
  _finalBlitPass.Setup(_colorTarget, cameraData.cameraDescriptor.pixelRect, nullptr);
  AddPass(_finalBlitPass);
}

void VeskoUniversalRenderer::ConfigureRenderTarget(const RenderTarget& color, const RenderTarget& depth) {
  _colorTarget = color;
  for (VeskoRenderPass* pass : _drawPasses) pass->ConfigureTarget(color, depth);
  _copyDepthPass.Setup(depth);
  _copyColorPass.Setup(color);
  _copyCameraTexturesPass.Setup(color);
  _postProcessingPass.source = color;
  _finalBlitPass.SetSource(color);
}

void VeskoUniversalRenderer::ExecuteBlock(const Engine::RenderContext& context, RenderingData& renderingData,
                                          size_t& next, int32_t limit) {
  // The list has to be sorted, because the loop stops at the first event that reaches `limit`. An
  // event equal to the limit is left for the next block.
  for (; next < _renderPasses.size() && static_cast<int32_t>(_renderPasses[next]->Event()) < limit; ++next) {
    VeskoRenderPass& pass = *_renderPasses[next];
    Engine::CommandBuffer commands;
    pass.Configure(commands, _colorAttachment, _depthAttachment, renderingData);
    context.Run(commands);
    pass.Execute(context, renderingData);
  }
}

void VeskoUniversalRenderer::SetupCameraProperties(const Engine::RenderContext& context,
                                                   const RenderingData& renderingData) const {
  const CameraData& camera = renderingData.cameraData;
  const bool renderToTexture = camera.targetTexture || _renderToAttachment;
  CameraBuffer& block = camera.cameraConstantBuffer.Value();
  block.current = GCameraData(camera.cameraDescriptor, camera.RenderViewport(), renderToTexture);
  // Without a valid previous frame the current one stands in, so that nothing seems to have moved.
  block.previous = camera.camera->previousIsValid ? camera.camera->previousGData : block.current;
  camera.SetCameraProperties(context);
  Engine::CommandBuffer commands;
  commands.SetKeyword(Shaders::Input::HDRTarget, camera.hdr);
  camera.cameraConstantBuffer.Upload(commands, Shaders::Input::CameraCBuffer);
  context.Run(commands);
}

void VeskoUniversalRenderer::EndRendering(const Engine::RenderContext& context, const RenderingData& renderingData) {
  Engine::CommandBuffer commands;
  for (VeskoRenderPass* pass : _renderPasses) pass->CameraClearup(commands);
  // Overlays go on drawing into the textures of their base camera, so these are released only by
  // the camera that has `finalResolve`.
  if (renderingData.cameraData.finalResolve) {
    for (VeskoRenderPass* pass : _renderPasses) pass->OnCamearStackClearnup(commands);
    ClearAttachment(commands);
  }
  context.Run(commands);
}

}  // namespace Vesko
