/*
 * Plays keyframe animations on a scene object's properties. The Play overloads lead to DoPlay,
 * which shows a frame at once; the engine's update calls then reach DoUpdate, which steps
 * _currentIndex and has ApplyAnimation set the properties and tell the listeners of events. The
 * PlayAsync forms wrap the same calls in a task through Await. SetData has to come before a start,
 * since it builds the variables and events that the frames use. Listeners may stop, restart or
 * destroy the component, so its state is checked again after they run.
 */
#include "host/animation/keyframes/simple_animation.h"

#include "engine/core/numbers.h"
#include "engine/scene/frame.h"
#include "engine/ui/controls.h"
#include "host/animation/keyframes/simple_animation_database.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using namespace Engine;
using KeepType = KeptTransformValue::KeepType;
using PlayOptionsPtr = SimpleAnimation::PlayOptionsPtr;

// Frame rates come from outside, and so many steps must not hold up the app.
constexpr int32_t kMostFramesPerSecond = 1000;
constexpr int32_t kMostStepsAtOnce = 10'000;

bool Has(KeepType all, KeepType one) { return (static_cast<int32_t>(all) & static_cast<int32_t>(one)) != 0; }

// Keeps 1 / frameRate finite and the period at 1 ms or more. A length of 0 passes, while NaN and
// infinity don't.
bool IsPlayable(const SimpleAnimationData& data) {
  return data.frameRate > 0 && data.frameRate <= kMostFramesPerSecond && std::isfinite(data.length) && data.length >= 0;
}

PlayOptionsPtr MakeOptions(Action<> onComplete, bool reversePlay) {
  auto options = std::make_shared<SimpleAnimation::PlayOptions>();
  options->onComplete = std::move(onComplete);
  options->reversePlay = reversePlay;
  return options;
}

void Invoke(const Action<>& callback) {
  if (!callback) return;
  try {
    callback();
  } catch (...) {
    Pivra::Log::Exception();
  }
}

/// Has `play` play with the callback that it gets, and ends when that animation has come to its end, after `onComplete`.
/// The component drops the callback when it stops or plays something else; then the task ends without `onComplete`. When
/// the component is destroyed, the task never ends: the code that awaits it would go on as if all had been played.
Task<SimpleAnimationRef> Await(const Delegate<SimpleAnimationRef(Action<>)>& play, const Action<>& onComplete) {
  // The callback owns this, so the destructor runs when the component lets the last copy of the
  // callback go; that is how a stop or a replacement is noticed.
  struct Ending {
    ~Ending() {
      if (player) done.SetResult(player);
    }
    void Complete() const {
      Invoke(onComplete);
      done.SetResult(player);
    }
    Action<> onComplete;
    TaskSource<SimpleAnimationRef> done;
    SimpleAnimationRef player;
    bool hasPlayed = false;
  };
  const auto ending = std::make_shared<Ending>(onComplete);
  const Task<SimpleAnimationRef> end = ending->done.Get();
  try {
    ending->player = play([ending] {
      ending->hasPlayed = true;
      // While `play` still runs, player isn't set yet; hasPlayed then remembers the call, and the
      // code below completes it.
      if (ending->player) ending->Complete();
    });
    // Play with null data calls back within the call. Without a player, no animation was found,
    // and the task ends with null.
    if (ending->hasPlayed) ending->Complete();  // within that call
    else if (!ending->player) ending->done.SetResult(nullptr);
  } catch (...) {
    // Null options end up here too: WithCallback throws within `play`, so the caller gets a failed
    // task instead of an exception.
    ending->done.SetError(CurrentError());
  }
  return end;
}

// Works on a copy, so the caller's options keep their own callback and can serve other plays.
PlayOptionsPtr WithCallback(const PlayOptionsPtr& options, Action<> onComplete) {
  if (!options) throw ArgumentNullException("options");
  auto changed = std::make_shared<SimpleAnimation::PlayOptions>(*options);
  changed->onComplete = std::move(onComplete);
  return changed;
}

