/*
 * Draws into small targets and compares the pixels read back with values worked out by hand.
 * Shaders are parsed from text, and work reaches the graphics card either at once through Graphics
 * or recorded in a CommandBuffer and then run. Global values and keywords outlast the test that
 * sets them, so those that would change later pictures are set back. The last tests cover compute
 * buffers, errors in shader files, the limits of meshes and shaders that come from bundles.
 */
#include <gmock/gmock.h>

#include "engine/content/asset_format.h"
#include "engine/content/bundle.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/command_buffer.h"
#include "engine/gpu/graphics.h"
#include "support/console_lines.h"
#include "support/make_archive.h"
#include "support/no_assets.h"
#include "support/pixels.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// One colour over the whole target, by default; with the keyword the texture's.
constexpr std::string_view kFlat = R"(
shader "Test/Flat"
keywords TEXTURED
property _Color color 0 0 1 1
property _Steps int 0
pass flat cull=off depth-test=always depth-write=off
  fragment
    uniform vec4 _Color;
    uniform int _Steps;
    uniform ivec4 _Packed;
    uniform sampler2D _MainTex;
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = _Color + vec4(0, float(_Steps) / 255.0, float(_Packed.y) / 255.0, 0);
    #ifdef TEXTURED
      pixel = texture(_MainTex, uv);
    #endif
    }
pass second pipeline-less=1
)";

// Leaves out the text from "pass second" on, so only the first pass is parsed. The shader is made
// once and shared by the tests, each of which puts its own material on it.
std::shared_ptr<Shader> Flat() {
  static const auto shader = Shader::Parse(kFlat.substr(0, kFlat.find("pass second")));
  return shader;
}

TEST(Drawing, AShaderReadsTheMaterialThenTheGlobalsThenItsDefaults) {
  auto target = std::make_shared<RenderTexture>(8, 8);
  auto material = std::make_shared<Material>(Flat());
  Graphics::Blit(nullptr, target, material);
  EXPECT_EQ(PixelOf(target), (Color32{0, 0, 255, 255})) << "the shader's default";
  // A global value beats the default in the shader's file. The steps are added to green as 7 /
  // 255, which reads back as 7.
  Graphics::SetGlobalColor(Shader::PropertyId("_Color"), {0, 0, 0, 1});
  Graphics::SetGlobalInt(Shader::PropertyId("_Steps"), 7);
  Graphics::Blit(nullptr, target, material);
  EXPECT_EQ(PixelOf(target), (Color32{0, 7, 0, 255})) << "the globals";
  material->SetColor("_Color", {1, 0, 0, 1});
  // Carries the four integers as the bits of floats, and the shader reads the same bits as ivec4,
  // where y is 9. Converting the numbers instead would lose them.
  material->SetVector("_Packed", std::bit_cast<Vector4>(std::array{1, 9, 3, 4}));
  Graphics::Blit(nullptr, target, material);
  EXPECT_EQ(PixelOf(target), (Color32{255, 7, 9, 255})) << "the material, and integers by their bits";
  EXPECT_TRUE(material->HasProperty("_Color"));
  EXPECT_FALSE(material->HasProperty("_Colour"));
  // The global would otherwise go on adding 7 to green wherever Flat() is drawn by a material
  // without steps of its own.
  Graphics::SetGlobalInt(Shader::PropertyId("_Steps"), 0);
}

TEST(Drawing, ATargetCanMakeItsMipmaps) {
  auto large = std::make_shared<RenderTexture>(RenderTextureSettings{.width = 64, .height = 64, .makesMipmaps = true});
  auto small = std::make_shared<RenderTexture>(1, 1);
  auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Half"
pass half cull=off depth-test=always depth-write=off
  fragment
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(fract(uv.x * 32.0) < 0.5 ? 1.0 : 0.0, 0.0, 0.0, 1.0); }
)"));
  // Over 64 pixels uv.x * 32 runs through 32 periods of two pixels each, so red and black take
  // turns.
  Graphics::Blit(nullptr, large, material);  // columns of red and black
  // One pixel has to stand for all 64 columns. Half of them are red, so it should come out near
  // 128; reading only the full-size picture would hit single columns and give 0 or 255.
  Graphics::Blit(large, small);
  EXPECT_NEAR(PixelOf(small).r, 128, 1) << "seen from afar they melt";
}

