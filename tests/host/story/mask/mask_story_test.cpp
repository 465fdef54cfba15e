/*
 * Plays whole mask stories and checks the order in which clips, interactions and buttons take
 * their turns. Most tests add segments, begin, wait until a clip is noted or a scene has written
 * its diary, and then act as the player or the interaction would. The log must be emptied between
 * stages, since waiting and comparing both read it. Several tests break something on purpose, such
 * as a clip, a scene or a handler, and expect that the story goes on or can at least be left. The
 * last three compile C# code that replaces, extends or misuses parts of the story.
 */
#include "host/story/mask/mask_story.h"

#include "engine/tweens/tween.h"
#include "host/services/temp_data/temp_data.h"
#include "host/story/common/story_audio.h"
#include "host/story/mask/mask_qipao_trans.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

using Pivra::TempData;

/// Answers that a story is complete.
struct Shelf : Pivra::Cast::IQueryProcessor {
  explicit Shelf(std::vector<std::string>& log) : log(log) {}
  // The answer is returned by Process itself, so the story needs no later frame for it.
  bool IsAsync() const override { return false; }
  Pivra::Cast::AnswerPtr Process(const Corla::LMJsonObjectPtr& data) override {
    log.push_back("complete " + data->AsString().String());
    return std::make_shared<Pivra::Cast::Answer>(std::make_shared<Pivra::Cast::AnswerResult>(true, nullptr));
  }
  // The log belongs to the test, so the shelf may be asked only while that test lives.
  std::vector<std::string>& log;
};

TEST_F(MaskStoryTest, GoesThroughEachKindOfSegment) {
  Add(Kind::播视频, 10);
  Add(Kind::遮罩互动, 10, "Map");
  Add(Kind::小互动, 10);
  Add(Kind::大互动, 10, "Shop");
  Add(Kind::播视频, 10);
  story->EnterStorySend = story->CompleteSend = true;
  story->EnterStorySendKey = "enter";
  story->CompleteSendKey = "done";
  // An event carries its key, then this title, then a value. For entering and completing, the
  // value is the number of the run, here 1.
  story->StorySendTitle = "bear";
  TempData::SetString("CurrentSubpackageType", "tale");
  Pivra::Cast::Default()->AddQueryProcessor("vzn/subpackageComplete", std::make_shared<Shelf>(log));
  Begin();
  EXPECT_THAT(Sent(), ElementsAre("enter bear 1"));

  // Diary() gives what the code in the opened scene has written: "pond;" for Map and "market;" for
  // Shop.
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "+1", "-1"));
  // Five clips of 0.4 s make 2 s. The clip of the small interaction runs in a loop and is left
  // out, which leaves 1.6 s.
  EXPECT_FLOAT_EQ(ui->VideoPlayAllTime, 1.6f) << "a clip in a loop doesn't count";
  EXPECT_TRUE(ui->MaskVideo->ActiveSelf());
  Play(1);
  EXPECT_TRUE(ui->BackButton->ActiveSelf());
  EXPECT_FALSE(ui->PauseButton->ActiveSelf());
  MaskStoryEvent::MaskInteractiveBack();
  EXPECT_EQ(Diary(), "left pond;");
  EXPECT_TRUE(WasSaved("Map"));

  // 75 frames go several times through a clip of 10 pictures, and still "-2" may appear only once.
  Play(3);
  EXPECT_THAT(Log(), ElementsAre("game on", "+2", "-2")) << "a loop tells its end once";
  EXPECT_FALSE(ui->MaskVideo->ActiveSelf());
  MaskStoryEvent::MaskInteractiveBack();  // the pond's code comes late
  StoryEvent::LittleInteractiveComplete();
  StoryEvent::LittleInteractiveComplete();  // a second tap
  // The market opens after exactly one step forward. Had the late call or the second tap counted
  // as well, the story would have passed it by.
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  EXPECT_THAT(Log(), ElementsAre("game off", "+3", "-3"));
  StoryEvent::BigInteractiveBack();
  EXPECT_EQ(Diary(), "left market;");
  EXPECT_FALSE(story->Ininteraction);

  ASSERT_TRUE(PlayUntilNoted("quit"));
  EXPECT_THAT(Log(), ElementsAre("+4", "-4", "complete story", "quit"));
  EXPECT_TRUE(WasSaved("故事完成"));
  EXPECT_TRUE(TempData::GetBool("complete_state"));
  EXPECT_FALSE(TempData::GetBool("complete_state")) << "for one use";
  EXPECT_THAT(Sent(), ElementsAre("done bear 1", "0811169E-25DC-6237-0A49-C6F7BEB4DEBF tale"));
  // There are five segments but at most three players at a time, so finished clips are given up
  // while later ones are prepared.
  EXPECT_LE(mostPlayers, 3);
  EXPECT_EQ(framesWithoutPicture, 0) << "one clip follows the other without a gap";
  EXPECT_THAT(Complaints(), IsEmpty());
}

