#pragma once

#include "engine/animator/animator.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Effects {

/// Writes a console line while its animator state plays, whenever the state has come to a clip event named "Play".
class EffectBehaviour : public Engine::StateBehaviour {
  REFLECT()
 public:
  // Kept for the behaviour's users.
  Engine::Ref<Engine::SceneObject> particle;
  float radius = 0;
  float power = 0;

  void OnStateEnter(Engine::Ref<Engine::Animator> animator, const Engine::AnimatorStateInfo& state,
                    int32_t layer) override;
  void OnStateUpdate(Engine::Ref<Engine::Animator> animator, const Engine::AnimatorStateInfo& state,
                     int32_t layer) override;

 protected:
  Engine::Ref<Engine::SceneObject> clone;
};

}  // namespace Lumora::Nimbra::Effects
