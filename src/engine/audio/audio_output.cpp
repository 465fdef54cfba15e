#define AL_ALEXT_PROTOTYPES
#include "engine/audio/audio_output.h"

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <optional>

#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/audio/audio_source.h"
#include "engine/audio/sound_stream.h"
#include "engine/core/assert.h"
#include "engine/core/handle.h"
#include "engine/scene/frame.h"
#include "engine/tasks/task.h"

namespace Engine {
namespace {

constexpr ALCint kMostVoices = 1024;
constexpr std::chrono::seconds kRestAfter{5};  // without a sound
constexpr double kFadeOut = 0.2;               // so many seconds after a pause, the last sound has gone

using std::chrono::steady_clock;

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
  }
  ~Device() {
    if (alcGetCurrentContext() == _context.get()) alcMakeContextCurrent(nullptr);
  }

  bool Works() const { return _context != nullptr; }
  void Use() const { alcMakeContextCurrent(_context.get()); }
  bool IsSoundCard() const { return _isSoundCard; }
  bool IsGone() const {
    ALCint isConnected = ALC_TRUE;
    if (_isSoundCard) alcGetIntegerv(_device.get(), ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
  }
  /// A card that rests mixes nothing, and wakes no processor.
  void SetRests(bool rests) {
    if (!_isSoundCard || std::exchange(_rests, rests) == rests) return;
    (rests ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(_device.get());
  }
  void Render(std::span<float> samples) {
    alcRenderSamplesSOFT(_device.get(), samples.data(), static_cast<ALCsizei>(samples.size() / 2));
  }

 private:
  Handle<ALCdevice, alcCloseDevice> _device;
  Handle<ALCcontext, alcDestroyContext> _context;
  bool _isSoundCard;
  bool _rests = false;
};

/// Where there surely is none, the mixer's library would write a page of complaints. Some systems let no app look.
bool MayHaveSoundCard() {
  std::error_code refused;
  return std::filesystem::status("/dev/snd", refused).type() != std::filesystem::file_type::not_found ||
         std::getenv("PULSE_SERVER");
}

std::unique_ptr<Device> OpenCard() {
  ALCdevice* const card = alcOpenDevice(nullptr);
  auto device = card ? std::make_unique<Device>(card, true) : nullptr;
  return device && device->Works() ? std::move(device) : nullptr;
}

std::unique_ptr<Device> OpenSilence() {
  auto silence = std::make_unique<Device>(alcLoopbackOpenDeviceSOFT(nullptr), false);
  ENGINE_ASSERT(silence->Works());
  return silence;
}

std::unique_ptr<Device>& Current() {
  static std::unique_ptr<Device> current;  // closed before the mixer's library ends
  return current;
}

/// Looks for a sound card on another thread, since opening one takes long, and goes on while somebody else holds it, such as
/// a phone call.
class Search {
 public:
  void Begin() {
    _isWanted = true;
    Continue();
  }
  void Hurry() { _next = {}; }  ///< Whoever held the card may be gone.
  void Continue() {
    const auto now = steady_clock::now();
    if (!_isWanted || _opening.valid() || now < _next) return;
    if (MayHaveSoundCard()) _opening = std::async(std::launch::async, &OpenCard);
    _next = now + _patience;
    _patience = std::min(2 * _patience, kLongest);
  }
  bool IsUnderWay() const {
    return _opening.valid() && _opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
  }
  bool HasFound() {
    if (_opening.valid() && !IsUnderWay()) _found = _opening.get();
    return _found != nullptr;
  }
  /// Waits for what is under way. None when it finds nothing.
  std::unique_ptr<Device> Take() {
    if (_opening.valid()) _found = _opening.get();
    if (_found) _patience = kShortest;
    return std::move(_found);
  }

 private:
  static constexpr std::chrono::seconds kShortest{1}, kLongest{30};

  bool _isWanted = false;
  std::chrono::seconds _patience = kShortest;
  steady_clock::time_point _next;
  std::future<std::unique_ptr<Device>> _opening;
  std::unique_ptr<Device> _found;
};

Search& Card() {
  static Search card;
  return card;
}

void UseNext() {
  Current() = nullptr;
  Current() = Card().Take();
  if (!Current()) Current() = OpenSilence();
  Current()->Use();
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
  if (Current() && Current()->IsSoundCard()) return;
  JoinFrames();
  Card().Begin();
}

void AudioOutput::Prepare() {
  if (Current()) return;
  JoinFrames();
  UseNext();
}

void AudioOutput::JoinFrames() {
  static const bool joined = [] {
    Frame::At(Frame::Input) += &AudioOutput::Step;
    Frame::At(Frame::Animation) += &AudioOutput::StartSounds;
    Frame::WasPaused() += &AudioOutput::Pause;
    return true;
  }();
  (void)joined;
}

void AudioOutput::Reset(bool deviceWasChanged) {
  AudioSource::StopAll();
  SoundStream::LeaveAll();
  MixerSource::EndAll();
  UseNext();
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
  if (!Current() && Card().IsUnderWay()) return;
  if (!Current()) UseNext();
  if (Current()->IsGone() || Card().HasFound()) Reset(true);
  if (!Current()->IsSoundCard()) Card().Continue();
  const auto follow = [] {
    const bool isAnyPlaying = AudioSource::FollowAll();
    StartSounds();
    return MixerSource::AreAnyEnding() || isAnyPlaying;
  };
  const bool isAnyHeard = follow() || SoundStream::IsAnyPlaying();
  if (!Current()->IsSoundCard() && (isAnyHeard || Mixed())) silence.Pass(Time::UnscaledDelta(), follow);
  AudioSource::PassTime(Time::UnscaledDelta());
}

void AudioOutput::StartSounds() {
  // A sound may end before the next call, so silence counts from the first call that finds none.
  static std::optional<steady_clock::time_point> silentSince;
  const auto now = steady_clock::now();
  if (AudioSource::IsAnyPlaying() || SoundStream::IsAnyPlaying() || MixerSource::AreAnyEnding()) silentSince.reset();
  else if (!silentSince) silentSince = now;
  if (Current()) Current()->SetRests(silentSince && now - *silentSince > kRestAfter);
  MixerSource::StartAll();
}

void AudioOutput::Pause(bool paused) {
  static bool isPaused = false;
  isPaused = paused;
  if (!paused) return Card().Hurry();
  const auto rest = []() -> Task<> {
    co_await Delay(kFadeOut);
    if (isPaused && Current()) Current()->SetRests(true);
  };
  Forget(rest());
}

}  // namespace Engine