TEST_F(MaskStoryTest, FitsARunningClipToAScreenThatTurns) {
  Add(Kind::播视频, 50);
  Begin();
  ASSERT_TRUE(PlayUntilNoted("+0"));
  const Ref<VideoPlayer> clip = videos->currentVideoData->VideoPlayer;
  EXPECT_EQ(clip->fit, VideoFit::Vertical);
  // The sides change places while the clip runs. The same player must follow one frame later,
  // without a new clip.
  Screen::SetSize(96, 160);
  Step();
  EXPECT_EQ(clip->fit, VideoFit::Horizontal);
}

TEST_F(MaskStoryTest, GoesOnWhileTheInteractionStaysVisible) {
  Add(Kind::遮罩互动, 5, "Map");
  Add(Kind::播视频, 100);
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  // The interaction stays for one more second while the story goes on. At 0.8 s clip 1 is running
  // and the pond hasn't left; at 1.2 s it has, and the buttons work again.
  MaskStoryEvent::MaskInteractiveBack(1);
  MaskStoryEvent::MaskInteractiveBack(1);  // a second tap on the way out
  Play(0.8);
  EXPECT_THAT(Log(), ElementsAre("+0", "-0", "+1"));
  EXPECT_EQ(Diary(), "");
  EXPECT_TRUE(ui->DisableAllButtonClick);
  Play(0.4);
  EXPECT_EQ(Diary(), "left pond;");
  EXPECT_FALSE(ui->DisableAllButtonClick);
  // 1.0 is a double here. It is refused with a complaint and isn't converted.
  StoryEvent::StoryCaster()->Send(MaskStoryEvent::MASK_INTERACTIVE_BACK, 1.0);
  EXPECT_THAT(Complaints(), Contains(HasSubstr("Single"))) << "only a float tells a time";
}

TEST_F(MaskStoryTest, EntersAnInteractionAgainThatIsStillVisible) {
  for (int i = 0; i < 2; ++i) Add(Kind::遮罩互动, 5, "Map");
  // Two clips follow, so a tap that counted twice would lead to index 3 and not go unnoticed at
  // the end of the story.
  for (int i = 0; i < 2; ++i) Add(Kind::播视频, 50);
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  // The second clip lasts 0.2 s, but the first pond stays for 1 s. Both use the same scene, so the
  // old one has to leave before it can open again: "left pond;" comes before "pond;".
  MaskStoryEvent::MaskInteractiveBack(1);
  std::string diary;
  // Each call of Diary() returns only what is new, so the parts are joined until both have come.
  ASSERT_TRUE(PlayUntil([&] { return (diary += Diary()) == "left pond;pond;"; }));
  MaskStoryEvent::MaskInteractiveBack();
  MaskStoryEvent::MaskInteractiveBack();
  EXPECT_EQ(videos->currentVideoData->Index, 2) << "the second tap leads no further";
}

