/*
 * Runs small generated films through the player on a 160 by 96 screen and checks what can be seen,
 * heard and read in the log afterwards. The fixture's Add makes a player that notes its events,
 * and a test then moves time on by Step, one picture at a time, or by Heard, which measures the
 * sound as well. NumberSeen reads the number of the picture off the screen, so the tests compare
 * it with what the player says of itself. The first step after Play or Prepare only shows picture
 * 0, so n steps after a fresh Play lead to picture n - 1.
 */
#include "engine/video/video_player.h"

#include "engine/application/app.h"
#include "engine/files/system_path.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "engine/video/video_decoder.h"
#include "support/film.h"
#include "support/heard.h"
#include "support/make_archive.h"
#include "support/pixels.h"
#include "support/web_server.h"

namespace Engine {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Truly;

struct VideoPlayerTest : World {
  static constexpr float kPicture = 0.04f;  // 25 in a second

  VideoPlayerTest() {
    Screen::SetSize(160, 96);
    // A plain blue behind the film tells whether one is shown: a blue of 255 means that nothing
    // covers the camera's background, while the default film has only about 51 of it.
    camera->background = {0, 0, 1, 1};
    camera->clear = CameraClear::Color;
  }

  /// A player that notes its events.
  Ref<VideoPlayer> Add(const Text& source) {
    const Ref<VideoPlayer> player = SceneObject::Create("Film")->AddComponent<VideoPlayer>();
    // Nothing may start by itself, since the tests count steps from their own call of Play or
    // Prepare.
    player->playOnCreate = false;
    player->camera = camera;
    player->SetSource(source);
    // The frame is read when the event is raised, not when the log is compared. "started 1" thus
    // says that the film had already moved on to picture 1 when its listeners were told. The inner
    // function keeps a pointer to the fixture.
    const auto note = [this](const char* event) {
      return [this, event](Ref<VideoPlayer> film) { log.push_back(fmt::format("{} {}", event, film->Frame())); };
    };
    // These listeners are added before a test can add its own, so an event is noted even where the
    // test's listener then stops or destroys the player.
    player->Prepared += note("prepared");
    player->Started += note("started");
    player->LoopPointReached += note("end");
    return player;
  }
  static void Step(int pictures = 1) {
    // Takes one frame for each picture instead of a single long one, as a long frame skips
    // pictures.
    for (int i = 0; i < pictures; ++i) Frame::Step(kPicture);
  }
  // Empties the log as it returns it, so that each expectation sees only what has happened since
  // the one before. A call whose result is dropped clears the log.
  Log Events() { return std::exchange(log, {}); }

  ManualClock clock;
  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
};

TEST_F(VideoPlayerTest, ShowsThePictureThatBelongsToTheTime) {
  const Ref<VideoPlayer> player = Add(Film());
  EXPECT_FALSE(player->IsPrepared());
  player->Play();
  EXPECT_TRUE(player->IsPlaying());
  EXPECT_THAT(Events(), IsEmpty());
  Step();
  EXPECT_EQ(player->Length(), 2);
  EXPECT_EQ(player->FrameCount(), 50);
  EXPECT_EQ(player->TrackCount(), 1);
  for (const int i : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}) {
    ASSERT_EQ(NumberSeen(), i);
    EXPECT_EQ(player->Frame(), i);
    Step();
  }
  // The loop has made 13 steps since picture 0, which is 0.52 s. With 0.41 more the time is 0.93
  // s, and 0.93 / 0.04 = 23.25 belongs to picture 23: those in between are skipped, not shown
  // late.
  Frame::Step(0.41f);  // a slow frame, after 13 pictures
  EXPECT_EQ(NumberSeen(), 23);
  EXPECT_NEAR(player->Time(), 0.93, 1e-3);
  // Colors lose a little on their way through a video codec, hence the tolerance.
  const Color32 red = PixelOf(nullptr, 80, 90);
  EXPECT_NEAR(red.r, 204, 6);
  EXPECT_NEAR(red.g, 51, 6);
  EXPECT_NEAR(red.b, 51, 6);
}

