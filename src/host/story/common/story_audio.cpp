/*
 * Plays and controls a story's sounds on three named channels of the audio service. Nothing is
 * kept here between calls: `ChannelOf` fetches the channel each time. The two `Play` helpers start
 * a key or a clip on one channel, while `ForEach` applies a change to one channel or to all three.
 * Searches by key use `ForEach` as well, and the first channel that knows the key wins.
 */
#include "host/story/common/story_audio.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Pivra::Aud;

namespace {

// This order decides which sound `GetAudio` finds when several channels have the same key: music,
// then voices, then the rest. `Null` is left out because it stands for all of them.
constexpr AudioType kAll[] = {AudioType::Bgm, AudioType::Voice, AudioType::Sound};

// Indexed by the value of `AudioType`, so the order must follow the enum and not `kAll`: `Sound`
// is 2 and `Voice` is 3. The empty place at 0 belongs to `Null`.
constexpr const char* kNames[] = {nullptr, "Lumora.Story.Bgm", "Lumora.Story.Sound", "Lumora.Story.Voice"};

/// Asks the service each time: a story removes its channels at its end, and the next one needs some that the service knows,
/// or else their sounds would go on after it.
Aud::IAudioChannelPtr ChannelOf(AudioType type) {
  const auto index = static_cast<size_t>(type);
  // `Null` is refused here, since it names no single channel. `ForEach` resolves it before it
  // asks.
  if (index == 0 || index >= std::size(kNames)) throw ArgumentOutOfRangeException("type");
  return Aud::GetChannel(kNames[index], true, nullptr, Aud::PlayPolicy::IgnoreFromSameKey);
}

// `Null` visits all three channels, another type only its own. A channel that the service doesn't
// give is passed over.
void ForEach(AudioType type, const Action<Aud::IAudioChannel&>& action) {
  for (const AudioType each : kAll) {
    if (type != AudioType::Null && type != each) continue;
    if (const auto channel = ChannelOf(each)) action(*channel);
  }
}

Aud::IAudioPlaybackInfoPtr Play(AudioType type, const Text& key, Aud::PlayPolicy policy, bool loop = false) {
  const auto channel = ChannelOf(type);
  return channel ? channel->Play(key, policy, loop) : nullptr;
}
Aud::IAudioPlaybackInfoPtr Play(AudioType type, const StoryAudio::Clip& clip, Aud::PlayPolicy policy,
                                bool loop = false) {
  const auto channel = ChannelOf(type);
  if (!channel || !clip) return nullptr;
  const auto options = std::make_shared<Aud::PlayOptions>();
  options->PlayPolicy = policy;
  options->Loop = loop;
  // Two different clips with the same name share a key, so the policy and the searches by key
  // can't tell them apart.
  return channel->Play(clip->Name(), clip, options);
}

}  // namespace

Aud::IAudioChannelPtr StoryAudio::Bgm() { return ChannelOf(AudioType::Bgm); }
Aud::IAudioChannelPtr StoryAudio::Voice() { return ChannelOf(AudioType::Voice); }
Aud::IAudioChannelPtr StoryAudio::Sound() { return ChannelOf(AudioType::Sound); }

Aud::IAudioPlaybackInfoPtr StoryAudio::PlaySound(const Text& key, PlayPolicy policy) {
  return Play(AudioType::Sound, key, policy);
}
Aud::IAudioPlaybackInfoPtr StoryAudio::PlaySound(const Clip& clip, PlayPolicy policy) {
  return Play(AudioType::Sound, clip, policy);
}
Aud::IAudioPlaybackInfoPtr StoryAudio::PlayBgm(const Text& key, PlayPolicy policy) {
  return Play(AudioType::Bgm, key, policy, true);
}
Aud::IAudioPlaybackInfoPtr StoryAudio::PlayBgm(const Clip& clip, PlayPolicy policy) {
  return Play(AudioType::Bgm, clip, policy, true);
}
Aud::IAudioPlaybackInfoPtr StoryAudio::PlayVoice(const Text& key, PlayPolicy policy) {
  return Play(AudioType::Voice, key, policy);
}
Aud::IAudioPlaybackInfoPtr StoryAudio::PlayVoice(const Clip& clip, PlayPolicy policy) {
  return Play(AudioType::Voice, clip, policy);
}

void StoryAudio::RemoveChannels() {
  // Goes by the names alone, because `ChannelOf` would first ask the service for each channel.
  for (const AudioType each : kAll) Aud::RemoveChannel(Text(kNames[static_cast<size_t>(each)]));
}

void StoryAudio::SetAudioChannelVolume(AudioType type, float volume) {
  ForEach(type, [volume](Aud::IAudioChannel& channel) { channel.SetVolume(volume); });
}
void StoryAudio::SetAudioChannelMute(AudioType type, bool mute) {
  ForEach(type, [mute](Aud::IAudioChannel& channel) { channel.SetMute(mute); });
}
void StoryAudio::DestroyAllAudio(AudioType type) {
  ForEach(type, [](Aud::IAudioChannel& channel) { channel.Purge(); });
}
void StoryAudio::PauseAllAudio(AudioType type, bool immediate) {
  ForEach(type, [immediate](Aud::IAudioChannel& channel) { channel.Pause(immediate); });
}
void StoryAudio::UnPauseAllAudio(AudioType type) {
  ForEach(type, [](Aud::IAudioChannel& channel) { channel.UnPause(); });
}

Aud::IAudioPlaybackInfoPtr StoryAudio::GetAudio(const Text& key) {
  Aud::IAudioPlaybackInfoPtr found;
  ForEach(AudioType::Null, [&](Aud::IAudioChannel& channel) {
    // The remaining channels are still visited after a match, but this check keeps the first
    // result.
    if (!found) found = channel.GetInfo(key);
  });
  return found;
}
bool StoryAudio::HasAudio(const Text& key) { return GetAudio(key) != nullptr; }
bool StoryAudio::IsPlaying(const Text& key) {
  const auto audio = GetAudio(key);
  // A key that no channel knows counts as not playing.
  return audio && audio->IsPlaying();
}
void StoryAudio::DestroyAudio(const Text& key) {
  // Ends the first match only. When the same key is also on a later channel, that sound stays.
  if (const auto audio = GetAudio(key)) audio->Dispose();
}

}  // namespace Lumora::Nimbra::Story
