#pragma once

#include "engine/core/delegate.h"
#include "engine/scene/transform.h"

namespace Lumora::Nimbra::StoryPlus {

/// Movements for questions and answers. Each calls `complete` at its end.
///
///     MaskStoryAnswerTool.PictureOverTurn(card.front, card.back, Praise);
class MaskStoryAnswerTool {
  REFLECT()
 public:
  using Place = Engine::Ref<Engine::Transform>;
  /// Turns a card over. `time` is that of each half of the turn.
  static void PictureOverTurn(Place frontPicture, Place backPicture, Engine::Action<> complete = nullptr,
                              float time = 0.2f);
  /// Shakes the frame around a wrong answer, and then shows the picture that says so.
  static void ErrorPictureOverTurn(Place outerFrame, Place errorPicture, Engine::Action<> complete = nullptr,
                                   float shakeTime = 1, float scaleTime = 0.5f);
  static void ChoosePictureShow(Place choosePicture, Engine::Action<> complete = nullptr);
  static void QuestionFreamShow(Place QuestionFream, Engine::Action<> complete = nullptr);
};

}  // namespace Lumora::Nimbra::StoryPlus
