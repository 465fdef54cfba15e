#include <random>

#include "host/story/video/video_story.h"

namespace Lumora::Nimbra::Story {
namespace {

/// A child that touches everything at any moment. Other children come with --gtest_shuffle --gtest_random_seed=NUMBER.
struct RestlessChild : VideoStoryTest, testing::WithParamInterface<int> {
  int Below(int limit) { return static_cast<int>(random() % static_cast<uint32_t>(limit)); }
  bool OneIn(int times) { return Below(times) == 0; }
  Ref<SceneObject> AnyButton() {
    const auto bar = At("Canvas/Group/Bar/InteractiveNodes");
    const Ref<SceneObject> all[] = {ui->PauseButton, ui->PlayButton, At("Canvas/Game"),
                                    bar ? bar->GetChild(0) : nullptr, bar ? bar->GetChild(1) : nullptr};
    return all[Below(std::size(all))];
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
    Step();
  }
  /// Does what the story waits for.
  void Help() {
    if (ui->BackAndPlayContainer->ActiveInHierarchy()) return Press(ui->PlayButton);
    const auto canvas = At("Canvas");
    const auto last = canvas->GetChild(canvas->ChildCount() - 1);
    if (last->Name() == "Game" && last->ActiveInHierarchy()) return Tap(last->GetTransform()->Position().XY());
    if (!canvas->ActiveSelf()) StoryEvent::BigInteractiveBack();
    Play(0.2);
  }
  std::mt19937 random{static_cast<uint32_t>(GetParam() + 1000 * testing::UnitTest::GetInstance()->random_seed())};
};
INSTANTIATE_TEST_SUITE_P(, RestlessChild, testing::Range(0, 8));

TEST_P(RestlessChild, ComesToTheEndOfTheStory) {
  const auto hasEnded = [&] { return std::ranges::find(log, "quit") != log.end(); };
  Begin({{}, {.isIdle = true}, {.game = "Map"}, {.isIdle = true}, {.pictures = 4}, {.game = "Shop"}},
        GetParam() % 2 ? PlayMode::MediaPlayer : PlayMode::VideoPlayer);
  for (int i = 0; i < 200 && !hasEnded(); ++i) Fidget();
  for (int i = 0; i < 150 && !hasEnded(); ++i) {
    MainThread::WaitForPost(0.001);
    Help();
  }
  EXPECT_TRUE(hasEnded()) << testing::PrintToString(log);
  Play(1);
  EXPECT_FALSE(HasMask());
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
