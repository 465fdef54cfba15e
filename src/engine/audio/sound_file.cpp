#include "engine/audio/sound_file.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include <mpg123.h>
#include <sndfile.h>

#include "engine/core/handle.h"

namespace Engine {
namespace {

constexpr int kHighestFrequency = 768000;
constexpr int64_t kLongestBlock = 2048;  // of an Ogg file, as encoders write them

/// The library reads a score of others, some so carelessly that a few bytes make it print millions of lines.
constexpr int kContainers[] = {
    SF_FORMAT_WAV, SF_FORMAT_WAVEX, SF_FORMAT_OGG, SF_FORMAT_MPEG, SF_FORMAT_FLAC, SF_FORMAT_AIFF};

/// What both libraries take for a file. They seek wherever the file's own numbers lead them.
struct MemoryFile {
  static MemoryFile& Of(void* self) { return *static_cast<MemoryFile*>(self); }

  static int64_t Length(void* self) { return std::ssize(*Of(self).bytes); }
  static int64_t Tell(void* self) { return Of(self).position; }
  static int64_t Seek(void* self, int64_t offset, int origin) {
    const int64_t from = origin == SEEK_CUR ? Tell(self) : origin == SEEK_END ? Length(self) : 0;
    if (offset < -from || offset > INT64_MAX - from) return -1;
    return Of(self).position = from + offset;
  }
  static int64_t Read(void* self, void* into, size_t wanted) {
    const int64_t count = std::min(static_cast<int64_t>(wanted), Length(self) - Tell(self));
    if (count <= 0) return 0;
    std::copy_n(Of(self).bytes->begin() + Tell(self), count, static_cast<uint8_t*>(into));
    Of(self).position += count;
    return count;
  }

  SoundFile::Content bytes;
  int64_t position = 0;
};

class CommonFile : public SoundFile {
 public:
  explicit CommonFile(Content content) : _memory{std::move(content)} {
    static std::mutex mutex;  // the library keeps the outcome in globals
    std::lock_guard lock(mutex);
    SF_VIRTUAL_IO access{
        .get_filelen = MemoryFile::Length,
        .seek = [](sf_count_t offset, int origin, void* self) { return MemoryFile::Seek(self, offset, origin); },
        .read = [](void* into, sf_count_t wanted,
                   void* self) { return MemoryFile::Read(self, into, static_cast<size_t>(wanted)); },
        .write = nullptr,
        .tell = MemoryFile::Tell};
    _sound.reset(sf_open_virtual(&access, SFM_READ, &_format, &_memory));
    _channels = _format.channels;
    _frequency = _format.samplerate;
    _frames = _format.frames;
  }
  int Container() const { return _sound ? _format.format & SF_FORMAT_TYPEMASK : 0; }

 protected:
  /// In an Ogg file, the library is right only some way behind the place that it goes to, and wrong about the last page.
  bool Seek(int64_t frame) override {
    const int64_t before = std::max(frame - kLongestBlock, int64_t{0});
    const int64_t from = Container() == SF_FORMAT_OGG ? std::clamp<int64_t>(_frames - _frequency, 0, before) : frame;
    std::vector<float> skipped(static_cast<size_t>((frame - from) * _channels));
    return sf_seek(_sound.get(), from, SEEK_SET) == from && ReadOn(skipped) == skipped.size();
  }
  size_t ReadOn(std::span<float> samples) override {
    return static_cast<size_t>(
        std::max<sf_count_t>(sf_read_float(_sound.get(), samples.data(), std::ssize(samples)), 0));
  }

 private:
  MemoryFile _memory;
  SF_INFO _format{};
  Handle<SNDFILE, sf_close> _sound;
};

/// The common library guesses the length of an MP3 file that doesn't tell it, and reads no further.
class Mp3File : public SoundFile {
 public:
  explicit Mp3File(Content content) : _memory{std::move(content)}, _sound(mpg123_new(nullptr, nullptr)) {
    mpg123_param(_sound.get(), MPG123_ADD_FLAGS, MPG123_FORCE_FLOAT | MPG123_QUIET, 0);
    mpg123_param(_sound.get(), MPG123_PREFRAMES, 32, 0);
    mpg123_replace_reader_handle(_sound.get(), MemoryFile::Read, MemoryFile::Seek, nullptr);
    long frequency = 0;
    int encoding = 0;
    if (mpg123_open_handle(_sound.get(), &_memory) != MPG123_OK || mpg123_scan(_sound.get()) != MPG123_OK ||
        mpg123_getformat(_sound.get(), &frequency, &_channels, &encoding) != MPG123_OK) {
      return;
    }
    // From now on the format stays, even if the file changes it on the way.
    mpg123_format_none(_sound.get());
    mpg123_format(_sound.get(), frequency, _channels, encoding);
    _frequency = static_cast<int32_t>(frequency);
    _frames = mpg123_length(_sound.get());
  }

 protected:
  bool Seek(int64_t frame) override { return mpg123_seek(_sound.get(), frame, SEEK_SET) == frame; }
  size_t ReadOn(std::span<float> samples) override {
    size_t total = 0;
    for (int result = MPG123_OK; result == MPG123_OK && total < samples.size_bytes();) {
      size_t count = 0;
      result = mpg123_read(
          _sound.get(), reinterpret_cast<uint8_t*>(samples.data()) + total, samples.size_bytes() - total, &count);
      total += count;
    }
    return total / sizeof(float);
  }

 private:
  MemoryFile _memory;
  Handle<mpg123_handle, mpg123_delete> _sound;
};

}  // namespace

std::unique_ptr<SoundFile> SoundFile::Open(Content content) {
  auto common = std::make_unique<CommonFile>(content);
  const int container = common->Container();
  if (std::ranges::count(kContainers, container) == 0) return nullptr;
  std::unique_ptr<SoundFile> file = std::move(common);
  if (container == SF_FORMAT_MPEG) file = std::make_unique<Mp3File>(std::move(content));
  const bool isPlayable = file->_frames > 0 && file->_frequency > 0 && file->_frequency <= kHighestFrequency;
  return isPlayable ? std::move(file) : nullptr;
}

size_t SoundFile::Read(int64_t frame, std::span<int16_t> samples) {
  if (frame != _next && !Seek(frame)) return 0;
  _decoded.resize(samples.size());
  const size_t count = ReadOn(_decoded);
  _next = frame + static_cast<int64_t>(count) / _channels;
  std::transform(_decoded.begin(), _decoded.begin() + static_cast<ptrdiff_t>(count), samples.begin(), &SampleOf);
  return count;
}

int16_t SoundFile::SampleOf(float value) {
  constexpr float kLoudest = 32768;
  return std::isfinite(value) ? static_cast<int16_t>(std::lrint(std::clamp(value * kLoudest, -kLoudest, kLoudest - 1)))
                              : int16_t{0};
}

}  // namespace Engine
