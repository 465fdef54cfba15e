#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Engine {

/// A sound file that is decoded bit by bit, on any thread, but on one at a time.
///
///     const auto file = SoundFile::Open(content);
///     std::vector<int16_t> samples(file->Channels() * 1000);
///     file->Read(file->Frames() - 1000, samples);              // the last ones
///
/// A frame has one sample of each channel, with 16 bits: what has more takes twice the memory, and nobody hears it.
class SoundFile {
 public:
  using Content = std::shared_ptr<const std::vector<uint8_t>>;

  /// Opens a file in one of the formats WAV, Ogg, MP3, FLAC and AIFF. Gives none for any other.
  static std::unique_ptr<SoundFile> Open(Content content);
  virtual ~SoundFile() = default;

  int32_t Channels() const { return _channels; }
  int32_t Frequency() const { return _frequency; }
  int64_t Frames() const { return _frames; }  ///< As many as the file declares. A damaged one has fewer.

  /// Decodes from this frame on, and gives the number of samples. There are fewer than wanted at the end, and where the
  /// file is damaged.
  size_t Read(int64_t frame, std::span<int16_t> samples);
  static int16_t SampleOf(float value);  ///< The loudest values are 1 and -1.

 protected:
  virtual bool Seek(int64_t frame) = 0;
  virtual size_t ReadOn(std::span<float> samples) = 0;

  int32_t _channels = 0;
  int32_t _frequency = 0;
  int64_t _frames = 0;

 private:
  int64_t _next = 0;
  std::vector<float> _decoded;
};

}  // namespace Engine
