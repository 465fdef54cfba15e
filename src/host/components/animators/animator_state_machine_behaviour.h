#pragma once

#include "engine/animator/animator.h"

namespace Hotfix {

/// Tells code when a state, or any state of a machine, plays. It stands among the `behaviours` of a controller's file:
///
///     var states = animator.GetBehaviour<AnimatorStateMachineBehaviour>();
///     states.EnterStateCallback = hash => { if (hash == Animator.Hash("Body.Jump")) Splash(); };
///
/// The callbacks get the hash of the state's full name, or of a machine that lies in another one.
class AnimatorStateMachineBehaviour : public Engine::StateBehaviour {
  REFLECT()
 public:
  MARK(Unsaved) Engine::Action<int32_t> EnterStateCallback;
  MARK(Unsaved) Engine::Action<int32_t> ExitStateCallback;
  MARK(Unsaved) Engine::Action<int32_t> PlayingStateCallback;  ///< Called every frame; not for machines.

  using AnimatorRef = Engine::Ref<Engine::Animator>;
  using State = Engine::AnimatorStateInfo;
  void OnStateEnter(AnimatorRef, const State& state, int32_t) override { Call(EnterStateCallback, state.fullPathHash); }
  void OnStateUpdate(AnimatorRef, const State& state, int32_t) override {
    Call(PlayingStateCallback, state.fullPathHash);
  }
  void OnStateExit(AnimatorRef, const State& state, int32_t) override { Call(ExitStateCallback, state.fullPathHash); }
  void OnStateMachineEnter(AnimatorRef, int32_t pathHash) override { Call(EnterStateCallback, pathHash); }
  void OnStateMachineExit(AnimatorRef, int32_t pathHash) override { Call(ExitStateCallback, pathHash); }

 private:
  HIDDEN static void Call(const Engine::Action<int32_t>& callback, int32_t hash) {
    if (callback) callback(hash);
  }
};

}  // namespace Hotfix
