#pragma once

#include <cmath>
#include <numbers>

#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_output.h"
#include "engine/scene/frame.h"

namespace Engine {

/// Listens to what is mixed while it lives.
///
///     Heard heard;
///     heard.Run(0.5);                        // half a second of frames
///     EXPECT_GT(heard.Loudness(), 0.1f);
class Heard {
 public:
  static constexpr int kFrequency = AudioOutput::kFrequency;

  Heard() { AudioOutput::Mixed() += _listener; }
  Heard(const Heard&) = delete;
  ~Heard() { AudioOutput::Mixed() -= _listener; }

  /// Runs frames for so long, and keeps only what is heard meanwhile.
  Heard& Run(double seconds, float frame = 0.02f) {
    left.clear();
    right.clear();
    for (int i = 0; i < std::lround(seconds / frame); ++i) Frame::Step(frame);
    return *this;
  }

  /// The mean strength of the samples between two moments, in seconds.
  float Loudness(double from = 0, double to = 1e6) const { return Loudness(left, from, to); }
  static float Loudness(const std::vector<float>& samples, double from = 0, double to = 1e6) {
    const auto begin = static_cast<size_t>(from * kFrequency);
    const size_t end = std::min(samples.size(), static_cast<size_t>(to * kFrequency));
    double sum = 0;
    for (size_t i = begin; i < end; ++i) sum += samples[i] * samples[i];
    return end > begin ? static_cast<float>(std::sqrt(sum / static_cast<double>(end - begin))) : 0;
  }
  /// The pitch of a pure tone, by its crossings of zero.
  double Pitch() const {
    int crossings = 0;
    for (size_t i = 1; i < left.size(); ++i) crossings += left[i - 1] < 0 && left[i] >= 0;
    return static_cast<double>(crossings) * kFrequency / static_cast<double>(left.size());
  }
  /// The greatest step from one sample to the next: a click is one that the tone itself doesn't make.
  float GreatestStep() const {
    float greatest = 0;
    for (size_t i = 1; i < left.size(); ++i) greatest = std::max(greatest, std::abs(left[i] - left[i - 1]));
    return greatest;
  }

  std::vector<float> left, right;

 private:
  Action<std::span<const float>> _listener = [this](std::span<const float> samples) {
    for (size_t i = 0; i < samples.size(); i += 2) {
      left.push_back(samples[i]);
      right.push_back(samples[i + 1]);
    }
  };
};

/// A pure tone of that pitch, which should fit a whole number of times.
inline std::shared_ptr<AudioClip> Tone(double seconds, double pitch = 480, float volume = 0.5f,
                                       int frequency = Heard::kFrequency) {
  std::vector<float> samples(static_cast<size_t>(std::lround(seconds * frequency)));
  for (size_t i = 0; i < samples.size(); ++i) {
    samples[i] =
        volume * static_cast<float>(std::sin(2 * std::numbers::pi * pitch * static_cast<double>(i) / frequency));
  }
  return std::make_shared<AudioClip>(1, frequency, std::move(samples));
}

}  // namespace Engine
