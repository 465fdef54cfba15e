#define AL_ALEXT_PROTOTYPES
#include "engine/audio/audio_output.h"

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <future>

#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/audio/audio_source.h"
#include "engine/audio/sound_stream.h"
#include "engine/core/assert.h"
#include "engine/core/handle.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

constexpr ALCint kMostVoices = 1024;

/// The one device, with the context that all calls to the mixer mean.
class Device {
 public:
  explicit Device(ALCdevice* device, bool isSoundCard) : _device(device), _isSoundCard(isSoundCard) {
    const ALCint soundCard[] = {ALC_MONO_SOURCES, kMostVoices, 0};
    // clang-format off
    const ALCint silence[] = {ALC_MONO_SOURCES, kMostVoices,
                              ALC_FREQUENCY, AudioOutput::kFrequency,
                              ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT,
                              ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                              ALC_HRTF_SOFT, ALC_FALSE,
                              ALC_OUTPUT_LIMITER_SOFT, ALC_FALSE,
                              0};
    // clang-format on
    _context.reset(alcCreateContext(device, isSoundCard ? soundCard : silence));
    alcMakeContextCurrent(_context.get());
  }
  ~Device() { alcMakeContextCurrent(nullptr); }

  bool Works() const { return _context != nullptr; }
  bool IsSoundCard() const { return _isSoundCard; }
  bool IsGone() const {
    ALCint isConnected = ALC_TRUE;
    if (_isSoundCard) alcGetIntegerv(_device.get(), ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
  }
  void Render(std::span<float> samples) {
    alcRenderSamplesSOFT(_device.get(), samples.data(), static_cast<ALCsizei>(samples.size() / 2));
  }

 private:
  Handle<ALCdevice, alcCloseDevice> _device;
  Handle<ALCcontext, alcDestroyContext> _context;
  bool _isSoundCard;
};

/// Where there surely is none, the mixer's library would write a page of complaints.
bool MayHaveSoundCard() { return std::filesystem::exists("/dev/snd") || std::getenv("PULSE_SERVER"); }

std::unique_ptr<Device> MakeDevice(bool soundCard) {
  if (ALCdevice* card = soundCard && MayHaveSoundCard() ? alcOpenDevice(nullptr) : nullptr) {
    auto device = std::make_unique<Device>(card, true);
    if (device->Works()) return device;
  }
  auto silence = std::make_unique<Device>(alcLoopbackOpenDeviceSOFT(nullptr), false);
  ENGINE_ASSERT(silence->Works());
  return silence;
}

/// The device that is being opened on another thread, until somebody needs it.
std::future<std::unique_ptr<Device>>& Opening() {
  static std::future<std::unique_ptr<Device>> opening;
  return opening;
}

bool IsOpening() {
  return Opening().valid() && Opening().wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

std::unique_ptr<Device>& Current() {
  static std::unique_ptr<Device> current;  // closed before the mixer's library ends
  if (Opening().valid()) current = Opening().get();
  return current;
}

/// Mixes for a device that isn't there, as much as this frame lasts.
class Silence {
 public:
  template <class Between>
  void Pass(double seconds, Between between) {
    _owed += seconds * AudioOutput::kFrequency;
    while (_owed >= 1) {
      const double frames = std::min(std::floor(_owed), static_cast<double>(kBlock));
      _owed -= frames;
      _samples.resize(2 * static_cast<size_t>(frames));
      Current()->Render(_samples);
      AudioOutput::Mixed()(std::span<const float>(_samples));
      if (_owed >= 1) between();
    }
  }

 private:
  static constexpr int32_t kBlock = AudioOutput::kFrequency / 10;  // voices want to be fed meanwhile
  double _owed = 0;
  std::vector<float> _samples;
};

}  // namespace

void AudioOutput::OpenSoundCard() {
  if (Current()) return;
  JoinFrames();
  Opening() = std::async(std::launch::async, &MakeDevice, true);
}

void AudioOutput::Prepare() {
  if (Current()) return;
  JoinFrames();
  Current() = MakeDevice(false);
}

void AudioOutput::JoinFrames() {
  static const bool joined = [] {
    Frame::At(Frame::Input) += &AudioOutput::Step;
    Frame::At(Frame::Animation) += &MixerSource::StartAll;
    return true;
  }();
  (void)joined;
}

void AudioOutput::Reset(bool deviceWasChanged) {
  const bool hadCard = Current() && Current()->IsSoundCard();
  AudioSource::StopAll();
  SoundStream::LeaveAll();
  MixerSource::EndAll();
  Current() = nullptr;
  Current() = MakeDevice(hadCard);
  SoundStream::JoinAll();
  WasReset()(deviceWasChanged);
}

Event<bool>& AudioOutput::WasReset() {
  static auto& wasReset = *new Event<bool>();
  return wasReset;
}
Event<std::span<const float>>& AudioOutput::Mixed() {
  static auto& mixed = *new Event<std::span<const float>>();
  return mixed;
}

void AudioOutput::Step() {
  static Silence silence;
  if (IsOpening()) return;
  if (Current()->IsGone()) Reset(true);
  const auto follow = [] {
    const bool isAnyPlaying = AudioSource::FollowAll();
    MixerSource::StartAll();
    return MixerSource::AreAnyEnding() || isAnyPlaying;
  };
  const bool isAnyHeard = follow() || SoundStream::IsAnyPlaying();
  if (!Current()->IsSoundCard() && (isAnyHeard || Mixed())) silence.Pass(Time::UnscaledDelta(), follow);
  AudioSource::PassTime(Time::UnscaledDelta());
}

}  // namespace Engine
