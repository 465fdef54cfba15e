#pragma once

#include "engine/audio/audio_source.h"
#include "engine/core/disposable.h"
#include "engine/core/event.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Plays sounds, which are found by keys, on named channels. A channel's policy says what happens to the sound that is
/// playing already.
///
///     auto music = Aud::GetChannel("music", true, nullptr, Aud::PlayPolicy::Interrupt);
///     if (!music) return;                                  // the module is missing
///     auto options = std::make_shared<Aud::PlayOptions>();
///     options->Loop = true;
///     options->FadeOptions = std::make_shared<Aud::FadeOptions>(1.0f, 0.5f);
///     auto song = music->Play("songs/rain.ogg", options);
///     if (!song->IsLoaded()) Log::Exception(song->Exception());
///
/// Playing never throws: a sound that can't be played carries its error. Use it on the main thread only.
class Aud {
  REFLECT(MainThread)
 public:
  /// What happens when a sound is played while the channel already has a current one. Sounds with one of the
  /// `Multiple…` policies play in addition to the current sound.
  enum class PlayPolicy {
    Default,        ///< Uses the channel's own policy.
    IgnoreFromAny,  ///< The new sound is refused while there is a current one.
    /// The new sound is refused if the current one has the same key. Otherwise it replaces the current one.
    IgnoreFromSameKey,
    Interrupt,  ///< The new sound replaces the current one.
    Priority,   ///< The new sound replaces the current one if its `PlayOptions::Priority` is smaller.
    Multiple,   ///< The new sound plays in addition to the others, up to `MaxNumAllowed` sounds with the same key.
    /// The new sound plays in addition to the others. It is refused while one of them has the same key.
    MultipleIgnoreSameKey,
    MultipleInterruptFromSameKey  ///< The new sound replaces the current one and all others with the same key.
  };
  /// When the clip of a finished sound may be released: `None` keeps it, and with the others the loader decides.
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
  /// The loader for channels that have none of their own.
  PROPERTY static IAudioLoaderPtr DefaultAudioLoader();

  /// Gives the channel with this name. When it is missing, `createIfNull` has it made with this loader and this policy,
  /// which can't be `Default`.
  static IAudioChannelPtr GetChannel(const Engine::Text& channelName, bool createIfNull = true,
                                     const IAudioLoaderPtr& audioLoader = nullptr,
                                     PlayPolicy playPolicy = PlayPolicy::IgnoreFromSameKey);
  static Engine::Array<IAudioChannelPtr> Channels();
  static bool HasChannel(const Engine::Text& channelName);
  static void RemoveChannel(const Engine::Text& channelName);
  static void RemoveChannel(const IAudioChannelPtr& channel);

  static IPreloadAudioInfoPtr PreloadAudio(const Engine::Text& key, bool requireAudioSource = false,
                                           const IAudioLoaderPtr& loader = nullptr);

  /// The value of an ease at `t`, from 0 to 1. An ease that no evaluator knows counts as linear.
  static float EvaluteEase(const Engine::Value& ease, float from, float to, float t);

  class GlobalEvents {
    REFLECT()
   public:
    /// Raised when a sound has started on any channel.
    PROPERTY static Engine::Event<IAudioPlaybackInfoPtr>& AudioPlays();
    /// Raises `AudioPlays`. When a listener throws, the error is written to the console and the sound plays all the
    /// same.
    static void OnAudioPlays(const IAudioPlaybackInfoPtr& data);
  };
};

}  // namespace Pivra

/// Within this namespace, too, `Aud` means the facade, and not the namespace itself.
namespace Pivra::Impl::Aud {
using ::Pivra::Aud;
}

#include "host/services/aud/channels.h"
