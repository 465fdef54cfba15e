/*
 * Runs a whole video story from a scene text and real clip files, and notes its events as short
 * lines in a log. Begin() links the clips, fills the marks in the scene, loads it and subscribes
 * to the player's events; story, players and ui are null until then. Step() advances one picture
 * and keeps account of what is seen, and Play(), PlayUntil(), Tap() and Press() are built on it.
 * Tests wait for a line in the log or compare it as a whole.
 */
#pragma once

#include "engine/application/app.h"
#include "engine/content/stored_document.h"
#include "engine/input/touch_input.h"
#include "engine/ui/event_system.h"
#include "host/audio/bootstrapper.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/temp_data/bootstrapper.h"
#include "host/services/temp_data/temp_data.h"
#include "host/story/common/story_event.h"
#include "host/story/story_game.h"
#include "host/story/video/story_progress_bar.h"
#include "host/story/video/story_video_player_event.h"
#include "host/story/video/story_video_player_manager.h"
#include "host/story/video/story_video_player_ui.h"
#include "host/story/video/video_player_manager.h"
#include "shell/device_shell.h"
#include "support/built_in_package.h"
#include "support/film.h"
#include "support/heard.h"
#include "support/test_device.h"

namespace Lumora::Nimbra::Story {

using testing::Contains;
using testing::HasSubstr;

/// Clips, buttons and nodes stand where the number that a clip shows stays free. The small game is a picture to tap.
constexpr std::string_view kStoryScene = R"({"objects": [
  {"name": "Events", "components": [{"type": "EventSystem"}]},
  {"name": "Story",
   "components": [
     {"type": "Lumora.Nimbra.Story.StoryVideoPlayerManager", "SkipIndex": SKIP, "InteractiveParameters": [CLIPS]},
     {"type": "Lumora.Nimbra.Story.VideoPlayerManager", "PlayMode": "MODE",
      "VideoPlayerCamera": "#Story/VideoPlayer/VideoPlayerCamera", "PluginDisplay": "#Story/Canvas/Display"}],
   "children": [
     {"name": "VideoPlayer", "children": [{"name": "VideoPlayerCamera", "components": [{"type": "Camera"}]}]},
     {"name": "Canvas", "transform": {"type": "UiTransform"}, "components": [{"type": "Canvas"},
       {"type": "Lumora.Nimbra.Story.StoryVideoPlayerUI", "CanvasGroup": "#Story/Canvas/Group",
        "BackButton1": "#Story/Canvas/Back1", "BackAndPlayContainer": "#Story/Canvas/Panel",
        "PauseButton": "#Story/Canvas/Group/Pause", "BackButton2": "#Story/Canvas/Group/Back2",
        "PlayButton": "#Story/Canvas/Panel/Play"}],
      "children": [
       {"name": "Display", "transform": {"type": "UiTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
        "components": [{"type": "MediaDisplay", "raycastTarget": false}]},
       {"name": "Back1", "active": false, "transform": {"type": "UiTransform", "anchoredPosition": [-70, 38], "sizeDelta": [16, 16]},
        "components": [{"type": "Image"}]},
       {"name": "Game", "active": false, "transform": {"type": "UiTransform", "anchoredPosition": [0, 20], "sizeDelta": [16, 16]},
        "components": [{"type": "Image"}, {"type": "Lumora.Nimbra.Story.ClickInteractive"}]},
       {"name": "Group", "transform": {"type": "UiTransform"}, "components": [{"type": "OpacityGroup"}], "children": [
         {"name": "Pause", "transform": {"type": "UiTransform", "anchoredPosition": [70, 38], "sizeDelta": [16, 16]},
          "components": [{"type": "Image"}]},
         {"name": "Back2", "transform": {"type": "UiTransform", "anchoredPosition": [-50, 38], "sizeDelta": [16, 16]},
          "components": [{"type": "Image"}]},
         {"name": "Bar", "transform": {"type": "UiTransform"}, "components": [
           {"type": "Lumora.Nimbra.Story.StoryProgressBar", "InteractiveLightSprites": [null, null]}], "children": [
           {"name": "InteractiveNodes", "transform": {"type": "UiTransform"}, "children": [
             {"name": "a", "transform": {"type": "UiTransform", "anchoredPosition": [-20, 38], "sizeDelta": [16, 16]},
              "components": [{"type": "Image"}, {"type": "Lumora.Nimbra.Story.StoryInteractiveNode"}],
              "children": [{"name": "Chosed", "transform": {"type": "UiTransform"}, "children": [{"name": "Scale"}]}]},
             {"name": "b", "transform": {"type": "UiTransform", "anchoredPosition": [20, 38], "sizeDelta": [16, 16]},
              "components": [{"type": "Image"}, {"type": "Lumora.Nimbra.Story.StoryInteractiveNode"}],
              "children": [{"name": "Chosed", "transform": {"type": "UiTransform"}, "children": [{"name": "Scale"}]}]}]}]}]},
       {"name": "Panel", "active": false, "transform": {"type": "UiTransform"}, "children": [
         {"name": "Play", "transform": {"type": "UiTransform", "anchoredPosition": [50, 38], "sizeDelta": [16, 16]},
          "components": [{"type": "Image"}]}]}]}]}]})";