TEST_F(VideoPlayerTest, TellsWhatHappensToIt) {
  const Ref<VideoPlayer> player = Add(Film("--pictures 10"));
  player->Prepare();
  EXPECT_THAT(Events(), IsEmpty());
  Step(3);
  EXPECT_THAT(Events(), ElementsAre("prepared 0"));
  // A player that is prepared already raises the event again, and again in the next step rather
  // than within the call. Code that waits for the event thus needn't ask first whether it has
  // come.
  player->Prepare();
  Step();
  EXPECT_THAT(Events(), ElementsAre("prepared 0")) << "whoever asks is told";

  player->Play();
  EXPECT_THAT(Events(), IsEmpty());
  Step(3);
  EXPECT_THAT(Events(), ElementsAre("started 1"));
  player->Pause();
  Step(3);
  EXPECT_EQ(player->Frame(), 3);
  // Going on after a pause raises Started again. Six of the seven steps show the pictures 4 to 9,
  // and the seventh reaches 0.4 s, the end of ten pictures.
  player->Play();
  Step(7);
  EXPECT_THAT(Events(), ElementsAre("started 4", "end 9"));
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(NumberSeen(), 9) << "the last picture stays";
  Step(5);
  EXPECT_THAT(Events(), IsEmpty());

  player->Play();
  Step(1);
  EXPECT_EQ(NumberSeen(), 1) << "from the begin, without a wait";
  Step(9);
  EXPECT_THAT(Events(), ElementsAre("started 1", "end 9"));

  // Unlike reaching the end, which leaves the last picture standing, Stop gives up the picture and
  // the preparation, so the blue background comes back.
  player->Stop();
  Step();
  EXPECT_FALSE(player->IsPrepared() || player->Picture());
  EXPECT_EQ(PixelOf(nullptr, 80, 90).b, 255) << "nothing is shown";
}

TEST_F(VideoPlayerTest, RepeatsWithoutAGap) {
  Heard heard;
  const Ref<VideoPlayer> player = Add(Film("--pictures 25"));
  player->loop = true;
  player->Play();
  Step();
  // The film lasts one second, so its 25 pictures begin anew at i = 25, 50 and 75. A gap of even
  // one frame would shift each number after it.
  for (int i = 1; i < 80; ++i) {
    heard.Run(kPicture, kPicture);
    ASSERT_EQ(NumberSeen(), i % 25);
    // Around the seam, in the first two pictures of a round, the loudness may differ more.
    // Elsewhere it has to be steady.
    ASSERT_NEAR(heard.Loudness(), 0.35f, i % 25 < 2 ? 0.2f : 0.02f) << i;
  }
  EXPECT_NEAR(heard.Run(0.8).Pitch(), 480, 3);
  // The 79 steps and the 0.8 s after them lead to 3.96 s, just short of a fourth end. The events
  // say "end 0" because the player is at the first picture of the next round when it raises them,
  // whereas without a loop it says "end 24".
  EXPECT_THAT(Events(), ElementsAre("prepared 0", "started 1", "end 0", "end 0", "end 0"));
  player->loop = false;
  Step(50);
  EXPECT_THAT(Events(), ElementsAre("end 24"));
  EXPECT_FALSE(player->IsPlaying());
  player->Play();
  heard.Run(0.4);
  EXPECT_NEAR(heard.Loudness(0.1), 0.35f, 0.02f) << "its first sound was mixed already, while it was to be repeated";
}