TEST_F(MaskStoryTest, CanAlwaysBeLeft) {
  Add(Kind::播视频, 5);
  // A clip of a single picture is as short as a clip can be. It must not hold up the story.
  Add(Kind::播视频, 1);
  Add(Kind::播视频, 25);
  Add(Kind::播视频, 5);
  // The segment stays in the story; only its file is gone. The player finds out when the clip's
  // turn comes.
  std::filesystem::remove(StoryModel::GetVideoPath("3.mp4").String());
  Begin();
  ASSERT_TRUE(PlayUntilNoted("+2"));
  EXPECT_TRUE(ui->BackButton->ActiveSelf()) << "the buttons come back with each clip";
  ASSERT_TRUE(PlayUntilNoted("-2"));
  Play(1);
  EXPECT_TRUE(ui->BackButton->ActiveSelf()) << "and when a clip is missing";
  Press(ui->BackButton);
  EXPECT_THAT(Log(), Contains("quit"));
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("3.mp4 can't be played")));
}
TEST_F(MaskStoryTest, CanBeLeftWithoutAnyClip) {
  Add(Kind::遮罩互动, 5, "Map");
  std::filesystem::remove(StoryModel::GetVideoPath("0.mp4").String());
  Begin();
  // No clip ever starts, so there is no note to wait for. The back button has to work
  // nevertheless.
  Play(0.4);
  Press(ui->BackButton);
  EXPECT_THAT(Log(), ElementsAre("quit"));
}

TEST_F(MaskStoryTest, LeavesNothingOverTheScreen) {
  const auto market = Add(Kind::大互动, 5, "Shop");
  market->IsUseTransiction = true;
  market->TransictionObject = SceneObject::Create("Bubbles");
  market->TransictionObject->SetActive(false);
  market->TransictionObject->AddComponent<MaskQipaoTrans>();
  // The pattern is inactive and isn't found by this search, so a result means that a copy covers
  // the screen.
  const auto isCovered = [] { return !Scene::FindComponents<MaskQipaoTrans>().empty(); };
  Begin();
  ASSERT_TRUE(PlayUntil(isCovered));
  // The story is destroyed while the cover is up, so nobody is left to take it away. It must go by
  // itself within 2.2 s.
  DestroyNow(story->Owner());
  Play(2.2);
  EXPECT_FALSE(isCovered());
}

TEST_F(MaskStoryTest, TakesTheSettingsOfItsSoundsAlong) {
  Add(Kind::播视频, 5);
  Begin();
  Story::StoryAudio::SetAudioChannelMute();
  DestroyNow(story->Owner());
  // The music channel is shared and outlives the story. Left mute, it would silence whatever comes
  // next.
  EXPECT_FALSE(Story::StoryAudio::Bgm()->Mute());
}

struct TornCurtain : TransictionBase {
  // Throws before either action is called, so the story gets neither a cover nor the sign that it
  // is shown, and has to open the market without them.
  void CreatTransiction(Action<Ref<SceneObject>>, Action<>) override { throw InvalidOperationException("It is torn."); }
  void DestoryTransiction(Action<>) override {}
  void StartShow(Action<>) override {}
};
TEST_F(MaskStoryTest, GoesOnWithoutATransitionThatFails) {
  const auto market = Add(Kind::大互动, 5, "Shop");
  market->IsUseTransiction = true;
  market->TransictionObject = SceneObject::Create("Curtain");
  market->TransictionObject->AddComponent<TornCurtain>();
  Add(Kind::播视频, 50);
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  // The way back runs into the same broken transition. The next clip and the back button must come
  // all the same.
  StoryEvent::BigInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("+1"));
  EXPECT_TRUE(ui->BackButton->ActiveSelf());
}