/// Whether x never decreases between the two.
bool IsAscending(const SimpleAnimationFrame& a, const SimpleAnimationFrame& b) {
  // Handles are offsets from their own frames, which lie at x 0 and 1: a left handle of -0.3
  // stands at 0.7. A cubic curve with both within 0 to 1 never turns back in x.
  const float right = a.curveHandleRight.x, left = 1 + b.curveHandleLeft.x;
  return right >= 0 && right <= 1 && left >= 0 && left <= 1;
}

/// The y of the sample that is nearest to `x`, and the earlier one of two.
float Ease(std::span<const Vector2> samples, float x, bool isAscending) {
  if (samples.size() == 1) return samples[0].y;
  if (isAscending) {
    // With samples at 0, 0.5 and 1 and an x of 0.4, lower_bound finds 0.5, and only 0 and 0.5 are
    // compared. Before the first or past the last sample, that one remains. Samples that may turn
    // back go through the full loop.
    const size_t after = static_cast<size_t>(std::ranges::lower_bound(samples, x, {}, &Vector2::x) - samples.begin());
    samples = samples.subspan(after > 0 ? after - 1 : 0, after > 0 && after < samples.size() ? 2 : 1);
  }
  float eased = x, nearest = 1;
  for (const Vector2& sample : samples) {
    const float distance = std::fabs(sample.x - x);
    if (distance >= nearest) continue;
    nearest = distance;
    eased = sample.y;
  }
  return eased;
}

Value ValueOf(SimpleAnimationFrame& frame, ISimpleAnimationProperty& property,
              const SimpleAnimationVariables& variables) {
  // The frame keeps the parsed value of texts that have only digits, minus signs, points and bars:
  // "1.5|-2" is parsed once, while "width|0" is read anew each time, since variables may change
  // it. The property is compared too, as another one may read the same text differently.
  auto& constant = frame.constant;
  if (constant.property == &property && constant.rawValue == frame.rawValue) return constant.value;
  Value value = property.GetValue(frame.rawValue, variables);
  const std::string_view text = frame.rawValue;
  if (text.find_first_not_of("-.|0123456789") == text.npos) constant = {&property, frame.rawValue, value};
  return value;
}

SimpleAnimationDataPairPtr FindPair(const SimpleAnimationVariables& variables, const Text& key) {
  const auto found = std::ranges::find_if(variables, [&](const auto& pair) { return pair && pair->key == key; });
  return found == variables.end() ? nullptr : *found;
}

}  // namespace

void KeptTransformValue::UpdateValue(Ref<Transform> transform) {
  position = transform->LocalPosition();
  _anchorShift = AnchorShift(transform);
  scale = transform->LocalScale();
  rotation = transform->EulerAngles();
}

// Null says that this property isn't kept, and ApplyFrameData then applies the frame's value
// without a base.
Value KeptTransformValue::GetProp(SimpleAnimationProps prop, KeepType keepType) const {
  if (prop == SimpleAnimationProps::Position && Has(keepType, KeepType::Position)) {
    return position + _anchorShift.Now();
  }
  if (prop == SimpleAnimationProps::Rotation && Has(keepType, KeepType::Rotation)) return rotation;
  if (prop == SimpleAnimationProps::Scale && Has(keepType, KeepType::Scale)) return scale;
  return nullptr;
}

float SimpleAnimation::NormalizedTime() const {
  return _data ? static_cast<float>(_currentIndex) / _data->length / static_cast<float>(_data->frameRate) : 0;
}

// Playing on an object

SimpleAnimationRef SimpleAnimation::Play(Ref<SceneObject> go, const Text& animationName, const Text& groupName,
                                         bool reversePlay, Action<> onComplete) {
  return Play(go, animationName, MakeOptions(std::move(onComplete), reversePlay), groupName);
}

