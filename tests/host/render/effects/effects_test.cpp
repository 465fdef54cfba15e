/*
 * Renders a small lit scene through the kit's screen effects and checks the pictures by bounds,
 * such as how far they differ from one drawn without the effect. The Effects fixture builds the
 * scene and one shared VolumeProfile; a test puts effects in with Add, changes them with Set and
 * gets pixels from Draw, which also checks the console. Effects stay in the profile, so a test has
 * to switch one off before it looks at the next alone. Further tests compile shader variants,
 * count graphics objects, fill a noise texture and sort on the device. Paths are relative to the
 * working directory.
 */
#include <cstdlib>
#include <random>

#include <epoxy/gl.h>

#include "engine/content/built_in.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/shader_source.h"
#include "host/render/effects/bloom.h"
#include "host/render/effects/blur.h"
#include "host/render/effects/screen_effects.h"
#include "host/render/effects/tone_mapping.h"
#include "host/render/math/bitonic_sort.h"
#include "host/render/pipeline/ambient_occlusion/denoiser.h"
#include "support/built_in_package.h"
#include "support/csharp_checks.h"
#include "support/lit_floor.h"

namespace Vesko {
namespace {

using namespace Engine;

const std::string kKit = "Packages/com.dunmere.vesko/";
constexpr auto kDepthAndVelocity = static_cast<GenerateCameraTexture>(
    static_cast<int32_t>(GenerateCameraTexture::Depth) | static_cast<int32_t>(GenerateCameraTexture::Velocity));

/// The kit's textures, which scripts draw.
std::vector<std::pair<Text, Text>> DrawnTextures() {
  const std::string folder = "content/builtin/" + kKit + "Textures/";
  std::string scripts;
  for (const Files::Entry& file : Files::List(folder, false)) scripts += ViewOf(Files::ReadAll(file.path));
  std::vector<std::pair<Text, Text>> files;
  for (const std::string name :
       {"SMAAArea.png", "SMAASearch.png", "OwenScrambledNoise.png", "RankingTile.png", "ScramblingTile.png"}) {
    // A picture is made by the script named after it, so SMAAArea.png comes from SMAAArea.png.py,
    // which gets the path to write to as its argument.
    const std::string drawn = MadeOnce(scripts, name, [&](const std::string& path) {
      OutputOf(fmt::format("/usr/bin/python3 -B {}{}.py {}", folder, name, path));
    });
    files.emplace_back(fmt::format("assets/builtin/{}Textures/{}", kKit, name), ViewOf(Files::ReadAll(drawn)));
  }
  return files;
}

/// Three boxes on a floor, seen from the front, with everything that the kit's package offers.
class Effects : public LitFloor {
 protected:
  Effects() {
    // Being static, the package is made with the first fixture of the process and kept for the
    // later ones, so its textures aren't gathered again for each test. It has to stand before the
    // Load below, which asks for one of the kit's assets.
    static const BuiltInPackage package(DrawnTextures());
    asset->SetAdditional(BuiltIn::Load<AdditionalRenderAssets>(kKit + "Effects"));
    camera->GetTransform()->SetPosition({0, 5, -14});
    camera->GetTransform()->SetEulerAngles({20, 0, 0});
    camera->orthographic = false;
    camera->fieldOfView = 50;
    camera->farPlane = 60;
    camera->background = {0.1f, 0.2f, 0.4f, 1};
    sun->GetTransform()->SetEulerAngles({50, 30, 0});
    AddBox({-3, 1, 0}, {2, 2, 2}, {1, 0.2f, 0.1f, 1});
    AddBox({0, 1, 2}, {2, 2, 2}, {0.2f, 0.9f, 0.2f, 1});
    AddBox({3, 1, 0}, {2, 2, 2}, {0.2f, 0.4f, 1, 1});
    floor->SharedMaterial()->SetMainColor({0.7f, 0.7f, 0.7f, 1});
    extra = camera->Owner()->AddComponent<VeskoAdditionalCamera>();
    extra->SetSupportedPostProcessing(true);
    auto volume = SceneObject::Create("Volume")->AddComponent<Volume>();
    volume->profile = profile;
  }
  template <class T>
  std::shared_ptr<T> Add() {
    auto effect = std::make_shared<T>();
    profile->Add(effect);
    return effect;
  }
  // The value and its overrides flag are changed together. A test that wants an effect to run with
  // its default sets the flag alone, as ColoursStayUntilSomebodyTurnsThem does.
  template <class P, class T>
  static void Set(const std::shared_ptr<P>& parameter, T value) {
    parameter->SetValue(value);
    parameter->overrides = true;
  }
  // Steps the frames, keeps the last picture under the name and returns its pixels from the top,
  // so that pixel (x, y) is at y * width + x.
  std::vector<Color32> Draw(const std::string& name, int32_t frames = 1) {
    for (int32_t i = 0; i < frames; ++i) Frame::Step(0.02f);
    Keep(name + ".png");
    // Each also accepts an empty list, so silence passes, and a message about rounding is the one
    // kind allowed. Any other message fails the test that drew.
    EXPECT_THAT(console.Take(), testing::Each(testing::HasSubstr("so they are rounded"))) << name;
    const std::vector<Engine::Color32> rows = Picture()->Pixels();
    std::vector<Engine::Color32> pixels;  // the tests count from the top, and the lowest row comes first there
    const int32_t width = Screen::Width();
    // Whole rows are copied from the back, and the order within a row stays. The loop ends
    // properly only if the size is a multiple of the width.
    for (auto end = rows.end(); end != rows.begin(); end -= width) pixels.insert(pixels.end(), end - width, end);
    return pixels;
  }
  /// By how much the pictures differ in a part of the screen, on average, from 0 to 255.
  static float Difference(const std::vector<Color32>& a, const std::vector<Color32>& b) {
    // Alpha is left out. The pixels (10, 20, 30) and (16, 20, 27) differ by 9 / 3 = 3. Both
    // pictures need the same size, as b is read at the indices of a, and they must not be empty,
    // or the division is by zero.
    float sum = 0;
    for (size_t i = 0; i < a.size(); ++i) {
      sum += static_cast<float>(std::abs(a[i].r - b[i].r) + std::abs(a[i].g - b[i].g) + std::abs(a[i].b - b[i].b));
    }
    return sum / 3 / static_cast<float>(a.size());
  }

