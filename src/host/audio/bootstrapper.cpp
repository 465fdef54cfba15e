/*
 * Hands the audio master and then the default loader to `SetInstance`, each as a newly made shared
 * object.
 */
#include "host/audio/bootstrapper.h"

#include "host/audio/audio_loaders.h"
#include "host/audio/audio_master.h"

namespace Pivra::Impl::Aud {

void Bootstrapper::Execute() {
  ::Pivra::Aud::SetInstance(std::make_shared<Master::AudioMaster>());
  ::Pivra::Aud::SetInstance(std::make_shared<Default::DefaultAudioLoader>());
}

}  // namespace Pivra::Impl::Aud