SimpleAnimationRef SimpleAnimation::Play(Ref<SceneObject> go, const Text& animationName, const PlayOptionsPtr& options,
                                         const Text& animGroupName) {
  if (!options) throw ArgumentNullException("options");
  const std::vector<SimpleAnimationRef> present = go->GetComponents<SimpleAnimation>();
  const auto own = std::ranges::find_if(
      present, [&](const SimpleAnimationRef& one) { return one->_data && one->_data->name == animationName; });
  SimpleAnimationRef player;
  if (own != present.end()) {
    player = *own;
    // A component that already has this animation goes on with it. From the options it takes the
    // keep flags, callback and direction; its loop, speed and variables stay. KeepFor goes first,
    // since it reads state that Play changes.
    player->KeepFor(*options);
    player->Play(options->onComplete, options->reversePlay);
  } else {
    const auto free = std::ranges::find_if(present, [](const SimpleAnimationRef& one) { return !one->lockData; });
    player = free != present.end() ? *free : go->AddComponent<SimpleAnimation>();
    const SimpleAnimationDataPtr data = SimpleAnimationDatabase::Find(animationName, animGroupName);
    if (!data) return nullptr;
    player->Play(data, options);
  }
  // The list is from before the start, and a listener may have destroyed some of it since, hence
  // the test of `other`.
  for (const SimpleAnimationRef& other : present) {
    if (other && other != player && other->_isPlaying) other->Stop();
  }
  return player;
}

Task<SimpleAnimationRef> SimpleAnimation::PlayAsync(Ref<SceneObject> go, Text animationName, Text groupName,
                                                    bool reversePlay, Action<> onComplete) {
  return PlayAsync(go, animationName, MakeOptions(std::move(onComplete), reversePlay), groupName);
}

Task<SimpleAnimationRef> SimpleAnimation::PlayAsync(Ref<SceneObject> go, Text animationName, PlayOptionsPtr options,
                                                    Text animGroupName) {
  // Capturing by reference is enough, because Await calls the lambda before it returns and doesn't
  // keep it.
  return Await(
      [&](Action<> done) { return Play(go, animationName, WithCallback(options, std::move(done)), animGroupName); },
      options ? options->onComplete : nullptr);
}

// Playing on this component

void SimpleAnimation::Play(const Text& animationName, const Text& groupName, Action<> onComplete, bool reversePlay) {
  Play(animationName, MakeOptions(std::move(onComplete), reversePlay), groupName);
}

void SimpleAnimation::Play(const Text& animationName, const PlayOptionsPtr& options, const Text& animGroupName) {
  if (!options) throw ArgumentNullException("options");
  Play(SimpleAnimationDatabase::Find(animationName, animGroupName), options);
}

void SimpleAnimation::Play(const SimpleAnimationDataPtr& data, Action<> onComplete, bool reversePlay) {
  Play(data, MakeOptions(std::move(onComplete), reversePlay));
}

void SimpleAnimation::Play(const SimpleAnimationDataPtr& data, const PlayOptionsPtr& options) {
  if (!options) throw ArgumentNullException("options");
  // Nothing to play counts as finished, so the callback comes at once; what was playing goes on.
  if (!data) return TryInvoke(options->onComplete);
  // Has to come before SetData, which merges customVars into the variables.
  if (options->variables) customVars = *options->variables;
  SetData(data, true);
  if (options->loop) loop = *options->loop;
  if (options->speedOverride) speedOverride = *options->speedOverride;
  if (options->updateType) updateType = *options->updateType;
  if (options->ignoreTimeScale) ignoreTimeScale = *options->ignoreTimeScale;
  // Comes after SetData, which may put _currentIndex back to 0, and before Play, which clears
  // _isEnding; KeepFor reads both.
  KeepFor(*options);
  Play(options->onComplete, options->reversePlay);
}