TEST(Drawing, PixelsAreReadOnceTheyAreDrawn) {
  const auto picture = std::make_shared<RenderTexture>(32, 32), large = std::make_shared<RenderTexture>(2048, 2048);
  // Three different colours, so that a pixel left from the round before can't pass for the new
  // one.
  for (const Color& color : {Color{1, 0, 0, 1}, Color{0, 1, 0, 1}, Color{0, 0, 1, 1}}) {
    // Keeps the graphics card busy, so the small picture is probably not finished when its pixel
    // is asked for. Reading has to wait for the drawing.
    Graphics::Blit(picture, large);  // takes a while
    Graphics::Blit(PictureOf(color), picture);
    Graphics::Blit(nullptr, large);
    EXPECT_EQ(PixelOf(picture), ToColor32(color));
  }
}

TEST(Drawing, MipmapsFollowWhatAKernelWrites) {
  const auto large = std::make_shared<RenderTexture>(
      RenderTextureSettings{.width = 8, .height = 8, .makesMipmaps = true, .randomWrites = true});
  const auto small = std::make_shared<RenderTexture>(1, 1);
  const auto fill = ComputeShader::Parse(R"(
shader "Test/Fill"
kernel Fill
  layout(local_size_x = 8, local_size_y = 8) in;
  layout(rgba8, binding = 0) writeonly uniform highp image2D _Filled;
  uniform float _Grey;
  void main() { imageStore(_Filled, ivec2(gl_GlobalInvocationID.xy), vec4(_Grey)); }
)");
  // The second round writes black over white. Smaller versions left from the first round would
  // still give 255.
  for (const float grey : {1.f, 0.f}) {
    CommandBuffer commands;
    commands.SetComputeFloats(fill, Shader::PropertyId("_Grey"), {grey});
    commands.SetComputeTexture(fill, 0, Shader::PropertyId("_Filled"), TargetName(large));
    // One group of 8 by 8 covers the whole target.
    commands.Dispatch(fill, 0, 1, 1, 1);
    commands.Run();
    Graphics::Blit(large, small);
    EXPECT_EQ(PixelOf(small).r, grey * 255);
  }
}

TEST(Drawing, WhatIsPaintedOnAPartIsInEverySmallerVersion) {
  // Sizes that don't halve evenly: 90, 45, 22, 11, 5, 2, 1 and 61, 30, 15, 7, 3, 1, 1. Pixels of a
  // smaller version then don't always stand for exactly two by two, and this is where an update of
  // only a part could go wrong at its edges.
  constexpr int32_t kWidth = 90, kHeight = 61;
  // Repeats after 11, 5 and 3 pixels in the three colours, so neighbours differ and a misplaced
  // pixel changes the result.
  const auto noise = [](int32_t i) { return Color{float(i * 7 % 11) / 10, float(i % 5) / 4, float(i % 3) / 2, 1}; };
  Texture drawn(kWidth, kHeight);
  for (int32_t i = 0; i < kWidth * kHeight; ++i) drawn.SetPixel(i % kWidth, i / kWidth, noise(i));

  const auto painted = Texture::Decode(drawn.ToPng());
  // Draws both pictures at the size of each smaller version and compares all pixels. The fresh one
  // was just decoded, so its smaller versions come from the whole picture, while those of the
  // painted one have been changed step by step.
  const auto expectLike = [&](const std::shared_ptr<Texture>& fresh) {
    for (int32_t width = kWidth, height = kHeight; width > 0; width /= 2, height = std::max(height / 2, 1)) {
      const auto seen = [&](const std::shared_ptr<Texture>& picture) {
        const auto small = std::make_shared<RenderTexture>(width, height);
        Graphics::Blit(picture, small);
        // ReadTarget takes its pixels from the active target, so this has to come first.
        RenderTexture::SetActive(small);
        Texture copy(width, height);
        copy.ReadTarget({0, 0, float(width), float(height)}, 0, 0);
        return copy.Pixels();
      };
      EXPECT_EQ(seen(painted), seen(fresh)) << width;
    }
  };
  expectLike(Texture::Decode(drawn.ToPng()));
  // Touches the first row, the last one and some between. For 17 that is a single pixel at (17,
  // 17) and a block of 40 by 2 at (3, 8), hence 80 colours, with one Apply for both.
  for (const int32_t row : {0, 17, kHeight - 1, 30}) {
    painted->SetPixel(row, row, {1, 1, 1, 1});
    painted->SetPixels(3, row / 2, 40, 2, Array<Color>(std::vector<Color>(80, noise(row))));
    painted->Apply();
    expectLike(Texture::Decode(painted->ToPng()));
  }
}

