/*
 * Carries out the single steps of a camera's picture. The renderer hands a pass its source through
 * `Setup`; `Configure` then takes temporary textures and works out viewports from the picture's
 * size, `Execute` records and runs the drawing, and `CleanUp` gives the textures back. The copy
 * passes reuse the drawing of `UBlitPass` and only prepare its source and viewport. Shaders find
 * the results under global names, and the depth prepass and the depth copy share one such name, so
 * a camera uses one or the other.
 */
#include "host/render/universal/passes.h"

#include "engine/gpu/graphics.h"
#include "host/render/pipeline/rendering_utils.h"

namespace URendering {
namespace {

using Engine::CommandBuffer;
using Engine::FilterMode;
using Engine::ForwardView;
using Engine::RenderContext;
using Engine::RenderTextureSettings;
using Engine::SortingCriteria;
using Vesko::GraphicsExtension;

const RenderTarget kOpaqueTexture("_CameraOpaqueTexture"), kDepthTexture("_CameraDepthTexture");

// Works on its own copy of the settings and keeps the size. The result has one sample per pixel
// even if the picture has more, so that shaders can read it as an ordinary texture.
RenderTextureSettings DepthOf(RenderTextureSettings picture) {
  picture.format = Engine::PixelFormat::Depth32Float;
  picture.depthBits = 24;
  picture.samples = 1;
  return picture;
}

// Runs at once in a buffer of its own, so that the viewport is in place before the caller's next
// draw on the context.
void SetViewport(const RenderContext& context, const Engine::Rect& viewport) {
  CommandBuffer commands;
  commands.SetViewport(viewport);
  context.Run(commands);
}

}  // namespace

UAdditionalCameraData::~UAdditionalCameraData() { Vesko::NativeUtils::ReleaseBuffer(_cameraBuffer); }
// Hides the base class's `Owner`, which gives the object instead of the camera. Without the
// qualifier the call would mean this method again.
Engine::Ref<Engine::Camera> UAdditionalCameraData::Owner() const {
  return Component::Owner()->GetComponent<Engine::Camera>();
}
// One element of 208 bytes: a vector of 16 and three matrices of 64 each.
const Vesko::GpuBufferPtr& UAdditionalCameraData::CameraBuffer() {
  return Vesko::NativeUtils::EnsureBuffer(
      _cameraBuffer, sizeof(UGlobalBufferPass::UDrawBuffer), 1, Engine::BufferUse::Constants);
}

RenderTarget URenderingUtils::GetCameraTarget(const ForwardView& view) {
  return view.camera->target ? RenderTarget(view.camera->target) : RenderTarget::CameraTarget();
}

void UGlobalBufferPass::Execute(const RenderContext& context, const ForwardView& view) {
  const Engine::Vector3 place = view.camera->GetTransform()->Position();
  // The product applies the view first and the projection second, taking world positions straight
  // to clip space. The order of the fields is the layout that shaders see, as the struct is
  // uploaded byte by byte.
  const UDrawBuffer values{
      {place.x, place.y, place.z, 1}, view.viewMatrix, view.projection, view.projection * view.viewMatrix};
  // A camera without this component gets one here, because the buffer lives in it.
  const auto own = Vesko::GlobalUtils::GetOrAddComponent<UAdditionalCameraData>(view.camera->Owner());
  const Vesko::GpuBufferPtr& buffer = own->CameraBuffer();
  const auto id = [](std::string_view name) { return Engine::Shader::PropertyId(name); };
  CommandBuffer commands;
  commands.WriteBytes(buffer, std::as_bytes(std::span(&values, 1)));
  commands.SetGlobalVector(id("urendering_CameraPos"), values.cameraPos);
  commands.SetGlobalMatrix(id("urendering_MatrixV"), values.viewMatrix);
  commands.SetGlobalMatrix(id("urendering_MatrixP"), values.projectionMatrix);
  commands.SetGlobalMatrix(id("urendering_MatrixVP"), values.viewAndProjectionMatrix);
  // Devices without constant buffers rely on the four global values set above.
  if (Vesko::GlobalUtils::Device().SupportedConstantBuffer) {
    commands.SetGlobalConstants(id("UDrawBuffer"), buffer, 0, sizeof(UDrawBuffer));
  }
  context.Run(commands);
}

UDrawObjectPass::UDrawObjectPass(QueueType queue, int32_t event, const ShaderPtr& errorShader)
    : ForwardPass(event), _queueType(queue) {
  Vesko::GlobalUtils::EnsureMaterial(_errorMat, errorShader);
}
// `Execute` isn't given the picture's settings, so the viewport is worked out here and kept.
void UDrawObjectPass::Configure(CommandBuffer&, const RenderTextureSettings& picture) {
  _viewport = GraphicsExtension::GetViewport(picture);
}
void UDrawObjectPass::Execute(const RenderContext& context, const ForwardView& view) {
  // Indexed by `QueueType`, so the rows must stay in the order of the enum. The ranges don't
  // overlap: queue 4000 still counts as transparent, 4001 belongs to `Always`.
  static constexpr std::pair<int32_t, int32_t> kQueues[] = {
      {0, Engine::RendererList::kLastOpaque}, {Engine::RendererList::kLastOpaque + 1, 4000}, {4001, 5000}};
  const auto [first, last] = kQueues[static_cast<size_t>(_queueType)];
  Engine::RendererListSettings list{
      .tags = {"UniversalForward", "SRPDefaultUnlit", "AdditionalUnlit", "UniversalForwardOnly"},
      .results = view.results,
      .camera = view.camera,
      .sorting = SortingCriteria::kCommonTransparent,
      .perObjectData = view.perObjectData,
      .firstQueue = first,
      .lastQueue = last};
  // Opaque objects replace the order for transparent ones set above. A camera that asks for no
  // opaque sorting loses just the front-to-back part.
  if (_queueType == QueueType::Opaque) {
    list.sorting = SortingCriteria::kCommonOpaque;
    if (view.camera->opaqueSorting == Engine::OpaqueSorting::None) list.sorting &= ~SortingCriteria::kFrontToBack;
  }
  SetViewport(context, _viewport);
  context.Draw(list);
#ifndef NDEBUG
  // Debug builds only. The list is given away here, so nothing after this may use it.
  Vesko::RenderingUtils::RenderObjectsWithError(context, _errorMat, std::move(list));
#endif
  if (_queueType == QueueType::Transparent) context.DrawPlane(view.camera, Engine::CameraPlane::Near);
}

void UDepthPrepass::Configure(CommandBuffer& commands, const RenderTextureSettings& picture) {
  commands.GetTemporary(kDepthTexture.ID(), DepthOf(picture));
  // The one texture serves as both targets, since only depth is written; hence only depth is
  // cleared.
  SetTarget(kDepthTexture, kDepthTexture);
  SetClear(false, true);
}
void UDepthPrepass::Execute(const RenderContext& context, const ForwardView& view) {
  context.Draw({.tags = {"DepthOnly"},
                .results = view.results,
                .camera = view.camera,
                .lastQueue = Engine::RendererList::kLastOpaque});
}
void UDepthPrepass::CleanUp(CommandBuffer& commands) { commands.ReleaseTemporary(kDepthTexture.ID()); }

void UDrawSkybox::Execute(const RenderContext& context, const ForwardView& view) {
  // A copy pass may have left a smaller viewport behind, so the sky sets its own.
  SetViewport(context, GraphicsExtension::GetViewport(view.target));
  context.DrawSkybox(view.camera);
  context.DrawPlane(view.camera, Engine::CameraPlane::Far);
}

UBlitPass::UBlitPass(Engine::Text profilerTag, int32_t event, const ShaderPtr& shader, bool isFinal)
    : ForwardPass(event), _profilerTag(std::move(profilerTag)), _isFinal(isFinal) {
  Vesko::GlobalUtils::EnsureMaterial(_blitMat, shader);
}
void UBlitPass::Setup(RenderTarget source, const Engine::Rect& viewport) {
  _source = std::move(source);
  _viewport = viewport;
}
void UBlitPass::Execute(const RenderContext& context, const ForwardView& view) {
  // Without a material the pass draws nothing and leaves its target as it was.
  if (!_blitMat) return;
  CommandBuffer commands(_profilerTag);
  commands.SetViewport(_viewport);
  // The last argument is true only for the final blit of a camera that has no texture of its own.
  Vesko::RenderingUtils::DrawFullScreen(commands, _source, _blitMat, 0, _isFinal && !view.camera->target);
  context.Run(commands);
}

void UCopyColorPass::Setup(const RenderTarget& source, int32_t downSample) {
  _from = source;
  // Shifting by a negative number is undefined, so such values count as full size.
  _downSample = std::max(0, downSample);
}
void UCopyColorPass::Configure(CommandBuffer& commands, const RenderTextureSettings& picture) {
  RenderTextureSettings copy = picture;
  copy.depthBits = 0;
  copy.samples = 1;
  // A picture of 1920 by 1080 with two steps gives 480 by 270. The lower limit keeps tiny pictures
  // from shrinking to zero: 1 >> 1 would be 0.
  copy.width = std::max(1, copy.width >> _downSample);
  copy.height = std::max(1, copy.height >> _downSample);
  commands.GetTemporary(kOpaqueTexture.ID(), copy, FilterMode::Bilinear);
  SetTarget(kOpaqueTexture, nullptr);
  // The size of the copy is known only now. The qualifier is needed because this class's own
  // `Setup` hides the inherited one.
  UBlitPass::Setup(_from, GraphicsExtension::GetViewport(copy));
}
void UCopyColorPass::CleanUp(CommandBuffer& commands) { commands.ReleaseTemporary(kOpaqueTexture.ID()); }

void UCopyDepthPass::Configure(CommandBuffer& commands, const RenderTextureSettings& picture) {
  commands.GetTemporary(kDepthTexture.ID(), DepthOf(picture));
  SetTarget(kDepthTexture, kDepthTexture);
  // Depth is copied in full size, without the downsampling of the color copy.
  UBlitPass::Setup(_from, GraphicsExtension::GetViewport(picture));
}
void UCopyDepthPass::CleanUp(CommandBuffer& commands) { commands.ReleaseTemporary(kDepthTexture.ID()); }

}  // namespace URendering
