/*
 * Steps the enabled animators once per frame and turns their controllers' states into poses,
 * events and callbacks. `StepAll` calls `Advance`, which builds a `Playback` if there is none and
 * lets it `Step`: the layers move their states, begin or end transitions and collect clip events,
 * then they are mixed into one pose. Events and the move and IK callbacks follow once that pose is
 * shown. `Play` merely records a wish that the next step fulfils. Callbacks may rebind or destroy
 * the animator, so `Advance` keeps the playback alive and the playback asks `IsOver` before it
 * goes on.
 */
#include "engine/animator/animator.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "engine/animator/pose.h"
#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "engine/core/stored_members.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

constexpr int32_t kNone = -1;

/// The enabled ones, in the order in which they were; null where one has gone during the step.
std::vector<Animator*>& AllEnabled() {
  // Allocated and never freed, so the list still exists if an animator is disabled while the
  // program exits.
  static auto& enabled = *new std::vector<Animator*>();
  return enabled;
}

void StepAll() {
  const size_t count = AllEnabled().size();  // the later ones were added meanwhile
  // Goes by index because a callback may enable an animator, and a growing vector would invalidate
  // iterators. `OnDisable` only puts null in place, so no entry shifts meanwhile.
  for (size_t i = 0; i < count; ++i) {
    // Whatever was destroyed in this frame stays enabled until its end.
    if (const Ref<Animator> animator = AllEnabled()[i]) Guarded([&] { animator->Advance(Time::Delta()); });
  }
  std::erase(AllEnabled(), nullptr);
}

// Initialising this constant registers `StepAll` with the frame's animation phase, so no other
// code has to start it.
const bool joined = [] {
  Frame::At(Frame::Animation) += &StepAll;
  return true;
}();

// Creates an object of the type that the original's value reports and lets the copier fill it, so
// each animator's behaviours can keep their own state.
std::shared_ptr<StateBehaviour> CopyOf(const std::shared_ptr<StateBehaviour>& original) {
  const Value from = OriginalOf(original);
  const Value copy = from.Type()->Create();
  StoredCopier().Copy(from, OriginalOf(copy));
  return copy.As<std::shared_ptr<StateBehaviour>>();
}

/// The number or the text, whichever a method takes.
bool Call(const Value& target, const ClipEvent& event) {
  // A method with one parameter is tried first. If its parameter is no int, float or text,
  // `argument` stays none and the method without parameters gets its chance.
  if (const MethodInfo* method = target.Type()->FindMethod(event.functionName, 1)) {
    const TypeKind kind = method->parameters[0].storage->type->kind;
    Value argument;
    if (kind == TypeKind::Int32) argument = event.intParameter;
    else if (kind == TypeKind::Float) argument = static_cast<float>(event.intParameter);
    else if (kind == TypeKind::Text) argument = event.stringParameter;
    // A text argument counts even when it is none, so a method that takes text is called in any
    // case.
    if (!argument.IsNone() || kind == TypeKind::Text) {
      method->Invoke(target, {&argument, 1});
      return true;
    }
  }
  const MethodInfo* method = target.Type()->FindMethod(event.functionName, 0);
  if (method) method->Invoke(target, {});
  return method != nullptr;
}

using Callback = void (StateBehaviour::*)(Ref<Animator>, const AnimatorStateInfo&, int32_t);

}  // namespace

/// The controller's states as one animator plays them.
struct Animator::Playback {
  // The machines of a layer lie in one vector and refer to each other by index. Index 0 is the
  // layer itself, and a machine comes after the one around it.
  struct Machine {
    int32_t hash;
    int32_t around;  // the machine that it lies in; none for a layer
    std::vector<std::shared_ptr<StateBehaviour>> behaviours;
  };
  // `path` is the full name, such as "Body.Tricks.Jump", and `machine` is the index of the
  // innermost machine around the state.
  struct State {
    std::shared_ptr<AnimatorState> stored;
    std::string path;
    int32_t machine;
    std::vector<std::shared_ptr<StateBehaviour>> behaviours;  // with those of the machines around it

