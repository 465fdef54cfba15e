#pragma once

#include "engine/core/delegate.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"

namespace Engine {

enum class EaseKind {
  Unset,
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InElastic,
  OutElastic,
  InOutElastic,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce
};
inline constexpr EaseKind kDefaultEase = EaseKind::OutQuad;
/// From `from` to `to`, at `progress` from 0 to 1.
float EaseValue(EaseKind ease, float from, float to, float progress);

enum class LoopKind { Restart, BackAndForth, Increment };

class Tween;
using TweenPtr = std::shared_ptr<Tween>;

/// A value on its way. It starts by itself in the next frame.
///
///     Tweens::Move(ball->GetTransform(), {0, 3, 0}, 0.5f)->SetEase(EaseKind::OutBounce)->OnComplete([] { Cheer(); });
///
/// Start values are read when the tween begins. A tween whose target is destroyed ends silently; one whose linked object
/// is destroyed is killed. Handles of ended tweens do nothing and are never used again.
class Tween : public std::enable_shared_from_this<Tween> {
  REFLECT()
 public:
  virtual ~Tween();

  TweenPtr SetEase(EaseKind ease);
  TweenPtr SetDelay(float seconds);
  TweenPtr SetLoops(int32_t count, LoopKind kind = LoopKind::Restart);  ///< -1 never ends.
  TweenPtr SetUnscaled(bool unscaled = true);                           ///< Also moves while the game clock stands.
  TweenPtr SetTarget(Value target);                                     ///< For `KillAll(target)` and `IsTweening`.
  TweenPtr SetLink(Ref<SceneObject> object);                            ///< Killed with this object.

  // Each adds to what is there already.
  TweenPtr OnStart(Action<> action);
  TweenPtr OnUpdate(Action<> action);
  TweenPtr OnComplete(Action<> action);
  TweenPtr OnKill(Action<> action);  ///< Also after completion.

  void Pause();
  void Resume();
  void Kill(bool complete = false);
  void Complete();                  ///< Jumps to its end.
  PROPERTY bool IsActive() const;   ///< Until it has ended or was killed.
  PROPERTY bool IsPlaying() const;  ///< And isn't paused.
  PROPERTY bool IsComplete() const;
  PROPERTY float Duration() const;  ///< Of one loop.
  PROPERTY float Elapsed() const;
  PROPERTY const Value& Target() const;
  Task<> WhenComplete();  ///< Also ends, without an error, when it is killed.

 protected:
  friend class Tweens;
  friend class TweenRunner;
  friend class TweenSequence;
  HIDDEN virtual void Begin() {}                  // reads the start values
  HIDDEN virtual void Apply(float progress) = 0;  // eased
  struct State;
  HIDDEN Tween();
  HIDDEN std::unique_ptr<State> _state;
};

/// Tweens one after another, or together.
class TweenSequence : public Tween {
  REFLECT()
 public:
  std::shared_ptr<TweenSequence> Append(TweenPtr tween);
  std::shared_ptr<TweenSequence> Join(TweenPtr tween);  ///< Together with the one appended last.
  std::shared_ptr<TweenSequence> AppendInterval(float seconds);
  std::shared_ptr<TweenSequence> AppendCallback(Action<> action);

 protected:
  HIDDEN void Apply(float progress) override;

 private:
  struct Part;
  std::shared_ptr<TweenSequence> Put(TweenPtr tween, float begin);
  void ShowParts(float time);
  std::vector<std::shared_ptr<Part>> _parts;
  float _lastBegin = 0;
  float _shown = 0;
};

/// Makes tweens, and ends them together.
class Tweens {
  REFLECT()
 public:
  static TweenPtr Float(float from, float to, float seconds, Action<float> step);
  // Through a getter and a setter; the start value is read when the tween begins.
  static TweenPtr To(Delegate<float()> get, Action<float> set, float end, float seconds);
  static TweenPtr To(Delegate<int32_t()> get, Action<int32_t> set, int32_t end, float seconds);
  static TweenPtr To(Delegate<Vector2()> get, Action<Vector2> set, Vector2 end, float seconds);
  static TweenPtr To(Delegate<Vector3()> get, Action<Vector3> set, Vector3 end, float seconds);
  static TweenPtr To(Delegate<Color()> get, Action<Color> set, Color end, float seconds);
  static TweenPtr To(Delegate<Quaternion()> get, Action<Quaternion> set, Quaternion end, float seconds);
  static TweenPtr To(Delegate<Text()> get, Action<Text> set, Text end, float seconds);  ///< Letter by letter.

  static TweenPtr Move(Ref<Transform> target, Vector3 end, float seconds, bool snapping = false);
  static TweenPtr MoveLocal(Ref<Transform> target, Vector3 end, float seconds, bool snapping = false);
  static TweenPtr Scale(Ref<Transform> target, Vector3 end, float seconds);
  static TweenPtr Scale(Ref<Transform> target, float end, float seconds);
  static TweenPtr ScaleX(Ref<Transform> target, float end, float seconds);
  static TweenPtr Turn(Ref<Transform> target, Vector3 eulerAngles, float seconds);       ///< The shortest way.
  static TweenPtr TurnLocal(Ref<Transform> target, Vector3 eulerAngles, float seconds);  ///< By the full angles.
  /// Along a smooth path through the points.
  static TweenPtr Follow(Ref<Transform> target, const Array<Vector3>& points, float seconds, int32_t resolution = 10,
                         bool sideScroller = false);
  static TweenPtr ShakePosition(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                                float randomness = 90, bool snapping = false, bool fadeOut = true);
  static TweenPtr ShakeRotation(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                                float randomness = 90, bool fadeOut = true);
  static TweenPtr ShakeScale(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                             float randomness = 90, bool fadeOut = true);

  static std::shared_ptr<TweenSequence> Sequence();
  static TweenPtr Delayed(float seconds, Action<> action, bool unscaled = false);

  static int32_t KillAll(bool complete = false);  ///< Delayed calls, too.
  static int32_t KillAll(const Value& target, bool complete = false);
  static bool IsTweening(const Value& target);  ///< Playing or paused.
  static void Initialize(bool safeMode);        ///< In safe mode an error in a tween ends that tween alone.
};

}  // namespace Engine
