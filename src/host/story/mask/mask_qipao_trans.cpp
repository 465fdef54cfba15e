/*
 * Runs the bubbles by copying the model's object, showing the copy and letting it fade out at the
 * end. The copy stops some of its bubbles after a second; `DestoryTransiction` sets them going
 * again and removes the object two seconds later. Both waits are in real time, so a changed time
 * scale doesn't stretch them.
 */
#include "host/story/mask/mask_qipao_trans.h"

#include "engine/drawing/rendering.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

namespace {

Routine After(float seconds, Action<> action) {
  co_yield WaitForRealSeconds{seconds};
  action();
}

template <class Do>
void ForEach(const MaskQipaoTrans::Particles& all, const Do& act) {
  for (const Ref<ParticleSystem>& each : all) {
    if (each) act(*each);
  }
}

}  // namespace

void MaskQipaoTrans::CreatTransiction(Action<Ref<SceneObject>> CreatMask, Action<> Component) {
  const Ref<SceneObject> copy = Owner()->Copy();
  copy->KeepAcrossLoads();
  copy->SetActive(true);
  Raise(std::move(CreatMask), copy);
  StartShow(std::move(Component));
}
void MaskQipaoTrans::StartShow(Action<> complete) { Raise(std::move(complete)); }

// Has to be called on the copy, as it destroys its own object. The routines are stopped first:
// otherwise a transition that ends within its first second would have its bubbles paused again
// after `Play`. The removal is started after that, or it would be stopped too.
void MaskQipaoTrans::DestoryTransiction(Action<>) {
  StopRoutines();
  ForEach(xunhuanParticles, [](ParticleSystem& bubbles) { bubbles.looping = false; });
  ForEach(pauseParticles, [](ParticleSystem& bubbles) { bubbles.Play(); });
  StartRoutine(After(2, [object = Owner()] { Destroy(object); }));
}

void MaskQipaoTrans::OnAwake() {
  Owner()->KeepAcrossLoads();
  if (Ins) Destroy(Ins);
  Ins = this;
}

void MaskQipaoTrans::OnEnable() {
  if (Rendering::Fog()) Rendering::SetFog(false);
  StartRoutine(After(1, [self = Ref<MaskQipaoTrans>(this)] {
    ForEach(self->pauseParticles, [](ParticleSystem& bubbles) { bubbles.Pause(); });
  }));
}
void MaskQipaoTrans::OnDisable() { StopRoutines(); }
void MaskQipaoTrans::OnDestroy() { Ins = nullptr; }

}  // namespace Lumora::Nimbra::StoryPlus