    // Without a clip a state counts as one second long, so normalised times and exit times still
    // work.
    float Length() const { return stored->clip ? stored->clip->length : 1; }
  };
  struct Playing {
    int32_t state = kNone;
    // A looped clip's time isn't wrapped here: 5 seconds into a clip of 2 stay 5, which gives a
    // normalised time of 2.5. `before` is the time up to which events were collected.
    double time = 0, before = 0;  // in the clip, in seconds
    bool isNew = true;            // events at its very beginning are still due
  };
  struct Layer {
    std::shared_ptr<AnimatorLayer> stored;
    std::vector<Machine> machines;
    std::vector<State> states;
    // `next` has a state only during a transition. `now` is then the state that is being left.
    Playing now, next;
    float blended = 0, duration = 0;  // of the transition, in seconds
    // Starts at 0 so that the first `Move` enters the first state. `Move` sets it to none as it
    // takes it.
    int32_t wanted = 0;               // what `Play` asked for, or the first state
    float wantedTime = 0;

    float NextShare() const {  // of the state that it goes on to
      if (next.state == kNone) return 0;
      // With 0.1 of 0.25 seconds blended the share is 0.4. A duration of 0 gives the next state
      // everything.
      return duration > 0 ? std::min(blended / duration, 1.f) : 1;
    }
  };

  Playback(Animator& animator, const Ref<SceneObject>& root) : self(&animator), pose(root) {
    if (!animator._controller) return;
    for (const auto& stored : animator._controller->layers) {
      // Empty entries are left out, so layer numbers count only the layers that exist.
      if (!stored) continue;
      Layer& layer = layers.emplace_back();
      layer.stored = stored;
      AddMachine(layer, *stored, std::string(stored->name), kNone, {});
      // A layer without states must not want state 0, since `Move` would index an empty vector.
      if (layer.states.empty()) layer.wanted = kNone;
      CheckTransitions(layer);
    }
  }

  Ref<Animator> self;
  Pose pose;
  std::vector<Layer> layers;

  // Whatever is told may replace this playback, or destroy the animator.
  bool IsOver() const { return !self || self->_playback.get() != this; }

  const Layer* At(int32_t layer) const {
    return layer >= 0 && static_cast<size_t>(layer) < layers.size() ? &layers[static_cast<size_t>(layer)] : nullptr;
  }
  AnimatorStateInfo InfoOf(const Layer& layer, const Playing& playing) const {
    if (playing.state == kNone) return {};
    const State& state = layer.states[static_cast<size_t>(playing.state)];
    const float length = state.Length();
    // A clip of 2 seconds at time 3 has run 1.5 times. One without length counts as finished,
    // which also avoids a division by zero.
    const double runs = length > 0 ? playing.time / static_cast<double>(length) : 1;
    return {Hash(state.path), static_cast<float>(runs), length, state.stored->clip && state.stored->clip->loop};
  }

  /// Finds a state by the hash of its name, alone or with the layer and the machines around it. The hash of a machine's
  /// name gives that machine's first state.
  int32_t FindState(const Layer& layer, int32_t hash) const {
    // For "Body.Tricks.Jump" it hashes the whole path, then "Tricks.Jump", then "Jump". The first
    // state in stored order wins when several share a name.
    for (size_t i = 0; i < layer.states.size(); ++i) {
      const std::string_view path = layer.states[i].path;
      for (size_t begin = 0;; ++begin) {
        if (Hash(path.substr(begin)) == hash) return static_cast<int32_t>(i);
        // Leaves `begin` on the dot, and the loop's increment steps over it.
        if ((begin = path.find('.', begin)) == path.npos) break;
      }
    }
    return kNone;
  }
  // Finds what a transition leads to. States are tried first, so a state wins over a machine of
  // the same name.
  int32_t FindTarget(const Layer& layer, const Text& name) const {
    const int32_t hash = Hash(name);
    if (const int32_t state = FindState(layer, hash); state != kNone) return state;
    for (size_t i = 0; i < layer.states.size(); ++i) {
      const std::string_view path = layer.states[i].path;
      // Cuts the path from the right: "Body.Tricks.Jump" gives "Body.Tricks", then "Body". A
      // machine matches by that whole path or by its last part, and since its own states are
      // stored before those of inner machines, the first hit is where it begins. The check for
      // `end > 0` keeps `end - 1` from wrapping round.
      for (size_t end = path.rfind('.'); end != path.npos && end > 0; end = path.rfind('.', end - 1)) {
        const std::string_view around = path.substr(0, end);
        // Without a dot `rfind` gives `npos`, and adding 1 wraps to 0, so the whole text is
        // compared.
        if (around == name || around.substr(around.rfind('.') + 1) == name) return static_cast<int32_t>(i);
      }
    }
    return kNone;
  }

