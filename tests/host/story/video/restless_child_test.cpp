/*
 * Plays random stories with random taps, pauses and slow frames, and checks what has to hold at
 * each look. After 200 rounds of Fidget() at most, a child that may not leave gets up to 150
 * rounds of Help(), which do what the story waits for until "quit" is noted. Watch() judges the
 * state that the last Step() left, so it comes after one. Parameter and seed fix the sequence of
 * random numbers.
 */
#include <random>

#include "host/story/video/video_story.h"

namespace Lumora::Nimbra::Story {
namespace {

/// A child that touches everything at any moment of any story, on a device that is slow now and then. Other children come
/// with --gtest_shuffle --gtest_random_seed=NUMBER.
struct RestlessChild : VideoStoryTest, testing::WithParamInterface<int> {
  // Gives 0 to limit - 1, so the limit has to be above 0.
  int Below(int limit) { return static_cast<int>(random() % static_cast<uint32_t>(limit)); }
  bool OneIn(int times) { return Below(times) == 0; }
  std::vector<Clip> AnyStory() {
    // The empty name stands twice, so half of the clips that aren't idle have no scene of their
    // own.
    static constexpr const char* kGames[] = {"", "", "Map", "Shop"};
    std::vector<Clip> clips(static_cast<size_t>(1 + Below(7)));
    for (Clip& clip : clips) {
      clip = {.pictures = 1 + Below(12), .isIdle = OneIn(3)};
      if (!clip.isIdle) clip.game = kGames[Below(4)];
    }
    return clips;
  }
  Ref<SceneObject> AnyButton() {
    const auto nodes = At("Canvas/Group/Bar/InteractiveNodes");
    const Ref<SceneObject> all[] = {
        ui->PauseButton,
        ui->PlayButton,
        At("Canvas/Game"),
        nodes ? nodes->GetChild(0) : nullptr,
        nodes ? nodes->GetChild(1) : nullptr,
        ui->BackButton1,
        ui->BackButton2};
    // The back buttons stand last, so shortening the range from 7 to 5 leaves them out. The result
    // can be null, and Fidget() then taps a random place.
    return all[Below(std::size(all) - (mayLeave ? 0 : 2))];
  }
  void Fidget() {
    if (OneIn(4)) {
      const auto button = OneIn(2) ? AnyButton() : nullptr;
      Tap(button ? button->GetTransform()->Position().XY() : Vector2(Below(160), 24 + Below(70)));
    }
    if (OneIn(40)) {
      Frame::Pause(true);
      Frame::Pause(false);
    }
    if (OneIn(30)) StoryEvent::BigInteractiveBack();
    // One frame of up to 0.45 seconds, against the usual 0.04.
    if (OneIn(20)) Frame::Step(0.05f * Below(10));
    Step();
    Watch();
  }
  /// Does what the story waits for.
  void Help() {
    // The open panel goes first, because no clip plays behind it and waiting would lead nowhere.
    if (ui->BackAndPlayContainer->ActiveInHierarchy()) return Press(ui->PlayButton);
    const auto canvas = At("Canvas");
    const auto last = canvas->GetChild(canvas->ChildCount() - 1);
    // In the scene's own order "Panel" is last, so this holds only once the game was moved to the
    // end and shown.
    if (last->Name() == "Game" && last->ActiveInHierarchy()) return Tap(last->GetTransform()->Position().XY());
    if (!canvas->ActiveSelf()) StoryEvent::BigInteractiveBack();
    Play(0.2);
    Watch();
  }
  /// What holds whenever the child sees something.
  void Watch() {
    // While the mask is there nothing is judged, as the scenes may be changing behind it.
    if (HasMask()) return;
    const bool isStory = At("Canvas")->ActiveSelf();
    const auto plays = [](const auto& player) { return player && player->IsPlaying(); };
    const bool isPlaying = plays(players->CurrentVideoPlayer()) || plays(players->CurrentMediaPlayer());
    if (!isStory || ui->BackAndPlayContainer->ActiveInHierarchy()) {
      EXPECT_FALSE(isPlaying) << testing::PrintToString(log);
    }
    if (!isStory) return;
    // A picture may be missing until the first one was seen. From then on each look has to find
    // one.
    EXPECT_TRUE(wasSeen || !hasBegun) << "no picture " << testing::PrintToString(log);
    hasBegun = hasBegun || wasSeen;
  }
  bool HasEnded() const { return std::ranges::find(log, "quit") != log.end(); }

  // Seeds lie 1000 apart, more than the eight parameters span: parameter 3 with seed 2 gives 2003,
  // which no other pair of theirs does.
  std::mt19937 random{static_cast<uint32_t>(GetParam() + 1000 * testing::UnitTest::GetInstance()->random_seed())};
  // True for 2, 3, 6 and 7. The player depends on odd or even, so both players meet both kinds of
  // children.
  const bool mayLeave = GetParam() % 4 > 1;
  bool hasBegun = false;
};
INSTANTIATE_TEST_SUITE_P(, RestlessChild, testing::Range(0, 8));

TEST_P(RestlessChild, ComesToTheEndOfTheStory) {
  StoryModel::Data()->IntValue()["progress"] = Below(6);
  const std::vector<Clip> clips = AnyStory();
  Begin(clips, GetParam() % 2 ? PlayMode::MediaPlayer : PlayMode::VideoPlayer,
        OneIn(3) ? Below(static_cast<int>(clips.size())) : 0);
  for (int i = 0; i < 200 && !HasEnded(); ++i) Fidget();
  for (int i = 0; i < 150 && !mayLeave && !HasEnded(); ++i) {
    // Scenes are loaded by workers, which need real time and not just frames.
    MainThread::WaitForPost(0.001);
    Help();
  }
  EXPECT_TRUE(mayLeave || HasEnded()) << testing::PrintToString(log);
  Scene::Unload(scene);  // wherever the child may be
  EXPECT_TRUE(PlayUntil([] { return !HasMask() && !Pivra::Scene::HasSession(); })) << testing::PrintToString(log);
  EXPECT_THAT(console.Take(), testing::Not(Contains(HasSubstr("Exception: "))));
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
