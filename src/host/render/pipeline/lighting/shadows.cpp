/*
 * Draws the shadow maps of the main light's cascades and of spot and point lights into two
 * atlases, and can then turn the cascades into a shadow picture of the screen. Setup decides which
 * maps are needed and records that in two flags; Configure, Execute and OnCameraClearnup follow
 * these flags, so they belong to the same camera. Execute draws tile by tile, gathers matrices,
 * spheres and texel sizes in members, and uploads them at the end. ScreenSpaceShadowPass reads the
 * finished cascades, so it has to run after DrawShadowPass and before the passes that use its
 * picture.
 */
#include "host/render/pipeline/lighting/shadows.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

using Engine::LoadAction;
using Shaders::ShadowsConstants;
using Targets = VeskoRenderPipeline::RenderTargets;

const RenderTarget& CascadeShadowmap() {
  static const RenderTarget target(ShadowsConstants::CascadeShadowmap);
  return target;
}
const RenderTarget& OtherShadowmap() {
  static const RenderTarget target(ShadowsConstants::OtherShadowmap);
  return target;
}

// The texture holds whole tiles: two by two at a resolution of 1024 makes 2048 by 2048. TileOf
// relies on this layout for its viewports.
void GetShadowmap(Engine::CommandBuffer& commands, const RenderTarget& target, const Engine::Vector2Int& tiles,
                  int32_t resolution) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  commands.GetTemporary(
      target.ID(),
      {.width = tiles.x * resolution,
       .height = tiles.y * resolution,
       .format = Engine::PixelFormat::Depth16,
       .depthBits = device.ShadowmapDepthBit,
       .isShadowMap = device.ShadowmapFormat},
      device.ShadowmapFilterMode);
}

void BeginShadowmap(const Engine::RenderContext& context, const RenderTarget& target) {
  Engine::CommandBuffer commands;
  // The depth bias outlives this command buffer and acts on all tiles drawn after it, until
  // EndShadowmap sets it back. Without that second call, later passes would draw with shifted
  // depth.
  commands.SetDepthBias(1, 2.5f);
  commands.SetTarget(target, LoadAction::DontCare);
  // The whole atlas is cleared once, before any tile is drawn, which is why its old content need
  // not be loaded. Clearing again for each tile could wipe out its neighbours.
  commands.ClearTarget(true, false);
  context.Run(commands);
}
void EndShadowmap(const Engine::RenderContext& context) {
  Engine::CommandBuffer commands;
  commands.SetDepthBias(0, 0);
  context.Run(commands);
}

Vector4 TexelSizeOf(int32_t resolution) {
  const auto texels = static_cast<float>(resolution);
  // These are the sizes for a single tile, not for the atlas: a resolution of 1024 gives 1/1024
  // twice and 1024 twice.
  return {1 / texels, 1 / texels, texels, texels};
}

Rect TileOf(int32_t index, const Engine::Vector2Int& tiles, int32_t resolution) {
  const Engine::Vector2 offset = ShadowUtils::ComputeAtlasOffset(index, tiles);
  const auto size = static_cast<float>(resolution);
  // The offset counts tiles and becomes pixels here: tile 3 of a two by two atlas at 1024 starts
  // at (1024, 1024).
  return {offset.x * size, offset.y * size, size, size};
}

template <class T>
Engine::Array<T> ArrayOf(std::span<const T> items) {
  return Engine::Array<T>(items);
}

}  // namespace

// A point light needs six tiles, so where the limit is 4 only spotlights can get shadows from this
// atlas.
int32_t DrawShadowPass::MaxOtherShadowmapTile() { return GlobalUtils::Device().IsDirectX ? 16 : 4; }

DrawShadowPass::DrawShadowPass()
    : VeskoRenderPass(RenderPassEvent::BeforeRenderingShadows),
      _otherShadowMatrices(static_cast<size_t>(MaxOtherShadowmapTile())),
      _otherShadowmapIndexMap(static_cast<size_t>(VeskoRenderPipeline::MaxVisibleLightsCount()) / 4),
      _casterBuffer(ConstantBuffer<ShadowCasterBuffer>::Create()) {}

