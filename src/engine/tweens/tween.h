#pragma once

#include "engine/core/delegate.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"
#include "engine/tweens/ease.h"

namespace Engine {

enum class LoopKind { Restart, BackAndForth, Increment };

class Tween;
using TweenPtr = std::shared_ptr<Tween>;

/// Changes a value over time. A tween starts by itself in the next frame.
///
///     Tweens::Move(ball->GetTransform(), {0, 3, 0}, 0.5f)->SetEase(EaseKind::OutBounce)->OnComplete([] { Cheer(); });
///
/// Start values are read when the tween begins. A tween whose target is destroyed ends silently; one whose linked object
/// is destroyed is killed. Handles of ended tweens do nothing and are never used again. All this also holds for the tweens
/// of a sequence.
class Tween : public std::enable_shared_from_this<Tween> {
  REFLECT()
 public:
  virtual ~Tween();

  TweenPtr SetEase(EaseKind ease);
  TweenPtr SetDelay(float seconds);
  TweenPtr SetLoops(int32_t count, LoopKind kind = LoopKind::Restart);  ///< A count of -1 loops for ever.
  /// An unscaled tween ignores the time scale, and so moves even while the game clock stands still.
  TweenPtr SetUnscaled(bool unscaled = true);
  TweenPtr SetTarget(Value target);  ///< Sets the object by which `KillAll(target)` and `IsTweening` find this tween.
  TweenPtr SetLink(Ref<SceneObject> object);  ///< The tween is killed when this object is destroyed.

  // Each adds to what is there already.
  TweenPtr OnStart(Action<> action);
  TweenPtr OnUpdate(Action<> action);
  TweenPtr OnComplete(Action<> action);
  TweenPtr OnKill(Action<> action);  ///< Calls `action` when the tween is killed, and also after it has completed.

  void Pause();
  void Resume();
  void Kill(bool complete = false);
  void Complete();                  ///< Ends the tween at once, with the value at its end.
  PROPERTY bool IsActive() const;   ///< False once the tween has ended or was killed.
  PROPERTY bool IsPlaying() const;  ///< Whether the tween is active and not paused.
  PROPERTY bool IsComplete() const;
  PROPERTY float Duration() const;  ///< The seconds that one loop takes.
  PROPERTY float Elapsed() const;
  PROPERTY const Value& Target() const;
  /// Ends when the tween has completed or was killed. It never fails. When the tween's target or linked object is
  /// destroyed, it never ends, so that nobody takes the tween for completed.
  Task<> WhenComplete();

 protected:
  friend class Tweens;
  friend class TweenRunner;
  friend class TweenSequence;
  HIDDEN virtual void Begin() {}                  // reads the start values
  HIDDEN virtual void Apply(float progress) = 0;  // eased
  HIDDEN virtual std::vector<TweenPtr> Parts() const { return {}; }
  HIDDEN bool IsOver();  // One that has lost what it belongs to ends here.
  HIDDEN void Advance(float seconds);
  /// Shows it as it is after so many rounds, of which the last may be a part.
  HIDDEN void Show(float rounds, bool isLast = false);
  HIDDEN void Finish();
  /// With its kill callbacks, or silently. When it is orphaned, which means that its object is gone, code that awaits it
  /// doesn't go on.
  HIDDEN void End(bool isTold = true, bool isOrphaned = false);
  struct State;
  HIDDEN Tween();
  HIDDEN std::unique_ptr<State> _state;
};

/// Tweens one after another, or together. Whatever loops plays all of it in each round; on a way back no callbacks are
/// called. A tween that was killed stays out of all later rounds.
class TweenSequence : public Tween {
  REFLECT()
 public:
  std::shared_ptr<TweenSequence> Append(TweenPtr tween);
  std::shared_ptr<TweenSequence> Join(TweenPtr tween);  ///< Plays `tween` together with the one that was appended last.
  std::shared_ptr<TweenSequence> AppendInterval(float seconds);
  std::shared_ptr<TweenSequence> AppendCallback(Action<> action);

 protected:
  HIDDEN void Apply(float progress) override;
  HIDDEN std::vector<TweenPtr> Parts() const override;

 private:
  struct Part;
  std::shared_ptr<TweenSequence> Put(TweenPtr tween, float begin);
  void ShowParts(float time);
  void Rewind(float time);  // takes back what is later than this
  std::vector<std::shared_ptr<Part>> _parts;
  float _lastBegin = 0;
  float _shown = 0;
  int64_t _round = 0;
};

/// Makes tweens, and ends several of them at once.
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
  /// Writes the text letter by letter.
  static TweenPtr To(Delegate<Text()> get, Action<Text> set, Text end, float seconds);

  static TweenPtr Move(Ref<Transform> target, Vector3 end, float seconds, bool snapping = false);
  static TweenPtr MoveLocal(Ref<Transform> target, Vector3 end, float seconds, bool snapping = false);
  static TweenPtr Scale(Ref<Transform> target, Vector3 end, float seconds);
  static TweenPtr Scale(Ref<Transform> target, float end, float seconds);
  static TweenPtr ScaleX(Ref<Transform> target, float end, float seconds);
  /// Turns to these angles the shortest way.
  static TweenPtr Turn(Ref<Transform> target, Vector3 eulerAngles, float seconds);
  /// Turns by the full angles, also by more than 360 degrees. It begins at angles from -180 to 180.
  static TweenPtr TurnLocal(Ref<Transform> target, Vector3 eulerAngles, float seconds);
  /// Moves along a smooth path through the points.
  static TweenPtr Follow(Ref<Transform> target, const Array<Vector3>& points, float seconds, int32_t resolution = 10,
                         bool sideScroller = false);
  /// A shake ends where its target would be without it. It completes an earlier one of the same value.
  static TweenPtr ShakePosition(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                                float randomness = 90, bool snapping = false, bool fadeOut = true);
  static TweenPtr ShakeRotation(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                                float randomness = 90, bool fadeOut = true);
  static TweenPtr ShakeScale(Ref<Transform> target, float seconds, Vector3 strength, int32_t vibrato = 10,
                             float randomness = 90, bool fadeOut = true);

  static std::shared_ptr<TweenSequence> Sequence();
  static TweenPtr Delayed(float seconds, Action<> action, bool unscaled = false);

  /// Kills all tweens and delayed calls, and returns their number. With `complete` they jump to their end first.
  static int32_t KillAll(bool complete = false);
  static int32_t KillAll(const Value& target, bool complete = false);
  /// Without this, C# would take an engine object for `complete`.
  MARK(name("KillAll")) static int32_t KillAllOf(const Ref<Object>& target, bool complete = false) {
    return KillAll(Value(target), complete);
  }
  /// Kills all tweens for a game or a scene that ends. Code that awaits them doesn't go on, so it doesn't take them for
  /// completed.
  HIDDEN static void AbandonAll();
  static bool IsTweening(const Value& target);  ///< Whether a tween, playing or paused, has this target.
  /// In safe mode an error in a tween ends that tween alone.
  MARK(Sets(_inSafeMode)) static void Initialize(bool safeMode) { _inSafeMode = safeMode; }

 private:
  friend class Tween;
  PROPERTY inline static bool _inSafeMode = true;
};

}  // namespace Engine