TEST_F(VideoPlayerTest, RepeatsInTimeWhenItsSoundIsShorter) {
  Heard heard;
  // The sound ends after one second and the pictures after two, so the second half of each round
  // is silent. The sound must wait for the pictures before it repeats.
  const Ref<VideoPlayer> player = Add(Film("--pictures 50 --more '-filter:a atrim=end=1'"));
  player->loop = true;
  player->Play();
  Step();
  for (int i = 1; i < 110; ++i) {
    heard.Run(kPicture, kPicture);
    ASSERT_EQ(NumberSeen(), i % 50);
    // The first three pictures after each change between sound and silence are left out, since the
    // change needn't fall exactly between two of them.
    if (i % 25 > 2) ASSERT_EQ(heard.Loudness() > 0.1f, i % 50 < 25) << i;
  }
}

/// As stories do it: a film plays silently up to its third picture, and then waits at its first.
TEST_F(VideoPlayerTest, CanBePreparedByPlayingAndRewinding) {
  Heard heard;
  const Ref<VideoPlayer> player = Add(Film());
  player->waitsForFirstFrame = false;
  player->SetTrackVolume(0, 0);
  player->Prepared += [](Ref<VideoPlayer> film) { film->Play(); };
  player->Prepare();
  while (player->Frame() < 2) heard.Run(kPicture, kPicture);
  EXPECT_EQ(heard.Loudness(), 0);
  // The player tells the new frame at once, before a step has shown it. The pause comes after the
  // jump, so the film stands at its beginning and not at the third picture.
  player->SetFrame(0);
  player->Pause();
  EXPECT_EQ(player->Frame(), 0);
  Step();
  EXPECT_EQ(NumberSeen(), 0);
  // Drops what the silent run has noted, so that only the real start is compared below.
  Events();

  player->SetFrame(0);
  player->SetTrackVolume(0, 1);
  player->Play();
  heard.Run(kPicture, kPicture);
  EXPECT_EQ(NumberSeen(), 1) << "it was there";
  EXPECT_NEAR(heard.Loudness(), 0.35f, 0.03f);
  EXPECT_THAT(Events(), ElementsAre("started 1"));
}

TEST_F(VideoPlayerTest, GoesToAnyPicture) {
  for (const char* ending : {".mp4", ".webm"}) {
    // With -g 100, key pictures can be up to 100 apart, and others can only be decoded from the
    // key picture before them. The jumps below go forward and back, and to both sides of 100.
    const Ref<VideoPlayer> player = Add(Film("--pictures 250 --more '-g 100'", ending));
    player->SetFrame(7);
    player->Prepare();
    EXPECT_EQ(player->Frame(), 7);
    Step();
    EXPECT_EQ(NumberSeen(), 7) << ending;
    for (const int i : {0, 240, 99, 100, 101, 12, 13, 249}) {
      player->SetFrame(i);
      EXPECT_EQ(player->Frame(), i);
      Step();
      ASSERT_EQ(NumberSeen(), i) << ending;
      EXPECT_EQ(player->Frame(), i);
      EXPECT_NEAR(player->Time(), i * 0.04, 2e-3);
    }
    // A frame beyond the end becomes the last one, here 249.
    player->SetFrame(1000);
    Step(2);
    EXPECT_EQ(NumberSeen(), 249);
    player->SetFrame(player->FrameCount() - 10);
    player->Play();
    // After a jump the first step shows the picture that was asked for, 240, and only the other
    // three move on, to 243.
    Step(4);
    EXPECT_EQ(NumberSeen(), 243);
    DestroyNow(player->Owner());
  }
}

