#include <chrono>
#include <cstdio>
#include <string_view>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "engine/gpu/screen.h"
#include "engine/gpu/screen_picture.h"
#include "engine/hot/domain.h"
#include "host/launch/samples_app.h"
#include "shell_screens/drawn_screens.h"

/// How long a child waits for a game that is installed, beyond fades and pauses: the clock doesn't wait here. The limit is
/// 50 ms. `frames` were drawn meanwhile. Run it from the checkout.
namespace App::Launcher {
namespace {

template <class F>
int64_t Hurry(F isDone) {
  const int64_t first = Frame::Count();
  while (!isDone()) {
    Frame::Step(0.1f);
    MainThread::WaitForPost(0.0002);
  }
  return Frame::Count() - first;
}

/// Whether the sub-app's first scene is seen. The loading view may still be fading.
bool Shows(std::string_view id) {
  const SubAppPtr running = SubAppSystem::Running();
  return running && running->Id() == id && running->State() == SubApp::StateValue::Running;
}

void TapToFirstPicture(benchmark::State& state) {
  Screen::SetSize(320, 180);  // a child's device draws fast
  SamplesApp app({"bubbles"});
  app.Visit("bubbles");
  int64_t frames = 0;
  for (auto _ : state) {
    const auto begin = std::chrono::steady_clock::now();
    SubAppSystem::Launch("bubbles");
    frames = Hurry([] { return Shows("bubbles"); });
    Frame::Step(0.1f);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    Hurry([] { return !Switch::HasSession(); });
    StartingApp::Press(Key::Escape);
    Hurry([] { return Shows("main") && !Switch::HasSession(); });
    app.Console().Take();
  }
  state.counters["frames"] = static_cast<double>(frames);
}
// In one go, since a process can start the app only once.
BENCHMARK(TapToFirstPicture)->Iterations(30)->UseManualTime()->Unit(benchmark::kMillisecond);

/// For `start_bench`, which has packed the samples.
int ShowShelf() {
  ScreenPicture::Prepare();
  Hot::Domain::Prepare();
  Engine::App::Configure({.package = "build/play/samples/app.apk", .data = "build/play/bench"});
  Native::Install(std::make_shared<Shell::DeviceShell>());
  Shell::IScreens::Install(std::make_shared<Shell::DrawnScreens>());
  Screen::SetSize(320, 180);
  const ManualClock clock;
  const auto loading = SceneLoading::LoadAsync("__Launch__");
  Hurry([&] { return loading->IsDone(); });
  Lumora::Corla::AppStartupSystem::StartProcess();
  Hurry([] { return Shows("main"); });
  Frame::Step(0.1f);
  std::puts("\ndrawn");
  std::fflush(stdout);
  _exit(0);
}

}  // namespace
}  // namespace App::Launcher

int main(int count, char** arguments) {
  if (count == 2 && std::string_view(arguments[1]) == "--shelf") return App::Launcher::ShowShelf();
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