TEST(Drawing, PicturesFromFilesMeltWhereTheyAreSmall) {
  Texture drawn(64, 64);  // every fourth column is white, and what lies between can't be seen
  for (int32_t y = 0; y < 64; ++y) {
    for (int32_t x = 0; x < 64; x += 4) drawn.SetPixel(x, y, {1, 1, 1, 1});
  }
  const auto small = std::make_shared<RenderTexture>(1, 1);
  // Shrinks 64 by 64 to a single pixel. A plain mean would mix the colour of the invisible columns
  // into the white and darken it to a quarter as well, so colours have to be weighted by their
  // cover.
  Graphics::Blit(Texture::Decode(drawn.ToPng()), small);
  EXPECT_EQ(PixelOf(small), (Color32{255, 255, 255, 64})) << "its colour stays, and it covers a quarter";

  // Runs the importer for textures as for a real asset: decode gets the file with its settings,
  // and finish turns the result into the texture. The settings give the picture a border, which
  // makes it a frame.
  const auto frame =
      AssetFormat::Find("frame.png", TypeOf<Texture>())
          ->decode({"frame.png", drawn.ToPng(), BytesOf(R"({"border": [8, 8, 8, 8]})")})
          .finish(NoAssets())
          .As<std::shared_ptr<Texture>>();
  const auto flat = std::make_shared<RenderTexture>(64, 1);
  // The width stays 64 and only the height shrinks, from 64 to 1. A smaller version chosen for the
  // height would blur the columns into a quarter everywhere; instead column 0 stays solid and
  // column 2 empty.
  Graphics::Blit(frame, flat);
  EXPECT_EQ(PixelOf(flat, 0, 0).a, 255) << "the sides of a frame stay sharp when it is squeezed in one direction";
  EXPECT_EQ(PixelOf(flat, 2, 0).a, 0);
}

TEST(Drawing, ShadersKnowTheirTargetAndTheirObject) {
  const auto place = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Place"
pass place cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(gl_FragCoord.xy * _ScreenSize.zw, (_ToLocal * vec4(0.0, 0.0, 0.0, 1.0)).x, 1.0); }
)"));
  const auto small = std::make_shared<RenderTexture>(4, 4), large = std::make_shared<RenderTexture>(64, 64);
  CommandBuffer commands;
  // This target is left again before anything is drawn. It is here so that the size of the first
  // target would show if the shader still got it.
  commands.SetTarget(TargetName(large));
  commands.SetViewProjection(Matrix4x4::Identity(), Matrix4x4::Identity());
  commands.SetTarget(TargetName(small));
  // The fullscreen vertex stage covers the target wherever the object stands, so the shift to -1
  // only shows in _ToLocal.
  commands.DrawMesh(Mesh::Quad(), Matrix4x4::Translate({-1, 0, 0}), place);
  commands.Run();
  // The middle of pixel 3 is 3.5, and 3.5 / 4 * 255 is about 223. With the size of the large
  // target it would be about 14.
  EXPECT_NEAR(PixelOf(small, 3, 1).r, 223, 1);
  EXPECT_EQ(PixelOf(small, 3, 1).b, 255) << "the origin lies one to the right of the object";
}

