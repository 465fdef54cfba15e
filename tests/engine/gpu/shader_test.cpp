/*
 * Checks three promises about shaders: what the driver compiled is kept as files and reused, a
 * stage that the device lacks is reported when something draws, and code that only tablets refuse
 * is found from the source alone. The first two tests draw into 4 by 4 targets and judge by the
 * console. The third parses sources and compares line numbers, so it draws nothing.
 */
#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/shader_source.h"
#include "support/console_lines.h"
#include "support/pixels.h"
#include "support/turns.h"

namespace Engine {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// Draws with a shader that nobody knows yet, as after a new start. Returns whether it had to be compiled.
bool CompilesBlue() {
  ConsoleLines console;
  const auto target = std::make_shared<RenderTexture>(4, 4);
  Graphics::Blit(nullptr, target, std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Blue"
pass blue cull=off depth-test=always depth-write=off
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(0.0, 0.0, 1.0, 1.0); }
)")));
  // A program taken from a kept file must also draw correctly, so the pixel is checked as well as
  // the console.
  EXPECT_EQ(PixelOf(target), (Color32{0, 0, 255, 255}));
  return std::ranges::any_of(
      console.Take(), [](const std::string& line) { return line.find("compile Test/Blue") != line.npos; });
}

TEST(Shaders, WhatTheDriverHasCompiledIsKept) {
  const TemporaryFolder folder;
  setenv("NIMBRA_DRAW_TRACE", "1", 1);
  App::Configure({.data = folder.Path()});
  AtomicFile::SetWorkFolder(folder / "unfinished");
  const Text kept = App::TemporaryCachePath() + "/shaders";
  Files::CreateDirectories(kept);
  const auto files = [&] { return Files::List(kept, false); };
  EXPECT_TRUE(CompilesBlue());
  // The file may appear some time after the draw returns, so the second draw waits until it is
  // there.
  ASSERT_TRUE(RunUntil([&] { return files().size() == 1; }));
  EXPECT_FALSE(CompilesBlue());

  const Text file = files().front().path;
  Bytes content = Files::ReadAll(file);
  // Flipping one bit leaves the length as it was, so only the content can give the damage away.
  content[content.Length() / 2] ^= 1;
  Files::WriteAll(file, content.Span());
  EXPECT_TRUE(CompilesBlue()) << "a damaged entry counts as missing";
}

TEST(Shaders, AMissingStageIsToldOnceWhereSomethingDrawsWithIt) {
  setenv("NIMBRA_GPU", "least", 1);
  const auto shader = Shader::Parse(R"(
shader "Test/Blades"
keywords TALL
pass blades cull=off depth-test=always depth-write=off
  vertex fullscreen
  geometry
    layout(triangles) in;
    layout(triangle_strip, max_vertices = 3) out;
    void main() {}
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0); }
)");
  ConsoleLines console;
  shader->Source().Prepare({});
  EXPECT_THAT(console.Take(), IsEmpty()) << "a material that is only loaded draws nothing";
  const auto target = std::make_shared<RenderTexture>(4, 4);
  const auto tall = std::make_shared<Material>(shader);
  tall->EnableKeyword("TALL");
  // The two materials differ in TALL and so ask for two variants of the pass, yet a single error
  // is expected for both.
  for (const auto& material : {std::make_shared<Material>(shader), tall}) Graphics::Blit(nullptr, target, material);
  EXPECT_THAT(console.Take(), ElementsAre("Error: Shader Test/Blades blades can't be compiled.\n"
                                          "Test/Blades:0: The device has no geometry stages."));
}

TEST(Shaders, TabletsRefuseWhatDesktopsOverlook) {
  const auto common = Gpu::ShaderSource::Parse(R"(shader "Test/Common"
common
  float Half(float x) { return x / 2; }
)");
  const auto shader = Gpu::ShaderSource::Parse(R"(shader "Test/Lax"
include "Test/Common"
keywords BRIGHT
pass first
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0); }
pass second
  fragment
    out vec4 pixel;
    void main() {
      pixel = vec4(0.5);
    #ifdef BRIGHT
      pixel *= 2;
    #endif
    }
)");
  // The set drops repeats, such as a mistake met again in another pass or variant, and sorts the
  // rest, which gives ElementsAre a fixed order.
  auto mistakes = [&](const auto& find) {
    std::set<std::string> lines;
    for (const auto& [where, line, message] : shader->MistakesOnTablets(find))
      lines.insert(fmt::format("{}:{}", where, line));
    return lines;
  };
  // GLSL ES doesn't turn an int into a float by itself, so x / 2 and pixel *= 2 are mistakes.
  // Lines count from the shader line as 1, and the one at 14 exists only with BRIGHT.
  EXPECT_THAT(mistakes([&](std::string_view) { return common.get(); }), ElementsAre("Test/Common:3", "Test/Lax:14"));
}

}  // namespace
}  // namespace Engine