void DrawShadowPass::Dispose() {
  _casterBuffer.Dispose();
  NativeUtils::ReleaseBuffer(_shadowBuffer);
}

bool DrawShadowPass::Setup(Engine::CommandBuffer& commands, RenderingData& renderingData) {
  // The flags still hold the answer for the camera before, and an early return must not leave them
  // set.
  _renderingMainShadow = _renderingOtherShadow = false;
  if (renderingData.shadowData.maxShadowDistance == 0) return false;
  _renderingMainShadow = SetupMainShadow(commands, renderingData);
  // Both setups run whatever the first one returns, since either map may be needed alone. The
  // keyword for soft shadows follows only when at least one is.
  _renderingOtherShadow = SetupOtherShadowmap(commands, renderingData);
  if (!_renderingMainShadow && !_renderingOtherShadow) return false;
  if (renderingData.shadowData.supportsSoftShadow) commands.SetKeyword(ShadowsConstants::Keywords::SoftShadow, true);
  return true;
}

bool DrawShadowPass::SetupMainShadow(Engine::CommandBuffer& commands, const RenderingData& data) {
  const ShadowData& shadows = data.shadowData;
  // This check comes before GetMainVLight, which throws when there is no main light.
  if (shadows.mainShadowLightIndex < 0) return false;
  const Engine::Ref<Engine::Light>& light = data.lightData.GetMainVLight().light;
  if (!light || light->shadows == Engine::LightShadows::None) return false;
  // A light whose shadows would hit nothing in view is dropped before the keyword is set, so no
  // texture is requested for it.
  if (!data.drawData.cullingResults.ShadowCasters(shadows.mainShadowLightIndex)) return false;
  commands.SetKeyword(ShadowsConstants::Keywords::MainShadow, true);
  _cascadeAtlasCount =
      ShadowUtils::CascadeCountToAtlasSize(shadows.mainLightShadowCascadeCount, shadows.cascadeResolution);
  return true;
}

bool DrawShadowPass::SetupOtherShadowmap(Engine::CommandBuffer& commands, const RenderingData& data) {
  if (data.shadowData.otherShadowmapResolution < 2) return false;
  const int32_t most = MaxOtherShadowmapTile();
  const auto none = static_cast<float>(most);
  // The limit itself marks a light without shadow, as real tiles end at one below it. All entries
  // are reset because the map still describes the lights of an earlier camera.
  std::ranges::fill(_otherShadowmapIndexMap, Vector4{none, none, none, none});
  _otherShadows.clear();
  int32_t tiles = 0;
  for (int32_t i = 0; i < data.lightData.otherLightsCount; ++i) {
    const Engine::VisibleLight& light = data.lightData.GetOtherVLight(i);
    const bool canCast = light.kind == Engine::LightKind::Spot || light.kind == Engine::LightKind::Point;
    if (!canCast || !light.light || light.light->shadows == Engine::LightShadows::None) continue;
    // Culling knows lights by its own numbers, so the place among the other lights is translated
    // through the index map first.
    if (!data.drawData.cullingResults.ShadowCasters(data.lightData.GetOtherLightIndex(i))) continue;
    const int32_t needed = light.kind == Engine::LightKind::Spot ? 1 : 6;
    // The entry keeps the first tile of each light. A spotlight, a point light and another
    // spotlight start at tiles 0, 1 and 7, and use 8 in total.
    tiles += needed;
    if (tiles > most) break;  // the later ones get none either
    (&_otherShadowmapIndexMap[static_cast<size_t>(i / 4)].x)[i % 4] = static_cast<float>(tiles - needed);
    // The list is in the same order as the tiles, which lets RenderOtherShadowmap count them anew
    // instead of looking them up. The bias is still in texels here and is converted when the tile
    // is drawn.
    _otherShadows.push_back({i, {light.light->shadowBias, light.light->shadowNormalBias}});
  }
  if (tiles == 0) return false;
  _otherShadowmapAtlasCount = ShadowUtils::ComputeAdditionalShadowmapAtlas(tiles);
  commands.SetKeyword(ShadowsConstants::Keywords::OtherShadow, true);
  return true;
}

void DrawShadowPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                               RenderingData& data) {
  if (_renderingMainShadow) {
    GetShadowmap(commands, CascadeShadowmap(), _cascadeAtlasCount, data.shadowData.cascadeResolution);
  }
  if (_renderingOtherShadow) {
    GetShadowmap(commands, OtherShadowmap(), _otherShadowmapAtlasCount, data.shadowData.otherShadowmapResolution);
  }
  ConfigureTarget(CascadeShadowmap(), CascadeShadowmap());
  boundColor = boundDepth = CascadeShadowmap();  // so that the next pass binds its own
}
void DrawShadowPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  // Only textures that Configure requested are given back, which is why the flags must not change
  // in between.
  if (_renderingMainShadow) commands.ReleaseTemporary(CascadeShadowmap().ID());
  if (_renderingOtherShadow) commands.ReleaseTemporary(OtherShadowmap().ID());
}

void DrawShadowPass::Execute(const Engine::RenderContext& context, RenderingData& renderingData) {
  if (_renderingMainShadow) RenderMainShadow(context, renderingData);
  if (_renderingOtherShadow) RenderOtherShadowmap(context, renderingData);
  // The upload comes last because the two calls above fill the members it sends.
  UploadProperties(context);
}

void DrawShadowPass::RenderMainShadow(const Engine::RenderContext& context, RenderingData& data) {
  const ShadowData& shadows = data.shadowData;
  const Engine::VisibleLight& light = data.lightData.GetMainVLight();
  const Vector3 forward = light.toWorld.GetColumn(2).XYZ();
  const int32_t resolution = shadows.cascadeResolution, count = shadows.mainLightShadowCascadeCount;
  // The fade works on squared distances, which spares shaders a square root. For a distance of
  // 100, farthest is 10000 and fadeStart 9000, so the last two parameters are 0.001 and -9:
  // squared distance * 0.001 - 9 rises from 0 at 9000 to 1 at 10000. As 0.9 applies to the square,
  // the fade begins at about 95 units.
  const float farthest = shadows.maxShadowDistance * shadows.maxShadowDistance, fadeStart = 0.9f * farthest;
  _cascadeParams = {light.light->shadowStrength, static_cast<float>(count), 1 / (farthest - fadeStart),
                    -fadeStart / (farthest - fadeStart)};
  _cascadeTexelSize = TexelSizeOf(resolution);
  BeginShadowmap(context, CascadeShadowmap());
  for (int32_t i = 0; i < count; ++i) {
    const auto view = data.drawData.cullingResults.DirectionalShadow(
        shadows.mainShadowLightIndex, i, count, shadows.mainLightShadowCascadeSplit, resolution,
        light.light->shadowNearPlane);
    // A cascade without a view is skipped but keeps its tile, since the place follows from i and
    // not from the number drawn.
    if (!view) continue;
    const auto slot = static_cast<size_t>(i);
    Matrix4x4 projection;
    // Of the two results, the matrix for reading is stored for the upload at the end, while the
    // projection serves only to draw this tile.
    ShadowUtils::ComputeDirectionShadowMatrices(
        i, _cascadeAtlasCount, view->view, view->projection, _cascadeMatrices[slot], projection);
    _cascadeSpheres[slot] = view->sphere;
    Engine::Vector2 bias{light.light->shadowBias, light.light->shadowNormalBias};
    ShadowUtils::ComputeShadowBias(bias, light, view->projection, resolution, shadows.supportsSoftShadow);
    RenderTile(context, data, shadows.mainShadowLightIndex, *view, projection,
               TileOf(i, _cascadeAtlasCount, resolution),
               {{-forward.x, -forward.y, -forward.z, 0}, {bias.x, bias.y, 0, 0}});
  }
  EndShadowmap(context);
}