TEST(Drawing, AKeywordMakesAVariantAndTexturesStandUpright) {
  auto picture = std::make_shared<Texture>(2, 2);
  // Without blending between pixels the four colours stay pure when enlarged.
  picture->SetFilter(FilterMode::Point);
  // Colours go row by row from row 0: red and green, then blue and white. An upside-down copy
  // would swap red with blue.
  picture->SetPixels(0, 0, 2, 2, {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}});
  auto target = std::make_shared<RenderTexture>(4, 4);
  auto material = std::make_shared<Material>(Flat());
  material->EnableKeyword("TEXTURED");
  // Once with the shader's own texture lookup and once with the plain copy, which must agree on
  // which way is up.
  for (bool copies : {false, true}) {
    Graphics::Blit(picture, target, copies ? nullptr : material);
    EXPECT_EQ(PixelOf(target, 0, 0), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(PixelOf(target, 3, 0), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(PixelOf(target, 0, 3), (Color32{0, 0, 255, 255}));
  }
  material->DisableKeyword("TEXTURED");
  material->SetTexture("_MainTex", picture);
  // The material's own keyword is off by now, so only the global one can choose the variant with
  // the texture.
  Graphics::SetKeyword("TEXTURED", true);
  Graphics::Blit(picture, target, material);
  EXPECT_EQ(PixelOf(target, 3, 0), (Color32{0, 255, 0, 255})) << "global keywords count for all";
  // Left on, it would give the textured variant to all later drawings with Flat().
  Graphics::SetKeyword("TEXTURED", false);
}

TEST(Drawing, ACommandBufferRunsAgainAndAgain) {
  const int32_t temporary = Shader::PropertyId("_Temporary");
  auto target = std::make_shared<RenderTexture>(4, 4, 24);
  auto material = std::make_shared<Material>(Flat());
  material->SetColor("_Color", {0, 1, 0, 1});
  CommandBuffer commands("Test");
  commands.GetTemporary(temporary, {.width = 4, .height = 4});
  commands.SetTarget(TargetName(temporary));
  commands.ClearTarget(false, true, {1, 0, 0, 1});
  // Limits drawing to the left half of the red target. The quad scaled by 2 fills the viewport, so
  // columns 0 and 1 turn green while 2 and 3 stay red.
  commands.SetViewport({0, 0, 2, 4});
  commands.SetViewProjection(Matrix4x4::Identity(), Matrix4x4::Identity());
  commands.DrawMesh(Mesh::Quad(), Matrix4x4::Scale({2, 2, 2}), material);
  // The temporary target has to be copied before its release, as its name no longer leads to a
  // texture afterwards.
  commands.Blit(TargetName(temporary), TargetName(target));
  commands.ReleaseTemporary(temporary);
  // Running leaves the recorded commands in place, and the second run has to get its temporary
  // target anew.
  for (int i = 0; i < 2; ++i) {
    commands.Run();
    EXPECT_EQ(PixelOf(target, 0, 0), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(PixelOf(target, 3, 0), (Color32{255, 0, 0, 255}));
    // Touches the material between the runs without changing its look, so the pixels must come out
    // the same.
    material->SetColor("_Color", {0, 1, 0, 1});
  }
  EXPECT_FALSE(Graphics::GetGlobalTexture(temporary));
}

TEST(Drawing, CopiesOfAMeshAreDrawnTogether) {
  constexpr int32_t kCopies = 300;  // more than one draw takes
  auto target = std::make_shared<RenderTexture>(kCopies, 1);
  auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Copies"
pass copies cull=off depth-test=always depth-write=off
  vertex
    flat out vec4 shade;
    void main() {
      shade = vec4(_Instance % 256, _Instance / 256, gl_InstanceID % 256, 255) / 255.0;
      gl_Position = _ToWorld * vec4(inPosition.xyz, 1.0);
    }
  fragment
    flat in vec4 shade; out vec4 pixel;
    void main() { pixel = shade; }
)"));
  Array<Matrix4x4> places(kCopies);  // each covers a pixel
  for (int32_t i = 0; i < kCopies; ++i) {
    const float width = 2.f / kCopies;
    // The target spans -1 to 1, so a pixel is 2 / 300 wide and copy i is centred on pixel i. Copy
    // 0 lies at about -0.997. The height of 2 covers the single row.
    places[static_cast<size_t>(i)] =
        Matrix4x4::Place({(static_cast<float>(i) + 0.5f) * width - 1, 0, 0}, {}, {width, 2, 1});
  }
  CommandBuffer commands("Copies");
  commands.SetTarget(TargetName(target));
  commands.DrawMeshInstanced(Mesh::Quad(), places, kCopies, material);
  // Drawn over copy 7, whose pixel would otherwise read 7 in red and blue. A mesh drawn alone has
  // the number 0.
  commands.DrawMesh(Mesh::Quad(), places[7], material);
  commands.Run();
  EXPECT_EQ(PixelOf(target, 7, 0), (Color32{0, 0, 0, 255})) << "a mesh alone";
  EXPECT_EQ(PixelOf(target, 200, 0), (Color32{200, 0, 200, 255}));
  // 299 is 256 + 43, so red shows 43 and green 1. The number of a copy has to count on through the
  // draws and not start again with each.
  EXPECT_EQ(PixelOf(target, 299, 0), (Color32{43, 1, 43, 255})) << "in the second draw";
}

TEST(Drawing, MirroredCopiesShowTheirFronts) {
  const auto target = std::make_shared<RenderTexture>(2, 1);
  const auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Front"
pass front depth-test=always depth-write=off
  vertex
    void main() { gl_Position = _ToWorld * vec4(inPosition.xyz, 1.0); }
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0); }
)"));
  // The scale of -1 mirrors the second copy and so reverses the order in which its corners are
  // seen. Unless that is made up for, the culling takes its front for a back and its pixel stays
  // black. Each copy covers one of the two pixels.
  const Array<Matrix4x4> places{
      Matrix4x4::Place({-0.5f, 0, 0}, {}, {1, 2, 1}), Matrix4x4::Place({0.5f, 0, 0}, {}, {-1, 2, 1})};
  CommandBuffer commands;
  commands.SetTarget(TargetName(target));
  commands.ClearTarget(true, true, {0, 0, 0, 1});
  commands.DrawMeshInstanced(Mesh::Quad(), places, 2, material);
  commands.Run();
  EXPECT_EQ(PixelOf(target, 0, 0).r, 255);
  EXPECT_EQ(PixelOf(target, 1, 0).r, 255);
}

