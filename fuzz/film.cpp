#include "support/film.h"

#include "engine/video/video_file.h"
#include "support/fuzzing.h"

/// Any change of a film leaves one that can be played, or is refused. The first byte chooses the film; the others come in
/// fours, a place and what stands there.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Engine;
  static const Bytes films[] = {
      Files::ReadAll(Film("--pictures 12 --size 64x48")), Files::ReadAll(Film("--pictures 12 --size 64x48", ".webm"))};
  if (size == 0) return 0;
  const Bytes damaged = Damage(films[data[0] % 2], {data + 1, size - 1});
  Try([&] {
    const std::atomic<bool> isStopped = false;
    const auto file = VideoFile::Open(OpenMemory(damaged), isStopped);
    double last = -1;
    for (int i = 0; i < 50; ++i) {
      const auto picture = file->NextPicture();
      if (!picture) break;
      Require(picture->time > last && picture->time < 1e6 && picture->number >= 0, "the pictures' times are wrong");
      last = picture->time;
    }
    for (size_t track = 0; track < file->Info().tracks.size(); ++track) {
      for (int i = 0; i < 50 && file->NextSound(track); ++i) continue;
    }
    file->Seek(7);
    file->NextPicture();
  });
  return 0;
}