  void Step(float seconds) {
    // Taken now because the events below still need the object after a callback has ended this
    // playback.
    const Ref<SceneObject> object = self->Owner();
    // All layers move before any is mixed, so the pose is made from final times only.
    for (size_t i = 0; i < layers.size() && !IsOver(); ++i) Move(static_cast<int32_t>(i), seconds);
    if (IsOver()) return;
    for (size_t i = 0; i < layers.size(); ++i) {
      const Layer& layer = layers[i];
      // The first layer ignores its stored weight, as there is no earlier layer for it to cover.
      const float weight = i == 0 ? 1 : layer.stored->weight;
      pose.Mix(ClipAt(layer, layer.now), ClipAt(layer, layer.next), layer.NextShare(), weight);
    }
    if (!layers.empty()) pose.Show();  // without a controller it keeps what `Sample` has shown
    // The list is emptied before anybody is told, so a method that calls `Advance` can't make the
    // same events come twice. An earlier event may destroy the object or one of its components,
    // which is why both are checked again.
    for (const auto& event : std::exchange(_due, {})) {
      if (!object) return;
      for (const Ref<Component>& component : object->GetComponents<Component>()) {
        if (component) Guarded([&] { Call(OriginalOf(component), *event); });
      }
    }
    // All layers get `OnStateMove` before the first gets `OnStateIK`, so corrections see the
    // object where the moves have left it. `TellState` stays silent if an event has ended the
    // playback.
    for (const Callback callback : {&StateBehaviour::OnStateMove, &StateBehaviour::OnStateIK}) {
      for (size_t i = 0; i < layers.size(); ++i) TellBoth(static_cast<int32_t>(i), callback);
    }
  }

  std::vector<AnimatorClipInfo> ClipsOf(const Layer& layer) const {
    std::vector<AnimatorClipInfo> clips;
    const float share = layer.NextShare();
    // The weights add up to 1. Outside a transition `next` has no clip and drops out, and so does
    // a state without one.
    for (const auto& [playing, weight] : {std::pair(layer.now, 1 - share), {layer.next, share}}) {
      if (const auto clip = ClipAt(layer, playing).clip) clips.push_back({clip, weight});
    }
    return clips;
  }

 private:
  // Adds a machine and, recursively, all that lies in it. `behaviours` holds those of the machines
  // around it and is passed by value, so what one machine adds doesn't reach its siblings.
  void AddMachine(Layer& layer, const StateMachine& stored, const std::string& path, int32_t around,
                  std::vector<std::shared_ptr<StateBehaviour>> behaviours) {
    constexpr size_t kMostMachines = 1000;  // one that lies in itself would never end
    // The count is per layer. Throwing here leaves the animator without a playback, since `Begin`
    // stores it only once it is complete.
    if (layer.machines.size() >= kMostMachines) throw InvalidOperationException("There are too many state machines.");
    const auto index = static_cast<int32_t>(layer.machines.size());
    Machine machine{Hash(path), around, CopiesOf(stored.behaviours)};
    // Put in front, so a state's list runs from its own behaviours through the innermost machine's
    // to the layer's. The pointers are shared: one copy of a machine's behaviour serves all states
    // in that machine.
    behaviours.insert(behaviours.begin(), machine.behaviours.begin(), machine.behaviours.end());
    layer.machines.push_back(std::move(machine));
    // The machine's own states must come before those of inner machines, because `FindTarget`
    // takes the first state found as the machine's beginning.
    for (const auto& state : stored.states) {
      if (!state) continue;
      auto own = CopiesOf(state->behaviours);
      own.insert(own.end(), behaviours.begin(), behaviours.end());
      layer.states.push_back({state, fmt::format("{}.{}", path, state->name), index, std::move(own)});
    }
    for (const auto& inner : stored.machines) {
      if (inner) AddMachine(layer, *inner, fmt::format("{}.{}", path, inner->name), index, behaviours);
    }
  }

  // Runs after the whole layer is filled, since a transition may lead to a state stored later. It
  // only warns; `BeginTransition` passes over such a transition.
  void CheckTransitions(const Layer& layer) const {
    for (const State& state : layer.states) {
      for (const auto& transition : state.stored->transitions) {
        if (!transition || FindTarget(layer, transition->to) != kNone) continue;
        Console::Warning(fmt::format("{} can't go on to {}, which isn't there.", state.path, transition->to));
      }
    }
  }