TEST(Drawing, DepthHidesWhatLiesBehindAndFacesAreSeenFromOneSide) {
  // The pass sets neither culling nor depth test, so what is checked here are the defaults.
  auto shader = Shader::Parse(R"(
shader "Test/Solid"
pass solid
  fragment
    uniform vec4 _Color;
    out vec4 pixel;
    void main() { pixel = _Color; }
)");
  auto red = std::make_shared<Material>(shader), green = std::make_shared<Material>(shader);
  red->SetMainColor({1, 0, 0, 1});
  green->SetMainColor({0, 1, 0, 1});
  // With 4 samples the target has to be resolved before its pixels can be read, which the Blit
  // into a plain target does. One sample takes the same way.
  for (int32_t samples : {1, 4}) {
    auto target = std::make_shared<RenderTexture>(
        RenderTextureSettings{.width = 8, .height = 8, .depthBits = 24, .samples = samples});
    CommandBuffer commands;
    commands.SetTarget(TargetName(target));
    commands.ClearTarget(true, true, {0, 0, 1, 1});
    // The view looks along -z, so a quad at z = 5 of the world lies 5 before it.
    commands.SetViewProjection(Matrix4x4::Scale({1, 1, -1}), Matrix4x4::Orthographic(-1, 1, -1, 1, 0.1f, 10));
    // The nearer quad is drawn first and the farther one after it. Without the depth test red
    // would cover green.
    commands.DrawMesh(Mesh::Quad(), Matrix4x4::Place({0, 0, 2}, {}, {4, 4, 1}), green);
    commands.DrawMesh(Mesh::Quad(), Matrix4x4::Place({0, 0, 5}, {}, {4, 4, 1}), red);
    commands.Run();
    auto resolved = std::make_shared<RenderTexture>(8, 8);
    Graphics::Blit(target, resolved);
    EXPECT_EQ(PixelOf(resolved, 4, 4), (Color32{0, 255, 0, 255})) << samples;

    commands.Clear();
    commands.SetTarget(TargetName(target));
    commands.ClearTarget(true, true, {0, 0, 1, 1});
    // Half a turn about the upright axis shows the quad from behind. It is left out, so the blue
    // of the clearing remains.
    commands.DrawMesh(Mesh::Quad(), Matrix4x4::Place({0, 0, 2}, Quaternion::Euler(0, 180, 0), {4, 4, 1}), green);
    commands.Run();
    Graphics::Blit(target, resolved);
    EXPECT_EQ(PixelOf(resolved, 4, 4), (Color32{0, 0, 255, 255})) << "its back isn't drawn";
  }
}

