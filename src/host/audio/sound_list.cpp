/*
 * Brings three kinds of sound description into one form of item, so that its users can play them
 * by index alike. For sounds given by key, `Preload` has to run before `Play`, which otherwise
 * finds no clip and returns null.
 */
#include "host/audio/sound_list.h"

namespace Pivra::Impl::Aud::Master {

SoundList::SoundList(const std::vector<Aud::KeySound>& sounds) : _hasKeys(true) {
  for (const auto& [key, options] : sounds) Add({.key = key, .options = options});
}
SoundList::SoundList(const std::vector<Aud::PreloadedSound>& sounds) {
  for (const auto& [preloaded, options] : sounds) Add({.preloaded = preloaded, .options = options});
}
SoundList::SoundList(const std::vector<Aud::ClipSound>& sounds) {
  for (const auto& [key, clip, options] : sounds) Add({.key = key, .clip = clip, .options = options});
}

void SoundList::Add(Item item) {
  // `Options` and `Play` dereference the options without a check, so each item needs some.
  if (!item.options) item.options = std::make_shared<Aud::PlayOptions>();
  _items.push_back(std::move(item));
}

void SoundList::Preload(const AudioChannel& channel) {
  if (!_hasKeys) return;
  for (Item& item : _items) item.preloaded = Aud::PreloadAudio(item.key, false, channel.UsedLoader());
}

Aud::IAudioPlaybackInfoPtr SoundList::Play(size_t index, AudioChannel& channel) {
  const auto& [key, clip, preloaded, options] = _items[index];
  // The options are shared by pointer, so the policy changes for whoever else holds them.
  options->PlayPolicy = Aud::PlayPolicy::Multiple;
  if ((!clip && !preloaded) || Engine::HotCode::HasLeft(_game)) return nullptr;
  if (clip) return channel.PlayFor(_game, key, clip, nullptr, options);
  return channel.PlayFor(_game, preloaded->Key(), preloaded->Clip(), preloaded->Source(), options);
}

void SoundList::DisposePreloaded() {
  // Sounds that the caller had preloaded are left to the caller, since they weren't loaded here.
  if (!_hasKeys) return;
  for (Item& item : _items) {
    if (item.preloaded) item.preloaded->Dispose();
  }
}

}  // namespace Pivra::Impl::Aud::Master
