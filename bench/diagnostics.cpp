/*
 * Builds a scene with 200 images, a debug panel and two kinds of screen printers, then times five
 * frames with the tools' objects active and five with them inactive, in turns. The ratio of the
 * medians is what the idle tools cost. It borrows only Median from compare.h, because Compare
 * would also time the switching between the two states.
 */
#include "compare.h"
#include "engine/application/app.h"
#include "engine/content/asset_archive.h"
#include "engine/drawing/camera.h"
#include "engine/scene/frame.h"
#include "engine/ui/event_system.h"
#include "host/diagnostics/panel/debug_panel.h"
#include "host/diagnostics/printers/nimbra_screen_printer.h"
#include "support/pixels.h"
#include "support/test_device.h"

/// What tools for developers cost while nobody uses them.
namespace Engine {
namespace {

using Lumora::Nimbra::Debugging::DebugPanel;
using Pivra::Impl::Log::NimbraPrintScreen::NimbraScreenPrinter;
using Type = Pivra::Log::PrintScreenType;

/// Frames with a closed panel and printers that are switched off, beside the same frames without them.
void ClosedPanelAndPrinters(benchmark::State& state) {
  constexpr int kColumns = 20, kWidgets = 200, kFrames = 5;
  // A relative path, so the program has to be started in the folder that holds `build`.
  AssetArchives::SetPackage("build/package/base.apk");
  TestDevice::Install()->isDebugBuild = true;
  Screen::SetSize(1280, 720);
  SceneObject::Create("Camera")->AddComponent<Camera>();
  SceneObject::Create("Events")->AddComponent<EventSystem>();
  const Ref<SceneObject> game = SceneObject::Create("Game");
  game->AddComponent<Canvas>();
  for (int i = 0; i < kWidgets; ++i) {
    const Ref<SceneObject> widget = SceneObject::Create("Widget");
    widget->SetParent(game, false);
    const Ref<UiTransform> place = widget->AddComponent<Image>()->GetRectangle();
    constexpr float kPitch = 60;
    place->SetSizeDelta({50, 50});
    // Twenty columns and ten rows around the middle: widget 0 lies at (-570, -270) and widget 199
    // at (19 * 60 - 570, 9 * 60 - 270) = (570, 270), so the whole grid fits on the screen.
    place->SetAnchoredPosition(
        Vector2{static_cast<float>(i % kColumns), static_cast<float>(i / kColumns)} * kPitch - Vector2{570, 270});
  }
  const Ref<DebugPanel> panel = DebugPanel::Start();
  NimbraScreenPrinter printer;
  for (const Type type : {Type::Log, Type::Subtitle}) {
    // Each kind prints once before it is switched off, so that the printer has been in use and
    // isn't merely untouched.
    printer.SetEnable(type, true);
    printer.PrintScreen({.content = "text", .type = type});
    printer.SetEnable(type, false);
  }
  const Ref<SceneObject> printers = SceneObject::Find("{Pivra}");

  std::vector<double> with, without;
  const auto measure = [&](bool areThere, std::vector<double>& times) {
    panel->Owner()->SetActive(areThere);
    printers->SetActive(areThere);
    // This frame takes the work that follows the switching, so it runs before the clock starts.
    Frame::Step(1 / 60.f);
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kFrames; ++i) {
      Frame::Step(1 / 60.f);
      PixelOf(nullptr);  // a device may leave out the drawing of what nobody looks at
    }
    times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  };
  for (auto _ : state) {
    measure(false, without);
    measure(true, with);
    // The reported time is for one frame. The ratio below needs no such division, as both sides
    // run equally many.
    state.SetIterationTime(with.back() / kFrames);
  }
  state.counters["ratio"] = Median(with) / Median(without);
}
BENCHMARK(ClosedPanelAndPrinters)->Iterations(60)->UseManualTime();

}  // namespace
}  // namespace Engine