  static std::vector<std::shared_ptr<StateBehaviour>> CopiesOf(
      const std::vector<std::shared_ptr<StateBehaviour>>& originals) {
    std::vector<std::shared_ptr<StateBehaviour>> copies;
    for (const auto& original : originals) {
      // An original that can't be copied is left out, so the result holds no null.
      if (original) Guarded([&] { copies.push_back(CopyOf(original)); });
    }
    return copies;
  }

  // Turns the running time into a time within the clip.
  static Pose::Moment ClipAt(const Layer& layer, const Playing& playing) {
    if (playing.state == kNone) return {};
    const auto& clip = layer.states[static_cast<size_t>(playing.state)].stored->clip;
    if (!clip) return {};
    const auto length = static_cast<double>(clip->length);
    // `std::clamp` needs its bounds in order, so a negative length counts as 0.
    double time = std::clamp(playing.time, 0.0, std::max(length, 0.0));
    // With a length of 2, time 5 becomes 1 and time -0.5 becomes 1.5. `floor` rather than
    // truncation makes playing backwards wrap correctly.
    if (clip->loop && length > 0) time = playing.time - std::floor(playing.time / length) * length;
    return {clip, static_cast<float>(time)};
  }

  void TellBoth(int32_t layer, Callback callback) const {
    TellState(layer, layers[static_cast<size_t>(layer)].now, callback);
    TellState(layer, layers[static_cast<size_t>(layer)].next, callback);
  }
  void TellState(int32_t layer, const Playing& playing, Callback callback) const {
    const Layer& of = layers[static_cast<size_t>(layer)];
    if (playing.state == kNone) return;
    const auto& behaviours = of.states[static_cast<size_t>(playing.state)].behaviours;
    if (behaviours.empty()) return;
    // Made once before the calls, so all behaviours of the state are told the same values.
    const AnimatorStateInfo info = InfoOf(of, playing);
    for (const auto& behaviour : behaviours) {
      if (!IsOver()) Guarded([&] { ((*behaviour).*callback)(self, info, layer); });
    }
  }

  /// The machines around a state, the innermost one first, without the layer itself.
  static std::vector<int32_t> Around(const Layer& layer, int32_t state) {
    std::vector<int32_t> around;
    // Machine 0 is the layer, which ends the loop. No state at all therefore gives an empty list.
    int32_t machine = state == kNone ? 0 : layer.states[static_cast<size_t>(state)].machine;
    for (; machine > 0; machine = layer.machines[static_cast<size_t>(machine)].around) around.push_back(machine);
    return around;
  }
  /// Tells the machines that only the first of two states lies in.
  void TellMachines(const Layer& layer, int32_t in, int32_t notIn, bool isEntering) const {
    // With only the layer's own machine there is nothing to enter or leave.
    if (layer.machines.size() < 2) return;
    std::vector<int32_t> machines = Around(layer, in);
    const std::vector<int32_t> others = Around(layer, notIn);
    // Machines are left from the inside out and entered from the outside in.
    if (isEntering) std::ranges::reverse(machines);
    for (const int32_t index : machines) {
      // A machine around both states is neither left nor entered. Going from "Body.A.X" to
      // "Body.B.Y" tells of A and B, not of Body.
      if (std::ranges::find(others, index) != others.end()) continue;
      const Machine& machine = layer.machines[static_cast<size_t>(index)];
      // The behaviours of the machine and of those around it, up to the layer, all hear of it. The
      // hash stays that of the machine entered or left.
      for (int32_t hears = index; hears != kNone; hears = layer.machines[static_cast<size_t>(hears)].around) {
        for (const auto& behaviour : layer.machines[static_cast<size_t>(hears)].behaviours) {
          if (IsOver()) return;
          Guarded([&] {
            if (isEntering) behaviour->OnStateMachineEnter(self, machine.hash);
            else behaviour->OnStateMachineExit(self, machine.hash);
          });
        }
      }
    }
  }