TEST_F(MaskStoryTest, PassesOverAnInteractionThatCannotBeShown) {
  // Nobody has told the class, the class is missing, and the scene is.
  for (const char* missing : {"Forgotten", "Title", "Nowhere"}) Add(Kind::遮罩互动, 5, missing);
  Add(Kind::大互动, 5, "Title");
  Add(Kind::播视频, 50);
  // With this entry the class for "Nowhere" is known, so that only its scene is missing.
  StoryModel::AddTypeMapping("Nowhere", "Pond");
  Begin();
  // This has to follow Begin, which would replace it. The handler throws at the end of every clip,
  // and the story must go on each time.
  MaskStoryEvent::VideoEndPlayAction += [] { throw InvalidOperationException("No subtitles."); };
  ASSERT_TRUE(PlayUntilNoted("+4"));
  Play(1);
  EXPECT_FALSE(story->Ininteraction);
  // Every failed interaction has to undo what it began. Otherwise the last clip would stay
  // covered, or its pause button hidden.
  EXPECT_FALSE(ui->MaskVideo->ActiveSelf());
  EXPECT_TRUE(ui->PauseButton->ActiveSelf());
  EXPECT_THAT(Complaints(), testing::SizeIs(testing::Ge(8)));
}

TEST_F(MaskStoryTest, ShowsOnlyTheBackButtonsWayOutOfWhatRuns) {
  story->returnButtonSend = true;
  story->returnButtonKey = "back";
  story->StorySendTitle = "bear";
  // The third value of the event tells what was left: "story" while a plain clip runs and "game"
  // during an interaction of any kind.
  story->returnButtonValue = "story";
  story->returnButtonValueInter = "game";
  Add(Kind::遮罩互动, 15, "Map");
  Add(Kind::小互动, 15);
  Add(Kind::大互动, 15, "Shop");
  Add(Kind::播视频, 100);
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  Play(0.4);
  // During an interaction the back button ends only the interaction. The story goes on with the
  // next segment, which the three presses show for each kind.
  Press(ui->BackButton);
  EXPECT_EQ(Diary(), "left pond;");
  ASSERT_TRUE(PlayUntilNoted("+1"));
  Press(ui->BackButton);
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  Press(ui->BackButton);
  EXPECT_EQ(Diary(), "left market;");
  // Nothing has read the events since the beginning, so all three presses are found here at once.
  EXPECT_THAT(Sent(), ElementsAre("back bear game", "back bear game", "back bear game"));
  ASSERT_TRUE(PlayUntilNoted("+3"));
  Log();
  // The second press comes while the story is already being left. It must cause neither another
  // "quit" nor another event.
  Press(ui->BackButton);
  Press(ui->BackButton);
  EXPECT_THAT(Log(), ElementsAre("quit"));
  EXPECT_THAT(Sent(), ElementsAre("back bear story"));
  // A story that is left early doesn't count as complete.
  EXPECT_FALSE(TempData::GetBool("complete_state"));
}

TEST_F(MaskStoryTest, JumpsBackToACompletedInteraction) {
  // The pond counts as completed from the start, so its picture can be pressed. The market has no
  // such entry yet.
  StoryModel::Data()->BoolValue()["storyMap"] = true;
  const auto pond = Add(Kind::遮罩互动, 5, "Map");
  const auto market = Add(Kind::大互动, 5, "Shop");
  Add(Kind::播视频, 100);
  const Ref<SceneObject> picture = AddPicture(pond, 4), locked = AddPicture(market, 5);
  story->StorySendTitle = "bear";
  pond->IsUseSendOnclikEvent = true;
  pond->InteractSlideShowImageEventID = "picture";
  pond->InteractSliadShowImageEvent = "pond";
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  EXPECT_EQ(picture->GetTransform()->Position().x, 0);
  EXPECT_EQ(locked->GetTransform()->Position().x, 80) << "they are spread over the track";
  MaskStoryEvent::MaskInteractiveBack();
  EXPECT_EQ(Diary(), "left pond;");
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "market;"; }));
  StoryEvent::BigInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("+2"));
  // These three calls empty what the first pass has left, so the checks after the jump see the
  // jump alone.
  Sent();
  Log();
  Diary();

  picture->SetParent(canvas);
  // The picture is moved to a free spot of the screen of 160 by 96. The four buttons have their
  // centres at x from 10 to 70, so the touch can't meet one of them.
  picture->GetTransform()->SetPosition({120, 80, 0});
  Press(picture);
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  EXPECT_THAT(Log(), IsEmpty()) << "the interaction opens without its clip";
  EXPECT_THAT(Sent(), ElementsAre("picture bear pond"));
  Play(0.6);
  // Both flags hold off further presses during the jump. If one stayed set, the buttons would be
  // dead afterwards.
  EXPECT_FALSE(ui->OnclickImage || ui->DisableAllButtonClick);
  MaskStoryEvent::MaskInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("+1"));
  // The jump back must not pile up players or show a gap, just like the straight way through the
  // story.
  EXPECT_LE(mostPlayers, 3);
  EXPECT_EQ(framesWithoutPicture, 0);
}

