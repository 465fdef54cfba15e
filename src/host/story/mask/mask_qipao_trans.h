#pragma once

#include "engine/particles/particle_system.h"
#include "host/story/mask/transiction_base.h"

namespace Lumora::Nimbra::StoryPlus {

/// A transition of rising bubbles. Its object is a model that each transition copies; the copy survives the change of scenes.
class MaskQipaoTrans : public TransictionBase {
  REFLECT()
 public:
  using Particles = std::vector<Engine::Ref<Engine::ParticleSystem>>;
  Particles xunhuanParticles;  ///< Bubbles that keep coming until the transition ends.
  Particles pauseParticles;    ///< Bubbles that stand still after a second, and go on at the end.
  inline static Engine::Ref<MaskQipaoTrans> Ins;

  void CreatTransiction(Engine::Action<Engine::Ref<Engine::SceneObject>> CreatMask = nullptr,
                        Engine::Action<> Component = nullptr) override;
  void DestoryTransiction(Engine::Action<> ComponentAc = nullptr) override;
  void StartShow(Engine::Action<> complete = nullptr) override;

 protected:
  void OnAwake();
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;
};

}  // namespace Lumora::Nimbra::StoryPlus
