#pragma once

#include <cstdlib>
#include <fstream>
#include <thread>

#include "engine/files/temporary_folder.h"
#include "support/heard.h"

namespace Engine {

/// Listens to a sound card, whose mixer works on a thread of its own and in real time. It is one that records into a file,
/// so no machine needs a real one.
class HeardOnCard : public Heard {
 public:
  /// When the card is taken, it can't be opened before `Release`.
  explicit HeardOnCard(bool isTaken = false) {
    if (!isTaken) Release();
    const Text settings = _folder / "settings";
    std::ofstream(settings.String()) << fmt::format(
        "[general]\ndrivers = wave\nfrequency = {}\nchannels = stereo\nsample-type = float32\nhrtf = false\n"
        "output-limiter = false\n[wave]\nfile = {}\n",
        kFrequency, _recording);
    setenv("ALSOFT_CONF", settings.CString(), 1);
    setenv("PULSE_SERVER", "none", 1);  // the output looks for a card only where there may be one
    AudioOutput::OpenSoundCard();
  }

  void Release() { std::filesystem::create_directory((_folder / "card").String()); }

  std::streamoff Recorded() const { return _read; }  ///< In bytes.

  /// Runs frames for so long, and keeps only what was heard since the last call.
  HeardOnCard& Run(double seconds) {
    constexpr double kFrame = 1.0 / 60;
    for (int i = 0; i < std::lround(seconds / kFrame); ++i) {
      Frame::Step(kFrame);
      std::this_thread::sleep_for(std::chrono::duration<double>(kFrame));
    }
    left.clear();
    right.clear();
    std::ifstream file(_recording.String(), std::ios::binary);
    file.seekg(_read);
    for (float samples[2]; file.read(reinterpret_cast<char*>(samples), sizeof samples); _read += sizeof samples) {
      left.push_back(samples[0]);
      right.push_back(samples[1]);
    }
    return *this;
  }

 private:
  static constexpr std::streamoff kHeader = 68;
  TemporaryFolder _folder;
  const Text _recording = _folder / "card/recording";
  std::streamoff _read = kHeader;
};

}  // namespace Engine