TEST_F(MaskStoryTest, TakesOnePressAtATime) {
  Add(Kind::播视频, 200);
  Begin();
  ASSERT_TRUE(PlayUntilNoted("+0"));
  const auto player = videos->currentVideoData->VideoPlayer;
  // After only two further frames the pause button is still moving, so the press on the back
  // button falls into its movement.
  Press(ui->PauseButton, 2);
  Press(ui->BackButton);
  EXPECT_TRUE(ui->PausePanel->ActiveSelf());
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_THAT(Log(), ElementsAre("+0")) << "the second press was ignored";
  Press(ui->PlayButton);
  EXPECT_TRUE(player->IsPlaying());

  // The movement is ended after a single frame. The buttons are locked while it runs, so the lock
  // has to be released on this way as well.
  Press(ui->PauseButton, 1);
  Tweens::KillAll();
  Step();
  EXPECT_FALSE(ui->DisableAllButtonClick) << "a movement that was ended early leaves the buttons working";
  // The button is already being scaled for 10 s when it is pressed. Such a press must neither
  // pause the clip nor leave the buttons locked.
  Tweens::Scale(ui->PauseButton->GetTransform(), 1, 10);
  Press(ui->PauseButton);
  EXPECT_TRUE(player->IsPlaying());
  EXPECT_FALSE(ui->DisableAllButtonClick);
  Press(ui->BackButton);
  EXPECT_THAT(Log(), ElementsAre("quit"));
}

TEST_F(MaskStoryTest, HidesTheButtonsUntilTheNextTouch) {
  Add(Kind::播视频, 1000);
  // The group sits on the back button itself, so its opacity tells whether the button that is
  // pressed next can be seen.
  ui->CanvasGroupForward = ui->BackButton->AddComponent<OpacityGroup>();
  Begin();
  ASSERT_TRUE(PlayUntilNoted("+0"));
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 1);
  Play(3.6);
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 0);
  Log();
  // The button is hidden, so this touch only brings it back. It works again once it is visible, as
  // the last press shows.
  Press(ui->BackButton, 10);
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 1);
  EXPECT_THAT(Log(), IsEmpty()) << "nobody can have meant a button that isn't seen";
  Play(3.6);
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 0);
  const Ref<SceneObject> nothing = SceneObject::Create("nothing");
  // A free spot below the row of buttons, which has its centre at y = 80, so the touch counts
  // without pressing anything.
  nothing->GetTransform()->SetPosition({80, 30, 0});
  Press(nothing, 10);
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 1);
  // 60 frames are 2.4 s, less than the wait, so the buttons are still there when the back button
  // is pressed.
  Press(nothing, 60);
  EXPECT_EQ(ui->CanvasGroupForward->Alpha(), 1) << "a touch begins the wait anew";
  Press(ui->BackButton, 10);
  EXPECT_THAT(Log(), ElementsAre("quit"));
}

