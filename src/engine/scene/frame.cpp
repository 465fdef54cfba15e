#include "engine/scene/frame.h"

#include "engine/core/console.h"
#include "engine/scene/callback_list.h"
#include "engine/scene/graveyard.h"
#include "engine/scene/routine_runner.h"
#include "engine/scene/scene.h"
#include "engine/scene/timed_calls.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

struct {
  float scale = 1;
  float unscaledDelta = 0;
  float delta = 0;
  double now = 0;
  int64_t frames = 0;
} clock;

}  // namespace

float Time::Delta() { return clock.delta; }
float Time::UnscaledDelta() { return clock.unscaledDelta; }
double Time::Now() { return clock.now; }
float Time::Scale() { return clock.scale; }
void Time::SetScale(float scale) {
  if (!(scale >= 0)) throw ArgumentOutOfRangeException("scale");
  clock.scale = scale;
}

int64_t Frame::Count() { return clock.frames; }

void Frame::Step(float seconds) {
  ++clock.frames;
  clock.unscaledDelta = seconds;
  clock.delta = seconds * clock.scale;
  clock.now += clock.delta;

  MainThread::RunPosted();
  TimedCalls::Run();
  CallbackList::Of(CallbackList::Update).Run();
  RoutineRunner::ResumeFrame();
  CallbackList::Of(CallbackList::LateUpdate).Run();
  RoutineRunner::ResumeEndOfFrame();
  Graveyard::Run();
}

void Frame::Pause(bool paused) {
  std::vector<Ref<Component>> running;
  auto collect = [&](auto& self, const SceneObject& object) -> void {
    for (const auto& component : object._components) {
      if (component->_running) running.push_back(component.get());
    }
    for (const auto& child : object._children) self(self, *child);
  };
  for (const Ref<Scene>& scene : Scene::Loaded()) {
    for (const auto& root : scene->_roots) collect(collect, *root);
  }
  for (const auto& root : Scene::Kept()._roots) collect(collect, *root);

  for (const Ref<Component>& component : running) {
    if (!component) continue;
    try {
      component->OnPause(paused);
    } catch (...) {
      Console::Exception();
    }
  }
}

}  // namespace Engine
