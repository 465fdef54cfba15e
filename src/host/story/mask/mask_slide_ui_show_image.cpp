/*
 * Switches a picture between three looks by turning whole sets of objects on and off, and plays
 * its press sound. `Init` chooses between the completed and the uncompleted look, and `UpdateShow`
 * changes to the ongoing one.
 */
#include "host/story/mask/mask_slide_ui_show_image.h"

#include "host/story/mask/raise.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

void MaskSlideUIShowImage::SetAll(const Objects& objects, bool active) {
  for (const Ref<SceneObject>& each : objects) SetActive(each, active);
}

void MaskSlideUIShowImage::OnclickSound() {
  if (!audioSource || !audioSource->Clip()) return;
  audioSource->Stop();
  // Starts the sound over on a repeated press; the source may be gone by the end of the frame.
  StoryBehaviourExtension::InvokeWaitForEndOfFrame(this, [source = audioSource] {
    if (source) source->Play();
  });
}

void MaskSlideUIShowImage::Init(bool Complete) {
  if (Complete) ShowActive();
  else ShowHide();
}
void MaskSlideUIShowImage::UpdateShow() { ShowOngoing(); }

void MaskSlideUIShowImage::ShowActive() {
  SetAll(Ongoing, false);
  SetAll(HideObj, false);
  // The wanted set comes last in each look, so an object that is listed in two sets stays visible.
  SetAll(ShowObj, true);
}
void MaskSlideUIShowImage::ShowHide() {
  SetAll(Ongoing, false);
  SetAll(ShowObj, false);
  SetAll(HideObj, true);
}
void MaskSlideUIShowImage::ShowOngoing() {
  SetAll(ShowObj, false);
  SetAll(HideObj, false);
  SetAll(Ongoing, true);
}

}  // namespace Lumora::Nimbra::StoryPlus
