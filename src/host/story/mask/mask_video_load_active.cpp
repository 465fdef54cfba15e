/*
 * Shows one named clip in a scene through either of two players: one that belongs to the story, or
 * the one beside this component. OnEnable chooses between them once, and both ways end in
 * SetReady, which lets the waiting calls of play go through. From then on UseOtherVideoData
 * decides which player is driven and which listeners are taken off after use. While a story clip
 * is borrowed, its picture is led into the texture of the player beside this component, and
 * OnDestroy detaches it again.
 */
#include "host/story/mask/mask_video_load_active.h"

#include "host/story/common/story_audio.h"
#include "host/story/common/story_model.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using This = Ref<MaskVideoLoadActive>;

MaskVideoLoadActive::Player MaskVideoLoadActive::Own() const { return Owner()->GetComponent<VideoPlayer>(); }
MaskVideoLoadActive::Player MaskVideoLoadActive::Borrowed() const {
  return otherLoadVideo ? otherLoadVideo->Owner()->GetComponent<VideoPlayer>() : nullptr;
}

void MaskVideoLoadActive::OnEnable() {
  // The flag is set by the first call, so enabling the component again neither chooses a player
  // anew nor adds the listeners twice.
  if (std::exchange(FirstLoad, true)) return;
  const Loader loader = UseStoryVideo ? FindStoryVideo() : nullptr;
  if (!loader) InitSelf();
  else if (loader->PrepareComplete) InitOtherVideo(loader);
  else loader->PrepareCompleteAc = {This(this), &MaskVideoLoadActive::InitOtherVideo};
}

/// The story's player for the clip. If several segments have it, this is that of the last one; only the clips of the
/// present segment have players.
MaskVideoLoadActive::Loader MaskVideoLoadActive::FindStoryVideo() const {
  Loader found;
  const Ref<MaskVideoManager> story = Present<MaskVideoManager>();
  if (!story) return found;
  for (const Ref<VideoData>& segment : story->VideoDataList) {
    if (!segment->interactiveVideoDataList) continue;
    for (const InteractiveVideoDataPtr& extra : *segment->interactiveVideoDataList) {
      // VideoName may be just a part of the clip's name: "bee" also finds a clip called "bee_fly".
      if (!extra->videoPlayer || extra->VideoName.View().find(VideoName) == std::string_view::npos) continue;
      found = extra->videoPlayer->Owner()->GetComponent<MaskInteractiveVideoLoad>();
      break;
    }
  }
  return found;
}

void MaskVideoLoadActive::InitOtherVideo(Loader loader) {
  otherLoadVideo = loader;
  UseOtherVideoData = true;
  const Player borrowed = Borrowed();
  borrowed->target = VideoTarget::Texture;
  borrowed->fit = VideoFit::Cover;
  // The player beside this component is switched off but still needed, since OnLateUpdate reads
  // from it which texture the scene shows.
  Own()->SetEnabled(false);
  borrowed->Started += {This(this), &MaskVideoLoadActive::Videostarted};
  borrowed->LoopPointReached += {This(this), &MaskVideoLoadActive::BgmStop};
  SetReady();
}

/// The clip of the story is drawn into the texture that the scene shows, which its code may change at any time.
void MaskVideoLoadActive::OnLateUpdate() {
  const Player own = Own(), borrowed = Borrowed();
  if (!own || !borrowed || borrowed->TargetTexture() == own->TargetTexture()) return;
  borrowed->SetTargetTexture(own->TargetTexture());
}

void MaskVideoLoadActive::InitSelf() {
  UseOtherVideoData = false;
  const Player own = Own();
  own->SetSource(Story::StoryModel::GetVideoPath(VideoName));
  own->SetTrackVolume(0, 0);
  own->Prepared += {This(this), &MaskVideoLoadActive::OnPrepared};
  own->Prepare();
}

void MaskVideoLoadActive::OnPrepared(Player player) {
  StartRoutine(MaskInteractiveVideoLoad::WarmUp(player, 1, {This(this), &MaskVideoLoadActive::OnReady}));
}

void MaskVideoLoadActive::OnReady() {
  // These listeners are added after the warm-up has called back, so a start or an end before that
  // isn't reported as one of the clip.
  Own()->Started += {This(this), &MaskVideoLoadActive::Videostarted};
  Own()->LoopPointReached += {This(this), &MaskVideoLoadActive::BgmStop};
  StoryBehaviourExtension::InvokeWaitForSeconds(this, {This(this), &MaskVideoLoadActive::SetReady}, 0.1f);
}

void MaskVideoLoadActive::SetReady() {
  // The flag must be set before the waiting calls are raised, because play checks it and would
  // otherwise put itself back in the queue.
  VideoPrepareComplete = true;
  RaiseOnce(PrepareCompleteAc);
}

void MaskVideoLoadActive::play() {
  if (!VideoPrepareComplete) {
    PrepareCompleteAc += [self = This(this)] {
      if (self) self->play();
    };
  } else if (!UseOtherVideoData) {
    Own()->SetFrame(0);
    Own()->Play();
  } else if (otherLoadVideo) {
    otherLoadVideo->play();
  }
}
void MaskVideoLoadActive::play(const Action<>& StartPlayAc) {
  // The listener is added before play, so that a clip which is ready and starts at once still
  // finds it.
  VideostartedAc += StartPlayAc;
  play();
}
void MaskVideoLoadActive::play(const Action<>& StartPlayAc, const Action<>& EndPlayAc) {
  loopPointReachedAc += EndPlayAc;
  play(StartPlayAc);
}

void MaskVideoLoadActive::Videostarted(Player player) {
  RaiseOnce(VideostartedAc);
  // The story's player loses this listener after one start. The other player keeps it, and gets
  // its sound here, having been silent since InitSelf.
  if (UseOtherVideoData) player->Started -= {This(this), &MaskVideoLoadActive::Videostarted};
  else player->SetTrackVolume(0, 1);
  if (VoiceClip) StoryBehaviourExtension::InvokeWaitForEndOfFrame(this, {This(this), &MaskVideoLoadActive::Speak});
}

void MaskVideoLoadActive::Speak() {
  const auto voice = Story::StoryAudio::PlayVoice(VoiceClip, Pivra::Aud::PlayPolicy::Multiple);
  if (!voice || !voice->IsLoaded()) return;
  voice->Source()->Owner()->SetParent(Owner());
  voice->Play(0);
}

void MaskVideoLoadActive::BgmStop(Player player) {
  if (UseOtherVideoData) player->LoopPointReached -= {This(this), &MaskVideoLoadActive::BgmStop};
  RaiseOnce(loopPointReachedAc);
}

void MaskVideoLoadActive::OnDestroy() {
  const Player borrowed = Borrowed();
  // Without a borrowed player there is nothing to undo. A borrowed one is not destroyed here, so
  // it must stop calling this component and drawing into the scene's texture.
  if (!borrowed) return;
  borrowed->Started -= {This(this), &MaskVideoLoadActive::Videostarted};
  borrowed->LoopPointReached -= {This(this), &MaskVideoLoadActive::BgmStop};
  borrowed->Pause();
  borrowed->SetTargetTexture(nullptr);
}

}  // namespace Lumora::Nimbra::StoryPlus
