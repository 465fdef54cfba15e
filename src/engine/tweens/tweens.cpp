/*
 * Builds each kind of tween and hands it to the runner, which moves it from its next step on. Most
 * factories go through `Between`, `Of` or `Shake`, which pair a getter with a setter; the getter
 * is called when the tween begins, not when it is made. Tweens of a transform also take it as
 * their target, which ends them once it is destroyed. The killing functions work on lists taken
 * from the runner beforehand, so callbacks may start or end tweens meanwhile.
 */
#include <cmath>

#include "engine/tweens/path_tween.h"
#include "engine/tweens/shake_tween.h"
#include "engine/tweens/tween_runner.h"
#include "engine/tweens/value_tween.h"

namespace Engine {
namespace {

template <class T>
TweenPtr Between(std::function<T()> get, std::function<void(const T&)> set, T end, float seconds) {
  return TweenRunner::Start(std::make_shared<ValueTween<T>>(std::move(get), std::move(set), std::move(end)), seconds);
}

/// A tween of something that a transform has.
template <class T>
TweenPtr Of(Ref<Transform> target, T (Transform::*get)() const, void (Transform::*set)(const T&), T end, float seconds,
            bool snapping = false) {
  // Fails here, at the caller, and not later in a frame where the getter runs.
  if (!target) throw ArgumentNullException("target");
  auto write = [=](const T& value) {
    // Decided at compile time, because other types, such as a rotation, have no such rounding.
    if constexpr (std::is_same_v<T, Vector3>) {
      // Rounds every value shown on the way, not just the last: 1.4 is written as 1.
      if (snapping) return ((*target).*set)({std::rint(value.x), std::rint(value.y), std::rint(value.z)});
    }
    ((*target).*set)(value);
  };
  // The target does more than serve searches: `Tween::IsOver` tests it before each move, so the
  // getter and setter aren't called for a destroyed transform.
  return Between<T>([=] { return ((*target).*get)(); }, write, end, seconds)->SetTarget(target);
}

TweenPtr Shake(Ref<Transform> target, ShakeTween::Get get, ShakeTween::Set set, float seconds, Vector3 strength,
               int32_t vibrato, float randomness, bool snapping, bool fadeOut) {
  if (!target) throw ArgumentNullException("target");
  auto tween = std::make_shared<ShakeTween>(target, get, set, strength, vibrato, randomness, snapping, fadeOut);
  // Sets its own ease, so the default one doesn't bend the course of the shake. A caller can still
  // choose another afterwards.
  return TweenRunner::Start(tween, seconds)->SetTarget(target)->SetEase(EaseKind::Linear);
}

/// Waits, and does nothing.
class IdleTween : public Tween {
 protected:
  // The time and the callbacks of the base class are all that is needed.
  void Apply(float) override {}
};

int32_t Kill(const std::vector<TweenPtr>& tweens, bool complete) {
  int32_t count = 0;
  for (const TweenPtr& tween : tweens) {
    // Also keeps the count right: `All` lists a sequence with two parts as three tweens, but
    // killing the sequence ends its parts, and so counts 1.
    if (!tween->IsActive()) continue;  // an earlier one's callbacks may have ended it
    tween->Kill(complete);
    ++count;
  }
  return count;
}

}  // namespace

TweenPtr Tweens::Float(float from, float to, float seconds, Action<float> step) {
  // The getter returns a constant, so the start is `from` whenever the tween begins.
  return Between<float>([from] { return from; }, [step = std::move(step)](float value) { step(value); }, to, seconds);
}
TweenPtr Tweens::To(Delegate<float()> get, Action<float> set, float end, float seconds) {
  return Between<float>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<int32_t()> get, Action<int32_t> set, int32_t end, float seconds) {
  // `Mix` rounds to whole numbers, so `set` may get the same number in several frames.
  return Between<int32_t>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Vector2()> get, Action<Vector2> set, Vector2 end, float seconds) {
  return Between<Vector2>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Vector3()> get, Action<Vector3> set, Vector3 end, float seconds) {
  return Between<Vector3>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Color()> get, Action<Color> set, Color end, float seconds) {
  return Between<Color>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Quaternion()> get, Action<Quaternion> set, Quaternion end, float seconds) {
  return Between<Quaternion>(get, set, end, seconds);
}
TweenPtr Tweens::To(Delegate<Text()> get, Action<Text> set, Text end, float seconds) {
  return Between<Text>(get, set, std::move(end), seconds);
}

TweenPtr Tweens::Move(Ref<Transform> target, Vector3 end, float seconds, bool snapping) {
  // Each frame writes a value computed from the start and the end, so whatever else moves the
  // transform meanwhile is overwritten.
  return Of<Vector3>(target, &Transform::Position, &Transform::SetPosition, end, seconds, snapping);
}
TweenPtr Tweens::MoveLocal(Ref<Transform> target, Vector3 end, float seconds, bool snapping) {
  return Of<Vector3>(target, &Transform::LocalPosition, &Transform::SetLocalPosition, end, seconds, snapping);
}
TweenPtr Tweens::Scale(Ref<Transform> target, Vector3 end, float seconds) {
  return Of<Vector3>(target, &Transform::LocalScale, &Transform::SetLocalScale, end, seconds);
}
TweenPtr Tweens::Scale(Ref<Transform> target, float end, float seconds) {
  return Scale(target, {end, end, end}, seconds);
}
TweenPtr Tweens::ScaleX(Ref<Transform> target, float end, float seconds) {
  if (!target) throw ArgumentNullException("target");
  auto set = [target](float x) {
    // Read anew each time, so other code or another tween can change y and z while this one runs.
    const Vector3 scale = target->LocalScale();
    target->SetLocalScale({x, scale.y, scale.z});
  };
  return Between<float>([target] { return target->LocalScale().x; }, set, end, seconds)->SetTarget(target);
}
TweenPtr Tweens::Turn(Ref<Transform> target, Vector3 eulerAngles, float seconds) {
  // The angles become one rotation here, and whole turns are lost: 370 degrees end like 10.
  // `TurnLocal` keeps them.
  return Of<Quaternion>(target, &Transform::Rotation, &Transform::SetRotation, Quaternion::Euler(eulerAngles), seconds);
}
TweenPtr Tweens::TurnLocal(Ref<Transform> target, Vector3 eulerAngles, float seconds) {
  if (!target) throw ArgumentNullException("target");
  auto get = [target] {
    const Vector3 angles = target->LocalEulerAngles();
    // Brings the start near 0: 350 becomes -10, so a turn to 0 goes 10 degrees and not back
    // through 350. The end stays as given, and 720 from 0 makes two full turns.
    return Vector3{std::remainder(angles.x, 360.f), std::remainder(angles.y, 360.f), std::remainder(angles.z, 360.f)};
  };
  auto set = [target](const Vector3& angles) { target->SetLocalEulerAngles(angles); };
  return Between<Vector3>(get, set, eulerAngles, seconds)->SetTarget(target);
}

TweenPtr Tweens::Follow(Ref<Transform> target, const Array<Vector3>& points, float seconds, int32_t resolution,
                        bool sideScroller) {
  if (!target) throw ArgumentNullException("target");
  if (!points || points.Length() == 0) throw ArgumentException("A path needs a point.", "points");
  // Copies the points, so later changes to the array don't reach the path.
  auto tween = std::make_shared<PathTween>(target, std::vector(points.begin(), points.end()), resolution, sideScroller);
  return TweenRunner::Start(tween, seconds)->SetTarget(target);
}

TweenPtr Tweens::ShakePosition(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato,
                               float randomness, bool snapping, bool fadeOut) {
  return Shake(target, &Transform::LocalPosition, &Transform::SetLocalPosition, seconds, strength, vibrato, randomness,
               snapping, fadeOut);
}
TweenPtr Tweens::ShakeRotation(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato,
                               float randomness, bool fadeOut) {
  return Shake(target, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles, seconds, strength, vibrato,
               randomness, false, fadeOut);
}
TweenPtr Tweens::ShakeScale(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato, float randomness,
                            bool fadeOut) {
  return Shake(target, &Transform::LocalScale, &Transform::SetLocalScale, seconds, strength, vibrato, randomness, false,
               fadeOut);
}

std::shared_ptr<TweenSequence> Tweens::Sequence() {
  auto sequence = std::make_shared<TweenSequence>();
  // The duration starts at 0 and grows with each part. Parts must be added before the runner's
  // next step, because an empty sequence ends there. The ease is linear so that the parts run at
  // their own speed; any other would bend the time of all of them.
  TweenRunner::Start(sequence, 0)->SetEase(EaseKind::Linear);
  return sequence;
}
TweenPtr Tweens::Delayed(float seconds, Action<> action, bool unscaled) {
  // The wait is the duration and not a delay, so completing the tween early runs the action at
  // once, while a plain kill drops it. Even with 0 seconds the action waits for a step of the
  // runner.
  return TweenRunner::Start(std::make_shared<IdleTween>(), seconds)
      ->SetUnscaled(unscaled)
      ->OnComplete(std::move(action));
}

int32_t Tweens::KillAll(bool complete) { return Kill(TweenRunner::All(), complete); }
int32_t Tweens::KillAll(const Value& target, bool complete) { return Kill(TweenRunner::Of(target), complete); }
void Tweens::AbandonAll() {
  // Kill callbacks still run, but the tasks from `WhenComplete` stay open. `Kill` would end them.
  for (const TweenPtr& tween : TweenRunner::All()) tween->End(true, true);
}
// Tweens that haven't begun count too, and so do those inside sequences.
bool Tweens::IsTweening(const Value& target) { return !TweenRunner::Of(target).empty(); }

}  // namespace Engine
