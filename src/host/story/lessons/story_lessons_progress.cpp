/*
 * Runs the panel of the two lessons: reacts to its buttons, jumps to a lesson's segment, and shows
 * which lesson is present or done. A press goes from DownButton through the manager's Press to
 * JumpTo, which finds the segment, and ClickButton, which leaves a running interaction before it
 * switches. The Enter methods and JumpCome set the panel for the present slide. Done flags are
 * saved per sub-app and read back in Init; practice counts as done when the video's slide value
 * reaches CompleteValue.
 */
#include "host/story/lessons/story_lessons_progress.h"

#include "host/interaction/gestures/gestures_extension.h"
#include "host/story/common/story_event.h"
#include "host/story/common/story_model.h"
#include "host/story/lessons/language.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Interaction::GesturesExtension;
using Story::StoryModel;

namespace {

// Both texts are part of the keys under which progress is saved, so after a change to one, earlier
// progress is no longer found.
constexpr const char* kLearnt = "学习时间";
constexpr const char* kPractised = "练习时间";

void ShowImage(const Ref<SceneObject>& object, bool shown) {
  if (const auto image = object ? object->GetComponent<Image>() : nullptr) image->SetEnabled(shown);
}

bool WasDone(const char* lesson) {
  const auto saved = StoryModel::Data();
  return saved && saved->BoolValue()[StoryModel::GetSubAppID() + lesson];
}
void SaveAsDone(const char* lesson) {
  if (const auto saved = StoryModel::Data()) saved->BoolValue()[StoryModel::GetSubAppID() + lesson] = true;
}

/// The story goes on as before the press.
void GiveButtonsBack() {
  const auto ui = Present<MaskUIStoryManager>();
  const auto story = Present<MaskStoryManager>();
  if (!ui) return;
  ui->DisableAllButtonClick = false;
  if (story && story->Ininteraction) ui->OnlyShowBackButtonAndLessons();
  else ui->ShowAllButton();
}

}  // namespace

void StoryLessonsProgress::OnStart() {
  // DisableClick leaves out only the click handlers; locks, slide listener and labels are set up
  // regardless.
  if (!DisableClick) {
    const Action<> learn(ThisRef(this), &StoryLessonsProgress::OnClickLearn);
    const Action<> practise(ThisRef(this), &StoryLessonsProgress::OnClickPractive);
    const std::pair<Object, Action<>> buttons[] = {
        {learnUI, learn}, {learnChoose, learn}, {practiceUI, practise}, {practiceChoose, practise}};
    for (const auto& [pressed, jump] : buttons) {
      if (!pressed) continue;
      const auto press = [self = ThisRef(this), button = pressed, action = jump] { self->DownButton(button, action); };
      GesturesExtension::OnClick(pressed, Action<>(press));
    }
  }
  Init();
  SetPractiveComplete();
  InitLabel();
}

void StoryLessonsProgress::Init() {
  if (WasDone(kLearnt)) SetActive(learnlockUI, false);
  if (WasDone(kPractised)) SetActive(practicelockUI, false);
}

void StoryLessonsProgress::SetPractiveComplete() {
  // ListenPractiveComplete clears this slot when it is done, so the slide methods fill it again.
  MaskUIStoryManager::Ins()->ListenVideoSlideValue = {ThisRef(this), &StoryLessonsProgress::ListenPractiveComplete};
}

void StoryLessonsProgress::InitLabel() const {
  const bool isChinese = IsChinese();
  for (const auto* labels : {&LearnLabels, &PraticeLabels}) {
    if (!labels->empty()) SetActive(labels->front(), isChinese);
    if (labels->size() > 1 && !isChinese) SetActive((*labels)[1], true);
  }
}

// The buttons

void StoryLessonsProgress::DownButton(const Object& button, const Action<>& action) {
  const auto ui = MaskUIStoryManager::Ins();
  // _buttonState holds off a second press until Press calls back with one of the two actions;
  // DisableAllButtonClick takes over while the jump runs.
  if (ui->DisableAllButtonClick || _buttonState) return;
  ui->OnlyShowBackButtonAndLessons();
  _buttonState = true;
  const auto jump = [self = ThisRef(this), ui, action] {
    if (!self) return;
    self->_buttonState = false;
    ui->DisableAllButtonClick = true;  // until the jump is over
    ui->HideAllButton();
    action();
  };
  const auto goOn = [self = ThisRef(this)] {
    if (!self) return;
    self->_buttonState = false;
    GiveButtonsBack();
  };
  ui->Press(button, jump, goOn);
}

void StoryLessonsProgress::OnClickLearn() { JumpTo(LearnObject, practiceChoose); }
void StoryLessonsProgress::OnClickPractive() { JumpTo(PracticeObject, learnChoose); }

void StoryLessonsProgress::JumpTo(const Object& intro, const Object& marker) {
  for (const Ref<VideoData>& each : MaskVideoManager::Ins()->VideoDataList) {
    // Without the test of intro, an unset lesson object would match the first segment that names
    // none.
    if (intro && Given(each->MaskInteractiveParameter).LessonsJumpObject == intro) return ClickButton(each, marker);
  }
  GiveButtonsBack();  // the story has no such lesson
}