/// The headers of these films tell something else than what is seen, and all have sound up to the end.
TEST_F(VideoPlayerTest, AFilmIsAsLongAsItsPictures) {
  // The filter keeps the pictures 0 to 4, 20 and 40 at their old times. The last begins at 1.6 s
  // and lasts 0.04 s, hence the length of 1.64, though the sound goes on to 2 s. In the last case
  // below, 1.2 s before zero are 30 pictures, which leaves 30 to 49, or 0.8 s.
  constexpr const char* kStills = "--pictures 50 --more '-vf select=lt(n\\,5)+not(mod(n\\,20)) -vsync vfr'";
  const struct {
    const char* what;
    std::string file;
    double length;
    int64_t first, last;
  } cases[] = {
      {"pictures that stand for a while", Film(kStills), 1.64, 0, 40},
      {"the same, as WebM", Film(kStills, ".webm"), 1.64, 0, 40},
      {"longer sound", Film("--pictures 40 --copy '-frames:v 10'", ".webm"), 0.4, 0, 9},
      {"pictures before a cut, which the others need", Film("--copy '-output_ts_offset -1.2'"), 0.8, 30, 49},
  };
  for (const auto& [what, file, length, first, last] : cases) {
    SCOPED_TRACE(what);
    Heard heard;
    const Ref<VideoPlayer> player = Add(file);
    player->Play();
    Step();
    EXPECT_NEAR(player->Length(), length, 2e-3);
    EXPECT_EQ(NumberSeen(), first);
    // Goes on from the first picture to the beginning of the last, so the player still has to be
    // playing. The two steps further down then take it past the end.
    heard.Run(length - 0.04, kPicture);
    EXPECT_EQ(NumberSeen(), last);
    EXPECT_GT(heard.Loudness(length - 0.2), 0.3f);
    EXPECT_LT(player->Frame(), player->FrameCount());
    EXPECT_TRUE(player->IsPlaying());
    Step(2);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_THAT(console.Take(), IsEmpty());
    DestroyNow(player->Owner());
  }
}

/// Phones store upright films on their side, and old formats have oblong pixels.
TEST_F(VideoPlayerTest, TurnsAndStretchesAFilmAsItSays) {
  const struct {
    const char* options;
    // A turn by 90 degrees moves the block from (5, 5) to the right edge, at 96 - 5 = 91. Pixels
    // twice as wide move it from x = 5 to 10, and half as wide ones double the height instead, so
    // no picture is lost by shrinking. With both, the film is stretched first and turned then: 320
    // by 96 becomes 96 by 320.
    Vector2 size, begin;  // the corner with the white block
  } cases[] = {
      {"", {160, 96}, {5, 5}},
      {"--copy '-metadata:s:v:0 rotate=90'", {96, 160}, {91, 5}},
      {"--copy '-metadata:s:v:0 rotate=180'", {160, 96}, {155, 91}},
      {"--copy '-metadata:s:v:0 rotate=270'", {96, 160}, {5, 155}},
      {"--more '-vf setsar=2'", {320, 96}, {10, 5}},
      {"--more '-vf setsar=1/2'", {160, 192}, {5, 10}},
      {"--more '-vf setsar=2' --copy '-metadata:s:v:0 rotate=90'", {96, 320}, {91, 10}},
  };
  for (const auto& [options, size, begin] : cases) {
    SCOPED_TRACE(options);
    const Ref<VideoPlayer> player = Add(Film(options));
    player->target = VideoTarget::Texture;
    player->Prepare();
    Step();
    const auto texture = player->TargetTexture();
    EXPECT_EQ(texture->Width(), size.x);
    EXPECT_EQ(texture->Height(), size.y);
    // Looks at the same place in all four corners. Only the white block has much blue, so a film
    // that is mirrored or turned the wrong way has it in another corner.
    for (const float x : {begin.x, size.x - begin.x}) {
      for (const float y : {begin.y, size.y - begin.y}) {
        const Color32 color = PixelOf(texture, static_cast<int>(x), static_cast<int>(y));
        EXPECT_EQ(color.b > 200, Vector2(x, y) == begin) << x << " " << y;
      }
    }
  }
}

