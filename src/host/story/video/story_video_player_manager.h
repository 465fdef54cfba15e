#pragma once

#include "host/story/common/mono_singleton.h"
#include "host/story/common/sub_scene.h"
#include "host/story/video/interactive_parameter.h"
#include "host/story/video/story_trans_animation.h"

namespace Lumora::Nimbra::Story {

class StoryCheat;
class StoryVideoPlayerUI;

/// Runs a video story: clips that follow each other, with small games over some of them and large ones between them.
/// `docs/stories.md` shows a scene of one.
///
/// Its object has a child "Canvas" with all that is seen over the videos, and may have a "VideoPlayer/VideoPlayerCamera".
/// Both are hidden while a big interaction is on the screen.
class StoryVideoPlayerManager : public MonoSingleton<StoryVideoPlayerManager> {
  REFLECT()
 public:
  int32_t SkipIndex = 0;  ///< The clip with which the story begins.
  /// One for each clip. The first one's file is "video_1.mp4" or "video_1_idle.mp4", in the sub-app's folder of videos.
  std::vector<std::shared_ptr<InteractiveParameter>> InteractiveParameters;

  bool Exit(bool complete);  ///< Leaves the story, at its end or earlier. Returns false where the child stays.
  /// Jumps to a clip's end, and so into its big interaction. Nothing happens while another interaction runs.
  void EnterBigInteractive(int32_t index);
  PROPERTY bool IsFastForward() const;  ///< Whether the next clips are ready, so that the present one may be skipped.

 protected:
  void OnAwake() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroying() override;

 private:
  using ThisRef = Engine::Ref<StoryVideoPlayerManager>;
  enum class BigInteraction { None, Entering, Shown, Leaving };

  static Engine::Routine ReportProgress(ThisRef self);
  void ListenToAll();
  void PrepareClips();
  int32_t NeededPlayers() const;  // before the story begins
  const InteractiveParameter& Clip() const { return *InteractiveParameters.at(static_cast<size_t>(_index)); }

  // The clips. The first and the next one wait until they have a player, and while the child pauses the story.
  static Engine::Routine PlayFirst(ThisRef self);
  void PlayNext();
  static Engine::Routine PlayNextWhenReady(ThisRef self);
  void OnPrepared();
  void OnStarted();
  void OnClipEnd();
  void BeginClip();
  void EndSmallInteraction();
  void Complete();
  void GoBack();

  // A big interaction, in its order
  void Reenter();
  void Enter();
  static Engine::Task<> Watch(ThisRef self, std::shared_ptr<SubScene> scene);
  void OnCovered();
  void OnShown();
  void Leave();
  static Engine::Routine Return(ThisRef self);
  bool Escape();
  bool IsInteracting() const { return _runsSmallGame || _big != BigInteraction::None; }

  void SetShown(bool shown) const;  // the story itself
  void Cover(Engine::Action<Engine::Action<>> custom, Engine::Action<> onCovered);
  void Uncover(Engine::Action<> custom);

  Engine::Ref<StoryVideoPlayerUI> _ui;
  Engine::Ref<Engine::SceneObject> _canvas, _camera;
  Engine::Ref<StoryCheat> _cheat;
  Engine::Ref<Engine::SceneObject> _smallGame;
  int32_t _index = 0;
  int32_t _preloadCount = 3;
  int32_t _preparedCount = 0;
  Engine::RoutinePtr _playing;  // plays the first clip, or the next one
  bool _awaitsStart = false;    // of the clip that was told to play
  bool _hasNextStarted = false;
  bool _awaitsReturn = false;  // the clip has ended before the child was back from the game before it
  bool _hasBegun = false;
  bool _isPaused = false;
  bool _runsSmallGame = false;
  bool _hasLeft = false;

  BigInteraction _big = BigInteraction::None;
  std::shared_ptr<SubScene> _scene;
  std::shared_ptr<StoryTransAnimation> _animation;
  bool _isCovered = false;  // by the story's own doing
};

}  // namespace Lumora::Nimbra::Story
