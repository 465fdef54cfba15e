#pragma once

#include "host/assets/loaders/loader_base.h"
#include "host/services/aud/aud.h"

namespace Lumora::Nimbra::Loaders {

/// Loads a sound and plays it on a channel.
class AudioLoaderBase : public LoaderBase {
  REFLECT()
 public:
  Engine::Text url;
  MARK(Unsaved) Pivra::Aud::IAudioChannelPtr channel;
  /// Whether the sound is played as soon as it is loaded. Without a channel it isn't.
  bool playAfterLoaded = true;
  MARK(Unsaved) Pivra::Aud::IPreloadAudioInfoPtr Result;  ///< The loaded sound, until `Reset`.

  /// Plays the sound if the loader is done. Throws the error when loading it has failed.
  void PlayAudio();
  void Reset() override;
  MARK(Method) void SetIsDone(const Engine::ErrorPtr& exception) override;
  Engine::Text ToString() const override;
};

/// Loads a sound from a URL, with `loadType` set to `Audio`.
///
///     loader->loadType = LoaderUtil::LoadType::Audio;
///     loader->url = "https://example.com/meow.ogg";
///     loader->channel = Aud::GetChannel("animals");
///     loader->Load();
class UrlAudioLoader : public AudioLoaderBase {
  REFLECT()
 public:
  int32_t audioType = 0;  ///< Kept for the loader's users. The file itself tells its format.

 protected:
  Engine::Task<Engine::Ref<Engine::SceneObject>> LoadResource(Engine::CancelToken token) override;

 private:
  HIDDEN Engine::Task<std::shared_ptr<Engine::AudioClip>> LoadClip(Engine::CancelToken token);
};

}  // namespace Lumora::Nimbra::Loaders