void StoryLessonsProgress::ClickButton(Ref<VideoData> videoData, Object Button) {
  const auto ui = MaskUIStoryManager::Ins();
  const auto jump = [ui, videoData, Button] {
    if (!ui || !videoData) return;
    ui->switchVideoData(videoData);
    SetActive(Button, false);
  };
  const auto story = MaskStoryManager::Ins();
  const Ref<VideoData> present = MaskVideoManager::Ins()->currentVideoData;
  if (!story->Ininteraction || !present || present->Is(InteractiveType::播视频)) return jump();

  const MaskInteractiveParameter& segment = Given(present->MaskInteractiveParameter);
  if (present->Is(InteractiveType::小互动)) {
    story->EndSmallInteraction();  // first, so that the message doesn't lead to the next segment, or end the story
    Story::StoryEvent::LittleInteractiveComplete();
    return jump();
  }
  const Text scene = present->Is(InteractiveType::大互动) ? segment.BigInteractiveName : segment.MaskSceneName;
  // The switch is made in the callback, after this call may have returned, so jump holds copies of
  // the segment and the marker.
  story->LeaveScene(scene, [jump, ui] {
    jump();
    if (ui) ui->StoryLerssonBack();
  });
}

// What was done

void StoryLessonsProgress::CompleteLearnTime() {
  SaveAsDone(kLearnt);
  // Shows this lesson's images only: EnterPracticeTime gets here after EnterPactiveSlide has
  // hidden the practice images, and ResetImage would bring those back.
  ShowImages(Lesson::Learn, true);
  SetActive(learnChoose, false);
  SetActive(learnlockUI, false);
}
void StoryLessonsProgress::CompletePracticeTime() {
  SaveAsDone(kPractised);
  ResetImage();
  SetActive(practiceChoose, false);
  SetActive(practicelockUI, false);
}
void StoryLessonsProgress::ListenPractiveComplete(float vlue) {
  // Written as a negation so that NaN, for which >= is false, is turned away too; a test for vlue
  // < CompleteValue would let it through.
  if (!(vlue >= CompleteValue)) return;
  CompletePracticeTime();
  if (!CompletePractiveEvent.IsEmpty()) StoryPlusEventCollect::Sends(CompletePractiveEventID, CompletePractiveEvent);
  // Later slide values would otherwise save and send the event again.
  MaskUIStoryManager::Ins()->ListenVideoSlideValue = nullptr;
}

// What is seen

void StoryLessonsProgress::ShowImages(Lesson lesson, bool shown) const {
  const bool isLearn = lesson == Lesson::Learn;
  ShowImage(isLearn ? learnUI : practiceUI, shown);
  // This switches the image component only. A lock whose object was deactivated as unlocked stays
  // hidden even with its image enabled.
  ShowImage(isLearn ? learnlockUI : practicelockUI, shown);
  const bool isChinese = IsChinese();
  ShowImage(isLearn ? LearnSmallerText : PraticeSmallerText, shown && isChinese);
  if (!isChinese) SetActive(isLearn ? LearnSmallerText_en : PraticeSmallerText_en, shown);
}
void StoryLessonsProgress::ResetImage() const {
  ShowImages(Lesson::Learn, true);
  ShowImages(Lesson::Practice, true);
}

void StoryLessonsProgress::EnterLearnSlide() {
  SetActive(RootGa, true);
  SetActive(learnChoose, true);
  SetActive(practiceChoose, false);
  // ResetImage has to come first, as it shows the images of both lessons; then those of the
  // present one give way to its marker.
  ResetImage();
  ShowImages(Lesson::Learn, false);
  SetPractiveComplete();
}
void StoryLessonsProgress::EnterPactiveSlide() {
  SetActive(RootGa, true);
  SetActive(learnChoose, false);
  SetActive(practiceChoose, true);
  ResetImage();
  ShowImages(Lesson::Practice, false);
  SetPractiveComplete();
}
void StoryLessonsProgress::EnterOtherSlide() {
  SetActive(learnChoose, false);
  SetActive(practiceChoose, false);
  SetActive(RootGa, false);
}
void StoryLessonsProgress::EnterLearnTime() {
  SetActive(RootGa, true);
  SetActive(learnChoose, true);
}
void StoryLessonsProgress::EnterPracticeTime() {
  SetActive(practiceChoose, true);
  // Entering practice is what marks learning as done.
  CompleteLearnTime();
}
void StoryLessonsProgress::JumpCome() {
  SetActive(RootGa, true);
  // Both markers stay off while the intro's own marker flies here; EnterLearnSlide or
  // EnterPactiveSlide then switches the right one on.
  SetActive(learnChoose, false);
  SetActive(practiceChoose, false);
  ResetImage();
}

}  // namespace Lumora::Nimbra::StoryPlus
