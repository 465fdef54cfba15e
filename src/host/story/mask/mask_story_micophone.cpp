/*
 * Runs a small interaction in which a microphone is shown while time passes. OnStart gives the
 * recogniser its microphone and starts it; the recogniser waits, raises MicCompleteEvent through
 * Complete and then reports the end to StoryEvent. A separate component keeps a second audio
 * listener from staying active.
 */
#include "host/story/mask/mask_story_micophone.h"

#include "engine/audio/audio_listener.h"
#include "engine/scene/scene.h"
#include "engine/ui/ui_tweens.h"
#include "host/story/common/story_event.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

void MaskStoryMicophone::OnStart() {
  // The reference is set before InitMicFunction, so that a recogniser can use its microphone from
  // the first step.
  if (maskStoryMicFunctionBase) {
    maskStoryMicFunctionBase->maskStoryMicophone = this;
    maskStoryMicFunctionBase->InitMicFunction();
  }
  Given(MicStartEvent).Invoke();
}
void MaskStoryMicophone::OnUpdate() { Raise(updateAc); }

void MaskStoryMicophone::Slide(float height) const {
  SetActive(Given(_showMicophoneData).MicVolume, false);
  const Ref<SceneObject>& picture = Given(_showMicophoneData).Mic;
  const Ref<UiTransform> place = picture ? picture->GetTransform().As<UiTransform>() : nullptr;
  if (place) UiTweens::MoveAnchoredY(place, height, 0.5f)->SetEase(EaseKind::Linear);
}
void MaskStoryMicophone::MicStarFun() { Slide(Given(_showMicophoneData).MicEndUiPosY); }
void MaskStoryMicophone::MicCompleteFun() {
  if (Given(_showMicophoneData).MicAnimator) Given(_showMicophoneData).MicAnimator->SetEnabled(false);
  Slide(Given(_showMicophoneData).MicStartUiPosY);
}

void MaskStoryMicophone::Complete() { Given(MicCompleteEvent).Invoke(); }

void MaskStoryMicUnRealFunction::InitMicFunction() { StartRoutine(Listen(this)); }

Routine MaskStoryMicUnRealFunction::Listen(Ref<MaskStoryMicUnRealFunction> self) {
  self->waitreckontime = 0;
  co_yield WaitForSeconds{0.8f};
  const Ref<MaskStoryMicophone> microphone = self->maskStoryMicophone;
  const Ref<Animator> animator = microphone ? Given(microphone->_showMicophoneData).MicAnimator : nullptr;
  if (animator) animator->SetEnabled(true);
  // Adds up the requested waits, not measured time: 5 seconds in steps of 0.1 are about 50 waits.
  // With a timeFrequency of 0 the loop would never end.
  while (self->waitreckontime < self->waitTime) {
    self->waitreckontime += self->timeFrequency;
    co_yield WaitForSeconds{self->timeFrequency};
  }
  if (microphone) microphone->Complete();
  co_yield WaitForSeconds{0.5f};
  self->CompleteVoiceRecognizer();
}

void MaskStoryMicUnRealFunction::CompleteVoiceRecognizer() {
  // After an early call, this keeps Listen from reporting the end a second time.
  StopRoutines();
  Story::StoryEvent::LittleInteractiveComplete();
}

void MaskAudioListence::OnStart() {
  if (Scene::FindComponents<AudioListener>().size() > 1) Owner()->SetActive(false);
}

}  // namespace Lumora::Nimbra::StoryPlus
