#pragma once

#include "host/services/aud/aud.h"

namespace Lumora::Nimbra::Story {

/// The channels of a story's sounds. `Null` stands for all three.
enum class AudioType { Null, Bgm, Sound, Voice };

/// Plays the sounds of stories on three channels: music, voices and everything else.
///
///     StoryAudio.PlayVoice("voices/once_upon_a_time");
///     StoryAudio.PauseAllAudio();
class StoryAudio {
  REFLECT()
 public:
  using PlayPolicy = Pivra::Aud::PlayPolicy;
  using Clip = std::shared_ptr<Engine::AudioClip>;

  // The channels themselves.
  PROPERTY static Pivra::Aud::IAudioChannelPtr Bgm();
  PROPERTY static Pivra::Aud::IAudioChannelPtr Voice();
  PROPERTY static Pivra::Aud::IAudioChannelPtr Sound();

  // A clip is played under its name as its key.
  static Pivra::Aud::IAudioPlaybackInfoPtr PlaySound(const Engine::Text& key,
                                                     PlayPolicy policy = PlayPolicy::MultipleIgnoreSameKey);
  static Pivra::Aud::IAudioPlaybackInfoPtr PlaySound(const Clip& clip,
                                                     PlayPolicy policy = PlayPolicy::MultipleIgnoreSameKey);
  /// Plays music in a loop.
  static Pivra::Aud::IAudioPlaybackInfoPtr PlayBgm(const Engine::Text& key,
                                                   PlayPolicy policy = PlayPolicy::IgnoreFromAny);
  static Pivra::Aud::IAudioPlaybackInfoPtr PlayBgm(const Clip& clip, PlayPolicy policy = PlayPolicy::IgnoreFromAny);
  static Pivra::Aud::IAudioPlaybackInfoPtr PlayVoice(const Engine::Text& key,
                                                     PlayPolicy policy = PlayPolicy::IgnoreFromSameKey);
  static Pivra::Aud::IAudioPlaybackInfoPtr PlayVoice(const Clip& clip,
                                                     PlayPolicy policy = PlayPolicy::IgnoreFromSameKey);

  static void SetAudioChannelVolume(AudioType type = AudioType::Null, float volume = 1);
  static void SetAudioChannelMute(AudioType type = AudioType::Null, bool mute = true);
  HIDDEN static void RemoveChannels();  ///< For the end of a story: what it has set on them goes with it.
  static void DestroyAllAudio(AudioType type = AudioType::Null);
  static void PauseAllAudio(AudioType type = AudioType::Null, bool immediate = true);
  static void UnPauseAllAudio(AudioType type = AudioType::Null);

  /// The sound with this key on any of the three channels, or none.
  static Pivra::Aud::IAudioPlaybackInfoPtr GetAudio(const Engine::Text& key);
  static bool HasAudio(const Engine::Text& key);
  static bool IsPlaying(const Engine::Text& key);
  static void DestroyAudio(const Engine::Text& key);
};

}  // namespace Lumora::Nimbra::Story
