/*
 * Plays generated films in a MediaPlayer and reads the picture's number back from the screen, to
 * check events, seeking, scaling, transparency and failures. The fixture fills the screen with a
 * MediaDisplay and logs what the player reports; a Step lasts as long as one picture, so the
 * expected numbers can be counted from the steps. The last test builds both kinds of player from a
 * stored scene and from C#.
 */
#include "engine/video/media_player.h"

#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "engine/video/video_player.h"
#include "support/film.h"
#include "support/heard.h"
#include "support/pixels.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A display that covers the screen.
struct MediaPlayerTest : World {
  // One frame of the engine thus moves a film on by one picture.
  static constexpr float kPicture = 0.04f;  // 25 in a second

  MediaPlayerTest() {
    Screen::SetSize(160, 96);
    // Blue tells the background from the film, which the tests recognise by its red.
    camera->background = {0, 0, 1, 1};
    camera->clear = CameraClear::Color;
    const Ref<Canvas> canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    const Ref<SceneObject> object = SceneObject::Create("Film");
    object->SetParent(canvas->Owner(), false);
    display = object->AddComponent<MediaDisplay>();
    const Ref<UiTransform> rectangle = display->GetRectangle();
    rectangle->SetAnchors({0, 0}, {1, 1});
    rectangle->SetSizeDelta({0, 0});
    player = object->AddComponent<MediaPlayer>();
    display->SetPlayer(player);
    player->Happened += [this](Ref<MediaPlayer>, MediaEvent event, MediaError error) {
      // Indexed by the event's value, so the names have to keep the order of MediaEvent.
      static constexpr const char* kEvents[] = {"data", "picture", "started", "finished", "error"};
      log.push_back(kEvents[static_cast<size_t>(event)]);
      if (error != MediaError::None) log.back() += error == MediaError::LoadFailed ? ": load" : ": decode";
    };
  }
  static void Step(int pictures = 1) {
    for (int i = 0; i < pictures; ++i) Frame::Step(kPicture);
  }
  // Empties the log as well, so a check sees what happened since the last one.
  Log Events() { return std::exchange(log, {}); }

  ManualClock clock;
  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<MediaDisplay> display;
  Ref<MediaPlayer> player;
};

TEST_F(MediaPlayerTest, TellsWhatHappensToIt) {
  ASSERT_TRUE(player->Open(Film("--pictures 10"), false));
  // Known as soon as Open returns, while the events wait for the next frames. Ten pictures of 0.04
  // seconds last 0.4.
  EXPECT_EQ(player->DurationInFrames(), 10);
  EXPECT_NEAR(player->Duration(), 0.4, 1e-9);
  EXPECT_THAT(Events(), IsEmpty());
  Step(3);
  EXPECT_THAT(Events(), ElementsAre("data", "picture"));
  EXPECT_EQ(NumberSeen(), 0);
  player->Play();
  Step(10);
  EXPECT_THAT(Events(), ElementsAre("started", "finished"));
  EXPECT_FALSE(player->IsPlaying());

  // Starts the film again from within its own event, so Play has to work while listeners are being
  // told.
  player->Happened += [](Ref<MediaPlayer> film, MediaEvent event, MediaError) {
    if (event == MediaEvent::FinishedPlaying) film->Play();
  };
  player->Play();
  // 25 steps are two rounds of ten pictures and five more, hence number 5 and a third start.
  Step(25);
  EXPECT_EQ(NumberSeen(), 5) << "so it is repeated, too";
  EXPECT_THAT(Events(), ElementsAre("started", "finished", "started", "finished", "started"));
  // The fixture's own listener goes too, so nothing is logged from here on.
  player->RemoveAllListeners();
  player->loop = true;
  // 0.28 / 0.04 is picture 7. Six steps later the loop has come round: 7 + 6 = 13, which is
  // picture 3 of ten.
  player->SeekFast(0.28);
  Step();
  EXPECT_EQ(NumberSeen(), 7);
  Step(6);
  EXPECT_EQ(NumberSeen(), 3);
  player->Stop();
  Step(2);
  EXPECT_EQ(NumberSeen(), 0);
  EXPECT_EQ(player->Time(), 0);
  player->Close();
  Step();
  // After Close the display shows nothing, and the blue background is back.
  EXPECT_EQ(PixelOf(nullptr, 80, 50).b, 255);
  EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(MediaPlayerTest, AnswersWhetherAFileCanBePlayed) {
  // One file doesn't exist and the other exists but is no film; both must fail alike.
  for (const char* path : {"/none.mp4", "tests/support/film.py"}) {
    EXPECT_FALSE(player->Open(path));
    EXPECT_FALSE(player->IsOpen());
    Step(3);
    EXPECT_THAT(Events(), ElementsAre("error: load"));
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("can't be played")));
  }
  // The same player opens a good film after two failures, and plays it without being told to.
  EXPECT_TRUE(player->Open(Film()));
  Step(2);
  EXPECT_EQ(NumberSeen(), 1);
}

