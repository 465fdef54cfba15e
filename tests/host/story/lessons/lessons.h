/*
 * Extends the mask story fixture with a progress panel and the intros of two lessons, wired to
 * each other as in a scene. The constructor sets up only the objects; a test then adds segments
 * with AddLesson() or AddLessons() before it begins the story. The panel has to exist before the
 * intros, as each of them is handed a reference to it.
 */
#pragma once

#include "host/story/lessons/clock_jump_intro.h"
#include "host/story/mask/mask_story.h"

namespace Lumora::Nimbra::StoryPlus {

/// A story with two lessons: the third segment opens the first one, and the fourth the second.
struct LessonsTest : MaskStoryTest {
  LessonsTest() {
    ui->LessonsProgress = SceneObject::Create("Panel");
    panel = ui->LessonsProgress->AddComponent<StoryLessonsProgress>();
    panel->RootGa = SceneObject::Create("Root");
    panel->learnUI = Button(4);
    panel->practiceUI = Button(5);
    panel->learnlockUI = Button(6);
    panel->practicelockUI = SceneObject::Create("Lock");
    panel->learnChoose = Button(7);
    panel->practiceChoose = SceneObject::Create("Practising");
    panel->LearnLabels = {SceneObject::Create("学"), SceneObject::Create("Learn")};
    // The share of a clip that has to be seen before the lesson counts as done: 0.9 is enough,
    // 0.89 isn't.
    panel->CompleteValue = 0.9f;
    learn = MakeIntro<LearnJumpIntro>("Learn");
    practice = MakeIntro<PrecticeJumpIntro>("Practise");
    // The other half of the wiring: the intros already know the panel, and now the panel learns
    // which objects to open.
    panel->LearnObject = learn->Owner();
    panel->PracticeObject = practice->Owner();
  }

  template <class Intro>
  Ref<ClockJumpIntro> MakeIntro(const char* name) const {
    const Ref<SceneObject> object = SceneObject::Create(name);
    // Switched off before the component is added, so that the intro doesn't start while its parts
    // are still null.
    object->SetActive(false);
    const Ref<Intro> intro = object->AddComponent<Intro>();
    const auto place = [&](float x) {
      const Ref<SceneObject> made = SceneObject::Create("part");
      made->AddComponent<UiTransform>();
      made->SetParent(canvas, false);
      made->GetTransform().template As<UiTransform>()->SetAnchoredPosition({x, 0});
      return made;
    };
    // Gives each of these members an object of its own at x = 0, since an intro with a missing
    // part is given up with a complaint.
    for (auto member :
         {&JumpIntroBase::xue, &JumpIntroBase::xi, &JumpIntroBase::shi, &JumpIntroBase::jian, &JumpIntroBase::xueEndpos,
          &JumpIntroBase::xiEndpos, &JumpIntroBase::shiEndpos, &JumpIntroBase::jianEndpos, &JumpIntroBase::naozhongwai,
          &JumpIntroBase::Pointer, &JumpIntroBase::naozhongInitPos, &JumpIntroBase::yellow, &JumpIntroBase::AllUI,
          &JumpIntroBase::LearnChoose, &JumpIntroBase::learnChooseInitPos, &JumpIntroBase::yuyin,
          &JumpIntroBase::DianliangEff, &JumpIntroBase::Uiwai, &JumpIntroBase::_internationalShowingLabel})
      (*intro).*member = place(0);
    // The stops of the clock's way lie apart, at 50, 100 and 200, so that a test can tell from its
    // position how far it has come.
    intro->naozhongDropPos = place(50);
    intro->naozhongEndPOS = place(100);
    intro->UIpos = place(200);
    intro->_internationalEffectLabel1 = {place(0), place(0)};
    intro->StoryLessonsProgress = panel;
    return intro;
  }

  // Entering and choosing share the key "lesson" and differ in the value, so a sent event shows
  // whether the lesson was reached by itself or by a press.
  void AddLesson(const Ref<ClockJumpIntro>& intro) {
    const auto segment = Add(Kind::播视频, 5);
    segment->IsUseLessonsJump = true;
    segment->LessonsJumpObject = intro->Owner();
    segment->EnterLessonsJumpKey = "lesson";
    segment->EnterLessonsJumpValue = "reached";
    segment->EnterLessonsJumpMaidian = true;
    segment->ClickLessonsJumpKey = "lesson";
    segment->ClickLessonsJumpValue = "chosen";
    segment->ClickLessonsJumpMaidian = true;
  }
  void AddLessons() {
    AddLesson(learn);
    AddLesson(practice);
    // A plain clip at the end, so that the story has somewhere to go after the second lesson.
    Add(Kind::播视频, 1000);
  }

  Ref<StoryLessonsProgress> panel;
  // Kept as their common base, so that one test can run both kinds through the same steps.
  Ref<ClockJumpIntro> learn, practice;
};

}  // namespace Lumora::Nimbra::StoryPlus