  std::shared_ptr<VolumeProfile> profile = std::make_shared<VolumeProfile>();
  Ref<VeskoAdditionalCamera> extra;
};

// UsualTablet comes first among the bases, so it is constructed before Effects builds the scene
// and destroyed after the scene is gone.
class EffectsOfUsualTablets : UsualTablet, public Effects {};

/// The average of the picture.
std::array<float, 3> Average(const std::vector<Color32>& picture) {
  std::array<float, 3> sum{};
  for (const Color32& pixel : picture) {
    sum[0] += pixel.r;
    sum[1] += pixel.g;
    sum[2] += pixel.b;
  }
  for (float& part : sum) part /= static_cast<float>(picture.size());
  return sum;
}

/// What is hidden in a rarely used variant would only be found on somebody's device.
TEST_F(EffectsOfUsualTablets, EveryShaderCompilesWithEveryKeyword) {
  for (const auto& file : std::filesystem::recursive_directory_iterator("content/builtin/" + kKit + "Shaders")) {
    if (file.path().extension() != ".shader") continue;
    const std::shared_ptr<Shader> shader = Shader::Parse(ViewOf(Files::ReadAll(file.path().string())));
    // A shader with three keywords is tried in five variants: with none, with each alone and with
    // all three at once. Pairs aren't tried.
    std::vector<std::vector<Text>> variants{{}};
    for (const std::string& keyword : shader->Source().keywords) variants.push_back({keyword});
    variants.emplace_back(shader->Source().keywords.begin(), shader->Source().keywords.end());
    for (size_t pass = 0; pass < shader->Source().passes.size(); ++pass) {
      for (const auto& keywords : variants) {
        EXPECT_TRUE(shader->Source().VariantOf(pass, keywords))
            << file.path() << " " << pass << " " << (keywords.empty() ? "" : keywords.front().String()) << " "
            << testing::PrintToString(console.Take());
      }
    }
  }
}

TEST_F(Effects, LampsGlowAndStayBright) {
  sun->SetEnabled(false);
  Rendering::SetAmbientColor({1, 1, 1, 1});
  floor->SharedMaterial()->SetMainColor({0.05f, 0.05f, 0.05f, 1});
  AddBox({0, 4, -3}, {0.3f, 0.3f, 0.3f}, {1, 1, 1, 1});  // four pixels wide
  const auto plain = Draw("lamp");
  // max_element gives the first of equal maxima, so this is the left end of the lamp's top row.
  // The next row starts 128 further on, the width of the screen, and one pixel before that is
  // outside the lamp.
  const auto lamp = static_cast<size_t>(std::ranges::max_element(plain, {}, &Color32::g) - plain.begin());
  const size_t beside = lamp + 128 - 1;  // to the left of its second row
  ASSERT_EQ(plain[lamp].g, 255);
  auto bloom = Add<BloomVolume>();
  for (BloomVolume::BloomMode mode : {BloomVolume::BloomMode::Additive, BloomVolume::BloomMode::Scattering}) {
    Set(bloom->Mode, mode);
    for (const float intensity : {0.5f, 2.f}) {
      Set(bloom->Intensity, intensity);
      const auto glowing = Draw(fmt::format("bloom{}-{}", static_cast<int>(mode), intensity));
      EXPECT_GT(glowing[beside].g, plain[beside].g + 2);
      for (size_t i = 0; i < plain.size(); ++i) ASSERT_GE(glowing[i].g + 1, plain[i].g) << i;
    }
  }
}

/// Flat ground up to the horizon, as a child sees it.
TEST_F(Effects, OpenGroundKeepsItsLight) {
  Screen::SetSize(256, 144);
  sun->SetEnabled(false);
  Rendering::SetAmbientColor({1, 1, 1, 1});
  floor->GetTransform()->SetLocalScale({400, 1, 400});
  camera->farPlane = 300;
  camera->GetTransform()->SetPosition({0, 1.7f, 10});
  camera->GetTransform()->SetEulerAngles({10, 0, 0});
  extra->SetRequireCameraTextures(kDepthAndVelocity);
  const auto plain = Draw("ground");
  const auto expectLight = [&](const std::string& name) {
    const auto picture = Draw(name, 2);
    int32_t lost = 0;
    // The first 52 of the 144 rows are skipped, as they hold the sky and the horizon. Only the
    // greatest loss counts, and pixels that got brighter don't make up for it.
    for (size_t i = 256 * 52; i < picture.size(); ++i) lost = std::max(lost, plain[i].g - picture[i].g);
    EXPECT_LE(lost, 12) << name << ", of " << int{plain.back().g};
  };
  extra->AO = AmbientOcclusion::SSAO;
  expectLight("ground-ssao");
  extra->AO = AmbientOcclusion::GTAO;
  extra->GTAOConfig.intensity = 1;
  for (const GTAOConfig::Quality quality :
       {GTAOConfig::Quality::Low, GTAOConfig::Quality::Medium, GTAOConfig::Quality::High}) {
    extra->GTAOConfig.quality = quality;
    expectLight(fmt::format("ground-gtao{}", static_cast<int>(quality)));
  }
  extra->AO = AmbientOcclusion::None;
  auto edges = Add<EdgeEffectVolume>();
  for (const int32_t size : {1, 4}) {
    Set(edges->Size, size);
    expectLight(fmt::format("ground-edges{}", size));
  }
}

/// Sizes that can't be halved evenly must leave no strip at an edge.
TEST_F(Effects, AnEvenPictureStaysEven) {
  // 130 halves to 65 and then to no whole number, and 135 is odd from the start, so smaller copies
  // can't cover the picture exactly.
  Screen::SetSize(130, 135);
  // With no layer drawn there is only the background, which is 0.9 * 255 = 229.5 in each colour
  // channel. isEven allows the whole picture to lose about three steps, but its pixels to differ
  // by one only.
  camera->layers = 0;
  camera->background = {0.9f, 0.9f, 0.9f, 1};
  const auto isEven = [&](const std::string& name) {
    const auto picture = Draw(name);
    const auto [darkest, brightest] = std::ranges::minmax(picture, {}, &Color32::g);
    EXPECT_LE(brightest.g - darkest.g, 1) << name;
    EXPECT_GE(darkest.g, 226) << name;
  };
  auto bloom = Add<BloomVolume>();
  Set(bloom->Interations, 4);
  Set(bloom->Threshold, 0.5f);
  for (BloomVolume::BloomMode mode : {BloomVolume::BloomMode::Additive, BloomVolume::BloomMode::Scattering}) {
    Set(bloom->Mode, mode);
    isEven(fmt::format("even-bloom{}", static_cast<int>(mode)));
  }
  bloom->active = false;
  auto blur = Add<BlurVolume>();
  Set(blur->Iterations, 3);
  for (int32_t mode = 4; mode <= 10; ++mode) {
    Set(blur->Mode, static_cast<BlurVolume::BlurMode>(mode));
    isEven(fmt::format("even-blur{}", mode));
  }
}

TEST_F(Effects, ColoursStayUntilSomebodyTurnsThem) {
  const auto plain = Draw("plain");
  auto tones = Add<ToneMappingVolume>();
  // Only the flag is set, so the effect runs with its default mode and must leave the picture
  // nearly as it was.
  tones->Mode->overrides = true;
  EXPECT_LT(Difference(plain, Draw("tones")), 2);
  Set(tones->PostExposure, -1.f);
  const auto dark = Average(Draw("darker")), bright = Average(plain);
  for (size_t i = 0; i < 3; ++i) EXPECT_LT(dark[i], bright[i] * 0.8f);
  Set(tones->PostExposure, 0.f);
  Set(tones->Saturation, -100.f);
  for (const Color32& pixel : Draw("grey")) {
    ASSERT_NEAR(pixel.r, pixel.g, 4);
    ASSERT_NEAR(pixel.g, pixel.b, 4);
  }
  Set(tones->Saturation, 0.f);
  Set(tones->Temperature, 80.f);
  const auto warm = Average(Draw("warm"));
  EXPECT_GT(warm[0] - warm[2], bright[0] - bright[2] + 5);
  Set(tones->Temperature, 0.f);
  for (ToneMappingVolume::ToneMappingMode mode :
       {ToneMappingVolume::ToneMappingMode::Reinhard, ToneMappingVolume::ToneMappingMode::Neutral,
        ToneMappingVolume::ToneMappingMode::ACES}) {
    Set(tones->Mode, mode);
    const auto mapped = Draw(fmt::format("tones{}", static_cast<int>(mode)));
    EXPECT_GT(Difference(plain, mapped), 1);
    EXPECT_GT(Average(mapped)[1], 20);
  }
}

// The bases are constructed in this order, so the device is chosen before Effects makes its first
// object. Bool() below runs the test once with false and once with true.
class EffectsOnDevices : public testing::WithParamInterface<bool>, ChosenDevice, public Effects {
 protected:
  EffectsOnDevices() : ChosenDevice(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Devices, EffectsOnDevices, testing::Bool());

TEST_P(EffectsOnDevices, EachOtherEffectChangesThePictureInItsWay) {
  const auto plain = Draw("plain");
  // Expects a difference between both bounds and then switches off the whole profile. The lower
  // bound shows that the effect ran, the upper that something of the scene is left. An effect that
  // is used again needs active = true first.
  const auto changes = [&](const std::string& name, float least, float most) {
    const auto picture = Draw(name);
    EXPECT_GT(Difference(plain, picture), least) << name;
    EXPECT_LT(Difference(plain, picture), most) << name;
    for (const auto& effect : profile->Effects()) effect->active = false;
    return picture;
  };
  auto edges = Add<EdgeEffectVolume>();
  Set(edges->Size, 1);
  Set(edges->EdgeColor, Color{1, 0, 0, 1});
  changes("edges", 0.3f, 20);

  auto fog = Add<FogVolume>();
  Set(fog->Density, 0.08f);
  Set(fog->FogHeight, 5.f);
  changes("fog", 3, 150);

  auto scanner = Add<ScannerVolume>();
  Set(scanner->ScannerWidth, 1.5f);
  Set(scanner->ScannerRange, 4.f);
  Set(scanner->ScannerFeed, 1.f);
  Set(scanner->ScannerColor, Color{0, 1, 1, 1});
  changes("scanner", 0.3f, 60);
  scanner->active = true;
  extra->SetRequireCameraTextures(GenerateCameraTexture::Normals);
  Set(scanner->WorldSpaceTexture, true);
  Set(scanner->ScannerTexture, asset->Additional()->rankingTile);
  changes("scanner-texture", 0.2f, 60);
  extra->SetRequireCameraTextures(GenerateCameraTexture::None);

  auto world = Add<TheWorldVolume>();
  Set(world->Gray, true);
  Set(world->Radius, 0.f);
  changes("world", 3, 100);
  world->active = true;
  Set(world->Radius, 0.2f);
  Set(world->RimRadius, 0.25f);
  changes("world-bubble", 3, 100);

  auto glitch = Add<GlitchVolume>();
  for (GlitchVolume::Pass mode :
       {GlitchVolume::Pass::ColorSplit, GlitchVolume::Pass::Block, GlitchVolume::Pass::LineBlock,
        GlitchVolume::Pass::LineJitter, GlitchVolume::Pass::AnalogNoise}) {
    glitch->active = true;
    Set(glitch->Mode, mode);
    Set(glitch->Indensity, 0.8f);
    changes(fmt::format("glitch{}", static_cast<int>(mode)), 0.1f, 120);
  }

  auto blur = Add<BlurVolume>();
  for (int32_t mode = 4; mode <= 10; ++mode) {
    blur->active = true;
    Set(blur->Mode, static_cast<BlurVolume::BlurMode>(mode));
    Set(blur->Iterations, 2);
    Set(blur->BlurSize, 2.f);
    changes(fmt::format("blur{}", mode), 0.2f, 40);
  }
  Set(blur->Mode, BlurVolume::BlurMode::GaussianBlur);
  for (BlurVolume::FinalMode mode :
       {BlurVolume::FinalMode::DOF, BlurVolume::FinalMode::TiltShift, BlurVolume::FinalMode::Iris}) {
    blur->active = true;
    Set(blur->Final, mode);
    Set(blur->Start, 5.f);
    Set(blur->End, 14.f);
    const auto picture = changes(fmt::format("focus{}", static_cast<int>(mode)), 1, 40);
    if (mode != BlurVolume::FinalMode::DOF)
      EXPECT_EQ(picture[64 * 128 + 64], plain[64 * 128 + 64]) << "sharp in the middle";
  }

  auto debug = Add<UberDebugVolume>();
  for (UberDebugVolume::DebugPass pass :
       {UberDebugVolume::DebugPass::Depth, UberDebugVolume::DebugPass::Normal, UberDebugVolume::DebugPass::Position}) {
    debug->active = true;
    Set(debug->debugPass, pass);
    Set(debug->positionInvScale, 10.f);
    const auto picture = changes(fmt::format("debug{}", static_cast<int>(pass)), 5, 200);
    if (pass == UberDebugVolume::DebugPass::Normal)
      EXPECT_NEAR(picture[120 * 128 + 64].g, 255, 2) << "the floor faces up";
  }

  auto grain = Add<FlimGrainVolume>();
  Set(grain->EffectTexture, asset->Additional()->owenScrambledNoise);
  Set(grain->Intensity, 0.5f);
  changes("grain", 0.5f, 60);
}

TEST_F(EffectsOfUsualTablets, WhatMovesIsSmeared) {
  extra->SetRequireCameraTextures(kDepthAndVelocity);
  Ref<MeshRenderer> runner = AddBox({-4, 3, -3}, {1, 1, 1}, {1, 1, 0, 1});
  auto blur = Add<MotionBlurVolume>();
  Set(blur->Intensity, 100.f);
  Set(blur->MaxVelocity, 100.f);
  const auto still = Draw("still", 3);
  blur->active = false;
  EXPECT_LT(Difference(still, Draw("sharp")), 1) << "nothing moves";
  blur->active = true;
  // The camera moves once, so the next picture has movement and the one after it, from the same
  // place, has none. Both show the same view, and what differs is the smear.
  camera->GetTransform()->SetPosition({0.6f, 5, -14});
  const auto smeared = Draw("smeared");
  blur->active = false;
  EXPECT_GT(Difference(smeared, Draw("moved")), 0.5f);
}

/// Counts the pixels in which two colours mix at a slanted edge.
TEST_F(Effects, EdgesGetSmooth) {
  const auto mixed = [&](const std::string& name) {
    const auto picture = Draw(name, 2);
    int32_t count = 0;
    for (size_t i = 1; i + 1 < picture.size(); ++i) {
      const int32_t left = picture[i - 1].b, here = picture[i].b, right = picture[i + 1].b;
      // The comparison adds 1 when it holds. Blue values of 200, 120, 60 count: the sides differ
      // by 140, and the middle is 80 and 60 away from them. A hard edge of 200, 200, 60 doesn't,
      // as the middle equals one side.
      count += std::abs(left - right) > 40 && std::abs(left - here) > 8 && std::abs(right - here) > 8;
    }
    return count;
  };
  camera->GetTransform()->SetEulerAngles({20, 0, 17});
  const int32_t rough = mixed("rough");
  extra->SetAAMode(AntiAliasing::FXAA);
  for (FXAA::Quality quality : {FXAA::Quality::Low, FXAA::Quality::Medium, FXAA::Quality::High}) {
    extra->FXAAConfig.fxaaQuality = quality;
    EXPECT_GT(mixed(fmt::format("fxaa{}", static_cast<int>(quality))), rough + 50);
  }
  extra->SetAAMode(AntiAliasing::SMAA);
  for (Quality quality : {Quality::Low, Quality::Medium, Quality::High}) {
    extra->SMAAQuality = quality;
    EXPECT_GT(mixed(fmt::format("smaa{}", static_cast<int>(quality))), rough + 50);
  }
}

TEST_F(EffectsOfUsualTablets, CornersGetLessLight) {
  AddBox({0, 4, 6}, {20, 8, 1}, {0.7f, 0.7f, 0.7f, 1});  // a wall
  sun->SetEnabled(false);
  Rendering::SetAmbientColor({1, 1, 1, 1});  // so that the picture shows how much of the light is left
  extra->SetRequireCameraTextures(kDepthAndVelocity);
  const auto plain = Draw("corner");
  const auto left = [&](const std::vector<Color32>& picture, size_t x, size_t y) {
    float sum = 0;
    // Averages 5 by 5 pixels from (x, y) on, as shares of the plain picture: i = 7 is row 1,
    // column 2. A result of 0.9 means that a tenth of the light is gone. The plain picture must
    // not be black there, as it is the divisor.
    for (size_t i = 0; i < 25; ++i) {
      const size_t at = (y + i / 5) * 128 + x + i % 5;
      sum += static_cast<float>(picture[at].g) / static_cast<float>(plain[at].g) / 25;
    }
    return sum;
  };
  extra->SSAOConfig.radius = 1.5f;
  extra->GTAOConfig.intensity = 1;
  // The guest has the colour of the wall and the floor, so a share below 1 comes from shade and
  // not from its paint.
  const Ref<Transform> guest = AddBox({6, 1, -2}, {2, 2, 2}, {0.7f, 0.7f, 0.7f, 1})->GetTransform();
  for (AmbientOcclusion kind : {AmbientOcclusion::SSAO, AmbientOcclusion::GTAO}) {
    extra->AO = kind;
    // Eight frames give the shade time to build up. Then the guest goes below the floor, and two
    // frames must be enough for its shade to vanish.
    guest->SetPosition({6, 1, -2});
    EXPECT_LT(left(Draw("guest", 8), 118, 70), 0.95f);
    guest->SetPosition({0, -9, 0});
    EXPECT_GT(left(Draw(fmt::format("left{}", static_cast<int>(kind)), 2), 118, 60), 0.98f)
        << "nobody leaves a shade behind";

    const auto shaded = Draw(fmt::format("corner{}", static_cast<int>(kind)), 8);
    EXPECT_GT(left(shaded, 110, 110), 0.95f) << "the open floor";
    EXPECT_GT(left(shaded, 110, 5), 0.95f) << "the open wall";
    EXPECT_LT(left(shaded, 110, 48), 0.91f) << "where they meet, with " << static_cast<int>(kind);
  }

  const TargetName noise(RenderTexture::Borrow(8, 8));
  for (int32_t type = 0; type < 4; ++type) {
    CommandBuffer commands;
    DenoiseUtils::SpatialDenoise(commands, noise, 8, 8, static_cast<DenoiseType>(type));
    EXPECT_EQ(commands.Count() > 0, type < 3) << "there are three filters";
  }
}

TEST_F(Effects, SmallerPicturesAreScaledUp) {
  extra->SetAAMode(AntiAliasing::FXAA);  // without any effect, the picture is only stretched
  const auto plain = Draw("full");
  extra->SetRenderScale(0.5f);
  // The plain stretch at half size is the measure: FSR must come nearer to the full picture than
  // that, while the lower bound shows that something was scaled at all.
  const float stretched = Difference(plain, Draw("stretched"));
  extra->SetRenderScale(1);
  for (AMDFSR mode : {AMDFSR::UltraQuality, AMDFSR::Performance}) {
    extra->SetFSR(mode);
    const auto scaled = Draw(fmt::format("fsr{}", static_cast<int>(mode)));
    EXPECT_GT(Difference(plain, scaled), 0.05f);
    EXPECT_LT(Difference(plain, scaled), stretched);
  }
}

/// The textures, buffers and framebuffers of the graphics device.
int32_t GraphicsObjects() {
  int32_t count = 0;
  // A number may count up to three times, as textures, buffers and framebuffers are named
  // separately. Names that were generated but never bound don't count, and neither do those from
  // 5000 on.
  for (GLuint name = 1; name < 5000; ++name) {
    for (const GLboolean is : {glIsTexture(name), glIsBuffer(name), glIsFramebuffer(name)}) count += is;
  }
  return count;
}

TEST_F(Effects, SwitchingThemAroundLeavesNothingBehind) {
  const std::vector<std::shared_ptr<VolumeEffect>> effects{
      Add<BloomVolume>(), Add<BlurVolume>(), Add<ToneMappingVolume>(), Add<EdgeEffectVolume>(), Add<FogVolume>()};
  extra->SetRequireCameraTextures(kDepthAndVelocity);
  std::mt19937 random(7);
  const auto choose = [&](int32_t count) { return static_cast<int32_t>(random() % static_cast<uint32_t>(count)); };
  const auto play = [&](int32_t frames) {
    for (int32_t i = 0; i < frames; ++i) {
      for (const auto& effect : effects) effect->active = choose(2) == 0;
      extra->SetAAMode(static_cast<AntiAliasing>(choose(3)));
      extra->AO = static_cast<AmbientOcclusion>(choose(3));
      extra->SetMSAA(choose(4) == 0);
      extra->SetRenderScale(choose(2) == 0 ? 1 : 0.5f);
      if (choose(20) == 0) PipelineSettings::SetActive(choose(2) == 0 ? asset : nullptr);
      Frame::Step(0.02f);
    }
    PipelineSettings::SetActive(asset);
    Frame::Step(0.02f);
    return GraphicsObjects();
  };
  // The first run fills the pools, so only growth after it counts. One object left behind every
  // twenty frames would already be 30 more after 600.
  const int32_t before = play(400);
  EXPECT_LE(play(600), before + 10) << "the pool of textures may have got a few more sizes";
}

TEST_F(Effects, CellsFillATexture) {
  EXPECT_FALSE(WorleyNoise::Generate({4, 4}, 8, 1));
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("Worley Noise Uninit")));
  WorleyNoise::Init(ComputeShader::Parse(ShaderText("WorleyNoise.compute")));
  // One cell across is raised to three, so the texture is 3 * 8 = 24 pixels wide and 4 * 8 = 32
  // high.
  const auto noise = WorleyNoise::Generate({1, 4}, 8, 1);
  ASSERT_EQ(noise->Width(), 24) << "three cells at least";
  ASSERT_EQ(noise->Height(), 32);
  RenderTexture::SetActive(noise);
  Texture copy(24, 32);
  copy.ReadTarget({0, 0, 24, 32}, 0, 0);
  const auto [least, most] = std::ranges::minmax(copy.Pixels(), {}, &Color32::r);
  EXPECT_LT(least.r, 40) << "at a cell's point";
  EXPECT_GT(most.r, 120) << "between them";
  // The first and last columns become neighbours when the texture repeats. GetPixel counts from 0
  // to 1, whereas the values above go up to 255.
  for (int32_t y = 0; y < 32; ++y)
    EXPECT_NEAR(copy.GetPixel(0, y).r, copy.GetPixel(23, y).r, 0.14f) << "it can be tiled";
}

TEST_F(Effects, GamesSetThemUpInTheirCode) { RunChecks("tests/host/render/effects/Looks.cs"); }

TEST(BitonicSort, SortsOnTheDeviceAndHere) {
  std::vector<BitonicSort::WeightIndex> pairs;
  std::vector<int32_t> items;
  // 1024 is a power of two, as a plain bitonic network needs. 1009 is prime, so the weights repeat
  // only after 1009 items: i = 1009 gets 0 like i = 0, which makes 15 pairs of equal weights.
  for (int32_t i = 0; i < 1024; ++i) {
    pairs.push_back({static_cast<float>(i * 7919 % 1009), i});
    items.push_back(i);
  }
  const auto shader = ComputeShader::Parse(ShaderText("BitonicSort.compute"));
  for (bool increasing : {true, false}) {
    auto buffer = std::make_shared<GpuBuffer>(1024, static_cast<int32_t>(sizeof(pairs[0])));
    buffer->WriteBytes(std::as_bytes(std::span(pairs)));
    BitonicSort::Sort(buffer, shader, increasing);
    std::vector<BitonicSort::WeightIndex> sorted(pairs.size());
    buffer->ReadBytes(std::as_writable_bytes(std::span(sorted)));
    auto here = pairs;
    auto order = items;
    BitonicSort::Sort(std::span(here), std::span(order), increasing);
    for (size_t i = 0; i < pairs.size(); ++i) {
      // Equal weights may come out in either order, so the indices of both sorts aren't compared.
      // Instead, the device's index has to lead back to an item of that weight.
      ASSERT_EQ(sorted[i].weight, here[i].weight) << i;
      ASSERT_EQ(pairs[static_cast<size_t>(sorted[i].index)].weight, sorted[i].weight);
      ASSERT_EQ(order[i], here[i].index);
    }
  }
}

}  // namespace
}  // namespace Vesko