  // Mirrors `Enter`: the state's exit comes first, then its machines'.
  void Leave(int32_t index, const Playing& left, int32_t to) {
    TellState(index, left, &StateBehaviour::OnStateExit);
    TellMachines(layers[static_cast<size_t>(index)], left.state, to, false);
  }
  void Enter(int32_t index, Playing& into, int32_t state, double time, int32_t from) {
    // Set before anybody is told, so callbacks that ask the animator already see the new state.
    // With `before` equal to `time` and `isNew` true, an event exactly at the start is still
    // found.
    into = {.state = state, .time = time, .before = time};
    TellMachines(layers[static_cast<size_t>(index)], state, from, true);
    TellState(index, into, &StateBehaviour::OnStateEnter);
  }

  // Moves one layer on: first what `Play` asked for, then the time, then transitions, and last
  // `OnStateUpdate` for the states playing after that.
  void Move(int32_t index, float seconds) {
    Layer& layer = layers[static_cast<size_t>(index)];
    // Taken out before the callbacks run, so a `Play` from within them is kept for the next step.
    if (const int32_t wanted = std::exchange(layer.wanted, kNone); wanted != kNone) {
      // `Play` also breaks off a running transition. Both states are cleared first, then the one
      // coming in leaves before the one going out.
      const Playing left = std::exchange(layer.now, {}), leftToo = std::exchange(layer.next, {});
      const float length = layer.states[static_cast<size_t>(wanted)].Length();
      if (leftToo.state != kNone) Leave(index, leftToo, left.state);
      if (left.state != kNone) Leave(index, left, wanted);
      Enter(index, layer.now, wanted, static_cast<double>(layer.wantedTime) * length, left.state);
    }
    // `self` may be gone after the callbacks above, and the next line uses it.
    if (layer.now.state == kNone || IsOver()) return;
    const float moved = seconds * self->speed;
    for (Playing* playing : {&layer.now, &layer.next}) {
      if (playing->state == kNone) continue;
      const AnimatorState& state = *layer.states[static_cast<size_t>(playing->state)].stored;
      const double step = static_cast<double>(moved * state.speed);
      // A step that is infinite or not a number is dropped, since adding it would spoil the time
      // for good.
      if (std::isfinite(step)) playing->time += step;
      // Played backwards, a clip without loop stops at its beginning. There is no upper limit, so
      // the normalised time goes on past 1.
      if (!state.clip || !state.clip->loop) playing->time = std::max(playing->time, 0.0);
      CollectEvents(state.clip, *playing);
    }
    // No transition begins while another runs. Blending counts from the step after it began: with
    // a duration of 0.25 and steps of 0.1 it ends in the third one. It follows the animator's
    // speed, not the state's, and goes forward even when that speed is negative.
    if (layer.next.state == kNone) {
      BeginTransition(index, layer);
    } else if ((layer.blended += std::fabs(moved)) >= layer.duration) {
      EndTransition(index, layer);
    }
    TellBoth(index, &StateBehaviour::OnStateUpdate);
  }

  // Takes the first transition whose parameter, time and target all fit.
  void BeginTransition(int32_t index, Layer& layer) {
    const float runs = InfoOf(layer, layer.now).normalizedTime;
    for (const auto& transition : layer.states[static_cast<size_t>(layer.now.state)].stored->transitions) {
      if (!transition) continue;
      const bool isAsked = !transition->parameter.IsEmpty();
      if (isAsked && self->GetBool(transition->parameter) != transition->value) continue;
      // An exit time of 0.5 waits for half a run. A negative one means 1 without a parameter; with
      // one it is the bound itself, which a normalised time of 0 or more has passed.
      if (runs < (transition->exitTime >= 0 || isAsked ? transition->exitTime : 1)) continue;
      const int32_t next = FindTarget(layer, transition->to);
      if (next == kNone) continue;
      layer.blended = 0;
      layer.duration = transition->duration;
      Enter(index, layer.next, next, 0, layer.now.state);
      // Without a duration the change is complete in this same step. Written this way round, the
      // test also catches a duration that is not a number.
      if (!(layer.duration > 0) && !IsOver()) EndTransition(index, layer);
      return;
    }
  }
  void EndTransition(int32_t index, Layer& layer) {
    // The inner exchange empties `next` and hands it to `now`, so during the exit callbacks the
    // new state is already the current one.
    const Playing left = std::exchange(layer.now, std::exchange(layer.next, {}));
    Leave(index, left, layer.now.state);
  }

