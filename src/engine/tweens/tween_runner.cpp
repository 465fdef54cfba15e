/*
 * Holds the tweens that move by themselves and advances them once a frame. `Start` appends to the
 * list, `Release` leaves a gap when a sequence takes a tween over, and `Step` closes the gaps
 * after its loop. Each tween knows its index in the list, so indexes may change only there. A
 * second index, by the hash of the target, serves `Of`.
 */
#include "engine/tweens/tween_runner.h"

#include <algorithm>

#include "engine/scene/frame.h"
#include "engine/tweens/shake_tween.h"

namespace Engine {
namespace {

/// With gaps where a tween was released.
std::vector<TweenPtr>& Running() {
  // Never destroyed, so tweens that are freed while the program exits still find it.
  static auto& running = *new std::vector<TweenPtr>();
  return running;
}

ByHash<Tween>& ByTarget() {
  static auto& tweens = *new ByHash<Tween>();
  return tweens;
}

}  // namespace

const bool TweenRunner::joined = [] {
  Frame::At(Frame::Animation) += &TweenRunner::Step;
  return true;
}();

TweenPtr TweenRunner::Start(TweenPtr tween, float duration) {
  tween->_state->duration = std::max(duration, 0.f);
  tween->_state->place = Running().size();
  Running().push_back(tween);
  return tween;
}

void TweenRunner::Release(Tween& tween) {
  // The exchange makes a second release do nothing. Erasing the slot instead would shift the
  // places of all later tweens and the loop in `Step`.
  const size_t place = std::exchange(tween._state->place, Tween::State::kNowhere);
  if (place != Tween::State::kNowhere) Running()[place] = nullptr;
}

void TweenRunner::Step() {
  const size_t count = Running().size();  // those that begin meanwhile move from the next frame on
  const float delta = Time::Delta(), unscaled = Time::UnscaledDelta();
  bool hasLeaving = false;
  for (size_t i = 0; i < count; ++i) {
    Tween* tween = Running()[i].get();  // which lives until the end of this, here or in its sequence
    // A tween that ends during this loop may stay in the list until the next step, which finds it
    // over.
    if (!tween || tween->_state->IsOver()) hasLeaving = true;
    else if (!tween->IsOver() && !tween->_state->isPaused) tween->Advance(tween->_state->isUnscaled ? unscaled : delta);
  }
  ShakeTween::ShowAll();
  if (!hasLeaving) return;
  std::vector<TweenPtr> leaving;  // what ends with them may start others
  size_t place = 0;
  std::erase_if(Running(), [&](const TweenPtr& tween) {
    if (!tween) return true;
    const bool isLeaving = tween->_state->IsOver();
    if (isLeaving) leaving.push_back(tween);
    // From a running tween, a gap, an ended one and a running one, the last moves from place 3 to
    // 1.
    tween->_state->place = isLeaving ? Tween::State::kNowhere : place++;
    return isLeaving;
  });
}

std::vector<TweenPtr> TweenRunner::All() {
  std::vector<TweenPtr> all;
  for (const TweenPtr& tween : Running()) {
    if (tween) Gather(tween, all);
  }
  return all;
}
void TweenRunner::Gather(const TweenPtr& tween, std::vector<TweenPtr>& all) {
  if (tween->_state->IsOver()) return;
  all.push_back(tween);
  for (const TweenPtr& part : tween->Parts()) Gather(part, all);
}

std::vector<TweenPtr> TweenRunner::Of(const Value& target) {
  std::vector<TweenPtr> found;
  if (!target) return found;
  ByTarget().Visit(target.Hash(), [&](Tween& each) {
    // Equal hashes don't prove equal targets, so the target itself is compared below.
    const TweenPtr tween = each.weak_from_this().lock();  // none while it is being freed
    if (tween && !tween->_state->IsOver() && tween->Target() == target) found.push_back(tween);
  });
  std::ranges::reverse(found);
  return found;
}

void TweenRunner::SetTarget(Tween& tween, Value target) {
  Tween::State& state = *tween._state;
  // Asked before the move empties `target`. The flag later tells a destroyed target from none at
  // all.
  state.hasTarget = !target.IsNone();
  state.target = std::move(target);
  if (state.hasTarget) ByTarget().Add(state.ofTarget, state.target.Hash());
  else state.ofTarget.Leave();
}

}  // namespace Engine
