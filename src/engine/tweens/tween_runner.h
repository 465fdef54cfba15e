#pragma once

#include <limits>

#include "engine/core/by_hash.h"
#include "engine/core/event.h"
#include "engine/tweens/tween.h"

namespace Engine {

/// What tweens of all kinds have.
struct Tween::State {
  explicit State(Tween& tween) : ofTarget(tween) {}

  enum class Phase { Waiting, Running, Completing, Complete, Killed };
  static constexpr size_t kNowhere = std::numeric_limits<size_t>::max();

  Phase phase = Phase::Waiting;
  float duration = 0, delay = 0, elapsed = 0;
  int64_t round = 0;  // of its loops
  EaseKind ease = kDefaultEase;
  int32_t loops = 1;
  LoopKind loopKind = LoopKind::Restart;
  bool isUnscaled = false, isPaused = false;
  Value target;
  bool hasTarget = false;
  Ref<SceneObject> link;
  bool isLinked = false;
  Event<> started, updated, completed, killed;
  bool hasUpdated = false;  // somebody listens
  TaskSource<> end;
  size_t place = kNowhere;        // in the runner's list
  ByHash<Tween>::Entry ofTarget;  // among the tweens with targets

  bool IsOver() const { return phase >= Phase::Complete; }
  void Restart() {
    elapsed = 0;
    round = 0;
    if (IsOver()) phase = Phase::Running;
  }
};

/// Moves all tweens once a frame, and finds them. A sequence moves its own.
class TweenRunner {
 public:
  static TweenPtr Start(TweenPtr tween, float duration);
  static void Release(Tween& tween);  // A sequence moves it from now on.

  /// The tweens that aren't over, each sequence before its own.
  static std::vector<TweenPtr> All();
  static void Gather(const TweenPtr& tween, std::vector<TweenPtr>& all);  // adds it with its own
  /// Those of `All` with this target, in the order of their making.
  static std::vector<TweenPtr> Of(const Value& target);
  static void SetTarget(Tween& tween, Value target);

 private:
  friend class Tween;
  static void Step();
  static const bool joined;
};

}  // namespace Engine
