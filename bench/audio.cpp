/*
 * Measures playback in three ways: the time of a frame with fifty looping sources against OpenAL
 * mixing the same clip alone, the objects and heap bytes left after ten thousand short sounds, and
 * the longest stall while a long song loads and starts. The first goes through Compare and
 * BareMixer. The second plays through a channel whose loader is OneClip, and the third writes a
 * song into an archive, reads it back through Bundle and watches the main thread with Frames.
 * These two report their findings as counters.
 */
#include <random>

#include <AL/al.h>
#include <malloc.h>
#include <sndfile.h>

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>

#include "compare.h"
#include "engine/audio/audio_source.h"
#include "engine/content/bundle.h"
#include "engine/core/handle.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/scene.h"
#include "frames.h"
#include "host/audio/bootstrapper.h"
#include "host/services/aud/aud.h"
#include "support/heard.h"
#include "support/make_archive.h"
#include "support/modules.h"

/// What sounds cost, beside the mixer alone.
namespace Engine {
namespace {

constexpr float kStep = 1 / 60.f;

/// The mixer with sources of its own, as a program would use it that needs nothing else.
class BareMixer {
 public:
  BareMixer(const AudioClip& clip, int count) : _sources(static_cast<size_t>(count)) {
    // Pairs of attribute and value, ended by the zero. A loopback device has no format of its own,
    // so it is told here what Mix expects: two interleaved floats for each moment.
    const ALCint format[] = {
        ALC_FREQUENCY,
        AudioOutput::kFrequency,
        ALC_FORMAT_CHANNELS_SOFT,
        ALC_STEREO_SOFT,
        ALC_FORMAT_TYPE_SOFT,
        ALC_FLOAT_SOFT,
        ALC_HRTF_SOFT,
        ALC_FALSE,
        0};
    _context.reset(alcCreateContext(_device.get(), format));
    // The al functions act on the current context, so the buffer and the sources have to be made
    // inside Use.
    Use([&] {
      alGenBuffers(1, &_buffer);
      // OpenAL copies the samples, so the clip needn't outlive the mixer. The size is in bytes,
      // not in samples.
      alBufferData(_buffer, AL_FORMAT_MONO16, clip.Samples().data(),
                   static_cast<ALsizei>(clip.Samples().size() * sizeof(int16_t)), clip.Frequency());
      alGenSources(count, _sources.data());
      for (const ALuint source : _sources) {
        // One buffer serves all sources, and looping keeps them from ending while the benchmark
        // runs.
        alSourcei(source, AL_BUFFER, static_cast<ALint>(_buffer));
        alSourcei(source, AL_LOOPING, AL_TRUE);
      }
      alSourcePlayv(count, _sources.data());
    });
  }
  // Renders a sixtieth of a second, as long as one engine step. The call counts stereo pairs,
  // hence the half: at 48,000 Hz the buffer would have 1,600 floats, for 800 pairs. It takes the
  // device and needs no current context.
  size_t Mix() {
    alcRenderSamplesSOFT(_device.get(), _samples.data(), static_cast<ALCsizei>(_samples.size() / 2));
    return _samples.size();
  }