TEST_F(MediaPlayerTest, FitsAVideoIntoItsRectangle) {
  Screen::SetSize(320, 96);  // twice as wide as the film
  player->Open(Film(), false);
  Step(2);
  const auto isFilm = [](int x) { return PixelOf(nullptr, x, 85).r > 150; };
  // At its own shape the film takes the middle 160 pixels, from 80 to 240, so 70 and 250 show the
  // background.
  EXPECT_EQ(NumberSeen({80, 0, 160, 96}), 0);
  EXPECT_FALSE(isFilm(70) || isFilm(250));
  display->SetScaleMode(MediaScaleMode::StretchToFill);
  Step();
  EXPECT_EQ(NumberSeen(), 0);
  EXPECT_TRUE(isFilm(2) && isFilm(317));
  // Filling the width doubles the film to 320 by 192, and only 96 of those rows fit.
  display->SetScaleMode(MediaScaleMode::ScaleAndCrop);
  Step();
  EXPECT_TRUE(isFilm(2) && isFilm(317));
  EXPECT_EQ(NumberSeen(), -1) << "the row with the number is cut off";
}

TEST_F(MediaPlayerTest, CanBeLookedThrough) {
  // The left and right halves of a stored picture hold colour and transparency, so the width
  // reported below is that of one half.
  player->fallbackHints = {MediaTransparency::Transparent, AlphaPacking::LeftRight, StereoPacking::None};
  display->SetMaterial(std::make_shared<Material>(Shader::Find("Video/PackedAlpha")));
  player->Open(Film("--alpha"), true);
  Step(4);
  EXPECT_EQ(player->Width(), 160);
  EXPECT_EQ(player->Height(), 96);
  EXPECT_EQ(NumberSeen(), 3);
  // Here the film lets the blue background through; small deviations are allowed for.
  const Color32 behind = PixelOf(nullptr, 80, 50);
  EXPECT_LT(behind.r, 10);
  EXPECT_GT(behind.b, 245);
}

/// A scene as authors store it, and C# as they write it.
TEST_F(MediaPlayerTest, BothPlayersServeAuthors) {
  // The fixture's display covers the whole screen and would hide what the scene brings.
  DestroyNow(display->GetCanvas()->Owner());
  const std::string film = Film();
  // The scene refers to no assets, so a source that finds nothing is enough.
  const struct : IAssetSource {
    Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
  } none;
  // Doubled braces are plain ones to fmt, and {0} becomes the film's path. References such as
  // #Canvas/Screen name objects of the same document by their path.
  const std::string cinema = fmt::format(R"({{"objects": [
      {{"name": "Eye", "components": [{{"type": "Camera"}}]}},
      {{"name": "Film", "components": [{{"type": "VideoPlayer", "source": "{0}", "camera": "#Eye", "fit": "Cover"}}]}},
      {{"name": "Canvas", "components": [{{"type": "Canvas"}}], "children": [
        {{"name": "Screen", "transform": {{"type": "UiTransform", "anchorMin": [0, 0], "anchorMax": [0, 0],
            "pivot": [0, 0], "sizeDelta": [80, 48]}}, "components": [
          {{"type": "MediaPlayer", "path": "{0}", "volume": 0}},
          {{"type": "MediaDisplay", "player": "#Canvas/Screen"}}]}}]}}]}})",
                                         film);
  StoredDocument(cinema, "cinema.scene").AddTo(scene, none);
  EXPECT_THAT(console.Take(), IsEmpty());
  // That leaves 6 - 2 = 4 as the picture's number, for both players.
  Step(6);  // opened in the first, seen in the second
  EXPECT_EQ(NumberSeen({0, 0, 80, 48}), 4);
  const auto stored = SceneObject::Find("Film")->GetComponent<VideoPlayer>();
  EXPECT_EQ(stored->Frame(), 4);
  // Outside the 80 by 48 corner of the display, so this red comes from the VideoPlayer.
  EXPECT_GT(PixelOf(nullptr, 120, 90).r, 150);

  // The listeners are added before Prepare is called, and playing begins in Prepared. The text in
  // heard is static and never cleared, so the second check expects the first one's words again.
  Guest guest(CompileGuest(R"(
using Engine;

static class Cinema {
  static string heard = "";

  static void Show(SceneObject place, string path) {
    var film = place.AddComponent<VideoPlayer>();
    film.playOnCreate = false;
    film.camera = Camera.Main;
    film.target = VideoTarget.NearPlane;
    film.Source = path;
    film.Prepared += player => player.Play();
    film.Started += player => heard += $"started {player.Frame} of {player.FrameCount}; ";
    film.LoopPointReached += player => heard += "end; ";
    film.Prepare();
  }
  static void Open(SceneObject place, string path) {
    var player = place.AddComponent<MediaPlayer>();
    player.fallbackHints = new MediaHints { alphaPacking = AlphaPacking.LeftRight };
    place.AddComponent<MediaDisplay>().Player = player;
    player.Happened += (film, what, error) => heard += $"{what} {film.Width}; ";
    if (!player.Open(path, true)) heard += "missing; ";
  }
  static string Heard() => heard;
}
)"));
  const Text path = Film("--pictures 10");
  guest.Call("Cinema", "Show", {SceneObject::Create("Hot"), path});
  Step(12);
  EXPECT_EQ(guest.Call("Cinema", "Heard").As<Text>(), "started 1 of 10; end; ");
  guest.Call("Cinema", "Open", {SceneObject::Create("Hot"), path});
  Step(2);
  // The film is 160 wide, and packing left and right halves it to 80.
  EXPECT_EQ(guest.Call("Cinema", "Heard").As<Text>(),
            "started 1 of 10; end; MetaDataReady 80; FirstFrameReady 80; Started 80; ");
}

}  // namespace
}  // namespace Engine
