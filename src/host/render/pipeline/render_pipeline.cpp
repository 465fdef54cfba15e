/*
 * Draws a frame from a list of cameras. `Render` lets the sub pipelines prepare, uploads the
 * frame's constants and draws each base camera with its overlays. `RenderCameraStack` fills in
 * what a stack shares, and `RenderSingleCamera` culls, gathers lights and shadows and runs the
 * renderer for one camera. They all work on the same `_renderingData`, which is overwritten from
 * camera to camera, so the order of the initializing calls matters.
 */
#include "host/render/pipeline/render_pipeline.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/shader_source.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/rendering_utils.h"
#include "host/render/pipeline/universal_renderer.h"

namespace Vesko {
namespace {

// Lives apart from the pipeline object, so sub pipelines can register before there is one and stay
// registered after `Dispose`, which clears only the asset.
struct {
  std::shared_ptr<VeskoRenderPipelineAsset> asset;
  RenderingSupports supports;
  // Not owned; a sub pipeline takes itself out in `OnDisable`.
  std::vector<VeskoSubRenderPipeline*> subPipelines;  // in the order of their registration
} state;

/// Models have "Standard" unless their author chooses something else. The kit gives them its own light, shadows and depth.
void DrawStandardBy(std::shared_ptr<Engine::Shader> shader) {
  // Does nothing without a "Standard" shader. `Dispose` passes null to end the replacement.
  if (const auto standard = Engine::Shader::Find("Standard")) standard->Source().SetStandIn(std::move(shader));
}

/// Whether a camera is drawn by itself. Others are at most overlays.
bool BeginsPicture(const VeskoAdditionalCamera& camera) {
  const bool isGame = camera.RenderCamera()->kind == Engine::CameraKind::Game;
  // The path matters for game cameras only. A base game camera on the `UI` path is not drawn by
  // itself, but one of another kind is.
  return camera.RenderType() == RenderType::Base && (!isGame || camera.Path == RenderPath::Forward);
}

}  // namespace

const std::shared_ptr<VeskoRenderPipelineAsset>& VeskoRenderPipeline::Asset() { return state.asset; }
const RenderingSupports& VeskoRenderPipeline::Supports() { return state.supports; }
int32_t VeskoRenderPipeline::MaxVisibleLightsCount() { return GlobalUtils::Device().IsDirectX ? 64 : 32; }
int32_t VeskoRenderPipeline::MaxVisibleLightsPerCluster() { return GlobalUtils::Device().IsDirectX ? 32 : 16; }

VeskoRenderPipeline::VeskoRenderPipeline(std::shared_ptr<VeskoRenderPipelineAsset> asset)
    : _frameConstantBuffer(ConstantBuffer<FrameBuffer>::Create()),
      _cameraConstantBuffer(ConstantBuffer<CameraBuffer>::Create()) {
  // Comes first, so that `Asset()` already answers while the renderer is built.
  state.asset = std::move(asset);
  _renderer = std::make_unique<VeskoUniversalRenderer>();
  Engine::Graphics::SetPipelineName("VeskoRenderPipeline");
  DrawStandardBy(Engine::Shader::Find("Vesko/Lit"));
}
// Defined here, where `VeskoUniversalRenderer` is complete, as deleting it requires.
VeskoRenderPipeline::~VeskoRenderPipeline() = default;

void VeskoRenderPipeline::Dispose() {
  // The renderer goes first, while the asset and the constant buffers are still there.
  _renderer->Dispose();
  Engine::Graphics::SetPipelineName(nullptr);
  DrawStandardBy(nullptr);
  state.asset = nullptr;
  _frameConstantBuffer.Dispose();
  _cameraConstantBuffer.Dispose();
  _renderingData = {};
}

// Runs at the start of each frame, so a change of the asset's entries takes effect with the next
// one.
void VeskoRenderPipeline::InitializeRenderingSupports() {
  using Assets = AdditionalRenderAssets;
  const VeskoRenderPipelineAsset& asset = *state.asset;
  // True only when the asset has every entry that is named.
  auto has = [&](auto... entry) { return (... && (asset.Find(entry) != nullptr)); };
  const bool computes = GlobalUtils::Device().GraphicsLevel >= 45;
  RenderingSupports& supports = state.supports;
  // Rounded, it would tell of motion where there is none.
  const bool isExact = Engine::RenderTexture::Supports(Engine::PixelFormat::RG16Float);
  supports.velocityTexture = isExact && has(&Assets::rebuildVelocity);
  supports.temporalWeights = has(&Assets::temporalWeightsShader) && supports.velocityTexture;
  supports.fxaa = has(&Assets::fxaaShader);
  supports.smaa = has(&Assets::smaaShader, &Assets::smaaAreaTex, &Assets::smaaSearchTex);
  supports.ssshadow = has(&Assets::ssshadowShader);
  supports.denoiser = has(&Assets::denoiser);
  // Reads flags written above, so the order of these lines counts: the state outlives the frame,
  // and an earlier read would see the last frame's value. Without `RG16Float` there is no velocity
  // texture, hence no temporal weights and no SSAO.
  supports.ssao = has(&Assets::ssao, &Assets::owenScrambledNoise, &Assets::rankingTile, &Assets::scramblingTile) &&
                  supports.temporalWeights && supports.denoiser;
  supports.gtao = has(&Assets::gtao);
  supports.lightCuller = computes && Engine::GpuInfo::Get().readsBuffersInFragments && has(&Assets::clusterCuller);
  supports.fsr = computes && has(&Assets::easu, &Assets::rcas);
}

void VeskoRenderPipeline::Render(const Engine::RenderContext& context, const std::vector<CameraRef>& cameras) {
  InitializeRenderingSupports();
  // The callbacks run over this copy, so a sub pipeline that registers or leaves meanwhile doesn't
  // disturb the loop.
  _subPipelines.assign(state.subPipelines.begin(), state.subPipelines.end());
  std::erase(_subPipelines, nullptr);  // destroyed in this frame
  // The highest priority goes first, and equal ones keep the order of their registration.
  std::ranges::stable_sort(_subPipelines, std::greater(), [](const auto& pipeline) { return pipeline->Priority; });
  CallSubPipelines([&](VeskoSubRenderPipeline& pipeline) { pipeline.PreRender(context, cameras); });
  _renderingData.cameraData.cameraConstantBuffer = _cameraConstantBuffer;
  Engine::CommandBuffer commands;
  _frameConstantBuffer.Value() = FrameBuffer::Now();
  _frameConstantBuffer.Value().SetupProperties(commands);
  _frameConstantBuffer.Upload(commands, Shaders::Input::FrameCBuffer);
  // Run before the first camera, as all cameras read these constants.
  context.Run(commands);

  for (const CameraRef& camera : cameras) {
    if (!camera) continue;
    const auto additional = GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(camera->Owner());
    // Overlays in the list are passed over here; they are drawn with the base camera whose stack
    // they are in.
    if (!BeginsPicture(*additional)) continue;
    // An error ends this camera's picture, not the others'.
    Engine::Guarded([&] { RenderCameraStack(context, additional); });
  }
  CallSubPipelines([&](VeskoSubRenderPipeline& pipeline) { pipeline.EndRender(context); });
}

// Gives the order in which cameras are drawn: each base camera, which clears colour, and after it
// its active overlays, which clear only depth. The list must not hold null cameras.
std::vector<Engine::DrawnCamera> VeskoRenderPipeline::Order(const std::vector<CameraRef>& cameras) const {
  std::vector<Engine::DrawnCamera> order;
  for (const CameraRef& camera : cameras) {
    const auto additional = GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(camera->Owner());
    if (!BeginsPicture(*additional)) continue;
    order.push_back({camera, Engine::CameraClear::Color});
    additional->GetStackInfo();  // takes out those that are no overlays
    for (const CameraRef& overlay : *additional->Stacks()) {
      if (overlay && overlay->IsActiveAndEnabled()) order.push_back({overlay, Engine::CameraClear::Depth});
    }
  }
  return order;
}

template <class F>
void VeskoRenderPipeline::CallSubPipelines(F call) const {
  for (const auto& pipeline : _subPipelines) {
    // A callback can destroy a sub pipeline that is still to come, so each is tested right before
    // its call. The guard lets the others run after one has failed.
    if (pipeline) Engine::Guarded([&] { call(*pipeline); });
  }
}

void VeskoRenderPipeline::RenderCameraStack(const Engine::RenderContext& context, const AdditionalRef& camera) {
  CameraData& data = _renderingData.cameraData;
  // Has to come first, as the kind of camera and the stack info that are read below are set here.
  InitializeStackCameraData(camera);
  // The last overlay that can really be drawn ends the stack.
  std::vector<AdditionalRef> overlays;
  if (data.IsGameView() && data.cameraStackInfo.lastActiveIndex >= 0) {
    for (const CameraRef& overlay : *camera->Stacks()) {
      if (!overlay || !overlay->IsActiveAndEnabled() || !Engine::CullingParameters::Of(*overlay)) continue;
      overlays.push_back(GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(overlay->Owner()));
    }
  }
  // Counts only the overlays that passed the test: -1 for none, 1 for two. The final resolve thus
  // falls to a camera that is really drawn.
  data.cameraStackInfo.lastActiveIndex = static_cast<int32_t>(overlays.size()) - 1;
  InitializeAdditionalCameraData(camera, overlays.empty());
  // Without a base picture the overlays are dropped, too. They need no such test, since their
  // culling parameters were checked above.
  if (data.inValid) return;
  RenderSingleCamera(context);
  for (size_t i = 0; i < overlays.size(); ++i) {
    InitializeAdditionalCameraData(overlays[i], i + 1 == overlays.size());
    RenderSingleCamera(context);
  }
}

// Each step builds on the one before: the setup can still change the culling parameters, culling
// finds the lights, and the lights tell which one casts the main shadow.
void VeskoRenderPipeline::RenderSingleCamera(const Engine::RenderContext& context) {
  using Options = Engine::CullingParameters;
  RenderingData& data = _renderingData;
  CameraData& camera = data.cameraData;
  const LightingConfig& lighting = state.asset->Lighting;
  // Post effects are looked up in the current volume stack, so it has to fit this camera before
  // its passes are set up.
  camera.camera->UpdateVolumeStack();
  _renderer->Setup(camera);
  Engine::CullingParameters& culling = camera.cullingParameters;
  const bool usesCuller = state.supports.lightCuller && lighting.StoredCullingMode() != LightCulling::Classic;
  // Without the pipeline's own light culler, objects get their lights from the engine's culling,
  // so the option that leaves them out must be off.
  if (culling.mostVisibleLights >= 1 && !usesCuller) culling.options &= ~Options::kNoPerObjectLights;
  culling.shadowDistance = std::min(culling.shadowDistance, lighting.MaxShadowDistance());
  data.drawData.useDepthPrepass = state.asset->Drawing.UseDepthPrepass;
  // A prepass provides depth even when the camera didn't ask for it. `InitializeShadowData` reads
  // this flag for screen space shadows, so it must be set before.
  camera.currentCameraTextures.depth |= data.drawData.useDepthPrepass;

  Engine::Camera::SetCurrent(camera.camera->RenderCamera());  // for those who hear that they will be drawn
  data.drawData.cullingResults = Engine::CullingResults(culling);
  data.lightData = LightData(data.drawData.cullingResults, lighting);
  InitializeShadowData();
  // Depends on the number of lights, so it has to follow `LightData`.
  data.drawData.perObjectData =
      camera.renderPath == RenderPath::UI
          ? 0
          : RenderingUtils::GetPerObjectData(
                data.lightData.otherLightsCount, camera.lightCulling == LightCulling::Classic);
  // The last chance to add passes, with lights and shadows already known. Inactive sub pipelines
  // are left out here, though they still get `PreRender` and `EndRender`.
  CallSubPipelines([&](VeskoSubRenderPipeline& pipeline) {
    if (pipeline.IsActiveAndEnabled()) pipeline.SetRenderPass(*_renderer, data);
  });
  // An error is kept until the lights are disposed of and the context is submitted. Thrown again,
  // it ends the rest of the stack and is caught by the guard in `Render`.
  std::exception_ptr failure;
  try {
    _renderer->Execute(context, data);
  } catch (...) {
    failure = std::current_exception();
  }
  data.lightData.Dispose();
  data.drawData.cullingResults = {};
  // The camera may have been destroyed while it was drawn.
  if (camera.camera) camera.camera->OnEndRendering(camera.cameraConstantBuffer.Value());
  context.Submit();
  if (failure) std::rethrow_exception(failure);
}

// Takes from the base camera what its whole stack shares. `InitializeAdditionalCameraData` builds
// on these values, and doesn't replace them with an overlay's.
void VeskoRenderPipeline::InitializeStackCameraData(const AdditionalRef& camera) {
  CameraData& data = _renderingData.cameraData;
  const CameraRef drawn = camera->RenderCamera();
  data.cameraDescriptor.pixelRect = drawn->PixelRect();
  data.cameraDescriptor.rect = drawn->viewport;
  data.cameraType = drawn->kind;
  data.targetTexture = drawn->target;
  data.cameraTarget = drawn->target ? RenderTarget(drawn->target) : RenderTarget::CameraTarget();
  data.fsr = drawn->target ? AMDFSR::Disabled : camera->FSR();  // only the screen's picture is scaled up
  data.renderScale = drawn->target ? 1 : camera->RenderScale();
  data.cameraStackInfo = camera->GetStackInfo();
  data.hdr = camera->HDR;
}

void VeskoRenderPipeline::InitializeAdditionalCameraData(const AdditionalRef& camera, bool resolve) {
  CameraData& data = _renderingData.cameraData;
  const CameraRef drawn = camera->RenderCamera();
  // Passes the stack's rectangles back in, so an overlay is drawn into the base camera's area
  // instead of its own.
  data.cameraDescriptor = CameraDescriptor(*drawn, data.cameraDescriptor.rect, data.cameraDescriptor.pixelRect);
  data.camera = camera;
  data.frustum = CameraFrustum(*drawn);
  const auto culling = Engine::CullingParameters::Of(*drawn);
  data.inValid = !culling;
  // On failure the parameters of the camera before stay in place, and only `inValid` tells that
  // they don't belong to this one.
  if (culling) data.cullingParameters = *culling;
  // Leaves one processor free: 8 give 7 jobs, while a single one still gives 1.
  data.cullingParameters.portalJobs = std::max(GlobalUtils::Device().ProcessorCount - 1, 1);
  data.renderType = camera->RenderType();
  // A GPU that removes hidden surfaces itself gains little from sorting by distance. This holds
  // only for the default setting; an explicit choice is followed on such a GPU, too.
  const bool sortsItself =
      GlobalUtils::Device().HasHiddenSurfaceRemovalOnGPU && drawn->opaqueSorting == Engine::OpaqueSorting::Default;
  data.opaqueDistanceSorting = !sortsItself && drawn->opaqueSorting != Engine::OpaqueSorting::None;
  // An overlay keeps the colours beneath it and clears only depth.
  data.clearFlag = data.IsBaseCamera() ? ClearFlag::All : ClearFlag::Depth;
  data.renderPath = camera->Path;
  data.currentCameraTextures = CameraTextures(camera->RequireCameraTextures());
  const CameraTextures before(camera->PreviousTextures()), now = data.currentCameraTextures;
  // A texture of the last frame counts only if it was made then and is wanted now as well. The
  // first flag is passed as true, so it depends on the last frame alone.
  data.previousCameraTextures = before & CameraTextures(true, now.depth, now.normal, now.velocity);
  data.antiAliasing = camera->AAMode();
  data.postProcessing = camera->SupportedPostProcessing();
  // Has to agree with `usesCuller` in `RenderSingleCamera`: both fall back to `Classic` when the
  // culler isn't supported.
  data.lightCulling = state.supports.lightCuller ? state.asset->Lighting.StoredCullingMode() : LightCulling::Classic;
  data.finalResolve = resolve;
  // Overlays draw into the base camera's target, so they keep its description.
  if (data.IsBaseCamera()) data.targetDescriptor = CreateRenderTextureDescriptor(data, camera->MSAA());
  data.ssaoConfig = camera->SSAOConfig;
  data.gtaoConfig = camera->GTAOConfig;
  // Goes by what the camera itself requires. Depth that only the prepass provides is added later
  // and doesn't count here.
  const bool canOcclude =
      now.depth && now.velocity &&
      (camera->AO == AmbientOcclusion::GTAO   ? state.supports.gtao
       : camera->AO == AmbientOcclusion::SSAO ? state.supports.ssao
                                              : false);
  data.ambientOcclusion = canOcclude ? camera->AO : AmbientOcclusion::None;
}

Engine::RenderTextureSettings VeskoRenderPipeline::CreateRenderTextureDescriptor(const CameraData& data, bool msaa) {
  Engine::RenderTextureSettings settings;
  if (data.targetTexture) {
    settings = data.targetTexture->Settings();
    if (data.IsSceneView()) settings.format = Engine::PixelFormat::RGBA8;
  } else {
    const Rect viewport = data.RenderViewport();
    settings = {.width = static_cast<int32_t>(viewport.width),
                .height = static_cast<int32_t>(viewport.height),
                .format = data.hdr ? GlobalUtils::Device().HDRFormat : Engine::PixelFormat::RGBA8,
                .depthBits = 24,
                .samples = msaa ? 4 : 1};
  }
  // A tiny viewport can be cut to 0 by the cast, and a texture needs at least one pixel each way.
  settings.width = std::max(settings.width, 1);
  settings.height = std::max(settings.height, 1);
  // Settings taken over from a target texture may have these switched on.
  settings.randomWrites = settings.bindsSamples = settings.makesMipmaps = false;
  settings.mipCount = 1;
  return settings;
}

void VeskoRenderPipeline::InitializeShadowData() {
  const CameraData& camera = _renderingData.cameraData;
  const LightingConfig& lighting = state.asset->Lighting;
  // Starts from the defaults, so nothing is left over from the camera before.
  ShadowData shadows;
  const bool isForward = camera.renderPath == RenderPath::Forward;
  if (isForward) {
    // With a far plane at 50 and a limit of 150, shadows end at 50, as nothing is drawn beyond it.
    shadows.maxShadowDistance = std::min(camera.frustum.far, lighting.MaxShadowDistance());
    shadows.supportsSoftShadow = lighting.SoftShadow;
    shadows.otherShadowmapResolution = static_cast<int32_t>(lighting.OtherShadowmapResolution());
  }
  const int32_t mainLight = _renderingData.lightData.mainLightIndex;
  if (isForward && mainLight >= 0) {
    // `DrawShadowPass` has room for four cascades in its arrays.
    shadows.mainLightShadowCascadeCount = std::min(4, lighting.CascadeCount());
    shadows.cascadeResolution = static_cast<int32_t>(lighting.CascadeResolution);
    shadows.mainLightShadowCascadeSplit = lighting.CascadeSplits();
    // Too small a resolution sets the distance to 0, and without a distance no light is entered as
    // the caster of the main shadow.
    if (shadows.cascadeResolution < 2) shadows.maxShadowDistance = 0;
    else if (shadows.maxShadowDistance > 0) shadows.mainShadowLightIndex = mainLight;
  }
  shadows.screenSpaceShadow =
      lighting.ScreenSpaceShadow && camera.currentCameraTextures.depth && state.supports.ssshadow;
  shadows.sssDownSample = lighting.SSSDownSample;
  _renderingData.shadowData = shadows;
}

bool VeskoRenderPipeline::RegisterSubPipeline(VeskoSubRenderPipeline& subPipeline) {
  const bool isThere = std::ranges::any_of(state.subPipelines, [&](VeskoSubRenderPipeline* other) {
    // Only the exact class counts, so a derived one can stand beside its base. A destroyed one
    // doesn't block its successor.
    return !other->IsDestroyed() && typeid(*other) == typeid(subPipeline);
  });
  if (!isThere) state.subPipelines.push_back(&subPipeline);
  return !isThere;
}
bool VeskoRenderPipeline::UnregisterSubPipeline(VeskoSubRenderPipeline& subPipeline) {
  return std::erase(state.subPipelines, &subPipeline) > 0;
}

void VeskoSubRenderPipeline::OnEnable() {
  if (VeskoRenderPipeline::RegisterSubPipeline(*this)) return OnRegister();
  Engine::Console::Error("同一时间只能有一个同种子渲染管线");
  Engine::Destroy(this);
}
void VeskoSubRenderPipeline::OnDisable() {
  // A duplicate turned away in `OnEnable` isn't in the list, so it gets no `OnUnregister` without
  // an earlier `OnRegister`.
  if (VeskoRenderPipeline::UnregisterSubPipeline(*this)) OnUnregister();
}

}  // namespace Vesko
