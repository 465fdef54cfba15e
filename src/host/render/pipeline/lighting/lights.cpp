/*
 * Turns the visible lights of a camera into a table of fixed length for the shaders and sets the
 * keywords that go with it. Setup fills the table from the LightData, uploads it, then lets the
 * cookies add their part, with all commands gathered in one buffer that runs at the end. The table
 * and its GPU buffer are kept between cameras and overwritten by each Setup, until Dispose
 * releases them.
 */
#include "host/render/pipeline/lighting/lights.h"

#include "engine/math/angles.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {
namespace {

using Engine::Angles::kToRadians;

constexpr int32_t kVectorsOfLight = sizeof(RenderingLight) / sizeof(Vector4);

float CosineOf(float angle) { return static_cast<float>(std::cos(static_cast<double>(angle))); }

/// How a spotlight fades between its inner and its outer angle, both in degrees. Without an inner angle it is three
/// quarters of the outer one.
void SetCone(RenderingLight& record, float outerAngle, float innerAngle) {
  // The angles span the whole cone, while the cosines are measured from its axis, hence the
  // halves. An outer angle of 60 without an inner one gives 30 degrees outside and atan(0.75 * tan
  // 30), about 23.4 degrees, inside.
  const float outer = outerAngle * 0.5f * kToRadians;
  const float inner = innerAngle > 0 ? innerAngle * 0.5f * kToRadians
                                     : static_cast<float>(std::atan(0.75 * std::tan(static_cast<double>(outer))));
  const float difference = CosineOf(inner) - CosineOf(outer);
  // With z and w, cosine * z + w is 0 at the outer edge and 1 at the inner one. For 30 and 23.4
  // degrees the cosines are 0.866 and 0.918, so z is about 19.4 and w about -16.8. The fixed value
  // avoids a division by zero when both angles are equal, and a negative slope when the inner one
  // is larger.
  record.atten.z = difference >= 0.001f ? 1 / difference : 999.99994f;
  record.atten.w = -record.atten.z * CosineOf(outer);
}

bool IsPartlyBaked(const Engine::VisibleLight& light) {
  return light.light && light.light->baking != Engine::LightBaking::None;
}

RenderingLight RecordOf(const Engine::VisibleLight& light) {
  RenderingLight record;
  const Vector3 forward = light.toWorld.GetColumn(2).XYZ();
  const int32_t channel = IsPartlyBaked(light) ? light.light->occlusionChannel : -1;
  // Channels 0 to 3 select x to w, so channel 2 sets z. Any other number, such as the -1 of a
  // light without baking, leaves the vector as it was built.
  if (channel >= 0 && channel < 4) (&record.occlusionProbesChannel.x)[channel] = 1;
  record.color = {light.finalColor.r, light.finalColor.g, light.finalColor.b, light.finalColor.a};
  record.params0.x = static_cast<float>(light.kind);
  if (light.kind == Engine::LightKind::Directional) {
    record.position = {-forward.x, -forward.y, -forward.z, 0};
    // Directional lights do not fade, so they keep the default attenuation and spot direction.
    return record;
  }
  record.position = light.toWorld.GetColumn(3);
  const float range = light.range >= 0.0001f ? light.range : 0.0001f, squared = range * range;
  constexpr float kFadeStart = 0.8f * 0.8f;  // of the range
  record.atten.x = 1 / squared;
  // The range cancels out here: y is 1 / (1 - 0.64), about 2.78. For a range of 10, x is 0.01, so
  // y * (1 - x * squared distance) falls from 1 at a distance of 8 to 0 at 10.
  record.atten.y = -squared / (kFadeStart * squared - squared);
  record.spotDir.w = range;
  if (light.kind == Engine::LightKind::Spot) {
    record.spotDir = {-forward.x, -forward.y, -forward.z, range};
    SetCone(record, light.spotAngle, light.light ? light.light->innerSpotAngle : -1);
  }
  return record;
}

}  // namespace

