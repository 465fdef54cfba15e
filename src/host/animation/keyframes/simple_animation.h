#pragma once

#include <optional>

#include "engine/tasks/task.h"
#include "engine/ui/anchor_shift.h"
#include "engine/ui/pointer_events.h"
#include "host/animation/keyframes/simple_animation_curve_gen.h"
#include "host/animation/keyframes/simple_animation_property.h"

namespace Lumora::Nimbra::SimpleAnim {

class SimpleAnimation;
using SimpleAnimationRef = Engine::Ref<SimpleAnimation>;

/// What starts an animation by itself.
enum class TriggerType { Manual, PointerDown, PointerClick, ButtonClick, Awake, OnEnable };

/// Where an object was, so that animations can count from there.
class KeptTransformValue {
  REFLECT()
 public:
  enum class MARK(Flags) KeepType { Position = 1, Rotation = 2, Scale = 4 };

  Engine::Vector3 position;  ///< Beside the parent, like the scale.
  Engine::Vector3 scale;
  Engine::Vector3 rotation;  ///< The angles in the world, in degrees.

  void UpdateValue(Engine::Ref<Engine::Transform> transform);
  /// The value of the property, if `keepType` has it; otherwise none. A widget's position goes along with its anchors.
  Engine::Value GetProp(SimpleAnimationProps prop, KeepType keepType) const;

 private:
  HIDDEN Engine::AnchorShift _anchorShift;
};

/// Plays keyframe animations on its object.
///
///     SimpleAnimation::Play(ball, "hop");
///     co_await SimpleAnimation::PlayAsync(ball, "hop");
///
/// An animation shows its frames one after the other, however long a frame of the game takes, and raises the event of
/// each. Without `loop` it ends with `Complete` at its last one.
class SimpleAnimation
    : public Engine::Component,
      public Engine::IPointerDownReceiver,
      public Engine::IPointerClickReceiver,
      public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  enum class UpdateType { NormalUpdate, FixedUpdate, LateUpdate };

  /// How to play. What isn't set stays as the component has it.
  struct PlayOptions {
    REFLECT()
    std::shared_ptr<SimpleAnimationVariables> variables;  ///< They become the component's `customVars`.
    std::optional<bool> loop;
    std::optional<bool> ignoreTimeScale;
    bool reversePlay = false;
    std::optional<float> speedOverride;
    std::optional<UpdateType> updateType;
    Engine::Action<> onComplete;
    /// In this play, these are counted from what the object has now.
    KeptTransformValue::KeepType keepTransformValue = {};
  };
  using PlayOptionsPtr = std::shared_ptr<PlayOptions>;

  Engine::Event<SimpleAnimationRef> Complete;
  Engine::Event<SimpleAnimationRef, Engine::Text, int32_t> FrameEvent;  ///< Raised with the event's name and its frame.

  bool loop = false;
  TriggerType triggerType = TriggerType::Manual;
  UpdateType updateType = UpdateType::NormalUpdate;
  bool ignoreTimeScale = false;
  bool reversePlayWhenTriggered = false;
  bool lockData = false;  ///< Keeps the static `Play` from giving this component another animation.
  /// These are counted from what the object had when the component was created, or at `KeepTransformValue`.
  KeptTransformValue::KeepType keepTransformValue = {};
  float speedOverride = 1;
  SimpleAnimationVariables customVars;  ///< Variables that replace those of the animation with the same keys.

  PROPERTY Engine::Text AnimName() const { return _data ? _data->name : nullptr; }
  PROPERTY const SimpleAnimationDataPtr& Data() const { return _data; }
  PROPERTY bool IsPlaying() const { return _isPlaying; }
  PROPERTY int32_t CurrentFrameIndex() const { return _currentIndex; }
  PROPERTY float NormalizedTime() const;

  // Plays an animation on an object. A component that has the animation plays it as it is set up. Otherwise the first
  // one without `lockData` gets it, or a new one, and the others are completed. The result is the component that plays,
  // or none when there is no such animation.
  static SimpleAnimationRef Play(Engine::Ref<Engine::SceneObject> go, const Engine::Text& animationName,
                                 const Engine::Text& groupName = nullptr, bool reversePlay = false,
                                 Engine::Action<> onComplete = nullptr);
  static SimpleAnimationRef Play(Engine::Ref<Engine::SceneObject> go, const Engine::Text& animationName,
                                 const PlayOptionsPtr& options, const Engine::Text& animGroupName = nullptr);
  /// These end after `onComplete`. They also end, without calling it, when the animation is stopped or replaced. When the
  /// component is destroyed, as it is with its scene, code that awaits them doesn't go on.
  static Engine::Task<SimpleAnimationRef> PlayAsync(Engine::Ref<Engine::SceneObject> go, Engine::Text animationName,
                                                    Engine::Text groupName = nullptr, bool reversePlay = false,
                                                    Engine::Action<> onComplete = nullptr);
  static Engine::Task<SimpleAnimationRef> PlayAsync(Engine::Ref<Engine::SceneObject> go, Engine::Text animationName,
                                                    PlayOptionsPtr options, Engine::Text animGroupName = nullptr);

