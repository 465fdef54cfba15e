#include "host/audio/sound_list.h"

namespace Pivra::Impl::Aud::Master {

SoundList::SoundList(const std::vector<Aud::KeySound>& sounds) : _hasKeys(true) {
  for (const auto& [key, options] : sounds) Add({.key = key, .options = options});
}
SoundList::SoundList(const std::vector<Aud::PreloadedSound>& sounds) {
  for (const auto& [preloaded, options] : sounds) Add({.preloaded = preloaded, .options = options});
}
SoundList::SoundList(const std::vector<Aud::ClipSound>& sounds) : _hasClips(true) {
  for (const auto& [key, clip, options] : sounds) Add({.key = key, .clip = clip, .options = options});
}

void SoundList::Add(Item item) {
  if (!item.options) item.options = std::make_shared<Aud::PlayOptions>();
  _items.push_back(std::move(item));
}

void SoundList::Preload(const AudioChannel& channel) {
  if (!_hasKeys) return;
  for (Item& item : _items) item.preloaded = Aud::PreloadAudio(item.key, false, channel.Loader());
}

Aud::IAudioPlaybackInfoPtr SoundList::Play(size_t index, AudioChannel& channel) {
  const Item& item = _items[index];
  item.options->PlayPolicy = Aud::PlayPolicy::Multiple;
  if (_hasClips) return channel.Play(item.key, item.clip, item.options);
  return item.preloaded ? channel.Play(item.preloaded, item.options) : nullptr;
}

void SoundList::DisposePreloaded() {
  if (!_hasKeys) return;
  for (Item& item : _items) {
    if (item.preloaded) item.preloaded->Dispose();
  }
}

}  // namespace Pivra::Impl::Aud::Master
