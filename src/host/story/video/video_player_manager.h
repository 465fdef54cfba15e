#pragma once

#include "engine/video/media_player.h"
#include "engine/video/video_player.h"
#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

/// What plays the clips: the engine's player behind everything that the story's camera sees, or media players, which a
/// widget shows.
enum class PlayMode { VideoPlayer, MediaPlayer };

struct VideoPlayerParameter {
  REFLECT(class)
  Engine::Text Url;
  bool IsLoop = false;
};

/// Plays the clips of a video story one after another, without a gap: a few players get the next clips ready in time. A
/// clip's player goes once the next one has started.
class VideoPlayerManager : public MonoSingleton<VideoPlayerManager> {
  REFLECT()
 public:
  using Parameters = std::vector<std::shared_ptr<VideoPlayerParameter>>;

  Story::PlayMode PlayMode = Story::PlayMode::VideoPlayer;
  Engine::Ref<Engine::Camera> VideoPlayerCamera;
  Engine::Ref<Engine::MediaDisplay> PluginDisplay;

  Parameters _videoPlayerParameters;
  bool PauseControlState = true;  ///< False while a big interaction runs.

  Engine::Action<> PrepareCompletedAction;
  Engine::Action<> LoopPointReachedAction;
  Engine::Action<> StartedAction;
  Engine::Action<> PlayAction;
  Engine::Action<> PauseAction;
  Engine::Action<> StopAction;

  /// Begins to prepare clips: the one with the index `createIndex`, and so many after it.
  void Init(const Parameters& videoPlayerParameters, int32_t preloadNum = 1, int32_t createIndex = 0);
  void PlayFirstOne() { PlayByIndex(0); }
  void PlayByIndex(int32_t index);  ///< Counted from the clip that is shown. Throws `ArgumentOutOfRangeException`.
  bool PlayNext();                  ///< False when no further player is there, or not yet.
  HIDDEN void Pause();
  void Stop();
  void SetToEnd();  ///< Jumps to a moment before the clip's end.
  /// Has the clip with this index followed by the next one, whatever is shown now.
  void Reroad(int32_t index);
  void DestroyCurrentMediaPlayer();  ///< Closes the file of a media player.
  void ProgressRefresh();            ///< Reports the clip's time.
  void OnNativePause([[maybe_unused]] bool pauseStatus) {}

  PROPERTY const Engine::Ref<Engine::VideoPlayer>& CurrentVideoPlayer() const { return _current.video; }
  PROPERTY const Engine::Ref<Engine::MediaPlayer>& CurrentMediaPlayer() const { return _current.media; }

 private:
  using ThisRef = Engine::Ref<VideoPlayerManager>;
  /// One of the two, depending on the mode.
  struct Player {
    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<Engine::VideoPlayer> video;
    Engine::Ref<Engine::MediaPlayer> media;
    explicit operator bool() const { return static_cast<bool>(object); }
    bool IsPlaying() const { return video ? video->IsPlaying() : media && media->IsPlaying(); }
    bool HasPicture() const { return video ? video->Picture() != nullptr : media && media->Picture(); }
    void Play() const;
    void Pause() const;
    void Destroy() const;
  };

  static Engine::Routine Preload(ThisRef self);
  static Engine::Routine HandOver(ThisRef self, Engine::Ref<Engine::SceneObject> started);
  void Create();
  void CreateVideoPlayer(const Player& player, const VideoPlayerParameter& clip);
  void CreateMediaPlayer(const Player& player, const VideoPlayerParameter& clip);
  void OnMediaEvent(const Engine::Ref<Engine::MediaPlayer>& player, Engine::MediaEvent event, bool loops);
  void OnStarted();
  void Show();  // the current player
  void Play();

  std::vector<Player> _players;  // the first one is shown
  Player _current, _previous;
  int32_t _createIndex = 0;
  int32_t _preloadNumber = 1;
};

}  // namespace Lumora::Nimbra::Story
