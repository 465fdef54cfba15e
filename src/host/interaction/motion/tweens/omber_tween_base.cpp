/*
 * Moves a vector from one value to another along a curve for each axis, and leaves it to
 * subclasses to apply the result. The Init variants store the settings, the play methods set the
 * clock and the direction, and OnUpdate works out `currentValue` before it calls UpdateTweener.
 * `accumulatedTime` is the shared clock, and it includes the delay. `diffValue` is derived from
 * the two end values, so Init or ResetTweener has to run after they change.
 */
#include "host/interaction/motion/tweens/omber_tween_base.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/math/random.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace Omber::Tween {

using namespace Engine;

std::shared_ptr<AnimationCurve> OmberTweenBase::StraightLine() {
  return std::make_shared<AnimationCurve>(AnimationCurve::Linear(0, 0, 1, 1));
}

void OmberTweenBase::SetUp(const Vector3& start, const Vector3& end, float time, float delay) {
  fromValue = start;
  toValue = end;
  startDelay = delay;
  duration = time;
  // The clock counts the delay too: with a delay of 0.5 and a duration of 2, the value moves while
  // it goes from 0.5 to 2.5.
  accumulatedTime = 0;
}

void OmberTweenBase::Begin(bool plays) {
  Init();
  if (plays) PlayWithDelay();
}

Ref<OmberTweenBase> OmberTweenBase::Init(const Vector3& start, const Vector3& end, float time, float delay,
                                         bool plays) {
  SetUp(start, end, time, delay);
  // A new event drops the listeners of an earlier use. The two variants that destroy something add
  // to the present event instead.
  tweenEndEvent = std::make_shared<DesignerEvent>();
  Begin(plays);
  return this;
}

Ref<OmberTweenBase> OmberTweenBase::InitWithEndEvent(const Vector3& start, const Vector3& end, float time, float delay,
                                                     Action<> endEvent, bool plays) {
  SetUp(start, end, time, delay);
  tweenEndEvent = std::make_shared<DesignerEvent>();
  if (endEvent) tweenEndEvent->AddListener(std::move(endEvent));
  Begin(plays);
  return this;
}

Ref<OmberTweenBase> OmberTweenBase::InitAutoDestroyGO(const Vector3& start, const Vector3& end, float time, float delay,
                                                      bool plays) {
  SetUp(start, end, time, delay);
  tweenEndEvent->AddListener([self = Ref(this)] {
    // Another listener may have destroyed the tween before this one is called.
    if (!self) return;
    const Ref<SceneObject> object = self->Owner();
    object->SetActive(false);
    self->StopRoutines();
    Destroy(object);
  });
  Begin(plays);
  return this;
}

Ref<OmberTweenBase> OmberTweenBase::InitAutoDestroyComponent(const Vector3& start, const Vector3& end, float time,
                                                             float delay, bool plays) {
  SetUp(start, end, time, delay);
  tweenEndEvent->AddListener([self = Ref(this)] {
    if (!self) return;
    self->SetEnabled(false);
    self->StopRoutines();
    Destroy(self);
  });
  Begin(plays);
  return this;
}

void OmberTweenBase::SetTweenEndEvent(Action<> action) {
  // This also removes the listeners with which the InitAutoDestroy variants clean up.
  tweenEndEvent->RemoveAllListeners();
  if (action) tweenEndEvent->AddListener(std::move(action));
}

void OmberTweenBase::Init() {
  accumulatedTime = 0;
  if (useRelativeValueBasedOnStartingValue) {
    fromValue += startingValue;
    toValue += startingValue;
  }
  currentValue = fromValue;
  diffValue = toValue - fromValue;
  if (!generateRandomCurveBasedOnFromAndTo) return;
  for (auto* curve : {&animationXCurve, &animationYCurve, &animationZCurve}) {
    *curve = std::make_shared<AnimationCurve>();
    // Sets eleven keys, at 0, 0.1 and so on up to 1. The first and last are random too, so the
    // value need not begin at `fromValue` or end at `toValue`.
    for (int i = 0; i <= 10; ++i) (*curve)->AddKey(static_cast<float>(i) / 10, Random::Range(0.f, 1.f));
  }
}

void OmberTweenBase::PlayWithDelay() {
  Init();
  isPlayingReverse = false;
  isTweenerPlaying = true;
}
void OmberTweenBase::Play() {
  PlayWithDelay();
  // Skips the delay. It has to follow PlayWithDelay, whose Init sets the clock to 0.
  accumulatedTime = startDelay;
}
void OmberTweenBase::PlayReverse() {
  Play();
  // Set last, because PlayWithDelay clears it.
  isPlayingReverse = true;
}

void OmberTweenBase::ResetTweener() {
  // Rewinds without starting or stopping: `isTweenerPlaying` stays as it is.
  accumulatedTime = 0;
  diffValue = toValue - fromValue;
  isPlayingReverse = false;
}
void OmberTweenBase::SwitchFromAndTo() { std::swap(fromValue, toValue); }