TEST(Drawing, DepthsHideWhateverTheyCameFrom) {
  // The pane is tested against the depths but writes none, so one drawing can't influence the next
  // through them.
  const auto red = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Pane"
pass pane depth-write=off
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0, 0.0, 0.0, 1.0); }
)"));
  const auto picture = std::make_shared<RenderTexture>(8, 8);
  // Their colour format is itself a depth format, so they can be given as the depths of another
  // target or cleared and copied on their own.
  const auto depths = std::make_shared<RenderTexture>(8, 8, 0, PixelFormat::Depth32Float),
             near = std::make_shared<RenderTexture>(8, 8, 0, PixelFormat::Depth32Float);
  // Draws the red pane over a cleared picture, with the depths loaded in the given way, and tells
  // whether it came through.
  const auto shows = [&](LoadAction load) {
    CommandBuffer commands;
    commands.SetTarget(TargetName(picture), TargetName(depths), LoadAction::Clear, load);
    commands.SetViewProjection(Matrix4x4::Scale({1, 1, -1}), Matrix4x4::Orthographic(-1, 1, -1, 1, 0.1f, 10));
    commands.DrawMesh(Mesh::Quad(), Matrix4x4::Place({0, 0, 5}, {}, {4, 4, 1}), red);
    commands.Run();
    return PixelOf(picture, 4, 4).r == 255;
  };
  EXPECT_TRUE(shows(LoadAction::Clear));
  CommandBuffer commands;
  commands.SetTarget(TargetName(near));
  // Clears only the depths, to 0.2. The pane lies 5 away between 0.1 and 10, which makes (5 - 0.1)
  // / 9.9, about 0.49, so it is behind and gets hidden once these depths are copied.
  commands.ClearTarget(true, false, {}, 0.2f);
  commands.CopyTexture(TargetName(near), TargetName(depths));
  commands.Run();
  EXPECT_FALSE(shows(LoadAction::Load)) << "the copied ones are nearer";
  // The 0.2 is still in the texture from the copy. Drawing without care for the old depths must
  // act as if they had been cleared, not use them by chance.
  EXPECT_TRUE(shows(LoadAction::DontCare)) << "what nobody needs hides nothing";
}

