#pragma once

#include "host/services/aud/aud.h"
#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

/// When a piece of music plays in a video story. Clips are counted from 0, and -1 stands for none.
struct BgmOption {
  REFLECT(class)
  std::shared_ptr<Engine::AudioClip> Bgm;
  // It starts at this time in a clip, or when another piece of the list is over.
  int32_t VideoIndex = -1;
  double Time = 0;
  int32_t BgmIndex = -1;
  float AppearDuration = 0;  ///< The seconds of its fade-in.
  bool IsLoop = false;
  // It stops at this time in any clip, or when this clip starts.
  float DisappearTime = -1;
  int32_t DisappearVideoIndex = -1;
  float DisappearDuration = 0;  ///< The seconds of its fade-out.
};
using BgmOptionPtr = std::shared_ptr<BgmOption>;

/// A piece of music that has started.
class BgmData {
  REFLECT()
 public:
  Pivra::Aud::IAudioPlaybackInfoPtr AudioData;
  BgmOptionPtr BgmOption;
  Engine::Action<BgmOptionPtr> PlayComplete;
  void Complete(const Pivra::Aud::IAudioPlaybackInfoPtr& playbackInfo);
};

/// Plays the music of a video story:
///
///     {"type": "Lumora.Nimbra.Story.StoryBgmManager", "BgmOptions": [
///       {"Bgm": "sounds/rain.ogg", "VideoIndex": 0, "IsLoop": true, "DisappearVideoIndex": 3, "DisappearDuration": 2}]}
///
/// It pauses with the story and during big interactions.
class StoryBgmManager : public MonoSingleton<StoryBgmManager> {
  REFLECT()
 public:
  std::vector<BgmOptionPtr> BgmOptions;

  void Play();
  void Pause();
  /// Ends all music, before the story jumps to another clip. What belongs there starts again with that clip.
  void ClearBgm();

 protected:
  void OnAwake() override;
  void OnDestroying() override;

 private:
  using BgmDataPtr = std::shared_ptr<BgmData>;

  void OnClipStart(int32_t index);
  void OnProgress(double time);
  void Start(const BgmOptionPtr& cue);
  void Stop(const BgmDataPtr& data);
  void OnComplete(const BgmOptionPtr& cue);
  void Resume(int32_t index);
  int32_t StartClipOf(const BgmOption& cue) const;  // -1 when it has none

  Pivra::Aud::IAudioChannelPtr _channel;
  std::vector<BgmDataPtr> _active;  // those that have an end of their own
  std::vector<BgmOptionPtr> _pending;
  int32_t _clip = 0;
  bool _isCleared = false;
};

}  // namespace Lumora::Nimbra::Story
