#include "engine/scene/component.h"

#include "engine/core/console.h"
#include "engine/scene/callback_list.h"
#include "engine/scene/routine_runner.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/timed_calls.h"

namespace Engine {

Component::~Component() = default;

Ref<SceneObject> Component::Owner() const { return _owner; }

void Component::SetEnabled(bool enabled) {
  _enabled = enabled;
  if (_created) Refresh();
}

void Component::InvokeAfter(float seconds, Action<> action) { TimedCalls::Add(*this, seconds, -1, std::move(action)); }
void Component::InvokeEvery(float first, float period, Action<> action) {
  TimedCalls::Add(*this, first, std::max(period, 0.f), std::move(action));
}
void Component::CancelInvokes(const Action<>& action) { TimedCalls::Cancel(*this, &action); }
void Component::CancelInvokes() { TimedCalls::Cancel(*this, nullptr); }

void Component::StartRoutine(RoutinePtr routine) {
  if (!routine) throw ArgumentNullException("routine");
  if (!_running && !(_owner && _owner->ActiveInHierarchy())) {
    throw InvalidOperationException("A routine can't start on an inactive object.");
  }
  RoutineRunner::Start(*this, std::move(routine));
}
void Component::StopRoutine(const RoutinePtr& routine) {
  if (routine) RoutineRunner::Stop(*this, routine.get());
}
void Component::StopRoutines() { RoutineRunner::Stop(*this, nullptr); }

void Component::OnUpdate() { CallbackList::Of(CallbackList::Update).Remove(*this); }
void Component::OnLateUpdate() { CallbackList::Of(CallbackList::LateUpdate).Remove(*this); }

void Component::Refresh() {
  const bool active = !IsDestroyed() && _owner->ActiveInHierarchy();
  if (active && !_created) {
    _created = true;
    Guard(&Component::OnCreate);
    return Refresh();  // the callback may have changed anything
  }
  if (!active && _created) StopRoutines();
  const bool run = active && _enabled;
  if (run == _running) return;
  _running = run;
  if (run) {
    CallbackList::Of(CallbackList::Update).Add(*this);
    CallbackList::Of(CallbackList::LateUpdate).Add(*this);
    if (!_started) CallbackList::AddUnstarted(*this);
    Guard(&Component::OnEnable);
  } else {
    CallbackList::Of(CallbackList::Update).Remove(*this);
    CallbackList::Of(CallbackList::LateUpdate).Remove(*this);
    Guard(&Component::OnDisable);
  }
}

void Component::ExpireAll() {
  Expire();
  CallbackList::Of(CallbackList::Update).Remove(*this);
  CallbackList::Of(CallbackList::LateUpdate).Remove(*this);
}

void Component::Retire() {
  if (std::exchange(_running, false)) Guard(&Component::OnDisable);
  if (std::exchange(_created, false)) Guard(&Component::OnDestroy);
  _owner = nullptr;
}

void Component::Guard(void (Component::*callback)()) {
  try {
    (this->*callback)();
  } catch (...) {
    Console::Exception();
  }
}

}  // namespace Engine
