/*
 * Plays short stories frame by frame and checks what happens on screen and in which order. Begin
 * takes a list of clips, numbered from 0; Play and PlayUntilNoted let time pass, and Tap and Press
 * act for the child. The story leaves notes: "+2" when clip 2 starts, "-2" when it reaches its
 * end, "in" and "out" with a scene's name around a game, and "quit" on leaving. Log() hands out
 * the notes since its last call, so the order of these calls matters, while reading the field log
 * leaves it as it is.
 */
#include "host/story/video/video_story.h"

#include "engine/tweens/tween.h"
#include "engine/ui/gui.h"
#include "host/base/config/corla_cfg.h"
#include "host/launch/switching/escape_handler.h"
#include "host/story/video/story_event_collect_manager.h"

namespace Lumora::Nimbra::Story {
namespace {

using Corla::CorlaCfg;
using Pivra::TempData;

struct VideoStoryInBothModes : VideoStoryTest, testing::WithParamInterface<PlayMode> {};
INSTANTIATE_TEST_SUITE_P(, VideoStoryInBothModes, testing::Values(PlayMode::VideoPlayer, PlayMode::MediaPlayer));

TEST_P(VideoStoryInBothModes, GoesThroughClipsAndInteractionsToItsEnd) {
  // Clip 1 goes round beneath a small game, and clips 2 and 4 lead into the scenes Map and Shop.
  Begin({{}, {.isIdle = true}, {.game = "Map"}, {}, {.game = "Shop"}}, GetParam());
  ASSERT_TRUE(PlayUntilNoted("+1"));
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "small 1", "+1"));
  Play(1.3);
  EXPECT_THAT(Log(), ElementsAre("-1", "-1", "-1")) << "a clip with a small game goes round until that is over";
  EXPECT_EQ(gaps, 0) << "one clip follows the other without a gap";

  // The small game is the canvas's last child. The reference turns false once its object is
  // destroyed, which shows below that a single tap ended the game.
  const Ref<SceneObject> game = At("Canvas")->GetChild(At("Canvas")->ChildCount() - 1);
  EXPECT_EQ(game->Name(), "Game");
  Tap(game->GetTransform()->Position().XY());
  EXPECT_FALSE(game);
  ASSERT_TRUE(PlayUntilNoted("in Map"));
  EXPECT_THAT(Log(), ElementsAre("+2", "-2", "in Map"));
  EXPECT_EQ(Diary(), "pond;");
  EXPECT_FALSE(At("Canvas")->ActiveSelf());
  Play(1);
  EXPECT_FALSE(HasMask());

  // The second call must neither skip a clip nor leave again: the diary gets one "left pond;" and
  // the story goes on with clip 3.
  StoryEvent::BigInteractiveBack();
  StoryEvent::BigInteractiveBack();  // the child taps twice
  ASSERT_TRUE(PlayUntilNoted("out Map"));
  EXPECT_EQ(Diary(), "left pond;");
  EXPECT_EQ(Log().front(), "+3");
  EXPECT_TRUE(At("Canvas")->ActiveSelf());
  EXPECT_EQ(StoryProgressBar::Progress(), 3);

  ASSERT_TRUE(PlayUntilNoted("in Shop"));
  // Drops the notes so far, so that the list below holds just what follows the last game.
  Log();
  StoryEvent::BigInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("quit"));
  Play(1);
  EXPECT_THAT(Log(), ElementsAre("quit"));
  EXPECT_FALSE(HasMask()) << "the next game must be seen";
  // Reading the flag uses it up, so the order of these two checks matters.
  EXPECT_TRUE(TempData::GetBool("complete_state"));
  EXPECT_FALSE(TempData::GetBool("complete_state")) << "for one use";
  EXPECT_LE(mostPlayers, 4);
}

TEST_P(VideoStoryInBothModes, ClipsThatCannotBePlayedAreOneLineEachAndBackWorks) {
  // Without faststart the index of an MP4 is written at its end, so the first half, stored below
  // as video_2, has none. video_1 is plain text, and video_3 is not written at all.
  const Bytes whole = Files::ReadAll(Film("--more '-movflags -faststart'"));
  const Text first = StoryModel::GetVideoPath("video_1.mp4"), second = StoryModel::GetVideoPath("video_2.mp4");
  Files::CreateParent(first);
  Files::WriteAll(first, BytesOf("no film").Span());
  Files::WriteAll(second, whole.Span().first(whole.Span().size() / 2));
  Begin({{.exists = false}, {.exists = false}, {.exists = false}}, GetParam());
  Play(6);
  auto lines = Complaints();
  // Keeps the lines that name a clip. As the list below is exact, a clip reported twice within the
  // six seconds fails the test.
  std::erase_if(lines, [](const std::string& line) { return line.find("video_") == std::string::npos; });
  EXPECT_THAT(lines, ElementsAre(HasSubstr("video_1"), HasSubstr("video_2"), HasSubstr("video_3")));
  Tap({80, 60});
  Play(0.4);
  Press(ui->BackButton2);
  EXPECT_THAT(Log(), ElementsAre("quit"));
}