  /// Those between where it was and where it is, in the order of their time.
  void CollectEvents(const std::shared_ptr<AnimationClip>& clip, Playing& playing) {
    // Both are updated before the early return, so a step without events still moves the starting
    // point on.
    const double before = std::exchange(playing.before, playing.time);
    const bool isNew = std::exchange(playing.isNew, false);
    if (!clip || clip->events.empty() || (before == playing.time && !isNew)) return;
    const bool isBackwards = playing.time < before;
    // Forward the span excludes `before` and includes the new time, so an event on the border of
    // two steps is told once. Backwards it works the same way in the other direction.
    const double from = std::min(before, playing.time), to = std::max(before, playing.time);
    const auto length = static_cast<double>(clip->length);
    const bool isLoop = clip->loop && length > 0;
    constexpr int32_t kMostRuns = 100;  // a step through more of them is no animation any more

    std::vector<std::pair<double, std::shared_ptr<ClipEvent>>> due;
    for (const auto& event : clip->events) {
      if (!event || !std::isfinite(event->time)) continue;
      const auto time = static_cast<double>(event->time);
      double at = time;
      // Starts at the last repetition not after `from`, so the limit on runs counts from there and
      // not from the clip's first run. In a loop of 1 second going from 0.9 to 1.1, an event at
      // 0.05 starts at 0.05, which is too early, and is found at 1.05.
      if (isLoop) at += std::max(std::floor((from - time) / length), 0.0) * length;
      for (int32_t run = 0; run < kMostRuns && at <= to; ++run, at += length) {
        const bool isPast = isBackwards ? at < before : at > before;
        if (at >= from && (isPast || (isNew && at == before))) due.emplace_back(at, event);
        if (!isLoop) break;
      }
    }
    // Events at the same time keep the clip's order in both directions. The sorting covers one
    // state's clip; layers follow each other in `_due`.
    std::ranges::stable_sort(due, {}, [&](const auto& each) { return isBackwards ? -each.first : each.first; });
    for (const auto& [time, event] : due) _due.push_back(event);
  }

  // Filled by `Move` and told by `Step` after the pose is shown. Holding the events themselves
  // keeps them alive if the clip changes meanwhile.
  std::vector<std::shared_ptr<ClipEvent>> _due;
};

// This is 32-bit FNV-1a, which relies on unsigned overflow wrapping round. The cast to `uint8_t`
// makes letters beyond ASCII hash alike whether `char` is signed or not.
int32_t Animator::Hash(std::string_view name) {
  uint32_t hash = 2166136261;
  for (const char letter : name) hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619;
  return static_cast<int32_t>(hash);
}

// Builds the playback when it is first needed, which may be in a const question such as
// `CurrentState`. Methods that use `_playback` directly call this first.
Animator::Playback& Animator::Begin() const {
  if (!_playback) _playback = std::make_shared<Playback>(const_cast<Animator&>(*this), Owner());
  return *_playback;
}

void Animator::SetController(std::shared_ptr<AnimatorController> controller) {
  _controller = std::move(controller);
  Rebind();
}

void Animator::Rebind() {
  // The member is cleared before anything else, so a step that is still running sees `IsOver`. The
  // next `Begin` builds a new playback from the controller.
  if (const auto left = std::exchange(_playback, nullptr)) left->pose.Undo();
}

void Animator::OnEnable() { AllEnabled().push_back(this); }
void Animator::OnDisable() {
  // Null instead of erasing, because `StepAll` may be going through the list right now. An
  // animator enabled again meanwhile joins at the end and steps in the next frame.
  std::ranges::replace(AllEnabled(), this, static_cast<Animator*>(nullptr));
  // If only the component was disabled, the playback stays and goes on later.
  if (!Owner() || !Owner()->ActiveInHierarchy()) Rebind();
}

void Animator::Play(std::string_view state, int32_t layer, float normalizedTime) {
  if (!TryPlay(Hash(state), layer, normalizedTime)) {
    Console::Error(fmt::format("The animator of {} has no state {}.", Name(), state));
  }
}
void Animator::Play(int32_t state, int32_t layer, float normalizedTime) {
  if (!TryPlay(state, layer, normalizedTime)) {
    Console::Error(fmt::format("The animator of {} has no state with the hash {}.", Name(), state));
  }
}
// Only notes the state in its layer; a second call for that layer before the next step replaces
// the first. A negative `layer` searches them all in order.
bool Animator::TryPlay(int32_t state, int32_t layer, float normalizedTime) {
  auto& layers = Begin().layers;
  for (size_t i = 0; i < layers.size(); ++i) {
    if (layer >= 0 && static_cast<size_t>(layer) != i) continue;
    const int32_t found = _playback->FindState(layers[i], state);
    if (found == kNone) continue;
    layers[i].wanted = found;
    layers[i].wantedTime = std::isfinite(normalizedTime) ? normalizedTime : 0;
    return true;
  }
  return false;
}

