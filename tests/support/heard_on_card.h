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
    if (_began == steady_clock::time_point::max()) AwaitMixer();  // the card is open before its mixer begins
    for (int i = 0; i < std::lround(seconds / kFrame); ++i) {
      Frame::Step(kFrame);
      std::this_thread::sleep_for(std::chrono::duration<double>(kFrame));
    }
    AwaitMixer();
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
  using steady_clock = std::chrono::steady_clock;

  /// On a busy machine the mixer may be late, but it makes up for that. It also may rest, or there is no card.
  void AwaitMixer() {
    const auto now = steady_clock::now();
    while (IsBehind(now) && steady_clock::now() < now + std::chrono::seconds(1)) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  }

  /// Whether the recording doesn't reach that moment yet.
  bool IsBehind(steady_clock::time_point moment) {
    std::error_code missing;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(_recording.String(), missing));
    if (missing) return false;
    if (size == 0) return true;  // the mixer hasn't begun
    const std::chrono::microseconds recorded((size - kHeader) * 1'000'000 / (kFrequency * int64_t{sizeof(float[2])}));
    _began = std::min<steady_clock::time_point>(_began, steady_clock::now() - recorded);
    return _began + recorded + kUnwritten < moment;
  }

  static constexpr std::streamoff kHeader = 68;
  static constexpr std::chrono::milliseconds kUnwritten{30};  // the mixer's step, and what the file has yet to take
  TemporaryFolder _folder;
  const Text _recording = _folder / "card/recording";
  std::streamoff _read = kHeader;
  /// The earliest moment that fits what was recorded until now.
  steady_clock::time_point _began = steady_clock::time_point::max();
};

}  // namespace Engine
