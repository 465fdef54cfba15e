/*
 * Grades colours by way of a lookup table that is drawn anew on each run. `Execute` first sends
 * all the grading settings, then draws the table into a temporary strip of `size` slices side by
 * side, and last draws the picture with that table at hand. Both passes read `_LUTParameter` but
 * expect different contents, so the order of the calls matters.
 */
#include "host/render/effects/tone_mapping.h"

#include "host/render/foundation/shader_tables.h"

namespace Vesko {
namespace {

using Shaders::IdOf;

// These are pass numbers of the shader, so the order is fixed.
enum TonePass { ToneMapping, Table };

const RenderTarget kTable("_LUTTexture");

/// How much of each kind of cone's light is left under a warmer or cooler light.
Vector4 WhiteBalance(float temperature, float tint) {
  // With both settings at 0, x is 0.31271 and y about 0.32902, and all three results come out as
  // 1, which leaves the colours alone.
  const float t1 = temperature / 65, t2 = tint / 65;
  // The negative side is twice as steep: 65 moves x by -0.05, but -65 by +0.1.
  const float x = 0.31271f - t1 * (t1 < 0 ? 0.1f : 0.05f);
  const float y = 2.87f * x - 3 * x * x - 0.27509507f + t2 * 0.05f;
  const float X = x / y, Z = (1 - x - y) / y;
  const float l = 0.7328f * X + 0.4296f - 0.1624f * Z;
  const float m = -0.7036f * X + 1.6975f + 0.0061f * Z;
  const float s = 0.0030f * X + 0.0136f + 0.9834f * Z;
  return {0.949237f / l, 1.03542f / m, 1.08728f / s, 0};
}

Vector4 Row(const Engine::Vector3& row) { return {row.x, row.y, row.z, 0}; }

}  // namespace

bool ToneMappingVolume::Setup(CameraData&) {
  return EnsureMaterial(&AdditionalRenderAssets::toneMappingShader) && active && Mode->overrides;
}

void ToneMappingVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                                CameraData& cameraData, bool renderToBackBuffer) {
  static const Engine::Text kSample = "ToneMapping";
  commands.BeginSample(kSample);
  // At most one of the three is on; any other mode leaves them all off.
  commands.SetKeyword("_REINHARD", Mode->GetValue() == ToneMappingMode::Reinhard);
  commands.SetKeyword("_NEUTRAL", Mode->GetValue() == ToneMappingMode::Neutral);
  commands.SetKeyword("_ACES", Mode->GetValue() == ToneMappingMode::ACES);
  // Exposure counts in stops, so 1 doubles and -1 halves the light. Contrast 25 becomes 1.25, a
  // hue shift of 90 becomes 0.25, and saturation -100 becomes 0.
  commands.SetGlobalVector(IdOf("_ColorParams"), {std::exp2(PostExposure->GetValue()), Contrast->GetValue() * 0.01f + 1,
                                                  HueShift->GetValue() / 360, Saturation->GetValue() * 0.01f + 1});
  commands.SetGlobalColor(IdOf("_ColorFilter"), ColorFilter->GetValue());
  commands.SetGlobalVector(IdOf("_WhiteBalanceParams"), WhiteBalance(Temperature->GetValue(), Tint->GetValue()));
  Engine::Color shadows = SplitShadows->GetValue();
  // The balance travels in the alpha of this copy, so the setting itself stays as it was.
  shadows.a = SplitBalance->GetValue() * 0.01f;
  commands.SetGlobalColor(IdOf("_SplitShadows"), shadows);
  commands.SetGlobalColor(IdOf("_SplitHighLights"), SplitHighLights->GetValue());
  commands.SetGlobalVector(IdOf("_ChannelMixerRed"), Row(ChannelMixerRed->GetValue()));
  commands.SetGlobalVector(IdOf("_ChannelMixerGreen"), Row(ChannelMixerGreen->GetValue()));
  commands.SetGlobalVector(IdOf("_ChannelMixerBlue"), Row(ChannelMixerBlue->GetValue()));
  commands.SetGlobalColor(IdOf("_SMHShadows"), SMHShadows->GetValue());
  commands.SetGlobalColor(IdOf("_SMHMidtones"), SMHMidtones->GetValue());
  commands.SetGlobalColor(IdOf("_SMHHighLights"), SMHHighLights->GetValue());
  commands.SetGlobalVector(IdOf("_SMHRange"), {SMHShadowsStart->GetValue(), SMHShadowsEnd->GetValue(),
                                               SMHHighLightsStart->GetValue(), SMHHightLightsEnd->GetValue()});

  // At least 2, because `side - 1` is a divisor below. Size 32 makes a strip of 1024 by 32, and 64
  // one of 4096 by 64.
  const int32_t size = std::clamp(static_cast<int32_t>(LUT->GetValue()), 2, 64);
  const auto side = static_cast<float>(size);
  Engine::RenderTextureSettings settings = cameraData.targetDescriptor;
  settings.width = size * size;
  settings.height = size;
  settings.samples = 1;
  commands.GetTemporary(kTable.ID(), settings, Engine::FilterMode::Bilinear);
  // For drawing the table: size 32 gives half a texel in each direction, 0.5 / 1024 and 0.5 / 32,
  // and the factor 32 / 31.
  commands.SetGlobalVector(IdOf("_LUTParameter"), {side, 0.5f / (side * side), 0.5f / side, side / (side - 1)});
  commands.SetTarget(kTable, Engine::LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, _material, Table);
  // For reading it: size 32 gives 1 / 1024, 1 / 32 and 31. This must stay between the two draws.
  commands.SetGlobalVector(IdOf("_LUTParameter"), {1 / (side * side), 1 / side, side - 1, 0});
  Draw(commands, input, output, ToneMapping, renderToBackBuffer);
  commands.ReleaseTemporary(kTable.ID());
  commands.EndSample(kSample);
}

}  // namespace Vesko