void SimpleAnimation::Play(Action<> onComplete, bool reversePlay) {
  const Action<> replaced = std::exchange(_simpleComplete, std::move(onComplete));  // its task ends with this call
  DoPlay(reversePlay);
}

Task<> SimpleAnimation::PlayAsync(const Text& animationName, const Text& groupName, Action<> onComplete,
                                  bool reversePlay) {
  return PlayAsync(animationName, MakeOptions(std::move(onComplete), reversePlay), groupName);
}

Task<> SimpleAnimation::PlayAsync(const Text& animationName, const PlayOptionsPtr& options, const Text& animGroupName) {
  return Await(
      [&](Action<> done) {
        Play(animationName, WithCallback(options, std::move(done)), animGroupName);
        return SimpleAnimationRef(this);
      },
      options ? options->onComplete : nullptr);
}

Task<> SimpleAnimation::PlayAsync(const SimpleAnimationDataPtr& data, Action<> onComplete, bool reversePlay) {
  return PlayAsync(data, MakeOptions(std::move(onComplete), reversePlay));
}

Task<> SimpleAnimation::PlayAsync(const SimpleAnimationDataPtr& data, const PlayOptionsPtr& options) {
  return Await(
      [&](Action<> done) {
        Play(data, WithCallback(options, std::move(done)));
        return SimpleAnimationRef(this);
      },
      options ? options->onComplete : nullptr);
}

Task<> SimpleAnimation::PlayAsync(Action<> onComplete, bool reversePlay) {
  return Await(
      [&](Action<> done) {
        Play(std::move(done), reversePlay);
        return SimpleAnimationRef(this);
      },
      onComplete);
}

void SimpleAnimation::ReStart(bool callCompleteEvent) {
  const SimpleAnimationRef self = this;
  Stop(callCompleteEvent);
  if (self) Play(nullptr, false);
}

void SimpleAnimation::Stop(bool callCompleteEvent) {
  const SimpleAnimationRef self = this;
  // Without the event, the callback is let go only at the end of this method, when the state is
  // reset.
  const Action<> dropped = callCompleteEvent ? nullptr : std::exchange(_simpleComplete, nullptr);
  // Marks the time in which listeners run. DoPlay clears it, so finding it false afterwards means
  // that a new run has begun, whose state must stay.
  _isEnding = true;
  _keptForPlay = nullptr;
  if (callCompleteEvent) OnComplete();
  if (!self || !std::exchange(_isEnding, false)) return;  // a listener has started it anew
  _isPlaying = false;
  _currentIndex = 0;
}

void SimpleAnimation::DoPlay(bool reverse) {
  // A start from within a listener finds the index where the last run ended, and begins at 0
  // instead. Otherwise the index stays, so a paused animation goes on where it was.
  if (std::exchange(_isEnding, false)) _currentIndex = 0;
  if (!_data || !IsPlayable(*_data)) {
    if (_data) {
      Pivra::Log::Error(fmt::format("The animation \"{}\" can't be played: it has {} frames a second and lasts {} s.",
                                    std::string_view(_data->name), _data->frameRate, _data->length));
    }
    return Stop();
  }
  _isPlaying = true;
  _isReversePlay = reverse;
  _nextFrameTimeLeft = 1 / static_cast<float>(_data->frameRate);
  // OnCreate only queues the curves, so a start right after it may find none.
  if (!_curveCache) _curveCache = SimpleAnimationCurveGen::QuickGen(_data);
  ApplyAnimation(GetPlayFrameIndex(), _data, _combinedVars, _curveCache, _events);
}

int32_t SimpleAnimation::GetPlayFrameIndex() const {
  // _currentIndex counts up in both directions. With 31 frames, 0 is shown as 30 in reverse, and
  // 30 as 0.
  return _isReversePlay ? _data->FramesTotal() - 1 - _currentIndex : _currentIndex;
}

bool SimpleAnimation::CanStep() const { return _isPlaying && _data && IsPlayable(*_data); }