TEST_F(VideoStoryTest, GoesOnAfterBackWhenItIsTriedByItself) {
  // With these settings a press of back does not end the story: clip 0 still runs on into Map.
  CorlaCfg::App().Raw()["project_code"] = "x";
  CorlaCfg::App().Raw()["code_name"] = "story";
  Begin({{.pictures = 50, .game = "Map"}, {}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  Press(ui->BackButton2);
  EXPECT_TRUE(PlayUntilNoted("in Map"));
}

TEST_F(VideoStoryTest, TheOverlayPausesTheStoryAndLeavesIt) {
  // 500 pictures outlast everything below, so no change of clip disturbs the checks.
  Begin({{.pictures = 500}, {}, {}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  const auto group = ui->CanvasGroup;
  Play(6);
  EXPECT_EQ(group->Alpha(), 0);
  Tap({80, 60});
  Play(0.4);
  EXPECT_EQ(group->Alpha(), 1);
  EXPECT_TRUE(ui->PauseButton->ActiveSelf());

  Press(ui->PauseButton);
  EXPECT_TRUE(ui->BackAndPlayContainer->ActiveSelf());
  // The number stands still during a pause and grows by more than 20 in a second of play.
  const int64_t number = NumberSeen();
  Play(1);
  EXPECT_EQ(NumberSeen(), number);
  EXPECT_TRUE(ui->BackButton2->IsBelow(ui->BackAndPlayContainer));
  Press(ui->PlayButton);
  Play(1);
  EXPECT_GT(NumberSeen(), number + 20);
  Play(5);
  EXPECT_EQ(group->Alpha(), 0);

  Tap({80, 60});
  Play(0.4);
  Tap({80, 60});
  Play(0.4);
  EXPECT_EQ(group->Alpha(), 0) << "a second tap hides it";

  // There is no wait between the taps, so the second one hits the back button while the overlay is
  // just starting to show. It must not leave the story, and killing the tweens at that point must
  // not leave the buttons dead: the later press still quits.
  Tap({80, 60});
  Tap(ui->BackButton2->GetTransform()->Position().XY());
  Tweens::KillAll();  // the pulse, too
  Play(0.4);
  EXPECT_TRUE(StoryModel::ButtonState);
  EXPECT_THAT(Log(), ElementsAre("+0"));
  Press(ui->BackButton2);
  EXPECT_THAT(Log(), ElementsAre("quit"));
  // The default of true proves that false was really stored; a missing entry would give true.
  EXPECT_FALSE(TempData::GetBool("complete_state", true));
}

TEST_F(VideoStoryTest, IsLeftOnceWhenItsEndComesDuringAPressOfBack) {
  StoryEvent::CustomExitEvent = [this] { log.push_back("exit"); };
  Begin({{.pictures = 20}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  // Stops close to the clip's end, so that it falls into the 0.4 seconds after the press. The end
  // and the button both lead out, yet one "exit" may come of it, and the story counts as complete.
  Play(0.64);
  Press(ui->BackButton2);
  Play(0.4);
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "exit"));
  EXPECT_TRUE(TempData::GetBool("complete_state"));
}

TEST_F(VideoStoryTest, NodesLeadToInteractionsThatTheChildHasReached) {
  struct Abroad : Pivra::Sys::IChannelInfo {
    bool IsMainlandChannel() const override { return false; }
    bool IsMainlandChannelOversea() const override { return false; }
    bool IsForeignChannel() const override { return true; }
    bool IsPureMainlandChannel() const override { return false; }
  };
  device->channel = std::make_shared<Abroad>();
  // With a progress of 3, the node of clip 0 opens its game and that of clip 3 does not yet. Nodes
  // are named after their clips, so the two children here are "0" and "3".
  StoryModel::Data()->IntValue()["progress"] = 3;
  Begin({{.game = "Map"}, {.pictures = 500}, {}, {.game = "Shop"}, {}}, PlayMode::VideoPlayer, 1);
  ASSERT_TRUE(PlayUntilNoted("+1"));
  EXPECT_TRUE(StoryModel::HasUnlock);
  EXPECT_FALSE(StoryModel::IsCompleteAllInteractive);
  const auto nodes = At("Canvas/Group/Bar/InteractiveNodes");
  EXPECT_EQ(nodes->GetChild(0)->Name(), "0");
  EXPECT_EQ(nodes->GetChild(1)->Name(), "3");
  Press(nodes->GetChild(1));
  EXPECT_THAT(Log(), ElementsAre("+1")) << "not yet";
  // The story jumps back from clip 1 to the game of clip 0. After the game it starts clip 1 anew,
  // hence the second "+1".
  Press(nodes->GetChild(0));
  ASSERT_TRUE(PlayUntilNoted("in Map"));
  Play(0.2);
  ::App::Main::EscapeHandler::__Trigger__();  // the device's back key
  ASSERT_TRUE(PlayUntilNoted("out Map"));
  EXPECT_THAT(Log(), ElementsAre("in Map", "+1", "out Map")) << "with the clip that follows the interaction";
}

TEST_F(VideoStoryTest, GoesOnWithoutWhatCannotBeLoaded) {
  // Gives the scene a class, so that the scene itself is all that is lacking.
  StoryModel::AddTypeMapping("Nowhere", "Pond");
  // A scene without a class, one whose class is missing, one that is missing itself, and a missing clip after a good one.
  Begin({{.game = "Unknown"}, {.game = "Title"}, {.game = "Nowhere"}, {.game = "Map"}, {.exists = false}, {}});
  // Map belongs to clip 3, so getting there means that three games in a row were passed over
  // without a halt.
  ASSERT_TRUE(PlayUntilNoted("in Map"));
  Play(1);
  EXPECT_FALSE(HasMask());
  EXPECT_THAT(Complaints(), Contains(HasSubstr("Unknown")));
  StoryEvent::BigInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("out Map"));
  Play(1);
  EXPECT_FALSE(HasMask());
  Press(ui->BackButton2);
  EXPECT_EQ(log.back(), "quit");
}

TEST_F(VideoStoryTest, ReentersOnlyWhereThereIsAnInteraction) {
  Begin({{}, {}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  // Clip 0 has no game, so the action must change nothing; "-0" before "+1" shows that the clip
  // was not cut short.
  Raise(ui->ReenterAction);
  ASSERT_TRUE(PlayUntilNoted("+1"));
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "+1")) << "the clip was played to its end";
}

TEST_F(VideoStoryTest, WaitsForAPlayerThatIsNotThereYet) {
  // Two pictures are over before the next player is ready, so the story has to wait for it without
  // losing or swapping a note. The handler below throws at the end of a clip, which must not stop
  // the story either.
  Begin({{.pictures = 2}, {.pictures = 2}, {.pictures = 2}, {.pictures = 2}, {.pictures = 2}, {.pictures = 2}});
  StoryVideoPlayerEvent::Ins()->LoopPointReachedEvent +=
      [](int32_t) { throw InvalidOperationException("A mistake of the game's"); };
  ASSERT_TRUE(PlayUntilNoted("quit"));
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "+1", "-1", "+2", "-2", "+3", "-3", "+4", "-4", "+5", "-5", "quit"));
  EXPECT_EQ(gaps, 0) << "the clips are shorter than a hand-over";
}

TEST_F(VideoStoryTest, APauseHoldsTheStoryBeforeItsFirstClip) {
  Begin({{}, {}, {}});
  // One frame sets the story going but does not reach the first clip, so the pause has to hold
  // back a start that is still to come.
  Step();
  Press(ui->PauseButton);
  Play(2);
  EXPECT_THAT(Log(), IsEmpty());
  Press(ui->PlayButton);
  EXPECT_TRUE(PlayUntilNoted("+0"));
}

TEST_F(VideoStoryTest, ButtonsWorkAfterAGameThatCannotBeShown) {
  StoryModel::AddTypeMapping("Nowhere", "Pond");
  StoryModel::Data()->IntValue()["progress"] = 2;
  Begin({{.game = "Nowhere"}, {.pictures = 500}, {}}, PlayMode::VideoPlayer, 1);
  ASSERT_TRUE(PlayUntilNoted("+1"));
  Log();
  // The scene can't be loaded, yet "out" is still noted, and back must work again afterwards.
  Press(At("Canvas/Group/Bar/InteractiveNodes")->GetChild(0));
  ASSERT_TRUE(PlayUntilNoted("out Nowhere"));
  Play(1);
  Press(ui->BackButton2);
  EXPECT_EQ(log.back(), "quit");
}

/// The game's clock makes ticks of the story while the clip's own time nearly stands still.
TEST_F(VideoStoryTest, AClipThatStandsStillIsStartedAnewOnIos) {
  Begin({{.pictures = 500}, {}, {}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  int starts = 0;
  players->CurrentVideoPlayer()->Started += [&](const Ref<VideoPlayer>&) { ++starts; };
  // Ten frames of 0.001 seconds at a scale of 1000 make 10 seconds for the game, but about 0.01
  // for the clip.
  const auto standStill = [&] {
    starts = 0;
    Time::SetScale(1000);
    for (int i = 0; i < 10; ++i) Frame::Step(0.001f);
    Time::SetScale(1);
    return starts;
  };
  device->isIos = true;
  EXPECT_EQ(standStill(), 0) << "it has only begun";
  Play(1);
  EXPECT_EQ(starts, 0) << "it moves";
  // The same standstill as before now leads to new starts, because the clip had been moving in
  // between. Afterwards it must really run on, by more than 20 pictures in a second.
  EXPECT_GT(standStill(), 1);
  const int64_t frame = players->CurrentVideoPlayer()->Frame();
  Play(1);
  EXPECT_GT(players->CurrentVideoPlayer()->Frame(), frame + 20);
  device->isIos = false;
  EXPECT_EQ(standStill(), 0);
}

TEST_F(VideoStoryTest, TestersSkipClipsAndUnlockAllGames) {
  device->isDebugBuild = true;
  Begin({{.pictures = 500}, {.pictures = 500}, {.pictures = 500}, {.game = "Map"}});
  ASSERT_TRUE(PlayUntilNoted("+0"));
  EXPECT_THAT(Gui::Transcript().String(), HasSubstr("快进"));
  // The clip has 500 pictures, so within 0.6 seconds nothing but this tap can bring it to its end.
  Tap({154, 58});  // at the right edge, above the middle
  Play(0.6);
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "+1"));
  Tap({154, 26});
  EXPECT_EQ(StoryProgressBar::Progress(), 100);
  EXPECT_TRUE(At("Canvas/Group/Bar")->ActiveSelf());
}

TEST_F(VideoStoryTest, ReportsHowFarTheChildGets) {
  std::vector<std::string> sent;
  shell->SetRecorder([&](const Text& call) { sent.push_back(call.String()); });
  const auto label = [](const char* name, const char* event) {
    return std::make_shared<BigInteractiveEvent>(BigInteractiveEvent{name, event});
  };
  const auto reports = StoryEventCollectManager::Ins();
  reports->ID = "tale";
  reports->ClickID = "jump";
  // One entry, for clip 0. The start of clip 1 and the game Shop have no label, and must not add
  // to the counts below.
  reports->VideoEvents = {"begun"};
  reports->BigInteractiveEvents = {label("Map", "to the map")};
  reports->ClickBigInteractiveEvents = {label("Map", "back to the map")};
  StoryVideoPlayerEvent::Ins()->VideoStartPlayEvent(0);
  StoryVideoPlayerEvent::Ins()->VideoStartPlayEvent(1);
  reports->VideoEnterBigInteractive("Map");
  reports->VideoEnterBigInteractive("Shop");
  reports->ClickEnterBigInteractive("Map");
  // The recorder refers to the local list, so it has to go before that list does.
  shell->SetRecorder(nullptr);
  EXPECT_THAT(sent, Contains(testing::AllOf(HasSubstr("tale"), HasSubstr("begun"))).Times(2)) << "to both services";
  EXPECT_THAT(sent, Contains(testing::AllOf(HasSubstr("tale"), HasSubstr("to the map"))).Times(2));
  EXPECT_THAT(sent, Contains(testing::AllOf(HasSubstr("jump"), HasSubstr("back to the map"))).Times(2));
}

TEST_F(VideoStoryTest, GamesMayLeaveInTheirOwnWayAndBringTheirOwnMask) {
  Begin({{.game = "Map"}});
  Action<> covered;
  // Keeps the callback instead of calling it, as if the mask were still closing; the scene may not
  // open until covered() is called.
  StoryVideoPlayerEvent::Ins()->EnterMaskShrinkEvent = [&](const Action<>& then) { covered = then; };
  StoryEvent::CustomExitEvent = [this] { log.push_back("own way"); };
  ASSERT_TRUE(PlayUntil([&] { return covered != nullptr; }));
  Play(2);
  EXPECT_EQ(Diary(), "") << "the scene waits behind the mask";
  covered();
  ASSERT_TRUE(PlayUntilNoted("in Map"));
  // A mask that fails must not keep the child in the game: the story still leaves.
  StoryVideoPlayerEvent::Ins()->ExitMaskShrinkEvent = [](const Action<>&) {
    throw InvalidOperationException("A mistake");
  };
  StoryEvent::BigInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("own way"));
  // The handler is cleared after use, so it can't act on the next story.
  EXPECT_FALSE(StoryEvent::CustomExitEvent);
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