TEST_F(MaskStoryTest, CountsItsRuns) {
  story->EnterStorySend = true;
  story->EnterStorySendKey = "enter";
  story->StorySendTitle = "bear";
  Add(Kind::播视频, 5);
  // This is a handle to the saved entry and not a copy: assigning to it changes what the next
  // manager reads, and Get() reads what that manager has saved.
  const auto runs = StoryModel::Data()->StringValue()["story进入数"];
  // A run adds one to the saved number: 14 becomes "15". Beyond 15 only "15+" is sent, and text
  // that isn't a number starts the count again at 1.
  for (const auto& [before, sent] : {std::pair{"14", "15"}, {"15", "15+"}, {"many", "1"}}) {
    runs = Text(before);
    const auto next = SceneObject::Create("Again")->AddComponent<MaskStoryManager>();
    next->EnterStorySend = true;
    next->EnterStorySendKey = "enter";
    next->StorySendTitle = "bear";
    Frame::Step(0);
    EXPECT_THAT(Sent(), Contains(fmt::format("enter bear {}", sent))) << before;
    DestroyNow(next->Owner());
  }
  // The last round began with "many", so the count has been saved as 1.
  EXPECT_EQ(runs.Get(), "1");
}

TEST_F(MaskStoryTest, LetsAGameDecideWhatFollowsAClip) {
  // Deal takes every decision itself. It goes on after a plain clip, passes over the mask
  // interaction without opening its scene, and prints at the end instead of quitting.
  Guest game(CompileGuest(R"(
using System;
using Engine;
using Lumora.Nimbra.StoryPlus;
public class Deal : MaskStoryEventBaseDeal {
  public override void LoopPointReachedVideo(VideoData segment) {
    Console.Write("end " + segment.Index + ";");
    MaskStoryManager.Ins.PlayNext();
  }
  public override void LoopPointReachedEnterMaskInteractive(VideoData segment, Action complete) {
    Console.Write("skip " + segment.MaskInteractiveParameter.MaskSceneName + ";");
    complete();
    MaskStoryManager.Ins.PlayNext();
  }
  public override void LoopPointReachedEnterBigInteractive(VideoData segment, Action complete) {}
  public override void StoryExitGameVideo() {}
  public override void StoryExitGameMaskGame() {}
  public override void StoryExitGameSmalleInter() {}
  public override void StoryExitGameBigInter() {}
  public override void StoryCompleted() => Console.Write("over;");
}
public class Picture : MaskSlideUIShowImage {
  public override void ShowHide() => Console.Write("locked;");
}
public class Game : MaskStoryInteractiveBase {
  public override void OnEnableInteractive() {
    Console.Write("play;");
    Lumora.Nimbra.Story.StoryEvent.LittleInteractiveComplete();
  }
})"));
  Add(Kind::播视频, 5);
  Add(Kind::遮罩互动, 5, "Map");
  const auto small = Add(Kind::小互动, 5);
  Add(Kind::播视频, 5);
  // Takes the place of the game that Add has made. The new one completes itself as soon as it is
  // enabled, so the story must cope with an end that comes during the start.
  small->LittleInteractive = SceneObject::Create("Game");
  small->LittleInteractive->AddComponent(*game.GetType("Game"));
  const auto pond = story->InteractiveParameters[1];
  pond->InteractSlideShowImage = SceneObject::Create("Picture");
  pond->InteractSlideShowImage->AddComponent(*game.GetType("Picture"));
  const Ref<Component> deal = story->Owner()->AddComponent(*game.GetType("Deal"));
  story->MaskStoryEventBaseDeal = deal.As<MaskStoryEventBaseDeal>();
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return game.printed.ends_with("over;"); }));
  // "locked;" is the picture of the pond, which nobody has completed. Then come clip 0, the
  // skipped Map, the game of segment 2, clip 3 and the end. Segment 2 prints no "end", since its
  // loop doesn't reach LoopPointReachedVideo.
  EXPECT_EQ(game.printed, "locked;end 0;skip Map;play;end 3;over;");
  EXPECT_THAT(Complaints(), IsEmpty());
  // The guest is a local and goes before the fixture is torn down, so the story, which calls into
  // Deal, has to go first.
  DestroyNow(story->Owner());
}

