#pragma once

#include "engine/math/animation_curve.h"
#include "engine/scene/designer_event.h"
#include "engine/scene/transform.h"

namespace Omber::Tween {

/// Base of components that each change one property of an object over time, along curves that a designer draws.
///
///     {"type": "Omber.Tween.OmberTweenPosition", "autoPlay": true, "style": "PingPong", "duration": 2,
///      "useRelativeValueBasedOnStartingValue": true, "toValue": [0, 3, 0]}
///
///     star.AddComponent<OmberTweenScale>().Init(Vector3.Zero, Vector3.One, 0.5f, 0, true);
///
/// While a tween is paused, a burst lets it go on for some frames or seconds.
class OmberTweenBase : public Engine::Component {
  REFLECT()
 public:
  enum class TweenerStyle { Once, Loop, PingPong };

  Engine::Ref<Engine::Transform> targetTransform;  ///< The object that moves; the component's own if it isn't set.
  bool autoPlay = false;
  bool useCurrentValueAsStartingValue = false;  ///< Begins with the value that the property has at the start.
  /// Counts both values from the one that the property has at the start. Each further play moves them on by that.
  bool useRelativeValueBasedOnStartingValue = false;
  bool generateRandomCurveBasedOnFromAndTo = false;
  Engine::Vector3 fromValue;
  Engine::Vector3 toValue;
  std::shared_ptr<Engine::AnimationCurve> animationXCurve = StraightLine();
  std::shared_ptr<Engine::AnimationCurve> animationYCurve = StraightLine();
  std::shared_ptr<Engine::AnimationCurve> animationZCurve = StraightLine();
  TweenerStyle style = TweenerStyle::Once;
  float startDelay = 0;
  float duration = 1;
  /// When this is false, every value is multiplied by the time scale. The tween's time always follows the game clock.
  bool ignoreTimeScale = true;
  std::shared_ptr<Engine::DesignerEvent> tweenEndEvent = std::make_shared<Engine::DesignerEvent>();

  /// Sets up the tween, with an end event that has no listeners, and plays it if `autoPlay` is true.
  virtual Engine::Ref<OmberTweenBase> Init(const Engine::Vector3& start, const Engine::Vector3& end, float time,
                                           float delay, bool autoPlay = false);
  Engine::Ref<OmberTweenBase> InitWithEndEvent(const Engine::Vector3& start, const Engine::Vector3& end, float time,
                                               float delay, Engine::Action<> endEvent, bool autoPlay = false);
  /// The first of these two destroys the object at the end, the other one only the component.
  Engine::Ref<OmberTweenBase> InitAutoDestroyGO(const Engine::Vector3& start, const Engine::Vector3& end, float time,
                                                float delay, bool autoPlay = false);
  Engine::Ref<OmberTweenBase> InitAutoDestroyComponent(const Engine::Vector3& start, const Engine::Vector3& end,
                                                       float time, float delay, bool autoPlay = false);
  void SetTweenEndEvent(Engine::Action<> action);  ///< Replaces all listeners that code has added.

  void Play();         ///< Plays from the beginning, without the delay.
  void PlayReverse();  ///< Plays from the end to the beginning, without the delay.
  void PlayWithDelay();
  void PauseTweener() { isTweenerPlaying = false; }
  void ResumeTweener() { isTweenerPlaying = true; }
  void ResetTweener();
  virtual void SwitchFromAndTo();  ///< Swaps the two values, from the next play on.

  // These two change the property with the next frame.
  void SetToBeginning() { accumulatedTime = startDelay; }
  void SetToEndding() { accumulatedTime = startDelay + duration; }
  void SetToPercentagePoint(float percent);  ///< Goes to this part of the way, from 0 to 0.99, at once.
  float GetCurrentPercentage() const;
  Engine::Vector3 GetCurrentValue() const { return currentValue; }

  void BurstTweenBasedOnFrames(int32_t framesNum) { playingFramesNumber = framesNum; }
  void BurstTweenBasedOnTime(float time);

  virtual void UpdateTweener() {}  ///< Writes the present value into the property.

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;

  virtual void PreStart() = 0;  ///< Reads the property's value at the start.
  void Init();
  virtual void CalculateCurrentValue();
  virtual void PostCurrentValueCalculation() {}
  virtual float GetValueBasedOnAnimationCurve(const std::shared_ptr<Engine::AnimationCurve>& curve, float diffValue,
                                              float fromValue);
  HIDDEN virtual bool KnowsFrameBursts() const { return false; }
  HIDDEN virtual bool IsDue() const { return accumulatedTime >= startDelay; }
  HIDDEN static std::shared_ptr<Engine::AnimationCurve> StraightLine();
  HIDDEN void KeepStart(const Engine::Vector3& value);  // what `PreStart` has read

  HIDDEN Engine::Vector3 startingValue;
  HIDDEN Engine::Vector3 currentValue;
  HIDDEN Engine::Vector3 diffValue;
  HIDDEN float accumulatedTime = 0;  // since the play began, with the delay
  HIDDEN bool isPlayingReverse = false;
  HIDDEN bool isCurrentAnimationBackwards = false;
  HIDDEN bool isTweenerPlaying = false;
  HIDDEN Engine::RoutinePtr burstTweenIEnumerator;
  HIDDEN int32_t playingFramesNumber = 0;

 private:
  HIDDEN void SetUp(const Engine::Vector3& start, const Engine::Vector3& end, float time, float delay);
  HIDDEN void Begin(bool plays);
  HIDDEN static Engine::Routine Burst(Engine::Ref<OmberTweenBase> tween, float seconds);
};

}  // namespace Omber::Tween