TEST(Drawing, ShadersGetValuesOfEveryKind) {
  const auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Kinds"
pass kinds cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform mat2 _Small; uniform mat3 _Turn; uniform mat4x3 _Place;
    uniform sampler2D _Many[2];
    out vec4 pixel;
    void main() {
      float red = _Small[1].y, green = (_Turn * vec3(0.0, 0.0, 1.0)).y, blue = _Place[3].z;
      pixel = vec4(red, green, blue, 1.0) * texture(_Many[0], vec2(0.5)) + texture(_Many[1], vec2(0.5));
    }
)"));
  // The first digit is the row, the second the column, while shaders name the column first. So m11
  // is _Small[1].y and m12 is what _Turn makes of the z axis in y: 0.2 * 255 = 51 and 0.4 * 255 =
  // 102. Blue comes from the second texture, as the first one has none.
  Matrix4x4 matrix;
  matrix.m11 = 0.2f;
  matrix.m12 = 0.4f;
  matrix.m23 = 0.6f;
  for (const char* name : {"_Small", "_Turn", "_Place"}) material->SetMatrix(name, matrix);
  // The bare name means element 0 of the array, and later elements are named with their index.
  material->SetTexture("_Many", PictureOf({1, 1, 0, 1}));
  material->SetTexture("_Many[1]", PictureOf({0, 0, 1, 1}));
  const auto target = std::make_shared<RenderTexture>(4, 4);
  Graphics::Blit(nullptr, target, material);
  EXPECT_EQ(PixelOf(target), (Color32{51, 102, 255, 255}));
  // The four numbers fill the two columns one after the other, so the last one lands in
  // _Small[1].y: 0.8 * 255 = 204.
  material->SetVector("_Small", {0, 0, 0, 0.8f});
  Graphics::Blit(nullptr, target, material);
  EXPECT_EQ(PixelOf(target).r, 204) << "a vector holds all of a small matrix";
}

TEST(Drawing, ComputeShadersWriteBuffers) {
  auto shader = ComputeShader::Parse(R"(
shader "Test/Double"
kernel Double
  layout(local_size_x = 4) in;
  layout(std430) buffer _Values { float values[]; };
  uniform float _By;
  void main() { values[gl_GlobalInvocationID.x] *= _By; }
)");
  // Four elements of four bytes each, room for exactly the four floats written next.
  auto buffer = std::make_shared<GpuBuffer>(4, 4);
  buffer->Write({1, 2, 3, 4});
  CommandBuffer commands;
  commands.SetComputeFloats(shader, Shader::PropertyId("_By"), {3});
  commands.SetComputeBuffer(shader, 0, Shader::PropertyId("_Values"), buffer);
  // One group has local size 4, so a single group reaches each of the values once.
  commands.Dispatch(shader, shader->FindKernel("Double"), 1, 1, 1);
  commands.Run();
  std::array<float, 4> values;
  buffer->ReadBytes(std::as_writable_bytes(std::span(values)));
  EXPECT_THAT(values, ElementsAre(3, 6, 9, 12));
  buffer->Dispose();
  EXPECT_THROW(buffer->Write({1}), ObjectDisposedException);
  EXPECT_THROW(shader->FindKernel("Triple"), ArgumentException);
}