TEST_F(MaskStoryTest, LetsAGameAddToWhatItDoes) {
  // Deal prints through Choir and then calls the base class, which still has to lead to "quit".
  // Choir is in no scene: the first use of Ins creates its object, so "awake" comes before "sing".
  Guest game(CompileGuest(R"(
using System;
using Lumora.Nimbra.StoryPlus;
public class Deal : MaskStoryEventDealOne {
  public override void StoryCompleted() {
    Choir.Ins.Sing();
    base.StoryCompleted();
  }
}
public class Choir : MonoSingleton<Choir> {
  protected override void OnAwake() => Console.Write("awake " + Name + ";");
  protected override void OnDestroying() => Console.Write("gone;");
  public void Sing() => Console.Write("sing " + HasIns + ";");
})"));
  Add(Kind::播视频, 5);
  story->MaskStoryEventBaseDeal = story->Owner()->AddComponent(*game.GetType("Deal")).As<MaskStoryEventBaseDeal>();
  Begin();
  ASSERT_TRUE(PlayUntilNoted("quit"));
  // The object bears the name of the class, which is how it is found here.
  DestroyNow(SceneObject::Find("Choir"));
  EXPECT_EQ(game.printed, "awake Choir;sing True;gone;");
  DestroyNow(story->Owner());
}

/// Whatever C# passes costs an exception at most.
TEST_F(MaskStoryTest, BearsOddCode) {
  // Try counts the calls that end in an exception. The calls outside of it must not throw at all,
  // since an exception there would end Do before it returns its number.
  Guest game(CompileGuest(R"(
using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.StoryPlus;
public static class Odd {
  static int refused;
  static void Try(Action odd) { try { odd(); } catch (Exception) { refused++; } }
  public static int Do() {
    MaskStoryManager story = MaskStoryManager.Ins;
    MaskVideoManager videos = MaskVideoManager.Ins;
    MaskUIStoryManager ui = MaskUIStoryManager.Ins;
    MaskStoryBgmManager music = MaskStoryBgmManager.Ins;
    VideoData loose = SceneObject.Create("loose").AddComponent<VideoData>();
    Try(() => story.LoopPointReached(loose));
    Try(() => story.LoopPointReached(null));
    Try(() => videos.PreloadVideo(loose));
    Try(() => videos.Init(new List<MaskVideoParameter> { null }));
    Try(() => loose.Init(null, null, 0));
    story.UnloadScene(null);
    story.InteractiveParameters.Add(null);
    ui.AcountVideoLength(story.InteractiveParameters);
    ui.HideSlideComplete();
    ui.UpdateSlideShowImage(null);
    var cue = new MaskStoryBgmManager.MaskBgmOption();
    cue.BgmOverlayOptionslist.Add(null);
    music.BgmOptions.Add(null);
    music.BgmOptions.Add(cue);
    music.VideoStart(0);
    music.VideoStop(0);
    music.StopBgm(null);
    var book = SceneObject.Create("book").AddComponent<MaskStoryPictureBookTool>();
    book.pictureBookInteracts.Add(null);
    book.GetBookInteract(0);
    book.SetIndex();
    book.PageChangeNext();
    var microphone = SceneObject.Create("microphone").AddComponent<MaskStoryMicophone>();
    microphone._showMicophoneData = null;
    microphone.MicCompleteEvent = null;
    Try(microphone.MicStarFun);
    Try(microphone.Complete);
    return refused;
  }
})"));
  // Five of the calls on the story and the clips are refused, and both of the microphone's: 5 + 2
  // = 7.
  EXPECT_EQ(game.Call("Odd", "Do").As<int>(), 7);
  // The same story, with the nulls that Odd has put into its lists, still has to play a clip and
  // come to its end.
  Add(Kind::播视频, 5);
  Begin();
  EXPECT_TRUE(PlayUntilNoted("quit"));
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
