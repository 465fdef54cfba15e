/*
 * Plays parts along a timeline in seconds, which `Put` and the `Append` methods lay out.
 * `Tween::Show` passes a progress to `Apply`, which first catches up on whole rounds that were
 * passed and then shows the parts at the new time. `ShowParts` moves forwards and marks what is
 * done; `Rewind` clears those marks, and must run before any earlier time is shown.
 */
#include <algorithm>
#include <ranges>

#include "engine/core/guarded.h"
#include "engine/tweens/tween_runner.h"

namespace Engine {

// Holds either a tween or a callback, with seconds counted from the start of a round.
struct TweenSequence::Part {
  TweenPtr tween;
  float begin, end;
  Action<> callback;
  bool isDone = false;
};

std::shared_ptr<TweenSequence> TweenSequence::Put(TweenPtr tween, float begin) {
  if (!tween) throw ArgumentNullException("tween");
  std::vector<TweenPtr> inside;
  TweenRunner::Gather(tween, inside);
  // `Gather` looks at any depth, so a loop through nested sequences is found too. It would make
  // `Parts` recur without end.
  if (std::ranges::count(inside, shared_from_this())) throw ArgumentException("A sequence can't hold itself.", "tween");
  State& inner = *tween->_state;
  // Otherwise the runner would advance it as well as this sequence.
  TweenRunner::Release(*tween);
  // A delay of 0.5 and 2 loops of 1 second take 2.5 seconds; an endless tween counts as one loop.
  // The length is fixed here, so later changes to the tween don't move its end.
  const float length = inner.delay + inner.duration * static_cast<float>(std::max(inner.loops, 1));
  _parts.push_back(std::make_shared<Part>(Part{std::move(tween), begin, begin + length, {}}));
  _lastBegin = begin;
  _state->duration = std::max(_state->duration, begin + length);
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}
std::shared_ptr<TweenSequence> TweenSequence::Append(TweenPtr tween) { return Put(std::move(tween), _state->duration); }
std::shared_ptr<TweenSequence> TweenSequence::Join(TweenPtr tween) { return Put(std::move(tween), _lastBegin); }
std::shared_ptr<TweenSequence> TweenSequence::AppendInterval(float seconds) {
  // A `Join` after an interval starts together with the interval, not after it.
  _lastBegin = _state->duration;
  _state->duration += std::max(seconds, 0.f);
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}
std::shared_ptr<TweenSequence> TweenSequence::AppendCallback(Action<> action) {
  _parts.push_back(std::make_shared<Part>(Part{nullptr, _state->duration, _state->duration, std::move(action)}));
  return std::static_pointer_cast<TweenSequence>(shared_from_this());
}

std::vector<TweenPtr> TweenSequence::Parts() const {
  std::vector<TweenPtr> tweens;
  for (const auto& part : _parts) {
    if (part->tween) tweens.push_back(part->tween);
  }
  return tweens;
}

void TweenSequence::Apply(float progress) {
  constexpr int64_t kMostRounds = 1000;  // that count in one frame
  // Below 0, so that callbacks at the very start of the timeline are rewound too.
  constexpr float kBeforeAll = -1;
  const bool returns = _state->loopKind == LoopKind::BackAndForth;
  const int64_t round = _state->round;
  // The round falls back when an outer sequence has restarted this one.
  if (round < _round) Rewind(kBeforeAll);
  // Coming from round 0 to round 5000, it plays only from 4000 on.
  for (_round = std::clamp(_round, round - kMostRounds, round); _round < round; ++_round) {
    const bool isReturning = returns && _round % 2 == 1;
    if (!isReturning) ShowParts(_state->duration);
    if (_state->IsOver()) return;
    if (!returns || isReturning) Rewind(kBeforeAll);
  }
  // Parts repeat the same way in each round: 2.5 in round 2 becomes 0.5.
  if (_state->loopKind == LoopKind::Increment) progress -= static_cast<float>(round);
  const float time = progress * _state->duration;
  if (time < _shown) Rewind(time);
  ShowParts(time);
}

void TweenSequence::ShowParts(float time) {
  _shown = time;
  // A copy, since a callback may append to the sequence.
  for (const auto& part : std::vector(_parts)) {
    if (_state->IsOver()) return;
    if (part->isDone || time < part->begin) continue;
    if (!part->tween) {
      part->isDone = true;
      part->callback();
      continue;
    }
    State& inner = *part->tween->_state;
    const float within = time - part->begin;
    // Moves by the difference: at 1.5, a part that begins at 1 and has run 0.3 gets 0.2. Its own
    // pause and time scale play no role here.
    if (!part->tween->IsOver()) part->tween->Advance(within - inner.elapsed);
    if (!inner.IsOver() && inner.loops >= 0 && time >= part->end) part->tween->Complete();  // rounding left it short
    part->isDone = inner.IsOver();
  }
}

void TweenSequence::Rewind(float time) {
  _shown = std::max(time, 0.f);
  // Backwards, so that where two parts move the same value, the start value of the earlier one is
  // written last.
  for (const auto& part : std::vector(_parts) | std::views::reverse) {
    if (time >= part->end) continue;
    part->isDone = false;
    if (!part->tween || part->tween->_state->phase == State::Phase::Killed) continue;
    State& inner = *part->tween->_state;
    // Must be read before `Restart` clears the elapsed time. A part that never began has no start
    // value to go back to.
    const bool wasShown = inner.phase != State::Phase::Waiting && inner.elapsed > 0;
    inner.Restart();
    if (wasShown && time < part->begin && !part->tween->IsOver()) {
      Guarded([&] { part->tween->Apply(0); });
    }
  }
}

}  // namespace Engine