void DrawShadowPass::RenderOtherShadowmap(const Engine::RenderContext& context, RenderingData& data) {
  const ShadowData& shadows = data.shadowData;
  const Engine::CullingResults& results = data.drawData.cullingResults;
  const int32_t resolution = shadows.otherShadowmapResolution;
  BeginShadowmap(context, OtherShadowmap());
  int32_t tile = 0;
  for (const OtherShadow& shadow : _otherShadows) {
    const Engine::VisibleLight& light = data.lightData.GetOtherVLight(shadow.light);
    const int32_t index = data.lightData.GetOtherLightIndex(shadow.light);
    const bool isSpot = light.kind == Engine::LightKind::Spot;
    // The tile advances with each face, also when a face has no view and is skipped. Otherwise the
    // following lights would no longer match the first tiles that SetupOtherShadowmap wrote into
    // the index map.
    for (int32_t face = 0; face < (isSpot ? 1 : 6); ++face, ++tile) {
      auto view =
          isSpot ? results.SpotShadow(index) : results.PointShadow(index, face, 512 / static_cast<float>(resolution));
      if (!view) continue;
      // Negating the second row turns the picture of a cube face upside down and reverses the
      // winding of its triangles. It has to happen before the matrices are computed, so that
      // drawing and reading use the same flipped view.
      if (!isSpot) view->view.SetRow(1, view->view.GetRow(1) * -1);
      Matrix4x4 projection;
      ShadowUtils::ComputeOtherShadowMatrices(tile, _otherShadowmapAtlasCount, view->view, view->projection,
                                              _otherShadowMatrices[static_cast<size_t>(tile)], projection);
      // Each face starts from a fresh copy, because ComputeShadowBias changes its argument; on a
      // shared one the scale would be applied up to six times.
      Engine::Vector2 bias = shadow.bias;
      ShadowUtils::ComputeShadowBias(bias, light, view->projection, resolution, shadows.supportsSoftShadow);
      RenderTile(context, data, index, *view, projection, TileOf(tile, _otherShadowmapAtlasCount, resolution),
                 {light.toWorld.GetColumn(3), {bias.x, bias.y, 0, 0}});
    }
  }
  _otherShadowTexelSize = TexelSizeOf(resolution);
  EndShadowmap(context);
}

void DrawShadowPass::RenderTile(const Engine::RenderContext& context, RenderingData& data, int32_t light,
                                const Engine::ShadowView& view, const Matrix4x4& projection, const Rect& tile,
                                const ShadowCasterBuffer& caster) const {
  const ConstantBuffer<CameraBuffer>& camera = data.cameraData.cameraConstantBuffer;
  Engine::CommandBuffer commands;
  // The caster's values go out twice, as single globals and as a constant buffer, so that shaders
  // find them in either form.
  _casterBuffer.Value() = caster;
  caster.SetShadowCasterProperties(commands);
  _casterBuffer.Upload(commands, ShadowsConstants::ShadowCasterCBuffer);
  // This overwrites the matrices in the camera's shared buffer with those of the light. They stay
  // there after the last tile, so whatever draws the scene next has to set the camera's own again.
  camera.Value().current.SetVP(view.view, projection);
  camera.Value().SetCameraProperties(commands);
  commands.SetGlobalMatrix(Shaders::LegacyInput::ViewAndProjectionMatrix, camera.Value().current.viewProj);
  camera.Upload(commands, Shaders::Input::CameraCBuffer);
  commands.SetViewport(tile);
  // The commands must run before DrawShadows, which goes to the context directly and would
  // otherwise use the viewport and matrices of the tile before.
  context.Run(commands);
  context.DrawShadows(
      {.results = data.drawData.cullingResults, .light = light, .view = view, .testsRenderingLayers = true});
}