TEST_F(VideoPlayerTest, KeepsPictureAndSoundTogether) {
  Heard heard;
  const Ref<VideoPlayer> player = Add(Film("--pictures 100 --beeps"));
  player->loop = true;
  player->Play();
  Step();
  // Frames at 60 in a second don't line up with 25 pictures, so the two have to be matched by time
  // and not by counting frames.
  constexpr float kFrame = 1 / 60.f;
  int beeps = 0;
  for (bool wasLoud = false; beeps < 20;) {
    const bool isLoud = heard.Run(kFrame, kFrame).Loudness() > 0.1f;
    // Counts a beep only where silence turns into sound. The exchange marks it as heard, and the
    // line after the block clears the mark when it is silent again.
    if (isLoud && !std::exchange(wasLoud, isLoud)) {
      ++beeps;
      // Centers the distance around zero: picture 1 gives 1, and picture 24, just before the next
      // second, gives (24 + 12) % 25 - 12 = -1 instead of 24.
      const int64_t late = (NumberSeen() + 12) % 25 - 12;  // pictures since the last whole second
      EXPECT_LE(std::abs(late), 1);
    }
    wasLoud = isLoud;
  }
}

/// As stories do it: the next film is prepared while one plays, and takes its place at the end.
TEST_F(VideoPlayerTest, OneFollowsAnotherWithoutABlackPicture) {
  std::vector<Ref<VideoPlayer>> films;
  for (const char* color : {"204,51,51", "51,204,51", "204,204,51"}) {
    films.push_back(Add(Film(fmt::format("--pictures 10 --color {}", color))));
    films.back()->Prepare();
    // A player without a camera prepares itself but isn't seen, so the films can wait behind the
    // one that plays.
    films.back()->camera = nullptr;
  }
  films[0]->camera = camera;
  for (size_t i = 0; i < 2; ++i) {
    // Hands over within the event, in the very frame in which the film ends. Doing it a frame
    // later would leave one without the right picture.
    films[i]->LoopPointReached += [this, next = films[i + 1]](Ref<VideoPlayer> ended) {
      ended->camera = nullptr;
      next->camera = camera;
      next->Play();
    };
  }
  Step();
  films[0]->Play();
  constexpr float kFrame = 1 / 60.f;
  int64_t last = 0;
  for (int i = 0; i < 70; ++i) {
    Frame::Step(kFrame);
    const int64_t seen = NumberSeen();
    // A frame repeats the number or shows the next, with 0 after 9. A black or empty frame has no
    // number and gives -1, which fails here. The 70 frames are 1.17 s, so the third film is near
    // its end.
    ASSERT_TRUE(seen == last || seen == (last + 1) % 10) << last << " " << seen;
    last = seen;
  }
  EXPECT_THAT(films, Each(Truly([](const auto& film) { return film->Frame() > 7; })));
}

TEST_F(VideoPlayerTest, FitsIntoOtherShapes) {
  // The film is 160 by 96, the screen twice as wide.
  Screen::SetSize(320, 96);
  const Ref<VideoPlayer> player = Add(Film());
  player->Prepare();
  const auto isFilm = [](int x, int y) { return PixelOf(nullptr, x, y).b < 100; };
  player->fit = VideoFit::Vertical;
  Step();
  EXPECT_EQ(NumberSeen({80, 0, 160, 96}), 0);
  // At its own height the film is 160 wide and stands in the middle, from 80 to 240, so 70 and 250
  // lie beside it. Filling the width makes it 192 high, from -48 to 144.
  EXPECT_FALSE(isFilm(70, 50) || isFilm(250, 50));
  for (const VideoFit fit : {VideoFit::Horizontal, VideoFit::Cover}) {
    player->fit = fit;
    Step();
    EXPECT_TRUE(isFilm(2, 50) && isFilm(317, 50));
    EXPECT_EQ(NumberSeen({0, -48, 320, 192}), -1) << "the row with the number is below the screen";
  }

  // Something red stands in the picture: the far plane is behind it, the near one before it.
  player->fit = VideoFit::Cover;
  player->target = VideoTarget::NearPlane;
  Step();
  EXPECT_TRUE(isFilm(2, 50));
  player->camera = nullptr;
  Step();
  EXPECT_FALSE(isFilm(2, 50));
  player->target = VideoTarget::Texture;
  // As long as no texture was set, the target is the film's own picture. A texture that was set
  // has its own shape, so the film is fitted into it and the rest stays transparent.
  EXPECT_EQ(player->TargetTexture(), player->Picture());
  EXPECT_EQ(NumberSeen({}, player->TargetTexture()), 0);
  const auto wide = std::make_shared<RenderTexture>(320, 96);
  player->fit = VideoFit::Vertical;
  player->SetTargetTexture(wide);
  player->Play();
  Step(2);
  EXPECT_EQ(NumberSeen({80, 0, 160, 96}, wide), 2);
  EXPECT_EQ(PixelOf(wide, 10, 50).a, 0);
}

