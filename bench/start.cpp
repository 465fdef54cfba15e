#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "plain_gl.h"
#include "support/display.h"

/// Processes from their begin to what they show. Run it from the checkout, after `./nimbra bench` has packed the content.
///
/// - `load`: what the system needs to load the app and its libraries.
/// - `start`: the app until its own start is through.
/// - `quad`: a bare program that makes a context and draws one textured quad.
/// - `shelf`: the app until the first picture of its shelf, by a clock that doesn't wait, so that splash, fades and pauses
///   cost only what they do. The limit is 1.5 times `quad`, and 50 ms.
/// - `splash`: the app in a window, with what an earlier start has kept, until it has shown its splash and ended.
namespace {

constexpr const char* kLoad = "exec build/release/bin/nimbra-app 2>&1";  // says how to use it, and ends
constexpr const char* kStart =
    "exec build/release/bin/nimbra-app --package build/package/base.apk --data build/package/data --frames 5 --debug";
constexpr const char* kQuad = "exec build/release/bin/start_bench --quad";
constexpr const char* kShelf = "exec build/release/bin/taps_bench --shelf 2>&1";
constexpr const char* kSplash =
    "build/release/bin/nimbra-app --package build/play/samples/app.apk --data build/play/bench --frames 2 2>&1; echo "
    "ended";

/// Packs the samples, and lets the app start once with their server.
bool PackSamples() {
  return std::system(
             "mkdir -p build/play && printf 'see Shelf\\nwait 1\\nquit\\n' > build/play/once && "
             "tools/play.sh build/release build/play --data build/play/bench --script build/play/once >&2") == 0;
}

/// Measures until the program says `last`.
void Process(benchmark::State& state, const char* command, const std::string& last) {
  if ((command == kShelf || command == kSplash) && !PackSamples())
    return state.SkipWithError("The samples can't be packed.");
  for (auto _ : state) {
    const auto begin = std::chrono::steady_clock::now();
    FILE* output = popen(command, "r");
    char line[4096];
    bool isThrough = false;
    while (!isThrough && fgets(line, sizeof line, output)) isThrough = std::string(line).starts_with(last);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    while (fgets(line, sizeof line, output)) continue;
    pclose(output);
    if (!isThrough) return state.SkipWithError("The app didn't start.");
  }
}
BENCHMARK_CAPTURE(Process, load, kLoad, "--package")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Process, start, kStart, "AppStartup处理完毕")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Process, quad, kQuad, "drawn")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Process, shelf, kShelf, "drawn")->UseManualTime()->Unit(benchmark::kMillisecond);

void InWindow(benchmark::State& state, const char* command, const std::string& last) {
  const Engine::Display display;  // the measures above run without one
  Process(state, command, last);
}
BENCHMARK_CAPTURE(InWindow, splash, kSplash, "ended")->UseManualTime()->Unit(benchmark::kMillisecond);

int DrawQuad() {
  const uint32_t red = 0xff0000ff;
  PlainGl::Begin(320, 180);
  PlainGl::UsePicture({&red, 1}, 1);
  PlainGl::UseProgram(
      R"(#version 450
      void main() { gl_Position = vec4(gl_VertexID % 2 * 2 - 1, gl_VertexID / 2 * 2 - 1, 0, 1); })",
      R"(#version 450
      layout(binding = 0) uniform sampler2D picture;
      out vec4 color;
      void main() { color = texture(picture, vec2(0.5)); })");
  GLuint vertices;
  glCreateVertexArrays(1, &vertices);
  glBindVertexArray(vertices);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  std::puts(PlainGl::ReadPixel() == red ? "drawn" : "The quad is missing.");
  std::fflush(stdout);
  _exit(0);
}

}  // namespace

int main(int count, char** arguments) {
  if (count == 2 && std::string_view(arguments[1]) == "--quad") return DrawQuad();
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
