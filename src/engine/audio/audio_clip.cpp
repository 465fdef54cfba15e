#include "engine/audio/audio_clip.h"

#include <cmath>
#include <deque>
#include <mutex>

#include <sndfile.h>

#include "engine/content/asset_format.h"
#include "engine/core/handle.h"
#include "engine/tasks/workers.h"

namespace Engine {
namespace {

constexpr int kHighestFrequency = 768000;

/// The library reads a score of others, some so carelessly that a few bytes make it print millions of lines.
constexpr int kContainers[] = {
    SF_FORMAT_WAV, SF_FORMAT_WAVEX, SF_FORMAT_OGG, SF_FORMAT_MPEG, SF_FORMAT_FLAC, SF_FORMAT_AIFF};

/// What the library takes for a file. It seeks wherever the file's own numbers lead it.
struct MemoryFile {
  static MemoryFile& Of(void* self) { return *static_cast<MemoryFile*>(self); }

  static sf_count_t Length(void* self) { return std::ssize(Of(self).bytes); }
  static sf_count_t Tell(void* self) { return Of(self).position; }
  static sf_count_t Seek(sf_count_t offset, int origin, void* self) {
    const sf_count_t from = origin == SEEK_CUR ? Tell(self) : origin == SEEK_END ? Length(self) : 0;
    if (offset < -from || offset > SF_COUNT_MAX - from) return -1;
    return Of(self).position = from + offset;
  }
  static sf_count_t Read(void* into, sf_count_t wanted, void* self) {
    const sf_count_t count = std::min(wanted, Length(self) - Tell(self));
    if (count <= 0) return 0;
    std::copy_n(Of(self).bytes.begin() + Tell(self), count, static_cast<uint8_t*>(into));
    Of(self).position += count;
    return count;
  }

  SNDFILE* Open(SF_INFO& format) {
    static std::mutex mutex;  // the library keeps the outcome in globals
    std::lock_guard lock(mutex);
    SF_VIRTUAL_IO access{.get_filelen = Length, .seek = Seek, .read = Read, .write = nullptr, .tell = Tell};
    return sf_open_virtual(&access, SFM_READ, &format, this);
  }

  std::span<const uint8_t> bytes;
  sf_count_t position = 0;
};

AssetFormat::Decoded DecodeClip(const AssetFormat::File& file) {
  const std::shared_ptr<AudioClip> clip = AudioClip::Decode(file.content.Span());
  if (!clip) throw FormatException(fmt::format("{} is no sound that can be played.", file.key));
  clip->SetName(file.key);
  return {.finish = [clip](const IAssetSource&) -> Value { return clip; }};
}
const AssetFormat::Adder clips(
    {.type = &TypeOf<AudioClip>(), .endings = {".wav", ".ogg", ".mp3", ".flac", ".aiff"}, .decode = &DecodeClip});

}  // namespace

AudioClip::~AudioClip() { Free(); }

void AudioClip::End(bool now) {
  Object::End(now);
  Free();
}

void AudioClip::Free() {
  // Giving back a hundred megabytes takes longer than half a frame, so a worker does it.
  constexpr size_t kMany = 1 << 20;
  const auto samples = std::exchange(_samples, std::make_shared<const std::vector<float>>());
  if (samples->size() > kMany) Workers::Post([samples] {});
  _memory.Set(0);
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::span<const uint8_t> file) {
  MemoryFile memory{file};
  SF_INFO format{};
  const Handle<SNDFILE, sf_close> sound(memory.Open(format));
  if (!sound || format.samplerate > kHighestFrequency) return nullptr;
  if (std::ranges::count(kContainers, format.format & SF_FORMAT_TYPEMASK) == 0) return nullptr;

  // The length that the file declares isn't trusted: memory grows with what is really there. It grows in blocks, since
  // the main thread would wait while a worker gives back hundreds of megabytes at once.
  constexpr size_t kBlock = 1 << 18;
  std::deque<std::vector<float>> blocks;
  size_t total = 0;
  for (sf_count_t count = 1; count > 0; total += static_cast<size_t>(count)) {
    std::vector<float>& block = blocks.emplace_back(kBlock - kBlock % static_cast<size_t>(format.channels));
    count = std::max<sf_count_t>(sf_read_float(sound.get(), block.data(), std::ssize(block)), 0);
    block.resize(static_cast<size_t>(count));
    if (total + block.size() > kMostSamples) return nullptr;
  }
  total -= total % static_cast<size_t>(format.channels);  // a file may break off between two channels
  if (total == 0 || sf_error(sound.get()) != SF_ERR_NO_ERROR) return nullptr;
  std::vector<float> samples;
  samples.reserve(total);
  for (; !blocks.empty(); blocks.pop_front()) {
    for (const float sample : blocks.front()) {
      if (samples.size() < total) samples.push_back(std::isfinite(sample) ? sample : 0);
    }
  }
  return std::make_shared<AudioClip>(format.channels, format.samplerate, std::move(samples));
}

}  // namespace Engine
