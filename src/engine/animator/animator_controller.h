#pragma once

#include "engine/animator/animation_clip.h"
#include "engine/core/dictionary.h"

namespace Engine {

class Animator;

/// What an animator does now.
struct AnimatorStateInfo {
  REFLECT(struct)
  int32_t fullPathHash = 0;  ///< `Animator::Hash` of "Layer.Machine.State".
  float normalizedTime = 0;  ///< 1 after one run through the clip, 2 after the second.
  float length = 0;          ///< Of the clip, in seconds.
  bool loop = false;
};

/// Behaviour of a state, or of all states of a machine. Each animator has copies of its own.
class StateBehaviour {
  REFLECT()
 public:
  virtual ~StateBehaviour() = default;
  virtual void OnStateEnter([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                            [[maybe_unused]] int32_t layer) {}
  virtual void OnStateUpdate([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                             [[maybe_unused]] int32_t layer) {}
  virtual void OnStateExit([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                           [[maybe_unused]] int32_t layer) {}
  // When the objects stand as the clips say: to move the animator's own object, and then to correct those below.
  virtual void OnStateMove([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                           [[maybe_unused]] int32_t layer) {}
  virtual void OnStateIK([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                         [[maybe_unused]] int32_t layer) {}
  // For machines within a machine, with the hash of "Layer.Machine".
  virtual void OnStateMachineEnter([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] int32_t pathHash) {}
  virtual void OnStateMachineExit([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] int32_t pathHash) {}
};

/// When to go on to another state.
class AnimatorTransition {
  REFLECT()
 public:
  Text to;         ///< A state, or a machine, whose first state it is then.
  Text parameter;  ///< One that must have the `value`.
  bool value = true;
  float exitTime = -1;     ///< Not before this normalised time. Without it and a parameter: at the clip's end.
  float duration = 0.25f;  ///< Of the blending, in seconds.
};

class AnimatorState {
  REFLECT()
 public:
  Text name;
  std::shared_ptr<AnimationClip> clip;
  float speed = 1;
  std::vector<std::shared_ptr<AnimatorTransition>> transitions;  ///< The first one that may go is taken.
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

class StateMachine {
  REFLECT()
 public:
  Text name;
  std::vector<std::shared_ptr<AnimatorState>> states;  ///< It begins with the first one.
  std::vector<std::shared_ptr<StateMachine>> machines;
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

/// Layers play at the same time. Where two move the same thing, the later one counts, as far as its weight goes.
class AnimatorLayer : public StateMachine {
  REFLECT()
 public:
  float weight = 1;
};

/// What an animator can do: its states, and the values that lead from one to another.
///
///     {"type": "AnimatorController", "parameters": {"Idle": true}, "layers": [{"name": "Body", "states": [
///       {"name": "Stand", "clip": "fox/stand", "transitions": [{"to": "Walk", "parameter": "Idle", "value": false}]},
///       {"name": "Walk", "clip": "fox/walk", "transitions": [{"to": "Stand", "parameter": "Idle"}]}]}]}
class AnimatorController : public Object {
  REFLECT()
 public:
  Dictionary<Text, bool> parameters;  ///< With the values at the beginning.
  std::vector<std::shared_ptr<AnimatorLayer>> layers;

  PROPERTY std::vector<std::shared_ptr<AnimationClip>> Clips() const;  ///< Each once.
};

}  // namespace Engine
