/*
 * Turns elapsed time into an eased progress and hands it to the `Apply` of the derived class. The
 * runner, or the sequence that holds the tween, calls `Advance`; that calls `Show`, which runs
 * `Begin` the first time and then `Apply`. Past the last round `Finish` runs the completion
 * callbacks and `End` settles the phase and takes the parts along. `Complete` jumps down the same
 * path. Callbacks may end the tween in the middle of this, so the shared phase is tested again
 * after them.
 */
#include "engine/tweens/tween.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guarded.h"
#include "engine/tweens/tween_runner.h"

namespace Engine {

Tween::Tween() : _state(std::make_unique<State>(*this)) {}
Tween::~Tween() = default;

TweenPtr Tween::SetEase(EaseKind ease) {
  _state->ease = ease;
  return shared_from_this();
}
TweenPtr Tween::SetDelay(float seconds) {
  _state->delay = seconds;
  return shared_from_this();
}
TweenPtr Tween::SetLoops(int32_t count, LoopKind kind) {
  // No loops would leave nothing to show, so 0 counts as 1. A negative count never reaches the end
  // test in `Advance`.
  _state->loops = count == 0 ? 1 : count;
  _state->loopKind = kind;
  return shared_from_this();
}
TweenPtr Tween::SetUnscaled(bool unscaled) {
  _state->isUnscaled = unscaled;
  return shared_from_this();
}
TweenPtr Tween::SetTarget(Value target) {
  TweenRunner::SetTarget(*this, std::move(target));
  return shared_from_this();
}
TweenPtr Tween::SetLink(Ref<SceneObject> object) {
  // The flag outlasts the object: only with it can `IsOver` tell a destroyed link from one that
  // was never set.
  _state->isLinked = true;
  _state->link = std::move(object);
  return shared_from_this();
}

TweenPtr Tween::OnStart(Action<> action) {
  _state->started += std::move(action);
  return shared_from_this();
}
TweenPtr Tween::OnUpdate(Action<> action) {
  _state->updated += std::move(action);
  _state->hasUpdated = true;
  return shared_from_this();
}
TweenPtr Tween::OnComplete(Action<> action) {
  _state->completed += std::move(action);
  return shared_from_this();
}
TweenPtr Tween::OnKill(Action<> action) {
  _state->killed += std::move(action);
  return shared_from_this();
}

void Tween::Pause() { _state->isPaused = true; }
void Tween::Resume() { _state->isPaused = false; }
void Tween::Complete() {
  if (IsOver() || _state->phase == State::Phase::Completing) return;  // a callback may call this
  // An endless tween stops at the end of the round it is in: in round 2, counted from 0, it shows
  // 3 rounds.
  const int64_t rounds = _state->loops < 0 ? _state->round + 1 : _state->loops;
  Guarded([&] { Show(static_cast<float>(rounds), true); });
  if (!_state->IsOver()) Finish();  // unless a callback has killed it
}
void Tween::Kill(bool complete) {
  if (complete) Complete();
  else End();
}
bool Tween::IsActive() const { return !_state->IsOver(); }
bool Tween::IsPlaying() const { return IsActive() && !_state->isPaused; }
bool Tween::IsComplete() const {
  return _state->phase == State::Phase::Completing || _state->phase == State::Phase::Complete;
}
float Tween::Duration() const { return _state->duration; }
// The clock includes the delay: with a delay of 1, 0.4 seconds give 0 and 3 seconds give 2.
float Tween::Elapsed() const { return std::max(_state->elapsed - _state->delay, 0.f); }
const Value& Tween::Target() const { return _state->target; }
Task<> Tween::WhenComplete() { return _state->end.Get(); }

bool Tween::IsOver() {
  // The link is tested first, so when both are gone the kill callbacks still run.
  if (_state->isLinked && !_state->link) End(true, true);
  else if (_state->hasTarget && _state->target.IsNone()) End(false, true);
  return _state->IsOver();
}

void Tween::Advance(float seconds) {
  State& state = *_state;
  state.elapsed += seconds;
  const float time = state.elapsed - state.delay;
  if (time < 0 || state.phase == State::Phase::Completing) return;
  try {
    // Without a duration there is nothing to divide by, so the end of the last round shows at
    // once.
    Show(state.duration > 0 ? time / state.duration : static_cast<float>(std::max(state.loops, 1)));
  } catch (...) {
    Console::Exception();
    if (Tweens::_inSafeMode) return End(false);
  }
  if (!state.IsOver() && state.loops >= 0 && time >= state.duration * static_cast<float>(state.loops)) Finish();
}

void Tween::Show(float rounds, bool isLast) {
  State& state = *_state;
  // Read before the phase moves on. `Restart` never goes back to Waiting, so start values and
  // start callbacks come once, even in a sequence that loops.
  const bool isFirst = state.phase == State::Phase::Waiting;
  state.phase = isLast ? State::Phase::Completing : State::Phase::Running;
  if (isFirst) {
    Begin();
    state.started();
    if (state.IsOver()) return;
  }
  const float most = state.loops < 0 ? rounds : std::min(rounds, static_cast<float>(state.loops));
  // The end of a round belongs to it, and not to the next one.
  float round = std::floor(most);
  // At exactly 2 rounds this gives round 1 with a part of 1, so the end value shows and not the
  // start of round 2.
  if (round == most && most > 0) round -= 1;
  // Odd rounds run backwards: 1.25 rounds give 1 - 0.25 = 0.75 before easing.
  const bool isReturning = state.loopKind == LoopKind::BackAndForth && static_cast<int64_t>(round) % 2 == 1;
  float progress = EaseValue(state.ease, 0, 1, isReturning ? 1 - (most - round) : most - round);
  if (state.loopKind == LoopKind::Increment) progress += round;
  // Stored before `Apply`, because a sequence reads it there.
  state.round = static_cast<int64_t>(round);
  Apply(progress);
  if (state.hasUpdated && !state.IsOver()) state.updated();
}

void Tween::Finish() {
  // Keeps the tween alive if a callback drops the last handle.
  const TweenPtr self = shared_from_this();
  _state->phase = State::Phase::Completing;
  Guarded([&] { _state->completed(); });
  End();
}

void Tween::End(bool isTold, bool isOrphaned) {
  if (_state->IsOver()) return;
  const TweenPtr self = shared_from_this();
  // Set before any callback runs, so a callback that kills the tween again returns at the check
  // above.
  _state->phase = _state->phase == State::Phase::Completing ? State::Phase::Complete : State::Phase::Killed;
  for (const TweenPtr& part : Parts()) part->End(isTold, isOrphaned);
  if (isTold) Guarded([&] { _state->killed(); });
  if (!isOrphaned) _state->end.SetResult();
}

}  // namespace Engine