TEST_F(VideoPlayerTest, StandsStillWhileItIsInactive) {
  Heard heard;
  const Ref<VideoPlayer> player = Add(Film());
  player->Play();
  Step(4);
  // Picture 3 is the last one shown here. The ten pictures' time that passes while the player is
  // inactive doesn't count, so the film goes on with 4, and without another Started.
  player->Owner()->SetActive(false);
  EXPECT_EQ(heard.Run(0.4).Loudness(0.05), 0);
  EXPECT_EQ(PixelOf(nullptr, 80, 90).b, 255);
  player->Owner()->SetActive(true);
  Step();
  EXPECT_EQ(NumberSeen(), 4);
  Frame::Pause(true);
  EXPECT_EQ(heard.Run(0.2).Loudness(0.05), 0);
  Frame::Pause(false);
  EXPECT_GT(heard.Run(0.2).Loudness(), 0.1f);
  EXPECT_THAT(Events(), ElementsAre("prepared 0", "started 1"));
  Destroy(player->Owner());
  Step();
  EXPECT_EQ(PixelOf(nullptr, 80, 90).b, 255);
}

TEST_F(VideoPlayerTest, WhatIsNoFilmIsOneLine) {
  const TemporaryFolder folder;
  const auto write = [&](const char* name, std::string_view content) {
    Files::WriteAll(folder / name, BytesOf(content).Span());
    return Text(folder / name);
  };
  // Without faststart, the index of an MP4 stands at its end. The half that is kept below thus has
  // none and can't be played at all, unlike the cut films of the next test.
  const Bytes whole = Files::ReadAll(Film("--more '-movflags -faststart'"));
  const std::string_view film = ViewOf(whole);
  // The film that the lists name does exist, so it is the list itself that is refused.
  const std::string list = "ffconcat version 1.0\nfile '" + Film() + "'\n";
  const Text cases[] = {
      folder / "missing.mp4",
      write("empty.mp4", ""),
      write("text.mp4", "no film"),
      write("list.mp4", list),
      write("cut.mp4", film.substr(0, film.size() / 2)),
      write("playlist.mp4", "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nfile://" + Film() + "\n#EXT-X-ENDLIST\n"),
      "ftp://example.com/film.mp4",
      Text(folder / ".")};
  for (const Text& source : cases) {
    const Ref<VideoPlayer> player = Add(source);
    player->Play();
    Step(5);
    // Exactly one line for each source, however many steps follow, and no event at all.
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("can't be played"))) << source.View();
    EXPECT_FALSE(player->IsPlaying() || player->IsPrepared());
    player->Stop();
  }
  EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(VideoPlayerTest, PlaysWhatADamagedFilmHas) {
  const TemporaryFolder folder;
  // A key picture at least every ten lets the decoder find its way again soon after a damaged
  // place.
  const std::string options = "--pictures 100 --more '-g 10'";
  const Bytes whole = Files::ReadAll(Film(options)), webm = Files::ReadAll(Film(options, ".webm"));
  const auto cut = [](const Bytes& film) {
    return std::vector<uint8_t>(film.begin(), film.begin() + static_cast<ptrdiff_t>(film.Length()) * 2 / 3);
  };
  std::vector<uint8_t> damaged(whole.begin(), whole.end());
  // Overwrites 4000 bytes from the middle on with a fixed pattern, so each run meets the same
  // damage.
  for (size_t i = damaged.size() / 2; i < damaged.size() / 2 + 4000; ++i) damaged[i] = static_cast<uint8_t>(i * 7919);
  for (const auto& content : {cut(whole), cut(webm), damaged}) {
    Files::WriteAll(folder / "film.mp4", content);
    const Ref<VideoPlayer> player = Add(folder / "film.mp4");
    player->Play();
    Step(20);
    EXPECT_EQ(NumberSeen(), 19);
    Step(100);
    // Where the film ends depends on the damage, so only the event itself is expected, not its
    // frame.
    EXPECT_THAT(Events(), ElementsAre("prepared 0", "started 1", HasSubstr("end "))) << "the story goes on";
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("is damaged")));
    DestroyNow(player->Owner());
  }
}

