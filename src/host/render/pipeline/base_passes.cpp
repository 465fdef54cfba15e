/*
 * Draws a camera's picture step by step: depth and normals, objects, sky, motion, and the copies
 * that shaders or the next picture read. A pass describes its object lists in
 * CreateRenderListDesc, takes its textures and names its targets in Configure, and records its
 * draws in Execute. The passes share textures through the names in RenderTargets, and keywords
 * tell shaders which of these can be read. Temporaries taken in Configure are released in
 * OnCameraClearnup and not in Execute, so that later passes can still use them. The velocity pass
 * needs the depth drawn before it, and CopyCameraTexturesPass needs its sources filled and not yet
 * released.
 */
#include "host/render/pipeline/base_passes.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/post/upscaling.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

using Engine::FilterMode;
using Engine::LoadAction;
using Engine::PixelFormat;
using Engine::RendererListSettings;
using Engine::RenderTextureSettings;
using Engine::SortingCriteria;
using Shaders::TextureProperties;
using Targets = VeskoRenderPipeline::RenderTargets;

// Lets the constructors fill their material in the initializer list. The result can be null, so
// the Execute methods test it before they draw.
MaterialPtr HiddenMaterial(const std::shared_ptr<Engine::Shader>& shader) {
  MaterialPtr material;
  GlobalUtils::EnsureMaterial(material, shader);
  return material;
}

// The common start for the prepass, object and velocity lists. DrawObjectPass changes the queues
// and the sorting afterwards when it draws transparent things.
RendererListSettings OpaqueList(const RenderingData& data, std::vector<Engine::Text> tags) {
  return {
      .tags = std::move(tags),
      .results = data.drawData.cullingResults,
      .camera = data.cameraData.camera->RenderCamera(),
      .sorting =
          data.cameraData.opaqueDistanceSorting ? SortingCriteria::kCommonOpaque : RenderingUtils::NoDistanceSortOpaque,
      .lastQueue = Engine::RendererList::kLastOpaque,
      .layers = data.cameraData.cullingParameters.layers};
}

/// The camera's target as one texture with a single sample.
RenderTextureSettings Plain(const RenderingData& data, PixelFormat format, int32_t depthBits = 0) {
  RenderTextureSettings settings = data.cameraData.targetDescriptor;
  settings.format = format;
  settings.depthBits = depthBits;
  settings.samples = 1;
  return settings;
}

}  // namespace

void RenderingPrepass::CreateRenderListDesc(std::vector<RendererListSettings>& lists, RenderingData& data) {
  lists.push_back(OpaqueList(data, {VeskoRenderPipeline::ShaderTypes::Prepass}));
}
void RenderingPrepass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                                 RenderingData& data) {
  commands.GetTemporary(Targets::CameraDepthTexture.ID(), Plain(data, PixelFormat::Depth32Float, 24));
  ConfigureTarget(Targets::CameraDepthTexture, Targets::CameraDepthTexture);
  // With normals, the second ConfigureTarget replaces the first: normals become the colour target
  // and depth stays the depth target. Without them both targets are the depth texture, and
  // OnCameraClearnup relies on this difference.
  if (data.cameraData.currentCameraTextures.normal) {
    commands.GetTemporary(Targets::CameraNormalTexture.ID(), Plain(data, PixelFormat::RG16Float));
    commands.SetKeyword(TextureProperties::Keywords::NormalTexture, true);
    ConfigureTarget(Targets::CameraNormalTexture, Targets::CameraDepthTexture);
  }
  ConfigureClearFlag(true, true, {0, 0, 0, 0});
  VeskoRenderPass::Configure(commands, boundColor, boundDepth, data);
}
void RenderingPrepass::Execute(const Engine::RenderContext& context, RenderingData&) {
  Engine::CommandBuffer commands;
  DrawRenderList(commands);
  // Recorded after the draws, because only then does the depth texture hold something that shaders
  // can read.
  commands.SetKeyword(TextureProperties::Keywords::DepthTexture, true);
  if (!(CopyDepthTarget == RenderTarget::Unknown())) RenderingUtils::Copy(commands, depthTarget, CopyDepthTarget, true);
  context.Run(commands);
}
void RenderingPrepass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  // Different targets mean that Configure also took the normal texture. If they are equal there is
  // just one temporary, which must not be released twice.
  if (!(colorTarget == depthTarget)) commands.ReleaseTemporary(colorTarget.ID());
  commands.ReleaseTemporary(depthTarget.ID());
}

