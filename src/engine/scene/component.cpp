/*
 * Works out from the owner's activity and the enabled flag whether a component runs, and makes the
 * callbacks that a change calls for. `Refresh` decides, and `SetRunning` carries it out on the
 * per-frame lists. At the end, `ExpireHere` takes the component off those lists at once, while
 * `Retire` makes the last callbacks and cuts the tie to the owner.
 */
#include "engine/scene/component.h"

#include "engine/core/guarded.h"
#include "engine/scene/callback_list.h"
#include "engine/scene/destructions.h"
#include "engine/scene/routine_runner.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/timed_calls.h"

namespace Engine {

Component::~Component() = default;

Ref<SceneObject> Component::Owner() const { return _owner; }

Ref<Transform> Component::GetTransform() const { return _owner ? _owner->GetTransform() : nullptr; }
Text Component::Name() const { return _owner ? _owner->Name() : ""; }
void Component::SetName(Text name) {
  if (_owner) _owner->SetName(std::move(name));
}

void Component::SetEnabled(bool enabled) {
  _enabled = enabled;
  Refresh();
}

void Component::InvokeAfter(float seconds, Action<> action) { TimedCalls::Add(this, seconds, std::move(action)); }
void Component::InvokeEvery(float first, float period, Action<> action) {
  TimedCalls::AddRepeating(this, first, period, std::move(action));
}
void Component::CancelInvokes(const Action<>& action) { TimedCalls::Cancel(*this, &action); }
void Component::CancelInvokes() { TimedCalls::Cancel(*this, nullptr); }

RoutinePtr Component::StartRoutine(RoutinePtr routine) {
  if (!routine) throw ArgumentNullException("routine");
  if (IsDestroyed() || !_owner || !_owner->ActiveInHierarchy()) {
    throw InvalidOperationException("A routine can't start on an inactive object.");
  }
  RoutineRunner::Start(*this, routine);
  return routine;
}
void Component::StopRoutine(const RoutinePtr& routine) {
  // The runner takes null for all routines of the component, so an empty pointer must not get
  // through.
  if (routine) RoutineRunner::Stop(*this, routine.get());
}
void Component::StopRoutines() { RoutineRunner::Stop(*this, nullptr); }

void Component::OnFixedUpdate() { CallbackList::Of(CallbackList::FixedUpdate).Remove(*this); }
void Component::OnUpdate() { CallbackList::Of(CallbackList::Update).Remove(*this); }
void Component::OnLateUpdate() { CallbackList::Of(CallbackList::LateUpdate).Remove(*this); }
void Component::OnGui() { CallbackList::Of(CallbackList::Gui).Remove(*this); }

void Component::Refresh() {
  if (_creating) return;  // what the callback changes counts when it is back
  const bool active = _owner && !IsDestroyed() && _owner->ActiveInHierarchy();
  if (!_hasCallbacks) {
    _running = active && _enabled;
    return;
  }
  if (active && !std::exchange(_created, true)) {
    _creating = true;
    Guarded([this] { OnCreate(); });
    _creating = false;
    // `OnCreate` may have switched the component or its object off, and any `Refresh` that this
    // set off returned at once. Another pass takes the change in before `OnEnable` could be
    // called.
    return Refresh();
  }
  // Disabling the component alone doesn't stop its routines; the object has to be inactive or
  // gone.
  if (!active && _created) StopRoutines();
  SetRunning(active && _enabled);
}

void Component::SetRunning(bool running) {
  // The flag changes before the callbacks, so `OnEnable` may disable its own component:
  // `OnDisable` then runs inside it, and the two still alternate.
  if (running == std::exchange(_running, running)) return;
  for (CallbackList& list : CallbackList::All()) {
    if (running) list.Add(*this);
    else list.Remove(*this);
  }
  if (running && !_started) CallbackList::AddUnstarted(*this);
  Guarded([&] { running ? OnEnable() : OnDisable(); });
}

void Component::ExpireHere() {
  Expire();
  if (_owner) ++_owner->_componentVersion;
  // `_running` stays as it is, so that `SetRunning(false)` in `Retire` still calls `OnDisable`.
  for (CallbackList& list : CallbackList::All()) list.Remove(*this);
}

void Component::End(bool now) {
  ExpireHere();
  auto finish = [self = std::static_pointer_cast<Component>(shared_from_this())] {
    SceneObject* owner = self->_owner;
    if (!owner) return;  // its object went earlier, and at once
    self->Retire();
    std::erase(owner->_components, self);
  };
  if (now) finish();
  // After an immediate end, the second call finds `_owner` null and returns.
  Destructions::Add(finish);  // also keeps what may be running right now
}

void Component::Retire() {
  // The owner is still set during both callbacks. Cancelling follows them, so that it also covers
  // calls which they add.
  SetRunning(false);
  if (std::exchange(_created, false)) Guarded([this] { OnDestroy(); });
  CancelInvokes();
  _owner = nullptr;
}

}  // namespace Engine
