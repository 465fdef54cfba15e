#pragma once

#include "engine/math/animation_curve.h"
#include "engine/scene/component.h"

namespace Engine {

/// A call during a clip, to the method of that name on the components of the animator's own object.
class ClipEvent {
  REFLECT()
 public:
  Text functionName;
  float time = 0;
  int32_t intParameter = 0;
  Text stringParameter;
};

/// One value of an object below the animator, over time.
class ClipCurve {
  REFLECT()
 public:
  Text path;       ///< "Arm/Hand"; empty for the animator's own object.
  Text component;  ///< Full name of its class.
  Text property;   ///< "localPosition.x"
  std::shared_ptr<AnimationCurve> curve;
};

/// Movement that animators play. Shared between them, its events too.
class AnimationClip : public Object {
  REFLECT()
 public:
  float length = 1;
  bool loop = false;
  std::vector<std::shared_ptr<ClipCurve>> curves;
  std::vector<std::shared_ptr<ClipEvent>> events;
};

struct AnimatorStateInfo {
  REFLECT(struct)
  int32_t fullPathHash = 0;
  float normalizedTime = 0;  ///< 1 after one run through the clip, 2 after the second.
  float length = 0;
  bool loop = false;
};

class Animator;

/// Hears what happens to the state that it stands on, or to the machine of states.
class StateBehaviour : public Object {
  REFLECT()
 public:
  virtual void OnStateEnter(Ref<Animator>, const AnimatorStateInfo&, int32_t) {}
  virtual void OnStateUpdate(Ref<Animator>, const AnimatorStateInfo&, int32_t) {}
  virtual void OnStateExit(Ref<Animator>, const AnimatorStateInfo&, int32_t) {}
  virtual void OnStateMove(Ref<Animator>, const AnimatorStateInfo&, int32_t) {}
  virtual void OnStateIK(Ref<Animator>, const AnimatorStateInfo&, int32_t) {}
  virtual void OnStateMachineEnter(Ref<Animator>, int32_t) {}
  virtual void OnStateMachineExit(Ref<Animator>, int32_t) {}
};

/// When to go on to another state.
class AnimatorTransition {
  REFLECT()
 public:
  Text to;
  Text parameter;  ///< A bool that must have `value`; empty: at the clip's end.
  bool value = true;
  float duration = 0.25f;  ///< Of the blending, in seconds.
  float exitTime = -1;     ///< Not before this normalised time; below 0: at once.
};

class AnimatorState {
  REFLECT()
 public:
  Text name;  ///< "windmill_show", or "Machine.State" within a sub-machine.
  std::shared_ptr<AnimationClip> clip;
  float speed = 1;
  std::vector<std::shared_ptr<AnimatorTransition>> transitions;
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

class AnimatorLayer {
  REFLECT()
 public:
  Text name;
  float weight = 1;
  std::vector<std::shared_ptr<AnimatorState>> states;  ///< The first one is where it begins.
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

/// What an animator can do: its states, and the values that lead from one to another.
class AnimatorController : public Object {
  REFLECT()
 public:
  std::vector<std::shared_ptr<AnimatorLayer>> layers;
  std::vector<Text> parameters;
  PROPERTY std::vector<std::shared_ptr<AnimationClip>> Clips() const;
};

/// Plays the states of its controller on the objects below it.
class Animator : public Component {
  REFLECT()
 public:
  static int32_t Hash(std::string_view name);  ///< Of a state's or a parameter's name.

  MARK(Stored) PROPERTY float speed = 1;
  PROPERTY const std::shared_ptr<AnimatorController>& Controller() const { return _controller; }
  void SetController(std::shared_ptr<AnimatorController> controller);

  // The queries show it from the animator's next update on.
  void Play(std::string_view state, int32_t layer = 0, float normalizedTime = 0);
  void Play(int32_t stateHash, int32_t layer = 0, float normalizedTime = 0);
  void CrossFade(std::string_view state, float seconds, int32_t layer = 0);
  void Rebind();               ///< Looks for the objects below anew, and starts from the beginning.
  void Update(float seconds);  ///< One step now, for what drives it from outside.

  void SetBool(std::string_view parameter, bool value) { SetBool(Hash(parameter), value); }
  void SetBool(int32_t parameter, bool value);
  bool GetBool(std::string_view parameter) const { return GetBool(Hash(parameter)); }
  bool GetBool(int32_t parameter) const;

  PROPERTY int32_t LayerCount() const;
  AnimatorStateInfo CurrentState(int32_t layer = 0) const;
  AnimatorStateInfo NextState(int32_t layer = 0) const;  ///< While it is in transition.
  bool IsInTransition(int32_t layer = 0) const;
  std::vector<std::shared_ptr<AnimationClip>> CurrentClips(int32_t layer = 0) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  MARK(Stored) std::shared_ptr<AnimatorController> _controller;
  struct Playback;
  std::shared_ptr<Playback> _playback;
};

}  // namespace Engine