void DrawObjectPass::CreateRenderListDesc(std::vector<RendererListSettings>& lists, RenderingData& data) {
  RendererListSettings list = OpaqueList(data, _shaderTypes);
  if (!_opaque) {
    // Starts right after the last opaque queue, so no object is drawn by both an opaque and a
    // transparent pass.
    list.firstQueue = Engine::RendererList::kLastOpaque + 1;
    list.lastQueue = 5000;
    list.sorting = SortingCriteria::kCommonTransparent;
  }
  // Cameras on the UI path ask for no data per object; the others take what the draw data names.
  list.perObjectData = data.cameraData.renderPath == RenderPath::UI ? 0 : data.drawData.perObjectData;
  lists.push_back(std::move(list));
}
void DrawObjectPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  Engine::CommandBuffer commands;
  commands.BeginSample(_profilerTag);
  DrawRenderList(commands);
  commands.EndSample(_profilerTag);
  context.Run(commands);
  // Goes straight to the context and not through the command buffer, so it has to follow Run to
  // come after the transparent objects.
  if (!_opaque) context.DrawPlane(data.cameraData.camera->RenderCamera(), Engine::CameraPlane::Near);
}

void DrawSkyboxPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  context.DrawSkybox(data.cameraData.camera->RenderCamera());
  // Follows the sky, which would otherwise be drawn after whatever belongs to the far plane.
  context.DrawPlane(data.cameraData.camera->RenderCamera(), Engine::CameraPlane::Far);
}

void DrawVelocityPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                                 RenderingData& data) {
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::rebuildVelocity));
  commands.GetTemporary(Targets::CameraVelocityTexture.ID(), Plain(data, PixelFormat::RG16Float), FilterMode::Bilinear);
  commands.SetKeyword(TextureProperties::Keywords::Velocity, true);
  ConfigureTarget(Targets::CameraVelocityTexture, Targets::CameraDepthTexture);
  // Clears the colour to 0, which means no motion, but keeps the depth: the list compares against
  // it, and after a clear the objects would no longer match.
  ConfigureClearFlag(true, false, {0, 0, 0, 0});
  VeskoRenderPass::Configure(commands, boundColor, boundDepth, data);
}
void DrawVelocityPass::CreateRenderListDesc(std::vector<RendererListSettings>& lists, RenderingData& data) {
  RendererListSettings list = OpaqueList(data, {"MotionVectors"});
  list.perObjectData = Engine::PerObjectData::kMotionVectors;
  // Only the surface that is already in the depth texture passes an equal test, so hidden objects
  // leave no motion. The depth must therefore have been drawn with the same positions.
  list.depth = Engine::DepthState{.writes = false, .test = Engine::DepthTest::Equal};
  lists.push_back(std::move(list));
}
void DrawVelocityPass::Execute(const Engine::RenderContext& context, RenderingData&) {
  static const Engine::Text kSample = "DrawVelocity";
  Engine::CommandBuffer commands;
  commands.BeginSample(kSample);
  // Has to come before the list: objects then replace the camera's motion with their own, while a
  // later full-screen draw would wipe theirs out.
  if (_material) RenderingUtils::DrawFullScreen(commands, _material, 0);  // how the camera itself has moved
  DrawRenderList(commands);
  commands.EndSample(kSample);
  context.Run(commands);
}
void DrawVelocityPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(Targets::CameraVelocityTexture.ID());
}

void DrawTemporalWeightsPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor,
                                        RenderTarget& boundDepth, RenderingData& data) {
  GlobalUtils::EnsureMaterial(
      _material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::temporalWeightsShader));
  commands.GetTemporary(Targets::TemporalWeightsTexture.ID(), Plain(data, PixelFormat::R8));
  ConfigureTarget(Targets::TemporalWeightsTexture, Targets::TemporalWeightsTexture);
  ConfigureClearFlag(true, false, {0, 0, 0, 0});  // without the shader nothing of the last picture is trusted
  VeskoRenderPass::Configure(commands, boundColor, boundDepth, data);
}
void DrawTemporalWeightsPass::Execute(const Engine::RenderContext& context, RenderingData&) {
  if (!_material) return;
  Engine::CommandBuffer commands;
  RenderingUtils::DrawFullScreen(commands, _material, 0);
  context.Run(commands);
}
void DrawTemporalWeightsPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(Targets::TemporalWeightsTexture.ID());
}

CopyDepthPass::CopyDepthPass(const std::shared_ptr<Engine::Shader>& shader, RenderPassEvent event)
    : VeskoRenderPass(event), _material(HiddenMaterial(shader)) {}
void CopyDepthPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                              RenderingData& data) {
  // Takes the same name as RenderingPrepass does, so that readers find the depth in one place,
  // whichever pass has filled it.
  commands.GetTemporary(Targets::CameraDepthTexture.ID(), Plain(data, PixelFormat::Depth32Float, 24));
  ConfigureTarget(Targets::CameraDepthTexture, Targets::CameraDepthTexture);
  VeskoRenderPass::Configure(commands, boundColor, boundDepth, data);
}
void CopyDepthPass::Execute(const Engine::RenderContext& context, RenderingData&) {
  Engine::CommandBuffer commands;
  if (_material) RenderingUtils::DrawFullScreen(commands, _source, _material, 0);
  commands.SetKeyword(TextureProperties::Keywords::DepthTexture, true);
  context.Run(commands);
}
void CopyDepthPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(Targets::CameraDepthTexture.ID());
}

CopyColorPass::CopyColorPass(const std::shared_ptr<Engine::Shader>& shader)
    : VeskoRenderPass(RenderPassEvent::AfterRenderingSkybox), _material(HiddenMaterial(shader)) {}
void CopyColorPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                              RenderingData& data) {
  RenderTextureSettings settings = Plain(data, data.cameraData.targetDescriptor.format);
  // A shift must stay below 32 to be defined for an int32_t, and SetDownSample rules out negative
  // counts. With a count of 2, 1920 by 1080 becomes 480 by 270; small sides stop at 1. The sizes
  // are stored because GetViewport needs them later.
  const int32_t shift = _downSample % 32;
  settings.width = _width = std::max(1, settings.width >> shift);
  settings.height = _height = std::max(1, settings.height >> shift);
  commands.GetTemporary(Targets::CameraColorTexture.ID(), settings, FilterMode::Bilinear);
  ConfigureTarget(Targets::CameraColorTexture, Targets::CameraColorTexture);
  VeskoRenderPass::Configure(commands, boundColor, boundDepth, data);
}
// The target can be smaller than the camera's, so the viewport follows the size that Configure has
// stored. Configure must have run for this picture.
Rect CopyColorPass::GetViewport(const RenderingData&) const {
  return {0, 0, static_cast<float>(_width), static_cast<float>(_height)};
}
void CopyColorPass::Execute(const Engine::RenderContext& context, RenderingData&) {
  Engine::CommandBuffer commands;
  if (_material) RenderingUtils::DrawFullScreen(commands, _source, _material, 0);
  commands.SetKeyword(TextureProperties::Keywords::ColorTexture, true);
  context.Run(commands);
}
void CopyColorPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(Targets::CameraColorTexture.ID());
}