void DrawShadowPass::UploadProperties(const Engine::RenderContext& context) {
  const std::span<const Matrix4x4> cascades(_cascadeMatrices), others(_otherShadowMatrices);
  const std::span<const Vector4> spheres(_cascadeSpheres), indexMap(_otherShadowmapIndexMap);
  Engine::CommandBuffer commands;
  commands.SetGlobalMatrices(ShadowsConstants::WorldToShadowMatrices, ArrayOf(cascades));
  commands.SetGlobalVectors(ShadowsConstants::ShadowSpheres, ArrayOf(spheres));
  commands.SetGlobalVector(ShadowsConstants::ShadowParams, _cascadeParams);
  commands.SetGlobalVector(ShadowsConstants::CascadeTexelSize, _cascadeTexelSize);
  commands.SetGlobalMatrices(ShadowsConstants::OtherShadowMatrices, ArrayOf(others));
  commands.SetGlobalVector(ShadowsConstants::OtherShadowmapTexelSize, _otherShadowTexelSize);
  commands.SetGlobalVectors(ShadowsConstants::OtherShadowmapIndexmap, ArrayOf(indexMap));

  // The same once more as a block of constants.
  std::vector<float> block((cascades.size() + others.size()) * 16 + (spheres.size() + indexMap.size() + 3) * 4);
  // The order of these copies is the layout that the shaders' constant block must share, so a new
  // value has to be added in both places and in the size above. Copy returns how many floats it
  // wrote, which moves the end along: 16 matrices advance it by 256, a single vector by 4. The 3
  // in the size counts the single vectors.
  int32_t end = CollectionsUtils::Copy(cascades, block, 0);
  end += CollectionsUtils::Copy(spheres, block, end);
  end += CollectionsUtils::Copy(_cascadeParams, block, end);
  end += CollectionsUtils::Copy(_cascadeTexelSize, block, end);
  end += CollectionsUtils::Copy(others, block, end);
  end += CollectionsUtils::Copy(_otherShadowTexelSize, block, end);
  CollectionsUtils::Copy(indexMap, block, end);
  const auto count = static_cast<int32_t>(block.size());
  NativeUtils::EnsureBuffer(_shadowBuffer, sizeof(float), count, Engine::BufferUse::Constants);
  commands.WriteBytes(_shadowBuffer, std::as_bytes(std::span(block)));
  commands.SetGlobalConstants(
      ShadowsConstants::ShadowBuffer, _shadowBuffer, 0, count * static_cast<int32_t>(sizeof(float)));
  context.Run(commands);
}

void ScreenSpaceShadowPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor,
                                      RenderTarget& boundDepth, RenderingData& data) {
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::ssshadowShader));
  const int32_t shift = data.shadowData.sssDownSample ? 1 : 0;
  // Half size is a shift by one, so 1919 pixels become 959. The lower limit keeps a target of one
  // pixel from shrinking to nothing.
  _width = std::max(data.cameraData.targetDescriptor.width >> shift, 1);
  _height = std::max(data.cameraData.targetDescriptor.height >> shift, 1);
  commands.GetTemporary(
      Targets::ShadowTexture.ID(), {.width = _width, .height = _height, .format = Engine::PixelFormat::R8});
  ConfigureTarget(Targets::ShadowTexture, Targets::ShadowTexture);
  boundColor = boundDepth = Targets::ShadowTexture;
}
void ScreenSpaceShadowPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  Engine::CommandBuffer commands;
  commands.SetTarget(colorTarget, LoadAction::DontCare);
  if (_material) {
    RenderingUtils::DrawFullScreen(commands, _material, 0, false, data.cameraData.IsReflection());
    // The keywords change only after the full-screen draw, which still runs with the main shadow
    // switched on. From then on shaders take the shadow from the picture instead of the cascades.
    // Without a material neither keyword is touched, and they go on reading the cascades.
    commands.SetKeyword(ShadowsConstants::Keywords::MainShadow, false);
    commands.SetKeyword(Shaders::TextureProperties::Keywords::ScreenSpaceShadow, true);
  }
  context.Run(commands);
}
void ScreenSpaceShadowPass::OnCameraClearnup(Engine::CommandBuffer& commands) {
  commands.ReleaseTemporary(Targets::ShadowTexture.ID());
}

}  // namespace Vesko
