#pragma once

#include "host/audio/audio_channel.h"

namespace Pivra::Impl::Aud::Master {

/// What a multi-track sound or a sequence is made of: sounds given by key, as preloaded clips or as clips. They belong to
/// the game that has given them, though they begin when its code isn't calling.
class SoundList {
 public:
  SoundList() = default;
  SoundList(const std::vector<Aud::KeySound>& sounds);
  SoundList(const std::vector<Aud::PreloadedSound>& sounds);
  SoundList(const std::vector<Aud::ClipSound>& sounds);

  size_t Count() const { return _items.size(); }
  Aud::PlayOptions& Options(size_t index) { return *_items[index].options; }
  void Preload(const AudioChannel& channel);  ///< Loads the clips that are given by key.
  /// Plays one beside the channel's other sounds. None when its clip is none, and once the game has been left.
  Aud::IAudioPlaybackInfoPtr Play(size_t index, AudioChannel& channel);
  void DisposePreloaded();  ///< Ends only the sounds that `Preload` has loaded.

 private:
  struct Item {
    Engine::Text key;
    std::shared_ptr<Engine::AudioClip> clip;
    Aud::IPreloadAudioInfoPtr preloaded;
    Aud::PlayOptionsPtr options;
  };
  void Add(Item item);

  std::vector<Item> _items;
  bool _hasKeys = false;
  std::shared_ptr<Engine::HotCode> _game = Engine::HotCode::Calling();
};

}  // namespace Pivra::Impl::Aud::Master