TEST(Shader, ABrokenFileIsAnErrorWithItsLine) {
  // Pairs of a text and what the message has to contain. An empty file has no line to blame, so
  // there the missing pass is named.
  for (const auto& [text, line] :
       {std::pair("shader \"A\"\npast x\n", "line 2"),
        {"pass a cull=sideways\n", "line 1"},
        {"shader \"A\"\nproperty _X number 1\npass p\n", "line 2"},
        {"", "no pass"}}) {
    try {
      Shader::Parse(text);
      // Reached only when Parse accepts the text, which is the failure.
      ADD_FAILURE() << text;
    } catch (const FormatException& error) {
      EXPECT_THAT(error.Message().String(), HasSubstr(line));
    }
  }
  ConsoleLines console;
  // Faulty shader code in a well-formed file doesn't throw. The shader exists but isn't supported,
  // and the console gets one message with the names of shader and pass. The console has to be
  // listening before the parsing starts.
  EXPECT_FALSE(Shader::Parse("shader \"Bad\"\npass p\n  fragment\n    void main() { nonsense; }\n")->IsSupported());
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Shader Bad p")));
}

TEST(Mesh, RefusesWhatLeadsBeyondItsVertices) {
  auto mesh = std::make_shared<Mesh>();
  mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
  // Three vertices have the indices 0 to 2, so 3 is the first one outside. The refused calls come
  // before the valid triangles, which must work all the same.
  EXPECT_THROW(mesh->SetTriangles({0, 1, 3}), ArgumentException);
  EXPECT_THROW(mesh->SetUv({{0, 0}}), ArgumentException);
  mesh->SetTriangles({0, 1, 2});
  mesh->RecalculateNormals();
  // The corners run clockwise when seen from -z, and that side is the front: (0, 1, 0) x (1, 0, 0)
  // = (0, 0, -1).
  EXPECT_EQ(mesh->Normals()[0], (Vector3{0, 0, -1}));
  EXPECT_EQ(mesh->Bounds(), Bounds::FromCorners({0, 0, 0}, {1, 1, 0}));

  // Three floats and four bytes make 16 bytes a vertex, the same as Raw below, whose members leave
  // no gap. The layout and the struct must change together.
  mesh->SetVertexLayout(2, {{VertexAttribute::Position}, {VertexAttribute::Uv0, VertexFormat::UNorm8, 4}});
  struct Raw {
    float position[3];
    uint8_t uv[4];
  };
  const Raw raw[] = {{{1, 2, 3}, {0, 255, 0, 0}}, {{4, 5, 6}, {255, 0, 0, 0}}};
  mesh->WriteVertices(std::as_bytes(std::span(raw)), 0);
  EXPECT_EQ(mesh->Vertices()[1], (Vector3{4, 5, 6}));
  // Bytes are read as fractions of 255, so 0 and 255 come back as 0 and 1.
  EXPECT_EQ(mesh->Uv()[0], (Vector2{0, 1}));
  // The data fills both vertices exactly, so starting any later would run beyond the end.
  EXPECT_THROW(mesh->WriteVertices(std::as_bytes(std::span(raw)), 1), ArgumentOutOfRangeException);
}

TEST(Shaders, EachGameFindsItsOwn) {
  const TemporaryFolder folder;
  // Both archives hold a shader of the same name, but its pass is called after the game, so
  // FindPass tells which one was found. The second file name is in capitals and must be recognised
  // as well.
  for (const auto& [game, file] : {std::pair("first", "glow.shader"), {"second", "GLOW.SHADER"}}) {
    const Text path = folder / game;
    MakeArchive(path, {{file, fmt::format("shader \"Game/Glow\"\npass {}\n  fragment\n", game)}});
    const auto bundle = Bundle::Open(path);
    // In the second round the shader of the first game can still be found by this name, and the
    // newly opened bundle has to win over it.
    const auto shader = Shader::Find("Game/Glow");
    ASSERT_TRUE(shader);
    EXPECT_EQ(shader->FindPass(game), 0);
    bundle->Unload(false);
    // Unloading the bundle this way leaves its shader in place.
    EXPECT_EQ(Shader::Find("Game/Glow"), shader) << "others may include it";
  }
}

}  // namespace
}  // namespace Engine