void SimpleAnimation::DoUpdate(float deltaTime) {
  if (!CanStep()) return;
  if (!_curveCache) {
    if (SimpleAnimationCurveGen::IsQueued(_data)) return;
    _curveCache = SimpleAnimationCurveGen::QuickGen(_data);  // somebody else took the request out of the queue
  }
  _nextFrameTimeLeft -= speedOverride * deltaTime;
  if (_nextFrameTimeLeft > 0) return;
  // At 10 frames a second with 0.1 s left, an update of 0.25 s leaves -0.15. Two steps follow, to
  // -0.05 and 0.05, so a slow update still applies the frames in between and their events.
  for (int32_t steps = 0; _nextFrameTimeLeft <= 0; ++steps) {
    const float period = 1 / static_cast<float>(_data->frameRate);
    // After too many steps the time still owed is dropped and a full period starts, which ends the
    // loop.
    _nextFrameTimeLeft = steps < kMostStepsAtOnce ? _nextFrameTimeLeft + period : period;
    ++_currentIndex;
    ApplyAnimation(GetPlayFrameIndex(), _data, _combinedVars, _curveCache, _events);
    // A listener may have stopped or destroyed it. What is destroyed stays in memory until the frame ends.
    if (IsDestroyed() || !CanStep()) return;
    if (_currentIndex < _data->FramesTotal() - 1) continue;
    if (!loop) return Stop();
    // The last frame stands for the first here: the next step raises this to 1, so index 0 isn't
    // applied again.
    _currentIndex = 0;
  }
}

void SimpleAnimation::OnComplete() {
  const SimpleAnimationRef self = this;
  const Action<> callback = std::exchange(_simpleComplete, nullptr);  // it may play again and set another one
  try {
    Complete(self);
  } catch (...) {
    Pivra::Log::Exception();
  }
  // Works with the local copy, as the listeners may have destroyed the component.
  Invoke(callback);
}

void SimpleAnimation::TryInvoke(const Action<>& onComplete) const { Invoke(onComplete); }

// What it plays

bool SimpleAnimation::SetData(const SimpleAnimationDataPtr& data, bool curveCacheQuickGen) {
  if (!data) return false;
  if (data != _data) _currentIndex = 0;  // a pause was one of the other animation
  _data = data;

  // Pairs are copied, because others may use the same data and a custom value must not change it.
  // With x = 1 and y = 2 in the data and a custom x = 5, the result is x = 5 and y = 2.
  _combinedVars.clear();
  for (const auto& pair : data->varList) {
    if (pair) _combinedVars.push_back(std::make_shared<SimpleAnimationDataPair>(*pair));
  }
  for (const auto& pair : customVars) {
    if (!pair) continue;
    if (const auto replaced = FindPair(_combinedVars, pair->key)) replaced->value = pair->value;
    else _combinedVars.push_back(std::make_shared<SimpleAnimationDataPair>(*pair));
  }

  // A variable whose key starts with @ names an event, and its value is the frame: "@hit" with 12
  // is the event hit on frame 12. A bare @ is ignored, and of equal names the first counts. Later
  // changes to a variable don't reach this list.
  _events.clear();
  for (const auto& pair : _combinedVars) {
    const std::string_view key = pair->key;
    if (key.size() < 2 || key[0] != '@') continue;
    const Text name = key.substr(1);
    if (std::ranges::find(_events, name, &EventFrame::name) != _events.end()) continue;
    _events.push_back({name, Numbers::Truncate(static_cast<double>(pair->value))});
  }

  _curveCache = nullptr;
  if (curveCacheQuickGen) {
    _curveCache = SimpleAnimationCurveGen::QuickGen(data);
  } else {
    SimpleAnimationCurveGen::Generate(
        data, [self = SimpleAnimationRef(this), data](const SimpleAnimationCurvesPtr& curves) {
          // By the time the curves are ready, the component may be gone or have other data, which
          // these wouldn't fit.
          if (self && self->_data == data) self->_curveCache = curves;
        });
  }
  return true;
}

