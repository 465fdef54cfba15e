/*
 * Builds each movement from tweens that follow one another through their completion callbacks. The
 * start pose is set at once, so a movement can be used again on the same objects.
 */
#include "host/story/mask/mask_story_answer_tool.h"

#include "engine/tweens/tween.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

void MaskStoryAnswerTool::PictureOverTurn(Place frontPicture, Place backPicture, Action<> complete, float time) {
  frontPicture->SetRotation(Quaternion());
  // At 90 degrees the back is edge-on and can't be seen. The front turns from 0 to 90, then the
  // back from 90 to 0; with the default of 0.2 seconds for each half, the card takes 0.4 seconds.
  backPicture->SetEulerAngles({0, 90, 0});
  const auto showBack = [=] {
    if (backPicture) Tweens::Turn(backPicture, {0, 0, 0}, time)->SetEase(EaseKind::Linear)->OnComplete(complete);
  };
  Tweens::Turn(frontPicture, {0, 90, 0}, time)->SetEase(EaseKind::Linear)->OnComplete(showBack);
}

void MaskStoryAnswerTool::ErrorPictureOverTurn(Place outerFrame, Place errorPicture, Action<> complete, float shakeTime,
                                               float scaleTime) {
  outerFrame->Owner()->SetActive(true);
  errorPicture->Owner()->SetActive(false);
  const auto showError = [=] {
    // If the picture was destroyed during the shaking, the chain ends here and `complete` isn't
    // called.
    if (!errorPicture) return;
    errorPicture->Owner()->SetActive(true);
    Tweens::Scale(errorPicture, Vector3{1, 1, 1}, scaleTime)->OnComplete(complete);
  };
  Tweens::ShakePosition(outerFrame, shakeTime, {15, 15, 15}, 20, 90, false, true)->OnComplete(showError);
}

void MaskStoryAnswerTool::ChoosePictureShow(Place choosePicture, Action<> complete) {
  choosePicture->SetLocalScale({0, 0, 1});
  Tweens::Scale(choosePicture, Vector3{1, 1, 1}, 0.5f)->OnComplete(std::move(complete));
}

void MaskStoryAnswerTool::QuestionFreamShow(Place QuestionFream, Action<> complete) {
  // Only the width starts at 0, so the frame opens sideways at its full height.
  QuestionFream->SetLocalScale({0, 1, 1});
  Tweens::ScaleX(QuestionFream, 1, 1)->OnComplete(std::move(complete));
}

}  // namespace Lumora::Nimbra::StoryPlus
