#pragma once

#include "engine/core/dictionary.h"
#include "host/audio/audio_channel.h"
#include "host/audio/simple_audio_object_pool.h"

namespace Pivra::Impl::Aud::Master {

/// All channels by their names. One goes with the last game that has used it, unless the host uses it, too. Those without
/// a pool of their own share one for the whole run.
class AudioMaster : public Aud::IAudioChannelManager {
  REFLECT()
 public:
  AudioMaster();
  ~AudioMaster() override;

  Engine::Array<Aud::IAudioChannelPtr> Channels() const override;
  Aud::IAudioChannelPtr Get(const Engine::Text& channelName, bool createIfNull, const Aud::IAudioLoaderPtr& loader,
                            Aud::PlayPolicy pp) override;
  Aud::IAudioChannelPtr Get(const Engine::Text& channelName, bool createIfNull, const Aud::IAudioLoaderPtr& loader,
                            Aud::PlayPolicy pp, std::shared_ptr<Aud::IAudioObjectPool> pool);
  bool Has(const Engine::Text& channelName) const override;
  Aud::IPreloadAudioInfoPtr PreloadAudio(const Engine::Text& key, bool requireAudioSource,
                                         const Aud::IAudioLoaderPtr& loader) override;
  void Remove(const Aud::IAudioChannelPtr& ch) override;

 private:
  void OnAudioConfigChanged(bool deviceWasChanged);

  Engine::Dictionary<Engine::Text, std::shared_ptr<AudioChannel>> _channels;
  Engine::Ref<Engine::SceneObject> _globalObj;
  std::shared_ptr<SimpleAudioObjectPool> _globalPool;
};

}  // namespace Pivra::Impl::Aud::Master