TEST_F(VideoPlayerTest, PlaysFromTheWeb) {
  WebServer server;
  server.Serve("/film.mp4", {.body = ViewOf(Files::ReadAll(Film()))});
  // Replaces "http" by capitals, as the scheme of a URL may be written in either case.
  const Ref<VideoPlayer> player = Add(fmt::format("HTTP{}", server.Url("/film.mp4").View().substr(4)));
  player->Play();
  Step(3);
  EXPECT_EQ(NumberSeen(), 2);
  const Ref<VideoPlayer> missing = Add(server.Url("/none.mp4"));
  missing->Prepare();
  Step(2);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("404")));
}

TEST_F(VideoPlayerTest, WritesNoFilmTwice) {
  WebServer server;
  server.Serve("/film.mp4", {.body = ViewOf(Files::ReadAll(Film()))});
  const TemporaryFolder folder;
  // A path below /dev/null can't be created, as that is no folder. Whatever still wrote to the
  // data folder would fail.
  App::Configure({.data = "/dev/null/data"});  // where nothing can be written
  VideoDecoder::SetKeeper([&](const Text& url) { return folder / NameOf(url); });
  MakeArchive(folder / "app.apk", {{"assets/film.mp4", ViewOf(Files::ReadAll(Film()))}}, false);
  const Text inPackage = "jar:file://" + (folder / "app.apk") + "!/assets/film.mp4";
  for (const Text& source : {server.Url("/film.mp4"), server.Url("/film.mp4"), inPackage}) {
    const Ref<VideoPlayer> player = Add(source);
    player->Play();
    Step(3);
    EXPECT_EQ(NumberSeen(), 2) << source.View();
    DestroyNow(player->Owner());
  }
  // The second player has used the copy that the first one left where the keeper said.
  EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(VideoPlayerTest, AListenerMayDoAnything) {
  const Ref<VideoPlayer> stopped = Add(Film()), destroyed = Add(Film()), other = Add(Film("--pictures 10"));
  // Each listener pulls the ground from under the player that is calling it: one stops it, one
  // destroys it and one gives it another film. Only the third gets as far as Started, and it then
  // waits until it is told to play the new film.
  stopped->Prepared += [](Ref<VideoPlayer> film) { film->Stop(); };
  destroyed->Prepared += [](Ref<VideoPlayer> film) { DestroyNow(film->Owner()); };
  other->LoopPointReached += [](Ref<VideoPlayer> film) { film->SetSource(Film()); };
  for (const auto& player : {stopped, destroyed, other}) player->Play();
  Step(20);
  EXPECT_FALSE(destroyed);
  EXPECT_FALSE(stopped->IsPlaying() || other->IsPlaying());
  EXPECT_THAT(Events(), ElementsAre("prepared 0", "prepared 0", "prepared 0", "started 1", "end 9"));
  other->Play();
  Step(3);
  EXPECT_EQ(NumberSeen(), 2);
}

}  // namespace
}  // namespace Engine
