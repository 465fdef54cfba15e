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
  const Bytes& film = films[data[0] % 2];
  Bytes damaged(film.Length());
  std::copy_n(film.Data(), film.Length(), damaged.Data());
  for (size_t i = 1; i + 4 <= size; i += 4) {
    const auto place = static_cast<size_t>(data[i] | data[i + 1] << 8 | data[i + 2] << 16);
    damaged.Data()[place % film.Length()] = data[i + 3];
  }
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
