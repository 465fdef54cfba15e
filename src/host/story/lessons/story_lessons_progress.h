#pragma once

#include "engine/ui/graphic.h"
#include "host/story/mask/lessons.h"
#include "host/story/mask/video_data.h"

namespace Lumora::Nimbra::StoryPlus {

/// The panel that leads to the two lessons of a mask story, in which the child first learns and then practises. Each has a
/// button with a lock over it until the lesson was done once, and a marker that is seen while it is running. All fields name
/// objects of the scene, and any of them may be left out.
class StoryLessonsProgress : public Engine::Component, public ILessonsPanel {
  REFLECT()
 public:
  using Object = Engine::Ref<Engine::SceneObject>;

  Object learnUI;
  Object practiceUI;
  Object learnlockUI;
  Object practicelockUI;
  Object learnChoose;
  Object practiceChoose;
  Object LearnObject;  ///< The intro of each lesson. The segment that names it as `LessonsJumpObject` opens the lesson.
  Object PracticeObject;
  // Captions in Chinese, and for all other languages.
  Object LearnSmallerText;
  Object PraticeSmallerText;
  Object LearnSmallerText_en;
  Object PraticeSmallerText_en;
  Object RootGa;                    ///< What is shown and hidden as a whole.
  bool DisableClick = false;        ///< Whether the buttons take no presses.
  std::vector<Object> LearnLabels;  ///< First the Chinese one, then that for all other languages.
  std::vector<Object> PraticeLabels;
  float CompleteValue = 0;  ///< The part of the story, from 0 to 1, after which the second lesson counts as done.
  Engine::Text CompletePractiveEventID;
  Engine::Text CompletePractiveEvent;  ///< The value of the event that is sent then. Nothing is sent without one.

  void Init();  ///< Shows which lessons were done.
  void OnClickLearn();
  void OnClickPractive();
  /// Jumps to a lesson's segment, after a running interaction has ended, and hides the marker `Button`.
  void ClickButton(Engine::Ref<VideoData> videoData, Object Button);
  void ListenPractiveComplete(float vlue);  ///< Takes the part of the story that was told.
  void CompleteLearnTime();
  void CompletePracticeTime();

  // What is running now.
  void EnterLearnSlide() override;
  void EnterPactiveSlide() override;
  void EnterOtherSlide() override;
  void EnterLearnTime();
  void EnterPracticeTime();
  void JumpCome();  ///< A lesson's intro has its marker on the way here.
  HIDDEN Object Root() const override { return RootGa; }

 protected:
  void OnStart() override;

 private:
  using ThisRef = Engine::Ref<StoryLessonsProgress>;
  enum class Lesson { Learn, Practice };

  void SetPractiveComplete();
  void InitLabel() const;
  void ShowImages(Lesson lesson, bool shown) const;
  void ResetImage() const;
  void DownButton(const Object& button, const Engine::Action<>& action);
  void JumpTo(const Object& intro, const Object& marker);

  bool _buttonState = false;  // a press is being shown
};

}  // namespace Lumora::Nimbra::StoryPlus