int32_t SimpleAnimation::GetEventFrameIndex(const Text& eventName) const {
  const auto found = std::ranges::find(_events, eventName, &EventFrame::name);
  return found == _events.end() ? -1 : found->frame;
}

SimpleAnimationDataPairPtr SimpleAnimation::GetVariable(const Text& key, bool originOnly) const {
  // The combined pairs are this component's copies; those of the data itself are handed out
  // uncopied, so a change to one reaches everybody who plays that data.
  if (!originOnly) return FindPair(_combinedVars, key);
  return _data ? FindPair(_data->varList, key) : nullptr;
}

// Frames

void SimpleAnimation::ApplyAnimation(int32_t frameIndex, const SimpleAnimationDataPtr& data,
                                     const SimpleAnimationVariables& varList, const SimpleAnimationCurvesPtr& curves,
                                     const std::vector<EventFrame>& events) {
  // An error of one value or listener doesn't keep the others from being handled, nor the animation from ending.
  const SimpleAnimationDataPtr shown = data;
  const SimpleAnimationVariables& variables = varList.empty() ? shown->varList : varList;
  for (const auto& list : shown->frames) {
    try {
      if (list) ApplyFrameData(*list, frameIndex, variables, curves);
    } catch (...) {
      Pivra::Log::Exception();
    }
  }
  if (events.empty()) return;
  const SimpleAnimationRef self = this;
  // Listeners run after the properties are set, so they see the object as this frame leaves it.
  const auto listeners = FrameEvent.Snapshot();
  if (!listeners) return;
  const std::vector<EventFrame> due = [&] {  // a listener may play something else, which changes the list
    std::vector<EventFrame> at;
    std::ranges::copy_if(events, std::back_inserter(at), [&](const auto& event) { return event.frame == frameIndex; });
    return at;
  }();
  for (const EventFrame& event : due) {
    for (const auto& listener : *listeners) {
      try {
        if (listener.IsAlive()) listener(self, event.name, frameIndex);
      } catch (...) {
        Pivra::Log::Exception();
      }
    }
  }
}

void SimpleAnimation::ApplyFrameData(const SimpleAnimationFrameList& list, int32_t index,
                                     const SimpleAnimationVariables& variables,
                                     const SimpleAnimationCurvesPtr& curves) {
  const auto* found = SimpleAnimationPropertyMapping::Mappings()->Find(list.propName);
  if (!found) return;
  ISimpleAnimationProperty& property = **found;
  SimpleAnimationFrame *a = nullptr, *b = nullptr;
  // Needs the items in ascending order of frameIndex. `a` becomes the last frame before index, and
  // `b` the first one at or after it.
  for (const SimpleAnimationFramePtr& frame : list.Items) {
    if (!frame) continue;
    if (frame->frameIndex >= index) {
      b = frame.get();
      break;
    }
    a = frame.get();
  }
  if (!a && !b) return;

  // What was recorded for this play goes before the component's own record, each with its own
  // flags.
  const auto& kept = _keptForPlay ? _keptForPlay : _keptTransformValue;
  const Value base = kept ? kept->GetProp(list.propName, _keptForPlay ? _keepForPlay : keepTransformValue) : nullptr;
  // With frames at 10 and 20, index 5 takes the value of 10, index 25 that of 20, and index 20
  // hits its frame exactly; only an index in between is blended.
  if (!a || !b || b->frameIndex == index) {
    const Value value = ValueOf(b ? *b : *a, property, variables);
    return base ? property.ApplyTo(Owner(), base, value) : property.ApplyTo(Owner(), value);
  }
  const Value val0 = ValueOf(*a, property, variables), val1 = ValueOf(*b, property, variables);
  // Index 15 between 10 and 20 gives 5 / 10 = 0.5. 64 bits keep the subtraction from overflowing,
  // and the distance can't be 0, because `a` lies before index and `b` after it.
  const double passed = int64_t{index} - a->frameIndex, distance = int64_t{b->frameIndex} - a->frameIndex;
  auto t = static_cast<float>(passed / distance);
  const auto* ways = curves ? curves->Find(list.propName) : nullptr;
  // Easing belongs to the frame where a stretch starts; without samples, t stays linear.
  const EasingSamples* samples = ways ? ways->Find(a->frameIndex) : nullptr;
  if (samples && *samples) t = Ease(samples->Span(), t, IsAscending(*a, *b));
  if (base) property.ApplyTo(Owner(), base, val0, val1, t);
  else property.ApplyTo(Owner(), val0, val1, t);
}

