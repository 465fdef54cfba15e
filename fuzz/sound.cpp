#include <cmath>

#include "engine/audio/audio_clip.h"

/// The sound library loses 6 KB with each Ogg file whose headers break off.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbis.so"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }

/// Any bytes are a clip that can be played, or none.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const auto clip = Engine::AudioClip::Decode({data, size});
  if (clip &&
      !(clip->Length() > 0 && std::isfinite(clip->Length()) && clip->Samples().size() % clip->Channels() == 0)) {
    fprintf(stderr, "ERROR: the clip can't be played\n");
    abort();
  }
  return 0;
}
