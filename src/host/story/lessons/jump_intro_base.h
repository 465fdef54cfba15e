#pragma once

#include "engine/ui/canvas.h"
#include "host/story/lessons/story_lessons_progress.h"

namespace Lumora::Nimbra::StoryPlus {

/// Opens a lesson with an animation. A segment of the story names its object as `LessonsJumpObject`. This class has the
/// objects of the scene that take part; a game may derive an animation of its own from it.
class JumpIntroBase : public Engine::Component, public ILessonsIntro {
  REFLECT()
 public:
  using Object = Engine::Ref<Engine::SceneObject>;

  Engine::Action<> ExitAc;  ///< Lets the story go on. The animation calls it once.
  Engine::Ref<StoryPlus::StoryLessonsProgress> StoryLessonsProgress;

  Object xue, xi, shi, jian;                          ///< The four characters of the Chinese title.
  Object xueEndpos, xiEndpos, shiEndpos, jianEndpos;  ///< The objects at whose places the characters come to rest.
  Object naozhongwai;                                 ///< The alarm clock. It has an animator.
  Object Pointer;                                     ///< The hand of the clock.
  Object naozhongInitPos;                             ///< The places of the clock: first,
  Object naozhongDropPos;                             ///< after it has dropped in,
  Object naozhongEndPOS;                              ///< and beside the title.
  Object yellow;                                      ///< Lights up when the hand has turned.
  Object UIpos;                                       ///< Where the marker's flight ends, on the panel of the lessons.
  Object AllUI;
  Object LearnChoose;         ///< The marker that flies to the panel.
  Object learnChooseInitPos;  ///< Where its flight begins.
  Engine::Ref<Engine::OpacityGroup> CanvasGroup;
  Object yuyin;                                    ///< The voice.
  float quxianPosY = 20;                           ///< How high the flight goes.
  float huangchongjiange = 20;                     ///< How far the clock and the title swing.
  Object DianliangEff;                             ///< Lights up where the marker lands.
  Object Uiwai;                                    ///< The object that becomes that light's parent then.
  Object _internationalShowingLabel;               ///< The title in other languages.
  std::vector<Object> _internationalEffectLabel1;  ///< Its effects: for Chinese, and for other languages.

  /// Begins the animation. With `send`, an analytics event tells so.
  virtual void EnterJumpIntro(const Engine::Text& key, const Engine::Text& value, bool send) = 0;
  virtual void ExitJumpIntro() = 0;  ///< Called at its end.
  void Reset();                      ///< Puts everything to where the animation begins.

  HIDDEN void Enter(const Engine::Text& key, const Engine::Text& value, bool send, Engine::Action<> exit) override;
};

}  // namespace Lumora::Nimbra::StoryPlus