void Animator::Advance(float seconds) {
  Begin();
  // This second owner keeps the playback's memory valid until `Step` returns, even if the animator
  // is destroyed within it.
  const auto playback = _playback;  // callbacks may replace it
  playback->Step(seconds);
}

void Animator::Sample(const std::shared_ptr<AnimationClip>& clip, float time, float weight) {
  if (!clip) throw ArgumentNullException("clip");
  Begin().pose.MixOver({clip, time}, weight);
  _playback->pose.Show();
}

void Animator::Sample(std::span<const ClipMoment> moments) {
  float total = 0;
  for (const ClipMoment& moment : moments) total += moment.weight;
  // Weights of 0.5 and 0.25 leave 0.25 to the present pose. The first clip is mixed in by 0.5 /
  // 0.75, the second by 0.25 / 1, which leaves the first its 0.5. If the weights exceed 1 this
  // starts at 0, and they are scaled down to fit.
  float reached = std::max(1 - total, 0.f);  // each clip takes its part of what the ones before it have got
  for (const ClipMoment& moment : moments) {
    reached += moment.weight;
    // The weight is checked before dividing, since `reached` may still be 0.
    if (moment.clip && moment.weight > 0) Begin().pose.MixOver({moment.clip, moment.time}, moment.weight / reached);
  }
  Begin().pose.Show();
}

// A value that was set wins over the controller's first value. An unknown parameter counts as
// false.
bool Animator::GetBool(int32_t parameter) const {
  if (const bool* set = _parameters.Find(parameter)) return *set;
  if (!_controller) return false;
  for (const auto& [name, value] : _controller->parameters) {
    if (Hash(name) == parameter) return value;
  }
  return false;
}

int32_t Animator::LayerCount() const { return static_cast<int32_t>(Begin().layers.size()); }
AnimatorStateInfo Animator::CurrentState(int32_t layer) const {
  const auto* found = Begin().At(layer);
  return found ? _playback->InfoOf(*found, found->now) : AnimatorStateInfo();
}
AnimatorStateInfo Animator::NextState(int32_t layer) const {
  const auto* found = Begin().At(layer);
  return found ? _playback->InfoOf(*found, found->next) : AnimatorStateInfo();
}
bool Animator::IsInTransition(int32_t layer) const {
  const auto* found = Begin().At(layer);
  return found && found->next.state != kNone;
}
std::vector<AnimatorClipInfo> Animator::CurrentClips(int32_t layer) const {
  const auto* found = Begin().At(layer);
  return found ? _playback->ClipsOf(*found) : std::vector<AnimatorClipInfo>();
}

// Returns this animator's own copy, not the controller's object. Within a state its own behaviours
// come before those of the machines around it. After `Rebind` new copies take their place.
std::shared_ptr<StateBehaviour> Animator::GetBehaviour(const TypeInfo& type) const {
  for (const auto& layer : Begin().layers) {
    for (const auto& state : layer.states) {
      for (const auto& behaviour : state.behaviours) {
        if (type.Accepts(ClassOf(*behaviour))) return behaviour;
      }
    }
  }
  return nullptr;
}

std::vector<std::shared_ptr<AnimationClip>> AnimatorController::Clips() const {
  std::vector<std::shared_ptr<AnimationClip>> clips;
  // A `std::function` so that the lambda can call itself by name. The depth limit ends the search
  // in a machine that contains itself.
  const std::function<void(const StateMachine&, int32_t)> add = [&](const StateMachine& machine, int32_t depth) {
    for (const auto& state : machine.states) {
      if (state && state->clip && std::ranges::find(clips, state->clip) == clips.end()) clips.push_back(state->clip);
    }
    constexpr int32_t kDeepest = 100;
    for (const auto& inner : machine.machines) {
      if (inner && depth < kDeepest) add(*inner, depth + 1);
    }
  };
  for (const auto& layer : layers) {
    if (layer) add(*layer, 0);
  }
  return clips;
}

}  // namespace Engine
