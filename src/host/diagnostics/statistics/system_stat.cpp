/*
 * Draws a draggable window with memory use, frame rate and scene loading time. There is at most
 * one, held in `_instance`, and the two middlewares do nothing without it. They start and stop the
 * loading time at the two ends of a scene change, and in between OnUpdate moves it on, so that the
 * window shows it growing. OnUpdate also measures the frame rate, while the memory figures are
 * read afresh with each drawing.
 */
#include "host/diagnostics/statistics/system_stat.h"

#include <malloc.h>

#include "engine/core/clock.h"
#include "engine/core/console.h"
#include "engine/gpu/screen.h"
#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "engine/scene/scene_object.h"
#include "host/hotcode/domains/halv_domain.h"

namespace App::Main {

using namespace Engine;

namespace {

constexpr float kWidth = 160;

/// In whole mebibytes.
size_t Megabytes(size_t bytes) { return bytes / 1048576; }

// Adds up the heaps of all domains that are listed at the moment; without a domain it is 0.
size_t ManagedBytes() {
  size_t bytes = 0;
  for (const auto& domain : Brannock::HalvDomain::Domains()) {
    bytes += domain->ILDomain()->Raw()->Inside().heap->GetFigures().bytes;
  }
  return bytes;
}

// The colour changes above 8 seconds and again from 15 on: 8 keeps the default, 8.1 is yellow, 15
// is red. StyleOf(0) is therefore the plain style, which the memory figures use.
GuiStyle StyleOf(float loadTime) {
  constexpr float kSlow = 8, kVerySlow = 15;  // in seconds
  GuiStyle style{.fontSize = 16, .bold = true};
  if (loadTime >= kVerySlow) style.color = {1, 0, 0, 1};
  else if (loadTime > kSlow) style.color = {1, 1, 0, 1};
  return style;
}

}  // namespace

void SystemStat::Open() {
  if (_instance) return;
  const Ref<SceneObject> object = SceneObject::Create("[SystemStats]");
  // The window must outlive the scene change that it measures.
  object->KeepAcrossLoads();
  _instance = object->AddComponent<SystemStat>();
}
void SystemStat::Close() {
  if (_instance) DestroyNow(_instance->Owner());
  _instance = nullptr;
}
void SystemStat::Toggle() {
  if (_instance) Close();
  else Open();
}

void SystemStat::BeginLoading() {
  _loadingSince = Clock::Seconds();
  _isLoading = true;
}
void SystemStat::EndLoading(const Text& sceneName) {
  // If the window was opened in the middle of a load, there is no start to count from, and
  // `_loadTime` keeps its value.
  if (_isLoading) _loadTime = static_cast<float>(Clock::Seconds() - _loadingSince);
  _isLoading = false;
  Console::Info(fmt::format("[EndLoading] 加载场景{}耗时{}s", sceneName, Value(_loadTime).ToText()));
}

void SystemStat::OnStart() {
  constexpr float kTop = 20, kLoadingTop = 68, kLoadingHeight = 25;
  _position = {static_cast<float>(Screen::Width() / 3), kTop, kWidth, WINDOW_HEIGHT};
  _rect1 = {0, 0, kWidth, WINDOW_HEIGHT};
  _rect2 = {0, kLoadingTop, kWidth, kLoadingHeight};
  _frameCount = 0;
  _lastInterval = Clock::Seconds();
}

void SystemStat::OnUpdate() {
  constexpr double kInterval = 0.2;
  const double now = Clock::Seconds(), passed = now - _lastInterval;
  ++_frameCount;
  // The rate is an average over a little more than 0.2 seconds, which keeps the number readable:
  // 13 frames in 0.21 seconds give about 61.9.
  if (passed > kInterval) {
    _fps = static_cast<float>(_frameCount / passed);
    _frameCount = 0;
    _lastInterval = now;
  }
  if (_isLoading) _loadTime = static_cast<float>(now - _loadingSince);
}

void SystemStat::OnGui() {
  _position = Gui::Window(0, _position, [this](int32_t) { DrawContent(); }, "");
}

void SystemStat::DrawContent() const {
  // `arena` and `uordblks` leave out the blocks that malloc maps one by one. Those are in
  // `hblkhd`, which is why it is added to both sums.
  const auto memory = mallinfo2();
  Gui::Label(_rect1,
             fmt::format("     开辟内存:  {}M\n     使用内存:  {}M\n     托管内存:  {}M\n             FPS:  {:.1f}",
                         Megabytes(memory.arena + memory.hblkhd), Megabytes(memory.uordblks + memory.hblkhd),
                         Megabytes(ManagedBytes()), _fps),
             StyleOf(0));
  Gui::Label(_rect2, fmt::format("     Loading:  {:.1f}s", _loadTime), StyleOf(_loadTime));
  constexpr float kAll = 10000;
  // The area is far larger than the window, so that it can be dragged by any point.
  Gui::DragWindow({0, 0, kAll, kAll});
}

void SystemStat::LoadingEnterMiddleware::Process(const Pivra::Scene::ISwitchSessionPtr&) {
  if (_instance) _instance->BeginLoading();
}
void SystemStat::LoadingLeaveMiddleware::Process(const Pivra::Scene::ISwitchSessionPtr& session) {
  if (_instance) _instance->EndLoading(session->TargetScene());
}

}  // namespace App::Main