 private:
  /// Leaves the engine's own context as it was.
  void Use(const auto& action) {
    ALCcontext* before = alcGetCurrentContext();
    alcMakeContextCurrent(_context.get());
    action();
    alcMakeContextCurrent(before);
  }
  // Declared before `_context`, because members are destroyed in reverse order and a device must
  // be closed after its contexts are destroyed.
  Handle<ALCdevice, alcCloseDevice> _device{alcLoopbackOpenDeviceSOFT(nullptr)};
  Handle<ALCcontext, alcDestroyContext> _context;
  ALuint _buffer = 0;
  std::vector<ALuint> _sources;
  std::vector<float> _samples = std::vector<float>(2 * AudioOutput::kFrequency / 60);
};

/// A frame in which 50 sounds play.
void FiftySounds(benchmark::State& state) {
  constexpr int kCount = 50;
  const auto clip = Tone(3);
  const Ref<SceneObject> all = SceneObject::Create("all");
  for (int i = 0; i < kCount; ++i) {
    const Ref<AudioSource> source = all->AddComponent<AudioSource>();
    source->SetClip(clip);
    source->SetLoop(true);
    source->Play();
  }
  BareMixer bare(*clip, kCount);
  Compare(
      state,
      [] {
        Frame::Step(kStep);
        return Frame::Count();
      },
      [&] { return bare.Mix(); });
  DestroyNow(all);
}
BENCHMARK(FiftySounds)->UseManualTime();

// Gives every request the result of Tone(0.1), whatever its name, and keeps nothing itself, so
// there is nothing to do for a release policy.
struct OneClip : Pivra::Aud::IAudioLoader {
  std::shared_ptr<AudioClip> Load(const Text&, const Text&, bool) override { return Tone(0.1); }
  Task<std::shared_ptr<AudioClip>> LoadAsync(Text, Text, bool) override { co_return Tone(0.1); }
  void HandleReleasePolicy(const Text&, Pivra::Aud::ReleasePolicy) override {}
};

/// 10,000 short sounds, twenty at a time: what is there afterwards that wasn't there after the first few. `silent` is
/// how much of a sound's first frame had passed when it was heard.
void ShortSounds(benchmark::State& state) {
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  RegisterModule("Res");
  RegisterModule("Sys");
  Console::SetOutput([](const Console::Line&) {});  // that nobody installed those two
  const auto channel =
      Pivra::Aud::GetChannel("bench", true, std::make_shared<OneClip>(), Pivra::Aud::PlayPolicy::Multiple);
  // Steps a frame after every second sound, so 500 sounds take 250 frames. The twenty frames at
  // the end, a third of a second, start no sounds and let the last ones finish.
  const auto play = [&](int count) {
    for (int i = 0; i < count; ++i) {
      channel->Play("drop");
      if (i % 2) Frame::Step(kStep);
    }
    for (int i = 0; i < 20; ++i) Frame::Step(kStep);
  };
  // What the first sounds create and keep belongs to the baseline, not to the growth, so they play
  // before it is taken.
  play(500);
  const auto objects = Scene::FindComponents<Transform>(true).size();
  const auto bytes = mallinfo2().uordblks;
  for (auto _ : state) play(10'000);
  // Both counts are unsigned, so they become doubles before the subtraction. Otherwise 5 objects
  // after 7 would wrap to a huge number instead of giving -2.
  state.counters["objects"] =
      static_cast<double>(Scene::FindComponents<Transform>(true).size()) - static_cast<double>(objects);
  state.counters["kilobytes"] = (static_cast<double>(mallinfo2().uordblks) - static_cast<double>(bytes)) / 1024;

  // Made after the counters above are read, so that its own memory isn't in them.
  Heard heard;
  channel->Play("drop");
  heard.Run(0.02);
  // The distance to the first sample that isn't zero, turned into milliseconds: at 48,000 Hz,
  // index 480 would give 10. If all samples are zero, the result is the length of the whole
  // recording.
  const auto first = std::ranges::find_if(heard.left, [](float sample) { return sample != 0; });
  state.counters["silent_ms"] = static_cast<double>(first - heard.left.begin()) * 1000 / Heard::kFrequency;
}
BENCHMARK(ShortSounds)->Iterations(1)->Unit(benchmark::kMillisecond);

/// The longest time that a frame lasts while five minutes of stereo music are loaded, while they begin to play, and, for
/// comparison, while nothing happens for as long.
void FiveMinutes(benchmark::State& state) {
  constexpr int kSeconds = 300, kFrequency = 44100;
  TemporaryFolder folder;
  SF_INFO format{.samplerate = kFrequency, .channels = 2, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
  SNDFILE* file = sf_open((folder / "song.ogg").CString(), SFM_WRITE, &format);
  // The fixed seed gives the same noise in each run.
  std::mt19937 random(1);
  std::vector<float> second(2 * kFrequency);
  for (float& sample : second) sample = std::uniform_real_distribution<float>(-0.3f, 0.3f)(random);
  // The function counts single floats, not stereo pairs, so 88,200 of them are one second.
  for (int i = 0; i < kSeconds; ++i) sf_write_float(file, second.data(), std::ssize(second));
  // Closing writes out what the encoder still holds, so it has to come before the file is read
  // back.
  sf_close(file);
  std::ifstream written((folder / "song.ogg").String(), std::ios::binary);
  MakeArchive(folder / "songs", {{"song.ogg", Text(std::string(std::istreambuf_iterator<char>(written), {}))}}, false);

  Heard().Run(0.1);  // what only the first frames do
  AudioOutput::OpenSoundCard();
  double loadingStall = 0, playingStall = 0, idleStall = 0;
  for (auto _ : state) {
    // Opened anew in each round and outside the watch, so the opening doesn't count as a stall of
    // loading.
    const auto bundle = Bundle::Open(folder / "songs");
    const Ref<AudioSource> source = SceneObject::Create("song")->AddComponent<AudioSource>();
    Frames whileLoading, whilePlaying, whileIdle;
    const int64_t before = Frame::Count();
    Task<Value> loading;
    whileLoading.Run(
        [&] { loading = bundle->LoadAsync(TypeOf<AudioClip>(), "song.ogg"); }, [&] { return loading.IsCompleted(); });
    // The idle phase lasts as many frames as the loading did: if that went from frame 100 to 140,
    // idling ends at 180. A longer phase would have more chances of a long stall, and the two
    // couldn't be compared.
    const int64_t took = Frame::Count() - before, end = Frame::Count() + took;
    whileIdle.Run([] {}, [&] { return Frame::Count() >= end; });
    int left = 60;
    whilePlaying.Run(
        [&] {
          // Inside the watched start, so that handing over the clip counts as a stall of playing,
          // too.
          source->SetClip(loading.Result().As<std::shared_ptr<AudioClip>>());
          source->Play();
        },
        [&] { return --left == 0; });
    loadingStall = std::max(loadingStall, whileLoading.LongestStallMs());
    idleStall = std::max(idleStall, whileIdle.LongestStallMs());
    playingStall = std::max(playingStall, whilePlaying.LongestStallMs());
    DestroyNow(source->Owner());
  }
  state.counters["loading_stall_ms"] = loadingStall;
  state.counters["playing_stall_ms"] = playingStall;
  state.counters["idle_stall_ms"] = idleStall;
}
BENCHMARK(FiveMinutes)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
