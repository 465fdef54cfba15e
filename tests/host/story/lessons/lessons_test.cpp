#include "host/story/lessons/clock_jump_intro.h"
#include "host/story/mask/mask_story.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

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
    panel->CompleteValue = 0.9f;
    learn = MakeIntro<LearnJumpIntro>("Learn");
    practice = MakeIntro<PrecticeJumpIntro>("Practise");
    panel->LearnObject = learn->Owner();
    panel->PracticeObject = practice->Owner();
  }

  template <class Intro>
  Ref<ClockJumpIntro> MakeIntro(const char* name) const {
    const Ref<SceneObject> object = SceneObject::Create(name);
    object->SetActive(false);
    const Ref<Intro> intro = object->AddComponent<Intro>();
    const auto place = [&](float x) {
      const Ref<SceneObject> made = SceneObject::Create("part");
      made->AddComponent<UiTransform>();
      made->SetParent(canvas, false);
      made->GetTransform().template As<UiTransform>()->SetAnchoredPosition({x, 0});
      return made;
    };
    for (auto member :
         {&JumpIntroBase::xue, &JumpIntroBase::xi, &JumpIntroBase::shi, &JumpIntroBase::jian, &JumpIntroBase::xueEndpos,
          &JumpIntroBase::xiEndpos, &JumpIntroBase::shiEndpos, &JumpIntroBase::jianEndpos, &JumpIntroBase::naozhongwai,
          &JumpIntroBase::Pointer, &JumpIntroBase::naozhongInitPos, &JumpIntroBase::yellow, &JumpIntroBase::AllUI,
          &JumpIntroBase::LearnChoose, &JumpIntroBase::learnChooseInitPos, &JumpIntroBase::yuyin,
          &JumpIntroBase::DianliangEff, &JumpIntroBase::Uiwai, &JumpIntroBase::_internationalShowingLabel})
      (*intro).*member = place(0);
    intro->naozhongDropPos = place(50);
    intro->naozhongEndPOS = place(100);
    intro->UIpos = place(200);
    intro->_internationalEffectLabel1 = {place(0), place(0)};
    intro->StoryLessonsProgress = panel;
    return intro;
  }

  void AddLessons() {
    for (const auto& intro : {learn, practice}) {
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
    Add(Kind::播视频, 1000);
  }

  Ref<StoryLessonsProgress> panel;
  Ref<ClockJumpIntro> learn, practice;
};

TEST_F(LessonsTest, AnIntroGoesStepByStep) {
  story->StorySendTitle = "bear";
  const struct {
    const char* language;
    Ref<ClockJumpIntro> intro;
    double exit;
    float angle;
  } cases[] = {
      {"zh", learn, 4.6, -760}, {"zh", practice, 4.6, -942}, {"en", learn, 4.1, -760}, {"en", practice, 4.6, -942}};
  DestroyNow(story->Owner());
  for (const auto& [language, intro, exit, angle] : cases) {
    SCOPED_TRACE(fmt::format("{} {}", language, intro->Name()));
    device->language = language;
    intro->EnterJumpIntro("lesson", "reached", true);
    intro->ExitAc = [this] { log.push_back("exit"); };
    Frame::Step(0);
    EXPECT_THAT(Sent(), testing::SizeIs(1));
    EXPECT_FALSE(ui->BackButton->ActiveSelf());
    Play(0.4);
    EXPECT_NEAR(
        intro->naozhongwai->GetTransform()->Position().x, intro->naozhongDropPos->GetTransform()->Position().x, 1);
    Play(0.92);  // a bit more than half of the turn
    const float expected = std::fmod(angle * 0.5f, 360.f) + 360;
    EXPECT_NEAR(intro->Pointer->GetTransform()->LocalEulerAngles().z, expected, 45);
    Play(1.48);
    EXPECT_TRUE(intro->yuyin->ActiveSelf());
    EXPECT_EQ(intro->xue->ActiveSelf(), language == std::string("zh"));
    Play(exit - 2.8 - 0.12);
    EXPECT_THAT(Log(), IsEmpty());
    Play(0.4);
    EXPECT_THAT(Log(), ElementsAre("exit"));
    EXPECT_TRUE(intro->LearnChoose->ActiveSelf());
    Play(0.8);
    EXPECT_FALSE(intro->Owner()->ActiveSelf());
    EXPECT_EQ(intro->DianliangEff->ActiveSelf(), intro == practice);
    EXPECT_TRUE((intro == learn ? panel->learnChoose : panel->practiceChoose)->ActiveSelf());
  }
  EXPECT_TRUE(WasSaved("学习时间")) << "who practises has learnt";
  EXPECT_FALSE(panel->learnlockUI->ActiveSelf());
  EXPECT_TRUE(panel->practicelockUI->ActiveSelf());
}

TEST_F(LessonsTest, ThePanelShowsWhatWasDone) {
  DestroyNow(story->Owner());
  device->language = "en";
  panel->CompletePractiveEventID = "practised";
  panel->CompletePractiveEvent = "all";
  Frame::Step(0);
  EXPECT_FALSE(panel->LearnLabels[0]->ActiveSelf());
  ASSERT_TRUE(ui->ListenVideoSlideValue);
  ui->ListenVideoSlideValue(0.89f);
  EXPECT_FALSE(WasSaved("练习时间"));
  ui->ListenVideoSlideValue(0.9f);
  EXPECT_TRUE(WasSaved("练习时间"));
  EXPECT_FALSE(panel->practicelockUI->ActiveSelf());
  EXPECT_THAT(Sent(), ElementsAre("practised all"));
  EXPECT_FALSE(ui->ListenVideoSlideValue);
  panel->EnterLearnSlide();
  EXPECT_TRUE(ui->ListenVideoSlideValue);
  EXPECT_FALSE(panel->learnUI->GetComponent<Image>()->Enabled());
}

/// From a clip and from each kind of interaction, a press leads to the lesson, whose intro follows at once.
TEST_F(LessonsTest, ThePanelLeadsToALesson) {
  story->StorySendTitle = "bear";
  Add(Kind::遮罩互动, 5, "Map");
  Add(Kind::小互动, 5);
  Add(Kind::大互动, 5, "Shop");
  AddLessons();
  Begin();
  const auto choose = [&](const char* from) {
    SCOPED_TRACE(from);
    ui->ShowAllButton();
    Log();
    Sent();
    const bool isLearning = !panel->learnUI->GetComponent<Image>()->Enabled();
    Press(isLearning ? panel->learnChoose : panel->learnUI);
    ASSERT_TRUE(PlayUntil([&] { return learn->Owner()->ActiveSelf(); }));
    EXPECT_THAT(Sent(), ElementsAre("lesson bear chosen"));
    EXPECT_EQ(videos->currentVideoData->Index, 3);
    ASSERT_TRUE(PlayUntilNoted("+4")) << "the lesson";
    ASSERT_TRUE(PlayUntil([&] { return !learn->Owner()->ActiveSelf(); }));
    EXPECT_FALSE(story->Ininteraction || ui->OnclickImage || ui->DisableAllButtonClick);
  };
  const auto goTo = [&](size_t segment) {
    ui->switchVideoData(videos->VideoDataList[segment]);
    Play(0.6);
  };
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  choose("a mask interaction");
  EXPECT_EQ(Diary(), "left pond;");
  goTo(0);
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  MaskStoryEvent::MaskInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("game on"));
  choose("a small interaction");
  Diary();
  goTo(2);
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  choose("a big interaction");
  EXPECT_EQ(Diary(), "left market;");
  choose("a clip");
  EXPECT_THAT(Complaints(), IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