void CopyCameraTexturesPass::Configure(Engine::CommandBuffer&, RenderTarget& boundColor, RenderTarget& boundDepth,
                                       RenderingData&) {
  boundColor = boundDepth = RenderTarget::Unknown();  // so that the next pass binds its own
}
void CopyCameraTexturesPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  static const Engine::Text kSample = "CopyCameraTextures";
  const CameraTextures &now = data.cameraData.currentCameraTextures, &kept = data.cameraData.previousCameraTextures;
  Engine::CommandBuffer commands;
  commands.BeginSample(kSample);
  // Fetches the camera's texture, makes it fit the current size and format, copies the source into
  // it and hands it back, since it may be a new one. The format decides whether colour or depth is
  // copied.
  auto keep = [&](int32_t id, const RenderTarget& source, PixelFormat format, FilterMode filter) {
    const bool isDepth = format == PixelFormat::Depth32Float;
    RenderTexturePtr texture = data.cameraData.camera->GetCacheTexture(id);
    NativeUtils::EnsureRenderTexture(texture, Plain(data, format, isDepth ? 24 : 0), filter, Engine::WrapMode::Clamp);
    RenderingUtils::Blit(commands, source, texture, isDepth);
    data.cameraData.camera->SetCacheTexture(id, texture);
  };
  if (kept.color) {
    keep(TextureProperties::PreviousColorTexture, _colorSource, data.cameraData.targetDescriptor.format,
         FilterMode::Bilinear);
  }
  // Normals exist only if this picture has drawn them, so it isn't enough that they are to be
  // kept. The same goes for the velocity below.
  if (now.normal && kept.normal) {
    // Point filtering, because a mean of the normals of two surfaces would belong to neither.
    keep(TextureProperties::PreviousNormalTexture, Targets::CameraNormalTexture, PixelFormat::RG16Float,
         FilterMode::Point);
  }
  if (now.velocity && kept.velocity) {
    keep(TextureProperties::PreviousVelocityTexture, Targets::CameraVelocityTexture, PixelFormat::RG16Float,
         FilterMode::Point);
  }
  // Asks only whether depth is to be kept, so a pass that fills the depth texture has to run
  // earlier for such a camera.
  if (kept.depth) {
    keep(TextureProperties::PreviousDepthTexture, Targets::CameraDepthTexture, PixelFormat::Depth32Float,
         FilterMode::Point);
  }
  commands.EndSample(kSample);
  context.Run(commands);
}

BlitPass::BlitPass(Engine::Text profilerTag, RenderPassEvent event, const std::shared_ptr<Engine::Shader>& shader,
                   bool toBackBuffer)
    : VeskoRenderPass(event),
      _profilerTag(std::move(profilerTag)),
      _material(HiddenMaterial(shader)),
      _toBackBuffer(toBackBuffer) {}
// Needed before Execute, which reads all three values. They stay until they are set again, and
// SetSource changes the source alone.
void BlitPass::Setup(const RenderTarget& source, const Rect& viewport, std::function<void()> done) {
  _source = source;
  _viewport = viewport;
  _done = std::move(done);
}
void BlitPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  const CameraData& camera = data.cameraData;
  Engine::CommandBuffer commands;
  // FSR writes the game's picture into colorTarget by itself, so the return skips everything
  // below, the viewport and the material included.
  if (_toBackBuffer && camera.IsGameView() && camera.fsr != AMDFSR::Disabled) {
    FSRUtils::Execute(commands, camera, _source, colorTarget);
    return context.Run(commands);
  }
  commands.BeginSample(_profilerTag);
  // Cameras that aren't the game's own end in the camera's target; what the resolved picture goes into stays.
  const RenderTarget target = camera.IsGameView() || !_toBackBuffer ? colorTarget : RenderTarget::CameraTarget();
  // The old contents aren't loaded, so pixels outside the viewport can't be counted on afterwards.
  commands.SetTarget(target, LoadAction::DontCare);
  commands.SetViewport(_viewport);
  if (_material) {
    // The first flag is true only when the picture goes to the screen itself: the camera's target
    // stands for a texture if the camera has one.
    RenderingUtils::DrawFullScreen(
        commands, _source, _material, 0, target == RenderTarget::CameraTarget() && !camera.targetTexture,
        camera.IsReflection());
  }
  commands.EndSample(_profilerTag);
  context.Run(commands);
  // Called after Run, so the callback finds the draw already handed to the context. An empty
  // function is skipped.
  if (_done) _done();
}

}  // namespace Vesko
