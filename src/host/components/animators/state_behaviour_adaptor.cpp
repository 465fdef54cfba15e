/*
 * Passes the events of an animator's states on to behaviours written in game code. Each override
 * hands its own name and arguments to `Tell`, which asks the game's object as long as that is
 * alive.
 */
#include "engine/animator/animator.h"
#include "engine/hot/scene_adaptors.h"

namespace App::Main {

using namespace Engine;

namespace {

/// Lets games write behaviours of their own for the states of a controller.
class StateBehaviourAdaptor : public Hot::Adaptor, public StateBehaviour {
 public:
  void OnStateEnter(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) override {
    Tell("OnStateEnter", animator, state, layer);
  }
  void OnStateUpdate(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) override {
    Tell("OnStateUpdate", animator, state, layer);
  }
  void OnStateExit(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) override {
    Tell("OnStateExit", animator, state, layer);
  }
  void OnStateMove(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) override {
    Tell("OnStateMove", animator, state, layer);
  }
  void OnStateIK(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) override {
    Tell("OnStateIK", animator, state, layer);
  }
  // Machine events carry just the hash of the path, with neither state info nor a layer.
  void OnStateMachineEnter(Ref<Animator> animator, int32_t pathHash) override {
    Tell("OnStateMachineEnter", animator, pathHash);
  }
  void OnStateMachineExit(Ref<Animator> animator, int32_t pathHash) override {
    Tell("OnStateMachineExit", animator, pathHash);
  }

 private:
  /// An animator may outlive the game's code.
  void Tell(std::string_view name, const auto&... arguments) const {
    // Once the game's object is gone, the animator's calls end here without effect.
    if (IsAlive()) Ask(name, arguments...);
  }
};

// Nothing uses this object by name. Its construction at static initialization ties the adaptor to
// `StateBehaviour`, so it must stay although it looks unused.
const Hot::CommonAdaptor behaviours(Hot::AdaptorKind::Of<StateBehaviourAdaptor, StateBehaviour>());

}  // namespace
}  // namespace App::Main
