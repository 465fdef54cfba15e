#pragma once

#include "host/services/aud/aud.h"

namespace Pivra::Impl::Aud::Master {

/// A clip that is ready to be played, perhaps with a source of its own. That source belongs to it: it plays one sound at a
/// time, and ends with `Dispose`.
class PreloadAudioInfo : public Aud::IPreloadAudioInfo {
  REFLECT()
 public:
  PreloadAudioInfo(Engine::Text key, std::shared_ptr<Engine::AudioClip> clip, Engine::Ref<Engine::AudioSource> source)
      : _key(std::move(key)), _isLoaded(clip != nullptr), _clip(std::move(clip)), _source(std::move(source)) {}
  PreloadAudioInfo(Engine::Text key, Engine::ErrorPtr exception)
      : _key(std::move(key)), _exception(std::move(exception)) {}

  std::shared_ptr<Engine::AudioClip> Clip() const override { return _clip; }
  Engine::Ref<Engine::AudioSource> Source() const override { return _source; }
  Engine::Text Key() const override { return _key; }
  bool IsLoaded() const override { return _isLoaded; }
  Engine::ErrorPtr Exception() const override { return _exception; }
  bool Disposed() const override { return _disposed; }
  void Dispose() override;

 private:
  Engine::Text _key;
  bool _isLoaded = false;
  Engine::ErrorPtr _exception;
  bool _disposed = false;
  std::shared_ptr<Engine::AudioClip> _clip;
  Engine::Ref<Engine::AudioSource> _source;
};

}  // namespace Pivra::Impl::Aud::Master
