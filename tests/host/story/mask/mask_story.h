/*
 * Builds a complete mask story in a scene of its own and gives tests the means to play it frame by
 * frame. The constructor wires the four managers together; a test then adds its segments, calls
 * Begin for the notes and the first frame, and moves on with Play, PlayUntil or Press. What
 * happens is gathered in two lists, one for notes and one for calls to the shell, which Log and
 * Sent hand out and empty. Every step also counts players and frames without a picture, so a test
 * can check at its end that the clips followed each other smoothly.
 */
#pragma once

#include "engine/application/app.h"
#include "engine/input/touch_input.h"
#include "engine/ui/event_system.h"
#include "host/audio/bootstrapper.h"
#include "host/services/aud/aud.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/temp_data/bootstrapper.h"
#include "host/story/common/story_event.h"
#include "host/story/mask/mask_story_bgm_manager.h"
#include "host/story/mask/mask_story_event.h"
#include "host/story/mask/mask_story_interactive_base.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/story_game.h"
#include "shell/device_shell.h"
#include "support/film.h"
#include "support/test_device.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Story::StoryEvent;
using Story::StoryModel;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Ge;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Lt;
using Kind = InteractiveType;

/// A mask story that a test writes, with real clips of 25 pictures a second.
///
///     Add(Kind::播视频, 20);
///     Add(Kind::遮罩互动, 10)->MaskSceneName = "Map";
///     Begin();
///     Play(1);
struct MaskStoryTest : Story::StoryGame {
  MaskStoryTest() {
    Screen::SetSize(160, 96);
    Engine::App::Configure({.data = folder / "data"});
    using Pivra::Bootstrapper;
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
    Bootstrapper::AddBootstrapper("TempData", std::make_shared<Pivra::Impl::TempData::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
    RegisterModule("Res");
    subApp->LaunchArgs()->ResourceRoot = folder.Path();
    // Leaving the story shows up in the log as "quit", whichever way led there.
    subApp->Caster()->Add("Quit", [this] { log.push_back("quit"); });
    Native::Install(shell);
    // Keeps every call to the shell as text. Sent picks the analytics events out later.
    shell->SetRecorder([this](const Text& call) { calls.push_back(call.String()); });

    scene = Scene::Create("Story");
    Scene::SetActive(scene);
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    canvas = SceneObject::Create("Canvas");
    canvas->AddComponent<Canvas>();
    story = SceneObject::Create("Story")->AddComponent<MaskStoryManager>();
    videos = SceneObject::Create("Videos")->AddComponent<MaskVideoManager>();
    videos->VideoPlayerCamera = SceneObject::Create("Camera")->AddComponent<Camera>();
    music = SceneObject::Create("Music")->AddComponent<MaskStoryBgmManager>();
    ui = SceneObject::Create("Ui")->AddComponent<MaskUIStoryManager>();
    ui->BackButton = Button(0);
    ui->PauseButton = Button(1);
    ui->PlayButton = Button(2);
    // One object is both the panel and the button on it, so the play button can be seen and
    // pressed only during a pause.
    ui->PausePanel = ui->PlayButton;
    ui->PausePanel->SetActive(false);
    ui->MaskVideo = Button(3);
    ui->MaskVideo->SetActive(false);
    ui->CanvasGroupNormal = SceneObject::Create("Pictures")->AddComponent<OpacityGroup>();
    ui->CanvasGroupForward = SceneObject::Create("Buttons")->AddComponent<OpacityGroup>();
    ui->CanvasGroupForWardThree = SceneObject::Create("More")->AddComponent<OpacityGroup>();
    ui->InteractImageParent = SceneObject::Create("Track");
    ui->SlideLeftPoint = SceneObject::Create("Left");
    ui->SlideRightPoint = SceneObject::Create("Right");
    // The left end stays at 0, so the pictures of the interactions are spread over x from 0 to 80.
    ui->SlideRightPoint->GetTransform()->SetPosition({80, 0, 0});
  }
  ~MaskStoryTest() override {
    Scene::Unload(scene);
    // A frame without any time lets the end of the scene take effect while the log, to which its
    // callbacks write, still exists.
    Frame::Step(0);
    // The recorder holds this test, and the shell has also been handed to Native, so it must be
    // taken off before the members go.
    shell->SetRecorder(nullptr);
  }

  /// One of the buttons in the upper part of the screen, which leaves the clip's number free. Eight make a row.
  Ref<SceneObject> Button(int place) const {
    const Ref<SceneObject> button = SceneObject::Create(fmt::format("Button{}", place));
    button->AddComponent<Image>();
    button->SetParent(canvas, false);
    const auto rectangle = button->GetTransform().As<UiTransform>();
    rectangle->SetAnchors({0, 0}, {0, 0});
    rectangle->SetSizeDelta({16, 16});
    // Place 4 gives (90, 80) and place 8 starts the second row at (10, 60). Buttons of 16 at a
    // distance of 20 never overlap, so a press meets one of them.
    rectangle->SetAnchoredPosition(
        {10.f + 20 * static_cast<float>(place % 8), 80.f - 20 * static_cast<float>(place / 8)});
    return button;
  }

  /// A segment with a clip of so many pictures. The clips are named "0.mp4", "1.mp4", ...
  MaskInteractiveParameterPtr Add(Kind kind, int pictures, std::string_view name = "") {
    const auto segment = std::make_shared<MaskInteractiveParameter>();
    segment->InteractiveType = kind;
    // The name comes from the number of segments so far. It matches the index in the notes: "+1"
    // is the start of "1.mp4".
    segment->VideoName = fmt::format("{}.mp4", story->InteractiveParameters.size());
    // 10 pictures at 25 a second are 0.4 s.
    segment->VideoLenth = static_cast<float>(pictures) / 25;
    (kind == Kind::大互动 ? segment->BigInteractiveName : segment->MaskSceneName) = name;
    if (kind == Kind::小互动) {
      segment->LittleInteractive = SceneObject::Create("Game");
      const auto game = segment->LittleInteractive->AddComponent<MaskStoryInteractiveBase>();
      game->OnEnableAc = [this] { log.push_back("game on"); };
      game->OnDisableAc = [this] { log.push_back("game off"); };
    }
    story->InteractiveParameters.push_back(segment);
    // The file exists from here on. A test that wants a missing clip removes it after this call.
    PutClip(segment->VideoName, pictures);
    return segment;
  }
  /// A picture that leads back to an interaction.
  Ref<SceneObject> AddPicture(const MaskInteractiveParameterPtr& segment, int place) const {
    // The picture listens to clicks on its own object, so pressing the returned object is enough
    // to choose the interaction.
    segment->InteractSlideShowImage = Button(place);
    segment->InteractSlideShowImage->AddComponent<MaskSlideUIShowImage>()->ListenseOnClick =
        segment->InteractSlideShowImage;
    return segment->InteractSlideShowImage;
  }

  /// Notes which clips start and end.
  void Begin() {
    const auto note = [this](const char* what) {
      // The index is read when the clip starts or ends, not when the note is made.
      return [this, what] { log.push_back(fmt::format("{}{}", what, videos->currentVideoData->Index)); };
    };
    // Assigning replaces all earlier handlers. A test that wants a further one has to add it after
    // Begin.
    MaskStoryEvent::VideoStartPlayAction = note("+");
    MaskStoryEvent::VideoEndPlayAction = note("-");
    Frame::Step(0);
    // Output up to the first frame is dropped, so complaints that a test reads later come from the
    // story as it runs.
    console.Take();
  }
  void Step() {
    // One frame is as long as one picture of a clip: 1 / 25 s.
    Frame::Step(0.04f);
    const auto players = static_cast<int>(videos->Owner()->GetComponentsInChildren<VideoPlayer>().size());
    mostPlayers = std::max(mostPlayers, players);
    // The check starts with the first segment after 0, since nothing can be seen while the first
    // clip loads. Index 0 with lastSeen 0 gives 0; index 1 gives 1 and sets lastSeen, so a later
    // jump back to segment 0 is checked as well.
    if (MaskStoryManager::HasIns() && videos->currentVideoData && videos->currentVideoData->Index + lastSeen > 0) {
      lastSeen = 1;
      if (NumberSeen() < 0) ++framesWithoutPicture;
    }
  }
  void Play(double seconds) {
    // The number of frames is rounded: 0.1 s are 2.5 frames and become 3, which is 0.12 s.
    for (int i = 0; i < std::lround(seconds * 25); ++i) Step();
  }
  /// Scenes are read by workers, so nobody knows how many frames that takes.
  template <class F>
  bool PlayUntil(F condition) {
    // Gives up after 800 frames, 32 s of the story. The condition is asked before each step, so
    // one that holds already costs no frame. It is asked many times, so a condition that empties a
    // list, as Diary() does, has to match all that came since the last call, or collect the parts
    // itself.
    for (int i = 0; i < 800; ++i) {
      if (condition()) return true;
      MainThread::WaitForPost(0.001);
      Step();
    }
    ADD_FAILURE() << testing::PrintToString(log) << testing::PrintToString(Complaints());
    return false;
  }
  bool PlayUntilNoted(const std::string& line) {
    // Looks through the whole log and leaves it as it is. Call Log() first if the line may be
    // there from before.
    return PlayUntil([&] { return std::ranges::find(log, line) != log.end(); });
  }
  void Press(const Ref<SceneObject>& button, int frames = 8) {
    // The finger rests for one frame and is then lifted. The further frames, 8 or 0.32 s by
    // default, give the button time to finish its movement; a test passes fewer to act in the
    // middle of it.
    const Vector3 place = button->GetTransform()->Position();
    Hands::Touch(0, place.XY());
    Step();
    Hands::Lift(0);
    for (int i = 0; i < frames; ++i) Step();
  }
  std::vector<std::string> Log() { return std::exchange(log, {}); }
  /// The analytics events since the last time, as "id value value".
  std::vector<std::string> Sent() {
    std::vector<std::string> sent;
    for (const std::string& call : std::exchange(calls, {})) {
      const size_t begin = call.find("recordEvent");
      if (begin == call.npos) continue;
      // Keeps what stands between the brackets: ["enter","bear","1"] becomes "enter bear 1".
      // Commas and quotes inside a value would be changed, too, so the tests use plain words.
      std::string values = call.substr(call.find('[', begin) + 1);
      values.resize(values.find(']'));
      std::erase(values, '"');
      std::ranges::replace(values, ',', ' ');
      sent.push_back(values);
    }
    return sent;
  }
  static bool WasSaved(const char* key) { return StoryModel::Data()->BoolValue()["story" + Text(key)]; }

  // Members are set up in this order before the body of the constructor runs, so the device is
  // installed before the shell and any scene exist.
  const std::shared_ptr<TestDevice> device = TestDevice::Install();
  const std::shared_ptr<::Shell::DeviceShell> shell = std::make_shared<::Shell::DeviceShell>();
  std::vector<std::string> log, calls;
  Ref<Scene> scene;
  Ref<SceneObject> canvas;
  Ref<MaskStoryManager> story;
  Ref<MaskVideoManager> videos;
  Ref<MaskStoryBgmManager> music;
  Ref<MaskUIStoryManager> ui;
  // The highest number of players that existed under the video manager at the end of a frame.
  int mostPlayers = 0;
  int framesWithoutPicture = 0;
  int lastSeen = 0;
};

}  // namespace Lumora::Nimbra::StoryPlus