  // Plays an animation on this component. When there is no such animation, `onComplete` is called at once.
  void Play(const Engine::Text& animationName, const Engine::Text& groupName = nullptr,
            Engine::Action<> onComplete = nullptr, bool reversePlay = false);
  void Play(const Engine::Text& animationName, const PlayOptionsPtr& options,
            const Engine::Text& animGroupName = nullptr);
  void Play(const SimpleAnimationDataPtr& data, Engine::Action<> onComplete = nullptr, bool reversePlay = false);
  void Play(const SimpleAnimationDataPtr& data, const PlayOptionsPtr& options);
  /// Plays the animation that the component has. After `Pause` it goes on from there.
  void Play(Engine::Action<> onComplete = nullptr, bool reversePlay = false);
  Engine::Task<> PlayAsync(const Engine::Text& animationName, const Engine::Text& groupName,
                           Engine::Action<> onComplete = nullptr, bool reversePlay = false);
  Engine::Task<> PlayAsync(const Engine::Text& animationName, const PlayOptionsPtr& options,
                           const Engine::Text& animGroupName = nullptr);
  Engine::Task<> PlayAsync(const SimpleAnimationDataPtr& data, Engine::Action<> onComplete = nullptr,
                           bool reversePlay = false);
  Engine::Task<> PlayAsync(const SimpleAnimationDataPtr& data, const PlayOptionsPtr& options);
  Engine::Task<> PlayAsync(Engine::Action<> onComplete = nullptr, bool reversePlay = false);

  void Pause() { _isPlaying = false; }
  void Stop(bool callCompleteEvent = true);
  void ReStart(bool callCompleteEvent = true);

  /// Gives the component an animation without playing it. Returns false for none. With `curveCacheQuickGen` its curves are
  /// made inside this call, otherwise in a later frame.
  bool SetData(const SimpleAnimationDataPtr& data, bool curveCacheQuickGen);

  /// A named frame.
  struct EventFrame {
    REFLECT(struct)
    Engine::Text name;
    int32_t frame = 0;
  };
  /// Shows one frame of any animation on this object. Without variables those of the animation count.
  void ApplyAnimation(int32_t frameIndex, const SimpleAnimationDataPtr& data,
                      const SimpleAnimationVariables& varList = {}, const SimpleAnimationCurvesPtr& curves = nullptr,
                      const std::vector<EventFrame>& events = {});
  int32_t GetEventFrameIndex(const Engine::Text& eventName) const;  ///< -1 when there is no such event.
  /// A variable of the animation itself with `originOnly`, otherwise as this component has it. None when there is none.
  SimpleAnimationDataPairPtr GetVariable(const Engine::Text& key, bool originOnly) const;
  void KeepTransformValue();

  void OnPointerDown(const Engine::PointerEventDataPtr& eventData) override;
  void OnPointerClick(const Engine::PointerEventDataPtr& eventData) override;
  void OnPointerUp(const Engine::PointerEventDataPtr& eventData) override;

 protected:
  virtual void OnComplete();
  void TryInvoke(const Engine::Action<>& onComplete) const;

  void OnCreate() override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnFixedUpdate() override;
  void OnLateUpdate() override;
  void OnDestroy() override;

 private:
  void PlayTriggered();
  void KeepFor(const PlayOptions& options);
  void DoPlay(bool reverse);
  void DoUpdate(float deltaTime);
  bool CanStep() const;
  int32_t GetPlayFrameIndex() const;
  void ApplyFrameData(const SimpleAnimationFrameList& list, int32_t index, const SimpleAnimationVariables& variables,
                      const SimpleAnimationCurvesPtr& curves);

  MARK(Stored) SimpleAnimationDataPtr _data;
  std::shared_ptr<KeptTransformValue> _keptTransformValue;
  KeptTransformValue::KeepType _keepForPlay = {};    // what the present play has asked for
  std::shared_ptr<KeptTransformValue> _keptForPlay;  // none when it has asked for nothing
  int32_t _currentIndex = 0;
  float _nextFrameTimeLeft = 0;
  bool _isReversePlay = false;
  bool _isPlaying = false;
  bool _isEnding = false;  // listeners are being told, and may play again
  SimpleAnimationVariables _combinedVars;
  std::vector<EventFrame> _events;
  SimpleAnimationCurvesPtr _curveCache = std::make_shared<SimpleAnimationCurves>();
  Engine::Action<> _simpleComplete;
};

}  // namespace Lumora::Nimbra::SimpleAnim
