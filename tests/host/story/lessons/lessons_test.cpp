/*
 * Plays the lesson intros and the panel in simulated time. The first two tests remove the story
 * and drive an intro or the panel directly; the other two run a whole story. Log(), Sent(),
 * Diary() and Complaints() hand over what has gathered since their last call, so a call whose
 * result is ignored is there to empty them.
 */
#include "host/story/lessons/lessons.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

TEST_F(LessonsTest, AnIntroGoesStepByStep) {
  story->StorySendTitle = "bear";
  // exit is the time in seconds at which the intro lets the story go on, and angle the whole turn
  // of the clock's hand in degrees. Only the learning intro in English ends sooner than the
  // others.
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
    Play(0.12);
    Screen::SetSize(Screen::Height(), Screen::Width());  // the tablet is turned while the clock drops in
    Play(0.28);
    // Compares with where the target is now: turning the screen has moved it, so a position
    // remembered from the start would be wrong.
    EXPECT_NEAR(
        intro->naozhongwai->GetTransform()->Position().x, intro->naozhongDropPos->GetTransform()->Position().x, 1);
    Play(0.92);  // a bit more than half of the turn
    // Brings half of the turn into the range from 0 to 360 in which angles are read. For -760 that
    // is -380, then -20, then 340; for -942 it is -471, then -111, then 249. The wide tolerance
    // allows for the hand being a bit past the middle.
    const float expected = std::fmod(angle * 0.5f, 360.f) + 360;
    EXPECT_NEAR(intro->Pointer->GetTransform()->LocalEulerAngles().z, expected, 45);
    Play(1.48);
    EXPECT_TRUE(intro->yuyin->ActiveSelf());
    EXPECT_EQ(intro->xue->ActiveSelf(), language == std::string("zh"));
    // The plays so far add up to 2.8 seconds, so this one stops 0.12 before the exit. With 4.6
    // that is at 4.48, where nothing may have happened yet; the next play ends at 4.88, when it
    // must have.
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
  // Just below CompleteValue. Reaching it exactly, as the next call does, is enough.
  ui->ListenVideoSlideValue(0.89f);
  EXPECT_FALSE(WasSaved("练习时间"));
  ui->ListenVideoSlideValue(0.9f);
  EXPECT_TRUE(WasSaved("练习时间"));
  EXPECT_FALSE(panel->practicelockUI->ActiveSelf());
  EXPECT_THAT(Sent(), ElementsAre("practised all"));
  // The panel takes its listener away once the lesson is done, so the event isn't sent again as
  // the clip plays on. Entering a lesson puts it back.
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
  Add(Kind::小互动, 5);
  Begin();
  const auto choose = [&](const char* from) {
    SCOPED_TRACE(from);
    ui->ShowAllButton();
    // Empties both records, so that the checks below see only what this press causes.
    Log();
    Sent();
    // For the lesson that is under way the plain button's image is off, and the highlighted button
    // stands in its place and takes the press.
    const bool isLearning = !panel->learnUI->GetComponent<Image>()->Enabled();
    Press(isLearning ? panel->learnChoose : panel->learnUI);
    ASSERT_TRUE(PlayUntil([&] { return learn->Owner()->ActiveSelf(); }));
    EXPECT_THAT(Sent(), ElementsAre("lesson bear chosen"));
    EXPECT_EQ(videos->currentVideoData->Index, 3);
    ASSERT_TRUE(PlayUntilNoted("+4")) << "the lesson";
    EXPECT_THAT(Log(), testing::Not(Contains("quit")));
    ASSERT_TRUE(PlayUntil([&] { return !learn->Owner()->ActiveSelf(); }));
    // A lock left behind by the jump would block the buttons in the next round.
    EXPECT_FALSE(story->Ininteraction || ui->OnclickImage || ui->DisableAllButtonClick);
  };
  // Segments by index, as added above: 0 the mask interaction, 1 a small one, 2 the big one, 3 and
  // 4 the lessons, 5 a clip, 6 the last small one.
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
  // Drops the note about leaving the pond; the wait below compares the whole text with "market;"
  // and would never succeed.
  Diary();
  goTo(2);
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  choose("a big interaction");
  EXPECT_EQ(Diary(), "left market;");
  choose("a clip");
  goTo(6);
  ASSERT_TRUE(PlayUntilNoted("game on"));
  choose("a small interaction at the end of the story");
  EXPECT_THAT(Complaints(), IsEmpty());
}

TEST_F(LessonsTest, AnIncompleteIntroLetsTheStoryGoOn) {
  // One part is missing from each intro. Both must give up with one complaint each and leave the
  // controls usable, rather than stop the story.
  learn->Pointer = nullptr;
  practice->DianliangEff = nullptr;
  AddLessons();
  Begin();
  ASSERT_TRUE(PlayUntilNoted("+2"));
  EXPECT_TRUE(ui->BackButton->ActiveSelf());
  EXPECT_FALSE(practice->Owner()->ActiveSelf());
  EXPECT_THAT(Complaints(), testing::SizeIs(2));
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
