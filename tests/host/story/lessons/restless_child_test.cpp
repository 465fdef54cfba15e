/*
 * Runs a long story under random touches, messages and pauses, then plays it calmly to its end, to
 * show that no mixture of events leaves it stuck. One seeded generator decides everything, from
 * the buttons a child likes to the moment of each touch. Fidget() and the calm phase both move
 * time on through Pass(), which also watches for a screen that stays dark.
 */
#include <random>

#include "host/story/lessons/lessons.h"
#include "host/story/mask/mask_qipao_trans.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

/// A child that touches everything at any moment, in a story that has everything. Other children come with
/// --gtest_shuffle --gtest_random_seed=NUMBER.
struct RestlessChild : LessonsTest, testing::WithParamInterface<int> {
  RestlessChild() {
    ui->InteractImageParent = Button(8);
    ui->SlideLeftPoint->GetTransform()->SetPosition({30, 60, 0});
    ui->SlideRightPoint->GetTransform()->SetPosition({90, 60, 0});
    bubbles = SceneObject::Create("Bubbles");
    bubbles->SetActive(false);
    bubbles->AddComponent<MaskQipaoTrans>();

    Add(Kind::播视频, 6);
    pictures.push_back(AddPicture(Add(Kind::遮罩互动, 6, "Map"), 9));
    Add(Kind::小互动, 6);
    // This segment changes over with the bubbles, which the test looks for at the very end.
    const auto market = Add(Kind::大互动, 6, "Shop");
    market->IsUseTransiction = true;
    market->TransictionObject = bubbles;
    pictures.push_back(AddPicture(market, 10));
    AddLesson(learn);
    const auto pond = Add(Kind::遮罩互动, 6, "Map");
    // This one needs a clip that has to be downloaded first, so touches can also come during a
    // download.
    pond->IsNeedDownLoadVideo = true;
    pond->NeedDownLoadVideoList = {"0.mp4"};
    pictures.push_back(AddPicture(pond, 11));
    AddLesson(practice);
    Add(Kind::大互动, 6, "Shop");
    Add(Kind::小互动, 6);
    for (const char* done : {"storyMap", "storyShop"}) StoryModel::Data()->BoolValue()[done] = true;

    // Each child likes other things.
    std::vector<Ref<SceneObject>> all = {ui->PauseButton, ui->PlayButton, panel->learnUI, panel->practiceUI};
    all.insert(all.end(), pictures.begin(), pictures.end());
    std::ranges::copy_if(all, std::back_inserter(liked), [this](const auto&) { return OneIn(3); });
    // Always among the liked ones, so the list is never empty and Below() never divides by zero.
    liked.push_back(canvas);
    if (OneIn(8)) liked.push_back(ui->BackButton);
  }

  // Gives 0 to limit - 1; limit has to be above 0.
  int Below(int64_t limit) { return static_cast<int>(random() % static_cast<uint64_t>(limit)); }
  bool OneIn(int times) { return Below(times) == 0; }
  bool HasEnded() const { return std::ranges::find(log, "quit") != log.end(); }

  void Touch() {
    const Ref<SceneObject> button =
        story->Ininteraction && OneIn(10) ? ui->BackButton : liked[static_cast<size_t>(Below(std::ssize(liked)))];
    // What can't be seen can't be touched; in that case no frame passes either.
    if (!button->ActiveInHierarchy()) return;
    Hands::Touch(0, button->GetTransform()->Position().XY());
    // A frame between touching and lifting, so that the press is noticed.
    Frame::Step(0.04f);
    Hands::Lift(0);
  }
  /// Does what the running interaction waits for.
  void Finish() {
    const Ref<VideoData> segment = PresentSegment();
    if (!story->Ininteraction || !segment) return;
    if (segment->Is(Kind::小互动)) StoryEvent::LittleInteractiveComplete();
    else if (segment->Is(Kind::大互动) && SceneObject::Find("Till")) StoryEvent::BigInteractiveBack();
    else if (SceneObject::Find("Island")) MaskStoryEvent::MaskInteractiveBack(OneIn(2) ? 0.3f : 0);
  }
  void Fidget() {
    if (OneIn(4)) Touch();
    if (OneIn(25)) Finish();
    // Also sent when nothing is waiting for it, which the story has to bear.
    if (OneIn(100)) StoryEvent::LittleInteractiveComplete();
    const Ref<VideoData> segment = PresentSegment();
    if (OneIn(100) && segment && !segment->Is(Kind::大互动)) MaskStoryEvent::MaskInteractiveBack();
    if (OneIn(50)) {
      Frame::Pause(true);
      Frame::Pause(false);
    }
    Pass();
  }
  // Gives work posted by other threads a moment to arrive, then moves the story on by 0.04
  // seconds. A mask that is closed outside an interaction may last 24 frames in a row; the 25th,
  // after one second, is a failure. The assertion leaves only this method, so the test itself runs
  // on.
  void Pass() {
    MainThread::WaitForPost(0.0005);
    Frame::Step(0.04f);
    const bool isDark = ui->MaskVideo->ActiveInHierarchy() && !story->Ininteraction;
    darkFrames = isDark ? darkFrames + 1 : 0;
    ASSERT_LT(darkFrames, 25) << "the mask stays closed";
  }

  Ref<SceneObject> bubbles;
  std::vector<Ref<SceneObject>> pictures, liked;
  // The factor keeps the children of different seeds apart: child 2 gets 7002 with seed 7 and 8002
  // with seed 8.
  std::mt19937 random{static_cast<uint32_t>(GetParam() + 1000 * testing::UnitTest::GetInstance()->random_seed())};
  int darkFrames = 0;
};
INSTANTIATE_TEST_SUITE_P(, RestlessChild, testing::Range(0, 4));

TEST_P(RestlessChild, ComesToTheEndOfTheStory) {
  Begin();
  for (int i = 0; i < 400 && !HasEnded(); ++i) Fidget();
  // Up to 48 seconds of story time, on top of at least 16 of fidgeting unless the story ends
  // sooner.
  for (int i = 0; i < 1200 && !HasEnded(); ++i) {  // now it wants to know how the story ends
    // The fidgeting may have left the story paused, and then it would never end by itself.
    if (ui->PausePanel->ActiveInHierarchy()) Press(ui->PlayButton);
    if (i % 10 == 0) Finish();
    Pass();
  }
  const Ref<VideoData> segment = PresentSegment();
  EXPECT_TRUE(HasEnded()) << fmt::format("segment {}, interaction {}, locked {}, jumps {}, ready {}; ",
                                         segment ? segment->Index : -1, story->Ininteraction, ui->DisableAllButtonClick,
                                         ui->OnclickImage, segment && segment->PreloadIsComplete)
                          << testing::PrintToString(log);
  EXPECT_THAT(Complaints(), IsEmpty());
  Scene::Unload(scene);
  StepUntil([] { return !Pivra::Scene::HasSession(); });  // it may have left while an interaction was being loaded
  // Another 2.2 seconds, in which a transition still under way has to finish and remove itself.
  for (int i = 0; i < 55; ++i) Frame::Step(0.04f);
  EXPECT_THAT(Scene::FindComponents<MaskQipaoTrans>(), IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
