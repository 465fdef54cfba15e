/*
 * Gets a clip ready in steps: `OnStart` prepares the player, `OnPrepared` plays it briefly through
 * `WarmUp`, and `OnReady` connects the callbacks and reports completion a moment later. After
 * that, `play` starts the clip from its first picture.
 */
#include "host/story/mask/mask_interactive_video_load.h"

#include "engine/scene/scene_object.h"
#include "host/story/mask/raise.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
void MaskInteractiveVideoLoad::play() {
  const Ref<VideoPlayer> player = Owner()->GetComponent<VideoPlayer>();
  player->SetFrame(0);
  player->Play();
}

void MaskInteractiveVideoLoad::OnStart() {
  const Ref<VideoPlayer> player = Owner()->GetComponent<VideoPlayer>();
  // Connected before `Prepare`, so that the event can't be missed.
  player->Prepared += {Ref(this), &MaskInteractiveVideoLoad::OnPrepared};
  player->Prepare();
}

void MaskInteractiveVideoLoad::OnPrepared(Ref<VideoPlayer> player) {
  StartRoutine(WarmUp(player, 1, {Ref(this), &MaskInteractiveVideoLoad::OnReady}));
}

Routine MaskInteractiveVideoLoad::WarmUp(Ref<VideoPlayer> player, int64_t picture, Action<> then) {
  player->Play();
  // Pictures count from 0, so a clip of one picture gives min(1, 0) = 0, and the loop doesn't wait
  // for a picture that never comes.
  picture = std::min(picture, player->FrameCount() - 1);
  while (player && player->IsPlaying() && player->Frame() < picture) co_yield nullptr;
  // The player may have been destroyed while the routine waited; `then` isn't called in that case.
  if (!player) co_return;
  player->Pause();
  player->SetFrame(0);
  then();
}

void MaskInteractiveVideoLoad::OnReady() {
  const Ref<VideoPlayer> player = Owner()->GetComponent<VideoPlayer>();
  // Connected only after the warm-up, whose own `Play` is not meant to count as the start of the
  // clip.
  player->Started += [self = Ref(this)](Ref<VideoPlayer>) {
    if (self) RaiseOnce(self->VideostartedAc);
  };
  player->LoopPointReached += [self = Ref(this)](Ref<VideoPlayer>) {
    if (self) RaiseOnce(self->loopPointReachedAc);
  };
  const auto tell = [self = Ref(this)] {
    self->PrepareComplete = true;
    RaiseOnce(self->PrepareCompleteAc, self);
  };
  StoryBehaviourExtension::InvokeWaitForSeconds(this, tell, 0.1f);
}

}  // namespace Lumora::Nimbra::StoryPlus