void OmberTweenBase::SetToPercentagePoint(float percent) {
  // The limit of 0.99 stays short of the end, so that CalculateCurrentValue doesn't finish the
  // tween and fire its event. With a delay of 1 and a duration of 2, 0.5 gives a clock of 2 and 1
  // gives 2.98.
  accumulatedTime = startDelay + std::clamp(percent, 0.f, 0.99f) * duration;
  CalculateCurrentValue();
  UpdateTweener();
}
float OmberTweenBase::GetCurrentPercentage() const {
  // Measures time and not direction, so it rises in a reversed tween too. It is 0 during the
  // delay.
  return duration > 0 ? std::clamp((accumulatedTime - startDelay) / duration, 0.f, 1.f) : 1;
}

void OmberTweenBase::BurstTweenBasedOnTime(float time) {
  // The end of an earlier burst would otherwise stop the new one too soon.
  if (burstTweenIEnumerator) StopRoutine(burstTweenIEnumerator);
  burstTweenIEnumerator = Burst(this, time);
  StartRoutine(burstTweenIEnumerator);
}
Routine OmberTweenBase::Burst(Ref<OmberTweenBase> tween, float seconds) {
  tween->isTweenerPlaying = true;
  co_yield WaitForSeconds{seconds};
  tween->isTweenerPlaying = false;
  tween->burstTweenIEnumerator = nullptr;
}

void OmberTweenBase::KeepStart(const Vector3& value) {
  // Meant for PreStart, as in the camera tweens: OnStart calls Init right after it, which takes
  // the new `fromValue` into the difference.
  startingValue = value;
  if (useCurrentValueAsStartingValue) fromValue = value;
}

void OmberTweenBase::OnCreate() {
  if (!targetTransform) targetTransform = GetTransform();
}

/// Code may have played the tween before its first frame. It then goes on from where it was sent.
void OmberTweenBase::OnStart() {
  // Init sets the clock to 0. Without this copy, a Play before the first frame would wait out the
  // delay that it is meant to skip.
  const float time = accumulatedTime;
  PreStart();
  Init();
  if (isTweenerPlaying) accumulatedTime = time;
  else isTweenerPlaying = autoPlay;
}

void OmberTweenBase::OnUpdate() {
  if (!isTweenerPlaying) {
    // A tween that isn't playing can still run for a set number of frames, if its class allows
    // that.
    if (!KnowsFrameBursts() || playingFramesNumber < 1) return;
    --playingFramesNumber;
  }
  // The value is worked out before the clock moves on, so the first frame after Play shows the
  // very start.
  CalculateCurrentValue();
  accumulatedTime += Time::Delta();
  if (IsDue()) UpdateTweener();
}

void OmberTweenBase::CalculateCurrentValue() {
  if (accumulatedTime < startDelay) return;
  if (accumulatedTime - startDelay > duration) {
    // Carries the surplus into the next pass: with a delay of 1 and a duration of 2, a clock of
    // 3.1 becomes 1.1. A tween that runs once is set to 3 instead, which gives exactly its end
    // value.
    accumulatedTime -= duration;
    if (style == TweenerStyle::Once) {
      accumulatedTime = startDelay + duration;
      // Cleared before the event, so that a listener can call Play without being undone.
      isTweenerPlaying = false;
      Guarded([&] { tweenEndEvent->Invoke(); });
    } else if (style == TweenerStyle::PingPong) {
      isCurrentAnimationBackwards = !isCurrentAnimationBackwards;
    }
  }
  const float factor = ignoreTimeScale ? 1 : Time::Scale();
  currentValue = Vector3{GetValueBasedOnAnimationCurve(animationXCurve, diffValue.x, fromValue.x),
                         GetValueBasedOnAnimationCurve(animationYCurve, diffValue.y, fromValue.y),
                         GetValueBasedOnAnimationCurve(animationZCurve, diffValue.z, fromValue.z)} *
                 factor;
  PostCurrentValueCalculation();
}

float OmberTweenBase::GetValueBasedOnAnimationCurve(const std::shared_ptr<AnimationCurve>& curve, float diff,
                                                    float from) {
  // Keeps the division below from having 0 under it.
  if (duration <= 0) duration = 0.001f;
  const float elapsed = accumulatedTime - startDelay;
  // Two reversals cancel out, so equal flags mean forwards. With a duration of 2 and 0.5 elapsed,
  // one reversal gives 1.5 and reads the curve at 0.75; on a straight line from 10 with a
  // difference of 4 that is 13.
  const float time = isCurrentAnimationBackwards == isPlayingReverse ? elapsed : duration - elapsed;
  return curve->Evaluate(time / duration) * diff + from;
}

}  // namespace Omber::Tween
