/*
 * Lets go of the clip and destroys the source's whole owner object, not just the source.
 */
#include "host/services/aud/preload_audio_info.h"

namespace Pivra::Impl::Aud::Master {

void PreloadAudioInfo::Dispose() {
  _clip = nullptr;
  _disposed = true;
  if (_source) Engine::Destroy(_source->Owner());
  _source = nullptr;
}

}  // namespace Pivra::Impl::Aud::Master
