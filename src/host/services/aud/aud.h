#pragma once

#include "engine/audio/audio_source.h"
#include "engine/core/disposable.h"
#include "engine/core/event.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Sounds, played by key on named channels. The channel's policy says what becomes of the sound that plays already.
///
///     auto music = Aud::GetChannel("music", true, nullptr, Aud::PlayPolicy::Interrupt);
///     if (!music) return;                                  // the module is missing
///     auto options = std::make_shared<Aud::PlayOptions>();
///     options->Loop = true;
///     options->FadeOptions = std::make_shared<Aud::FadeOptions>(1.0f, 0.5f);
///     auto song = music->Play("songs/rain", options);
///     if (!song->IsLoaded()) Log::Exception(song->Exception());
///
/// Playing never throws: a sound that can't be played carries its error. For the main thread.
class Aud {
  REFLECT()
 public:
  /// A channel has a current sound, besides those that play under a `Multiple…` policy.
  enum class PlayPolicy {
    Default,                      ///< As the channel has it.
    IgnoreFromAny,                ///< Refused while there is a current sound.
    IgnoreFromSameKey,            ///< Refused while that has the same key; otherwise replaces it.
    Interrupt,                    ///< Replaces it.
    Priority,                     ///< Replaces it when `PlayOptions::Priority` is smaller.
    Multiple,                     ///< Plays beside the others, up to `MaxNumAllowed` with the same key.
    MultipleIgnoreSameKey,        ///< Beside the others; refused while one has the same key.
    MultipleInterruptFromSameKey  ///< Replaces the current sound and all with the same key.
  };
  /// When a finished sound's clip may be released: `None` keeps it, the others leave it to the loader.
  enum class ReleasePolicy { None, Auto, Smart };
  enum class MaxNumPlayStrategy { StopOldest, PreventNewest };
  enum class SequenceStopStrategy { Normal, StopImmeditate, PlayLastSound };
  enum class TempoType { EveryBeat, EveryBar };

  struct SpatialSettings;  // these in options.h
  class FadeOptions;
  using FadeOptionsPtr = std::shared_ptr<FadeOptions>;
  struct PlayOptions;
  using PlayOptionsPtr = std::shared_ptr<PlayOptions>;
  struct MultiTrackOptions;
  using MultiTrackOptionsPtr = std::shared_ptr<MultiTrackOptions>;

  class AudioException;  // these in sounds.h
  class AudioNotAbleToPlayException;
  class AudioNotFoundException;
  class IAudioKey;
  class IAudioLoadInfo;
  class IAudioControl;
  class IAudioPlaybackInfo;
  using IAudioPlaybackInfoPtr = std::shared_ptr<IAudioPlaybackInfo>;
  class IPreloadAudioInfo;
  using IPreloadAudioInfoPtr = std::shared_ptr<IPreloadAudioInfo>;
  class IAudioMultiTrack;
  using IAudioMultiTrackPtr = std::shared_ptr<IAudioMultiTrack>;
  class ISequencePlaybackInfo;
  using ISequencePlaybackInfoPtr = std::shared_ptr<ISequencePlaybackInfo>;
  class ITempoAudioPlaybackInfo;
  using ITempoAudioPlaybackInfoPtr = std::shared_ptr<ITempoAudioPlaybackInfo>;

  struct KeySound;  // these in channels.h
  struct PreloadedSound;
  struct ClipSound;
  class IAudioChannel;
  using IAudioChannelPtr = std::shared_ptr<IAudioChannel>;
  class IAudioChannelManager;
  class IAudioLoader;
  using IAudioLoaderPtr = std::shared_ptr<IAudioLoader>;
  class IAudioCrossSceneMarker;
  class IAudioObjectPool;

  static void SetInstance(std::shared_ptr<IAudioChannelManager> channelMan);
  static void SetInstance(IAudioLoaderPtr defaultAudioLoader);
  /// For channels without their own.
  PROPERTY static IAudioLoaderPtr DefaultAudioLoader();

  /// Loader and policy are for a new channel. Its policy can't be `Default`.
  static IAudioChannelPtr GetChannel(const Engine::Text& channelName, bool createIfNull = true,
                                     const IAudioLoaderPtr& audioLoader = nullptr,
                                     PlayPolicy playPolicy = PlayPolicy::IgnoreFromSameKey);
  static Engine::Array<IAudioChannelPtr> Channels();
  static bool HasChannel(const Engine::Text& channelName);
  static void RemoveChannel(const Engine::Text& channelName);
  static void RemoveChannel(const IAudioChannelPtr& channel);

  static IPreloadAudioInfoPtr PreloadAudio(const Engine::Text& key, bool requireAudioSource = false,
                                           const IAudioLoaderPtr& loader = nullptr);

  /// A fade's volume at progress `t`, 0 to 1. What no evaluator knows is linear.
  static float EvaluteEase(const Engine::Value& ease, float from, float to, float t);

  class GlobalEvents {
    REFLECT()
   public:
    /// A sound has started, on any channel.
    PROPERTY static Engine::Event<IAudioPlaybackInfoPtr>& AudioPlays();
    /// A listener's error stands on the console: the sound plays all the same.
    static void OnAudioPlays(const IAudioPlaybackInfoPtr& data);
  };
};

}  // namespace Pivra

#include "host/services/aud/channels.h"
