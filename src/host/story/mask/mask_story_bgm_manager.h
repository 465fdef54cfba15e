#pragma once

#include "engine/tweens/tween.h"
#include "host/services/aud/aud.h"
#include "host/story/common/mono_singleton.h"
#include "host/story/mask/mask_interactive_parameter.h"
#include "host/story/tasks/coroutine_task.h"

namespace Lumora::Nimbra::StoryPlus {

class MaskStoryManager;

/// What happens to the music at the end of a segment. `暂停` pauses it, and it ends when a delayed cue begins.
enum class StopType { 停止, 暂停, 连续 };
/// Whether a segment's music starts with the segment, later, or not at all.
enum class StartType { 忽略, 延时, 立即 };

/// Plays the music of a mask story. Each segment may have a cue, which overlays can follow one after another:
///
///     {"VideoIndex": 0, "StartType": "立即", "Bgm": "music/wood.ogg", "IsLoop": true, "PlayTime": 5,
///      "BgmOverlayOptionslist": [{"Bgm": "music/rain.ogg", "Appear": true, "AppearDuration": 1}]}
class MaskStoryBgmManager : public MonoSingleton<MaskStoryBgmManager> {
  REFLECT()
 public:
  class MaskBgmOption {
    REFLECT()
   public:
    /// A sound that takes the place of the one before it. With `PlayComponent` it also waits for that one's end.
    class BgmOverlayOption {
      REFLECT()
     public:
      std::shared_ptr<Engine::AudioClip> Bgm;
      MARK(Unsaved) Pivra::Aud::IAudioPlaybackInfoPtr AudioData;  ///< The last sound that was played for it.
      float PlayTime = 0;          ///< The seconds from its start to that of the next overlay.
      bool PlayComponent = false;  ///< Whether the next overlay waits for the end of a sound instead.
      bool Appear = false;         ///< Whether it fades in.
      bool Disappear = false;      ///< Whether it fades out.
      float DisappearDuration = 0;
      float AppearDuration = 0;
      bool IsLoop = false;
      MARK(Unsaved) bool IsUse = false;  ///< Whether it has been played in this segment.
    };

    std::vector<std::shared_ptr<BgmOverlayOption>> BgmOverlayOptionslist;
    bool Show = true;
    StoryPlus::StopType StopType = StoryPlus::StopType::停止;
    StoryPlus::StartType StartType = StoryPlus::StartType::忽略;
    float StartDelayTime = 0;  ///< The seconds that a delayed start takes, whatever the time scale.
    std::shared_ptr<Engine::AudioClip> Bgm;
    MARK(Unsaved) Pivra::Aud::IAudioPlaybackInfoPtr AudioData;
    float PlayTime = 0;          ///< The seconds from its start to that of the first overlay.
    bool PlayComponent = false;  ///< Whether the first overlay waits for the end of this sound instead.
    int32_t VideoIndex = 0;      ///< The place of the segment in the story, from 0.
    Engine::Text VideoName;
    StoryPlus::InteractiveType InteractiveType = StoryPlus::InteractiveType::播视频;  ///< The kind of that segment.
    float AppearDuration = 0;
    bool IsLoop = false;
    MARK(Unsaved) bool IsUse = false;
    float DisappearDuration = 0;
    bool Appear = false;
    bool Disappear = false;
  };
  using Cue = std::shared_ptr<MaskBgmOption>;

  Engine::Ref<StoryPlus::MaskStoryManager> MaskStoryManager;
  std::vector<Cue> BgmOptions;
  bool VideoDataFold = false;
  bool interrput = false;
  // What is heard now, and what comes next.
  MARK(Unsaved) Pivra::Aud::IAudioPlaybackInfoPtr NowAudioData;
  MARK(Unsaved) float PlayTime = 0;
  MARK(Unsaved) float AudioLength = 0;
  MARK(Unsaved) Engine::Text AudioName;
  Engine::Action<> WaitTimePlay;
  MARK(Unsaved) Engine::Text WaitAudioName;
  MARK(Unsaved) float WaitAudioLength = 0;

  void VideoStart(int32_t index);  ///< Plays the cue of a segment.
  void VideoStop(int32_t index);   ///< Does what the segment's cue wants at its end.
  void SmallerInteractComplete();  ///< Lets the cues around a small interaction be played again.
  void Interrupt();                ///< Ends the music, and whatever waits for its turn.
  void Pause();
  void Play();
  void StopBgm(const Cue& maskBgmOption);  ///< Ends what is heard now.
  void CleanData() { WaitTimePlay = nullptr; }

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroying() override;

 private:
  using ThisRef = Engine::Ref<MaskStoryBgmManager>;

  Cue CueOf(int32_t index) const;
  static void Reset(const Cue& cue);
  void DelayPlay(const Cue& bgmOption);
  void ImmediatelyPlay(const Cue& bgmOption);
  /// Plays a cue or an overlay at the end of the frame. `component` is called before the sound counts as the present one,
  /// or after that for a cue.
  template <class Sound>
  void PlayAtEndOfFrame(const std::shared_ptr<Sound>& sound, const char* line, Engine::Action<> component);
  void StartDiejieBgm(const Cue& bgmOption, float WaitTime, bool component);
  void PlayOverlay(const Cue& cue, size_t index, bool stopsTheOneBefore);
  void StopWaiting();

  Pivra::Aud::IAudioChannelPtr _bgm;
  Engine::Action<> DelayDisappearBgm;  // ends the music that a segment has paused
  Engine::TweenPtr DelayWaitTween;
  CoroutineTaskPtr waitAudiodataTimeTask;
};

}  // namespace Lumora::Nimbra::StoryPlus
