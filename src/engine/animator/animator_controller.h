#pragma once

#include "engine/animator/animation_clip.h"
#include "engine/core/dictionary.h"

namespace Engine {

class Animator;

/// Tells what a layer of an animator plays.
struct AnimatorStateInfo {
  REFLECT(struct)
  int32_t fullPathHash = 0;  ///< `Animator::Hash` of "Layer.Machine.State".
  float normalizedTime = 0;  ///< 1 after one run through the clip, 2 after the second.
  float length = 0;          ///< The clip's length in seconds.
  bool loop = false;
};

/// Code that is called while a state plays. It belongs to one state, or to a machine and all states in it. Every animator
/// makes its own copies of these objects.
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
  // These two are called after the clips have moved the objects. The first one is for moving the animator's own object,
  // the second one for correcting the objects below it.
  virtual void OnStateMove([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                           [[maybe_unused]] int32_t layer) {}
  virtual void OnStateIK([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] const AnimatorStateInfo& state,
                         [[maybe_unused]] int32_t layer) {}
  // These two tell of a machine that lies in another one, by the hash of "Layer.Machine".
  virtual void OnStateMachineEnter([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] int32_t pathHash) {}
  virtual void OnStateMachineExit([[maybe_unused]] Ref<Animator> animator, [[maybe_unused]] int32_t pathHash) {}
};

/// Says when a state is left for another one.
class AnimatorTransition {
  REFLECT()
 public:
  Text to;         ///< The name of a state, or of a machine, which begins with its first state.
  Text parameter;  ///< The parameter that must have the `value`. There may be none.
  bool value = true;
  float exitTime = -1;  ///< The earliest normalised time. Below 0 it is the clip's end, or any time with a parameter.
  float duration = 0.25f;  ///< How long the states are blended, in seconds.
};

class AnimatorState {
  REFLECT()
 public:
  Text name;
  std::shared_ptr<AnimationClip> clip;
  float speed = 1;
  std::vector<std::shared_ptr<AnimatorTransition>> transitions;  ///< The first one that is possible is taken.
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

class StateMachine {
  REFLECT()
 public:
  Text name;
  std::vector<std::shared_ptr<AnimatorState>> states;  ///< The machine begins with the first one.
  std::vector<std::shared_ptr<StateMachine>> machines;
  std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

/// All layers of a controller play at the same time. Where two layers move the same value, the later one covers the
/// earlier one by its weight.
class AnimatorLayer : public StateMachine {
  REFLECT()
 public:
  float weight = 1;
};

/// Holds the states that an animator can play, and the parameters that lead from one to another.
///
///     {"type": "AnimatorController", "parameters": {"Idle": true}, "layers": [{"name": "Body", "states": [
///       {"name": "Stand", "clip": "fox/stand", "transitions": [{"to": "Walk", "parameter": "Idle", "value": false}]},
///       {"name": "Walk", "clip": "fox/walk", "transitions": [{"to": "Stand", "parameter": "Idle"}]}]}]}
class AnimatorController : public Object {
  REFLECT()
 public:
  Dictionary<Text, bool> parameters;  ///< The parameters and their first values.
  std::vector<std::shared_ptr<AnimatorLayer>> layers;

  PROPERTY std::vector<std::shared_ptr<AnimationClip>> Clips()
      const;  ///< The clips of all states, without repetitions.
};

}  // namespace Engine