void SimpleAnimation::KeepFor(const PlayOptions& options) {
  // A movement begun at x 100 and played again at 130 keeps 100 as its base, so repeated starts
  // don't drift; after a finished one, the present transform is recorded.
  const auto before = std::exchange(_keptForPlay, nullptr);
  _keepForPlay = options.keepTransformValue;
  if (_keepForPlay == KeepType{}) return;
  // In the middle of a movement, it goes on counting from where that began.
  if ((_isPlaying || _currentIndex > 0) && !_isEnding) _keptForPlay = before ? before : _keptTransformValue;
  if (_keptForPlay) return;
  _keptForPlay = std::make_shared<KeptTransformValue>();
  _keptForPlay->UpdateValue(GetTransform());
}

void SimpleAnimation::KeepTransformValue() {
  if (keepTransformValue == KeepType{}) return;
  if (!_keptTransformValue) _keptTransformValue = std::make_shared<KeptTransformValue>();
  _keptTransformValue->UpdateValue(GetTransform());
}

// What starts it

void SimpleAnimation::PlayTriggered() { Play(nullptr, reversePlayWhenTriggered); }

void SimpleAnimation::OnCreate() {
  if (SetData(_data, false)) {
    const auto button = Owner()->GetComponent<Button>();
    if (triggerType == TriggerType::ButtonClick && button) {
      // The button may outlive this component, so the listener checks before it plays.
      button->onClick->AddListener([self = SimpleAnimationRef(this)] {
        if (self) self->PlayTriggered();
      });
    }
    if (triggerType == TriggerType::Awake) PlayTriggered();
  }
  KeepTransformValue();
}

void SimpleAnimation::OnEnable() {
  if (triggerType == TriggerType::OnEnable) PlayTriggered();
}

void SimpleAnimation::OnPointerDown(const PointerEventDataPtr&) {
  if (triggerType == TriggerType::PointerDown) PlayTriggered();
}

void SimpleAnimation::OnPointerClick(const PointerEventDataPtr&) {
  if (triggerType == TriggerType::PointerClick) PlayTriggered();
}

void SimpleAnimation::OnPointerUp(const PointerEventDataPtr&) {}

void SimpleAnimation::OnUpdate() {
  // Only the method that matches updateType moves the animation, so no time is counted twice.
  if (updateType == UpdateType::NormalUpdate) DoUpdate(ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta());
}

void SimpleAnimation::OnFixedUpdate() {
  // With a fixed step of 0.02 s and a time scale of 0.5, ignoring the scale counts 0.04 s. A scale
  // of 0 can't be divided by, so the plain step is used then.
  if (updateType != UpdateType::FixedUpdate) return;
  // A step of the physics takes so much longer in real time as the game runs slower.
  DoUpdate(ignoreTimeScale && Time::Scale() > 0 ? Time::FixedDelta() / Time::Scale() : Time::FixedDelta());
}

void SimpleAnimation::OnLateUpdate() {
  if (updateType == UpdateType::LateUpdate) DoUpdate(ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta());
}

void SimpleAnimation::OnDestroy() { _simpleComplete = nullptr; }

}  // namespace Lumora::Nimbra::SimpleAnim