/// A video story with real clips of 25 pictures a second.
///
///     Begin({{.pictures = 20}, {.isIdle = true}, {.game = "Map"}});
///     PlayUntilNoted("+1");
struct VideoStoryTest : StoryGame {
  // One entry of the story. The default of 10 pictures lasts 0.4 seconds.
  struct Clip {
    int pictures = 10;
    // Adds "_idle" to the file's name and sets IsIdle in the clip's record.
    bool isIdle = false;
    std::string game;  ///< The scene of a big interaction.
    // With false the file is left out, but the record and the number stay, so the clips after it
    // keep their names.
    bool exists = true;
  };

  VideoStoryTest() {
    Screen::SetSize(160, 96);
    Engine::App::Configure({.data = folder / "data"});
    using Pivra::Bootstrapper;
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
    Bootstrapper::AddBootstrapper("TempData", std::make_shared<Pivra::Impl::TempData::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
    RegisterModule("Res");
    subApp->LaunchArgs()->ResourceRoot = folder.Path();
    // "quit" in the log is how a test learns that the story was left or came to its end.
    subApp->Caster()->Add("Quit", [this] { log.push_back("quit"); });
    Native::Install(shell);
    scene = Scene::Create("Story");
    Scene::SetActive(scene);
  }
  // The mask is searched for by name, as it isn't part of the story's scene. The frames of length
  // 0 give the engine a turn after each removal without moving the time on.
  ~VideoStoryTest() override {
    if (scene) Scene::Unload(scene);
    Frame::Step(0);
    Destroy(SceneObject::Find("(SceneTrans)"));
    Frame::Step(0);
  }

  // The files are put first and the events are subscribed last, so what the scene does while it is
  // being added isn't in the log.
  void Begin(const std::vector<Clip>& clips, PlayMode mode = PlayMode::VideoPlayer, int skip = 0) {
    std::string records;
    for (const Clip& clip : clips) {
      // Numbers begin at 1 and go on through further calls. The example above gives video_1.mp4,
      // video_2_idle.mp4 and video_3.mp4.
      if (clip.exists) PutClip(fmt::format("video_{}{}.mp4", ++count, clip.isIdle ? "_idle" : ""), clip.pictures);
      else ++count;
      records +=
          fmt::format(R"({}{{"IsIdle": {}, "LittleInteractive": "#Story/Canvas/Game", "BigInteractiveName": "{}"}})",
                      records.empty() ? "" : ", ", clip.isIdle, clip.game);
    }
    std::string text(kStoryScene);
    // Replaces the first place where the mark stands; case matters, so "SkipIndex" isn't taken for
    // SKIP. The clips go in before MODE is looked for, so a game's name must not contain that
    // mark. If a mark is missing, replace throws std::out_of_range.
    const auto put = [&](std::string_view mark, const std::string& value) {
      text.replace(text.find(mark), mark.size(), value);
    };
    put("SKIP", std::to_string(skip));
    put("CLIPS", records);
    put("MODE", mode == PlayMode::VideoPlayer ? "VideoPlayer" : "MediaPlayer");
    // Answers any request for an asset with an empty value, so the scene loads without real ones.
    struct NoAssets : IAssetSource {
      Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
    };
    const StoredDocument document(text, "story.scene");
    // A mistake in the scene fails the test with its line but doesn't stop it, so all of them are
    // reported.
    for (const auto& mistake : document.Check()) ADD_FAILURE() << mistake.line << ": " << mistake.message.View();
    document.AddTo(scene, NoAssets());

    // These are asked for after AddTo, because their components come with the scene.
    story = StoryVideoPlayerManager::Ins();
    players = VideoPlayerManager::Ins();
    ui = StoryVideoPlayerUI::Ins();
    const auto events = StoryVideoPlayerEvent::Ins();
    // A start is noted as "+" and the clip's index, an end as "-" and the index. The index isn't
    // the number in the file's name.
    events->VideoStartPlayEvent += [this](int32_t index) { log.push_back(fmt::format("+{}", index)); };
    events->LoopPointReachedEvent += [this](int32_t index) { log.push_back(fmt::format("-{}", index)); };
    events->EnterSmallInteractiveEvent += [this](int32_t index) { log.push_back(fmt::format("small {}", index)); };
    events->EnterBigInteractiveEvent += [this](const Text& name) { log.push_back("in " + name.String()); };
    events->BigInteractiveCompleteEvent += [this](const Text& name) { log.push_back("out " + name.String()); };
    // Drops what loading wrote, so later readings of the console begin with the story itself.
    console.Take();
  }

  void Step() {
    // One picture at 25 a second.
    Frame::Step(0.04f);
    // Fixtures that don't call Begin() have no players, and for them a step is just a frame.
    if (!players) return;
    // "Story" has two children in the scene text, VideoPlayer and Canvas; those beyond them are
    // counted as players.
    mostPlayers = std::max(mostPlayers, players->Owner()->ChildCount() - 2);
    const bool isSeen = NumberSeen() >= 0;
    // Counts the change from seen to unseen and not the frames without a picture: seen, gone,
    // gone, seen, gone makes 2.
    if (wasSeen && !isSeen) ++gaps;
    wasSeen = isSeen;
  }
  void Play(double seconds) {
    // Rounded to whole frames: 0.32 seconds are 8 steps, 0.2 are 5.
    for (int i = 0; i < std::lround(seconds * 25); ++i) Step();
  }
  /// Scenes are read by workers, so nobody knows how many frames that takes.
  template <class F>
  bool PlayUntil(F condition) {
    // Gives up after 500 steps, which are 20 seconds of story. The condition is asked before a
    // step, so one that already holds costs none, and it is asked again at the end, so it has to
    // bear being repeated.
    for (int i = 0; i < 500 && !condition(); ++i) {
      // Lets a little real time pass for the workers, which simulated frames alone wouldn't give
      // them.
      MainThread::WaitForPost(0.001);
      Step();
    }
    return condition();
  }
  bool PlayUntilNoted(const std::string& line) {
    // The whole log is searched, so a line from earlier counts as well. Empty it with Log() first
    // to wait for a new one.
    if (PlayUntil([&] { return std::ranges::find(log, line) != log.end(); })) return true;
    // Shows what the console holds when the wait fails, and empties it by that.
    for (const std::string& each : console.Take()) std::puts(each.c_str());
    return false;
  }

  void Tap(const Vector2& place) {
    // Touch and lift get a frame each, so the two aren't merged into one.
    Hands::Touch(0, place);
    Step();
    Hands::Lift(0);
    Step();
  }
  /// Waits for the button's pulse, too.
  void Press(const Ref<SceneObject>& button) {
    Tap(button->GetTransform()->Position().XY());
    Play(0.32);
  }
  // Paths begin below "Story", as in "Canvas/Game", so the scene has to be loaded.
  static Ref<SceneObject> At(std::string_view path) { return SceneObject::Find("Story")->FindChild(path); }
  std::vector<std::string> Log() { return std::exchange(log, {}); }
  /// Whether the mask covers the screen, or moves.
  static bool HasMask() { return SceneObject::Find("(SceneTrans)") != nullptr; }

  // The scenes behind the three names that StoryGame maps. Its loader takes them from the app
  // package, whatever source the story names.
  BuiltInPackage package{{{"assets/builtin/scenes/Map.scene", R"({"objects": [{"name": "Island"}]})"},
                          {"assets/builtin/scenes/Shop.scene", R"({"objects": [{"name": "Till"}]})"},
                          {"assets/builtin/scenes/Title.scene", R"({"objects": [{"name": "Logo"}]})"}}};
  const std::shared_ptr<TestDevice> device = TestDevice::Install();
  // A member, so it exists before the constructor's body installs it.
  const std::shared_ptr<::Shell::DeviceShell> shell = std::make_shared<::Shell::DeviceShell>();
  std::vector<std::string> log;
  Ref<Scene> scene;
  Ref<StoryVideoPlayerManager> story;
  Ref<VideoPlayerManager> players;
  Ref<StoryVideoPlayerUI> ui;
  int count = 0;
  // The highest count that a step has found, not the present one.
  int mostPlayers = 0;
  // What the last step found, kept so that the next one can tell when a picture goes away.
  bool wasSeen = false;
  int gaps = 0;  ///< How often a clip's picture went away.
};

}  // namespace Lumora::Nimbra::Story