void VeskoLights::Setup(const Engine::RenderContext& context, RenderingData& renderingData) {
  const LightData& lights = renderingData.lightData;
  const int32_t others = lights.otherLightsCount;
  Engine::CommandBuffer commands;
  if (others >= 1 && renderingData.cameraData.lightCulling == LightCulling::Cluster) {
    _clusters.Setup(commands, renderingData);
  } else if (others >= 1) {
    commands.SetKeyword(Shaders::LightConstants::Keywords::ClassicLight, true);
  }
  NativeUtils::EnsureNativeArray(_table, VeskoRenderPipeline::MaxVisibleLightsCount());
  const LightingMixedType mixed = FillTable(lights);
  Upload(commands);
  if (mixed == LightingMixedType::ShadowMask) commands.SetKeyword(Shaders::GlobalIllumination::ShadowMask, true);
  if (mixed == LightingMixedType::Subtractive) commands.SetKeyword(Shaders::GlobalIllumination::Subtractive, true);
  const ChannelFormat cookie = _cookies.Setup(commands, lights);
  // The offset tells shaders where the other lights begin in the table: a main light and three
  // others give 3 and 1.
  commands.SetGlobalVector(
      Shaders::LightConstants::VisibleLightParams,
      {static_cast<float>(others), static_cast<float>(lights.otherLightIndexOffset), static_cast<float>(cookie), 0});
  context.Run(commands);
}

LightingMixedType VeskoLights::FillTable(const LightData& lights) {
  // One is added for the main light. When there is none, the number of visible lights sets the
  // limit: four others in four visible lights fill 4 records, not 5.
  const size_t filled = std::min(lights.visibleLights.size(), static_cast<size_t>(lights.otherLightsCount) + 1);
  const auto seen = lights.visibleLights.first(filled);
  const std::span<RenderingLight> table = _table.Span();
  std::ranges::transform(seen, table.begin(), &RecordOf);
  // The table still holds the lights of the camera before, so the rest is overwritten with records
  // of kind 99.
  std::ranges::fill(table.subspan(filled), RenderingLight());
  const auto mixed = std::ranges::find_if(seen, &IsPartlyBaked);
  // The cast works by number, so LightingMixedType has to keep its order in step with
  // Engine::LightBaking.
  return mixed == seen.end() ? LightingMixedType::None : static_cast<LightingMixedType>(mixed->light->baking);
}

void VeskoLights::Upload(Engine::CommandBuffer& commands) {
  // Both uploads count in vectors rather than lights: a table of 32 lights makes 192 vectors, or
  // 3072 bytes. The copy below needs RenderingLight to consist of nothing but Vector4 members.
  const int32_t count = _table.Length() * kVectorsOfLight;
  auto& pool = ArrayStack<Vector4>::Global();
  Engine::Array<Vector4> vectors = pool.Get(static_cast<size_t>(count));
  std::memcpy(vectors.Data(), _table.Data(), _table.Span().size_bytes());
  commands.SetGlobalVectors(Shaders::LightConstants::VisibleLightsBuffer, vectors);
  pool.Release(std::move(vectors));
  // Without constant buffers, the array of vectors set above is all that the shaders get.
  if (!GlobalUtils::Device().SupportedConstantBuffer) return;
  NativeUtils::EnsureBuffer(_tableBuffer, sizeof(Vector4), count, Engine::BufferUse::Constants);
  commands.WriteBytes(_tableBuffer, std::as_bytes(_table.Span()));
  commands.SetGlobalConstants(
      Shaders::LightConstants::VisibleLightsCBuffer, _tableBuffer, 0, count * static_cast<int32_t>(sizeof(Vector4)));
}

void VeskoLights::Dispose() {
  NativeUtils::ReleaseNativeArray(_table);
  NativeUtils::ReleaseBuffer(_tableBuffer);
  _clusters.Dispose();
  _cookies.Dispose();
}

}  // namespace Vesko
