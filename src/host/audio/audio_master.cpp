/*
 * Keeps the channels by name, preloads clips and tells running sounds that the output was reset.
 * Get notes the calling game as a user of the channel it returns. Once all its users have left, a
 * channel is treated as absent by Channels, Get and Has, though its entry stays in the map until
 * it is replaced or removed. Channels without a pool of their own draw on one whose parent object
 * survives scene loads.
 */
#include "host/audio/audio_master.h"

#include "engine/audio/audio_output.h"
#include "host/audio/audio_channel.h"
#include "host/services/aud/preload_audio_info.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

AudioMaster::AudioMaster() {
  AudioOutput::WasReset() += {this, &AudioMaster::OnAudioConfigChanged};
  _globalObj = SceneObject::Create("[AudioMasterGlobalPool]");
  _globalObj->KeepAcrossLoads();
}
// The event doesn't belong to this object, so a handler left in it would be called on a destroyed
// master.
AudioMaster::~AudioMaster() { AudioOutput::WasReset() -= {this, &AudioMaster::OnAudioConfigChanged}; }

Array<Aud::IAudioChannelPtr> AudioMaster::Channels() const {
  std::vector<Aud::IAudioChannelPtr> channels;
  for (const auto& [name, channel] : _channels) {
    if (!channel->IsAbandoned()) channels.push_back(channel);
  }
  return Array<Aud::IAudioChannelPtr>(std::span<const Aud::IAudioChannelPtr>(channels));
}

Aud::IAudioChannelPtr AudioMaster::Get(const Text& channelName, bool createIfNull, const Aud::IAudioLoaderPtr& loader,
                                       Aud::PlayPolicy pp) {
  return Get(channelName, createIfNull, loader, pp, nullptr);
}

Aud::IAudioChannelPtr AudioMaster::Get(const Text& channelName, bool createIfNull, const Aud::IAudioLoaderPtr& loader,
                                       Aud::PlayPolicy pp, std::shared_ptr<Aud::IAudioObjectPool> pool) {
  if (channelName == nullptr) throw ArgumentNullException("key");
  const auto known = _channels.Get(channelName);
  // For a channel still in use, the loader, policy and pool passed in are ignored. An abandoned
  // one is not revived: a new channel with the new arguments takes its name, or null comes back if
  // none may be created.
  if (known && !known->IsAbandoned()) {
    known->AddUser(HotCode::Calling());
    return known;
  }
  if (!createIfNull) return nullptr;
  if (!pool) {
    // Made when a channel first needs it and then kept for the later ones.
    if (!_globalPool) _globalPool = std::make_shared<SimpleAudioObjectPool>(_globalObj, 20, 50);
    pool = _globalPool;
  }
  const auto channel = std::make_shared<AudioChannel>(channelName, loader, pp, std::move(pool));
  _channels.Set(channelName, channel);
  // IsAbandoned is true for a channel without users, as all_of holds for an empty list. Without
  // this call the next Get would replace the new channel.
  channel->AddUser(HotCode::Calling());
  return channel;
}

bool AudioMaster::Has(const Text& channelName) const {
  if (channelName == nullptr) throw ArgumentNullException("key");
  const auto known = _channels.Get(channelName);
  return known && !known->IsAbandoned();
}

Aud::IPreloadAudioInfoPtr AudioMaster::PreloadAudio(const Text& key, bool requireAudioSource,
                                                    const Aud::IAudioLoaderPtr& loader) {
  // Failures come back as an info that carries the exception, whereas Get and Has throw on a null
  // name.
  const auto failed = [&](const Exception& error) { return std::make_shared<PreloadAudioInfo>(key, error.Share()); };
  if (key.IsEmpty()) return failed(Aud::AudioException("key不能为空"));
  const Aud::IAudioLoaderPtr used = loader ? loader : Aud::DefaultAudioLoader();
  if (!used) return failed(Aud::AudioException("无法获取IAudioLoader"));
  const std::shared_ptr<AudioClip> clip = used->Load(key, Device::Language(), false);
  if (!clip) return failed(Aud::AudioNotFoundException(key));
  Ref<AudioSource> source;
  // This source gets an object of its own, named after the key, and is not taken from a pool.
  if (requireAudioSource) source = SceneObject::Create(key)->AddComponent<AudioSource>();
  return std::make_shared<PreloadAudioInfo>(key, clip, source);
}

void AudioMaster::Remove(const Aud::IAudioChannelPtr& ch) {
  if (!ch) return;
  ch->Purge();
  _channels.Remove(ch->Name());  // whichever channel has that name now
}

// Only sets a mark; the sound's monitor resumes it in its next update. Sounds of another type than
// AudioPlaybackInfo are passed over.
void AudioMaster::OnAudioConfigChanged(bool) {
  for (const Aud::IAudioChannelPtr& channel : Channels()) {
    for (const Aud::IAudioPlaybackInfoPtr& sound : channel->AudioList()) {
      if (auto* own = dynamic_cast<AudioPlaybackInfo*>(sound.get())) own->AudioJustReset = true;
    }
  }
}

}  // namespace Pivra::Impl::Aud::Master
