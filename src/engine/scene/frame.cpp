/*
 * Moves the game clock on and runs everything that belongs to one frame, in a fixed order. `Step`
 * sets the shared `clock` before any callback, and the functions of `Time` only read it, apart
 * from the setters for scale and capture rate. `RunFixedSteps` lends the clock other deltas for a
 * while. `Pause` and `Quit` work outside this order and reach the active components through
 * `TellAll`.
 */
#include "engine/scene/frame.h"

#include <cmath>

#include "engine/core/guarded.h"
#include "engine/core/slow_assert.h"
#include "engine/scene/callback_list.h"
#include "engine/scene/destructions.h"
#include "engine/scene/routine_runner.h"
#include "engine/scene/scene.h"
#include "engine/scene/timed_calls.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/manual_clock.h"

namespace Engine {
namespace {

constexpr float kFixedStep = 0.02f;

struct {
  float scale = 1;
  float unscaledDelta = 0;
  float delta = 0;
  float smoothDelta = 0;
  int32_t captureRate = 0;
  double now = 0;
  double unscaledNow = 0;
  double unstepped = 0;  // game time that no fixed step has covered yet
  int64_t frames = 0;
} clock;

void Raise(Frame::Stage stage) {
  Guarded([stage] { Frame::At(stage)(); });
}

void RunFixedSteps() {
  Raise(Frame::BeforeSteps);
  const float delta = clock.delta, unscaledDelta = clock.unscaledDelta;
  clock.delta = kFixedStep;
  // Keeps the ratio of the two deltas. At a scale of 0.5, a frame of 0.04 seconds has a delta of
  // 0.02, so a step counts as 0.04 unscaled seconds. A stopped clock would divide by zero.
  clock.unscaledDelta = delta > 0 ? kFixedStep * unscaledDelta / delta : 0;
  // What is left over waits for later frames: 0.015 seconds from before and a delta of 0.05 make
  // three steps and leave 0.005. A step is taken off only after it has run, so `Unstepped` still
  // includes it meanwhile.
  for (clock.unstepped += delta; clock.unstepped >= kFixedStep; clock.unstepped -= kFixedStep) {
    CallbackList::Of(CallbackList::FixedUpdate).Run();
    RoutineRunner::Resume(RoutineRunner::FixedStep);
    Raise(Frame::Physics);
  }
  clock.delta = delta;
  clock.unscaledDelta = unscaledDelta;
}

}  // namespace

float Time::Delta() { return clock.delta; }
float Time::UnscaledDelta() { return clock.unscaledDelta; }
float Time::SmoothDelta() { return clock.smoothDelta; }
float Time::FixedDelta() { return kFixedStep; }
double Time::Now() { return clock.now; }
double Time::UnscaledNow() { return clock.unscaledNow; }
float Time::Scale() { return clock.scale; }
void Time::SetScale(float scale) {
  // Written as a negation to refuse NaN too, which fails every comparison.
  if (!(scale >= 0) || std::isinf(scale)) throw ArgumentOutOfRangeException("scale");
  clock.scale = scale;
}

int32_t Time::CaptureRate() { return clock.captureRate; }
void Time::SetCaptureRate(int32_t framesPerSecond) {
  if (framesPerSecond < 0) throw ArgumentOutOfRangeException("framesPerSecond");
  clock.captureRate = framesPerSecond;
}

int64_t Frame::Count() { return clock.frames; }

Event<>& Frame::At(Stage stage) {
  // Never deleted, so handlers can still be added or removed while other statics are destroyed.
  // The size relies on `AfterDrawing` being the last stage.
  static auto& stages = *new std::array<Event<>, AfterDrawing + 1>();
  return stages[stage];
}

float Frame::Unstepped() { return static_cast<float>(clock.unstepped); }

void Frame::Step(float seconds) {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  if (clock.captureRate > 0) seconds = 1 / static_cast<float>(clock.captureRate);
  clock.unscaledDelta = seconds;
  clock.delta = seconds * clock.scale;
  // The first frame takes its delta whole instead of climbing up from 0. Later, a value of 0.02
  // and a delta of 0.03 give 0.022.
  clock.smoothDelta = clock.frames == 0 ? clock.delta : clock.smoothDelta + (clock.delta - clock.smoothDelta) / 5;
  ++clock.frames;
  clock.now += clock.delta;
  clock.unscaledNow += seconds;
  ManualClock::Advance(seconds);

  Raise(Beginning);
  MainThread::RunPosted();
  TimedCalls::Run();
  Raise(Input);
  RunFixedSteps();
  CallbackList::Of(CallbackList::Update).Run();
  RoutineRunner::Resume(RoutineRunner::NextFrame);
  Raise(Animation);
  CallbackList::Of(CallbackList::LateUpdate).Run();
  Raise(Drawing);
  Raise(AfterDrawing);
  CallbackList::Of(CallbackList::Gui).Run();
  RoutineRunner::Resume(RoutineRunner::EndOfFrame);
  // Comes last, so what was destroyed earlier in the frame stays in memory through all the stages
  // above.
  Destructions::Run();
}

void Frame::TellAll(const Action<Component&>& tell) {
  auto components = Scene::FindComponents<Component>();
  std::ranges::stable_sort(components, {}, [](const auto& component) { return component->ExecutionOrder(); });
  for (const Ref<Component>& component : components) {
    // Checked right before the call, since a component told earlier may have destroyed or disabled
    // this one.
    if (component && component->IsActiveAndEnabled()) Guarded([&] { tell(*component); });
  }
}

void Frame::Pause(bool paused) {
  if (!paused) Raise(Beginning);  // the screen may have been turned meanwhile
  TellAll([paused](Component& component) { component.OnPause(paused); });
  Guarded([paused] { WasPaused()(paused); });
}

Event<bool>& Frame::WasPaused() {
  static auto& event = *new Event<bool>();
  return event;
}

void Frame::Quit() {
  TellAll([](Component& component) { component.OnQuit(); });
}

}  // namespace Engine
