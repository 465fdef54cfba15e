#include <ctime>
#include <fstream>
#include <thread>

#include <sys/resource.h>

#include "compare.h"
#include "engine/scene/scene.h"
#include "engine/tasks/manual_clock.h"
#include "engine/video/video_decoder.h"
#include "engine/video/video_player.h"
#include "frames.h"
#include "support/film.h"
#include "support/heard.h"

/// What films cost, beside the program of the library that decodes them.
namespace Engine {
namespace {

constexpr float kStep = 1 / 60.f;

std::string Large() {
  return Film("--pictures 250 --size 1280x720 --more '-vf noise=alls=20:allf=t -maxrate 4M -bufsize 4M'");
}

double CpuSeconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}
double CpuSecondsOfChildren() {
  rusage usage;
  getrusage(RUSAGE_CHILDREN, &usage);
  const auto seconds = [](const timeval& time) {
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) * 1e-6;
  };
  return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

/// The processors' time that `ffmpeg` takes to decode a film to nothing.
double YardstickSeconds(const std::string& film, const char* options) {
  const double start = CpuSecondsOfChildren();
  const std::string command = fmt::format("ffmpeg -v error -threads 4 {} -i {} -f null -", options, film);
  if (std::system(command.c_str()) != 0) throw std::runtime_error(command + " failed");
  return CpuSecondsOfChildren() - start;
}

/// Ten seconds in 1280 by 720. `ratio` compares the processors' time, ours over that of `ffmpeg` without its start.
void Decode(benchmark::State& state) {
  const std::string film = Large();
  std::vector<double> own, other;
  for (auto _ : state) {
    other.push_back(YardstickSeconds(film, "") - YardstickSeconds(film, "-t 0.04"));
    const double start = CpuSeconds(CLOCK_PROCESS_CPUTIME_ID);
    VideoDecoder decoder(film);
    decoder.Info(true);
    for (const VideoPicture* next = decoder.Next(true); next->round == 0; next = decoder.Next(true)) {
      const double time = decoder.Take().time;
      for (const VideoSound* sound; (sound = decoder.NextSound(0, false)) && sound->time < time;) decoder.DropSound(0);
    }
    own.push_back(CpuSeconds(CLOCK_PROCESS_CPUTIME_ID) - start);
    state.SetIterationTime(own.back());
  }
  state.counters["ratio"] = Median(own) / Median(other);
}
BENCHMARK(Decode)->UseManualTime()->Iterations(7)->Unit(benchmark::kMillisecond);

Ref<VideoPlayer> Add(const std::string& film) {
  const Ref<VideoPlayer> player = SceneObject::Create("Film")->AddComponent<VideoPlayer>();
  player->SetSource(film);
  player->playOnCreate = false;
  player->loop = true;
  return player;
}

/// The main thread's work in a frame, in real time, while a film of 1280 by 720 plays that no camera shows.
void FrameWithAFilm(benchmark::State& state) {
  const Ref<VideoPlayer> player = Add(Large());
  player->Play();
  for (auto next = steady_clock::now(); player->Frame() < 5; std::this_thread::sleep_until(next += kFrame)) {
    Frame::Step(kStep);
  }
  double most = 0, processor = 0;
  auto next = steady_clock::now();
  for (auto _ : state) {
    std::this_thread::sleep_until(next += kFrame);
    const double start = Clock::Seconds(), startOfWork = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
    Frame::Step(kStep);
    processor += CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - startOfWork;
    const double seconds = Clock::Seconds() - start;
    most = std::max(most, seconds);
    state.SetIterationTime(seconds);
  }
  state.counters["longest_ms"] = most * 1000;
  state.counters["processor_ms"] = processor * 1000 / static_cast<double>(state.iterations());
  DestroyNow(player->Owner());
}
BENCHMARK(FrameWithAFilm)->UseManualTime()->Iterations(600)->Unit(benchmark::kMillisecond);

/// Five minutes of a film that beeps each second: how far picture and sound are ever apart.
void FiveMinutes(benchmark::State& state) {
  const std::string film = Film("--pictures 9000 --rate 30 --size 64x32 --beeps");
  double most = 0;
  int beeps = 0;
  for (auto _ : state) {
    const ManualClock clock;
    Heard heard;
    const Ref<VideoPlayer> player = Add(film);
    player->Play();
    for (bool wasLoud = true; player->Frame() < 8990;) {
      const auto& samples = heard.Run(kStep, kStep).left;
      const auto first = std::ranges::find_if(samples, [](float sample) { return std::abs(sample) > 0.05f; });
      if (first != samples.end() && !wasLoud) {
        const double time = player->Time() - kStep + static_cast<double>(first - samples.begin()) / Heard::kFrequency;
        most = std::max(most, std::abs(time - std::round(time)));
        ++beeps;
      }
      wasLoud = first != samples.end();
    }
    DestroyNow(player->Owner());
  }
  state.counters["apart_ms"] = most * 1000;
  state.counters["beeps"] = beeps;
}
BENCHMARK(FiveMinutes)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Ten films one after another, in real time, each prepared while the one before it plays: how many frames show none of
/// their pictures, and how long the last picture of one film and the first of the next stay at most. 40 ms are right, and
/// so 2 or 3 frames of 17 ms. A busy machine makes the frames themselves longer.
void FilmsThatMeet(benchmark::State& state) {
  Screen::SetSize(640, 360);
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  int black = 0, ended = 0, most = 0;
  double longest = 0;
  for (auto _ : state) {
    Ref<VideoPlayer> now = Add(Film("--pictures 25 --size 640x360")), then;
    const auto prepareNext = [&] {
      then = Add(Film("--pictures 25 --size 640x360"));
      then->Prepare();
    };
    const std::function<void()> begin = [&] {
      now->loop = false;
      now->camera = camera;
      now->LoopPointReached += [&](Ref<VideoPlayer> last) {
        ++ended;
        Destroy(last->Owner());
        now = then;
        begin();
        prepareNext();
      };
      now->Play();
    };
    begin();
    prepareNext();
    while (now->Frame() < 1) Frame::Step(kStep);
    auto next = steady_clock::now();
    int64_t shown = -1;
    double since = Clock::Seconds();
    int frames = 0;
    while (ended < 10) {
      std::this_thread::sleep_until(next += kFrame);
      Frame::Step(kStep);
      const int64_t seen = NumberSeen();
      black += seen < 0;
      const double time = Clock::Seconds();
      ++frames;
      if (seen == shown) continue;
      if (shown == 0 || shown == 24) {
        longest = std::max(longest, time - since);
        most = std::max(most, frames);
      }
      shown = seen;
      frames = 0;
      since = time;
    }
    DestroyNow(now->Owner());
    DestroyNow(then->Owner());
  }
  DestroyNow(camera->Owner());
  state.counters["black"] = black;
  state.counters["longest_ms"] = longest * 1000;
  state.counters["longest_frames"] = most;
}
BENCHMARK(FilmsThatMeet)->Iterations(1)->Unit(benchmark::kMillisecond);

double ResidentMb() {
  std::ifstream status("/proc/self/status");
  for (std::string word; status >> word && word != "VmRSS:";) continue;
  double kilobytes = 0;
  status >> kilobytes;
  return kilobytes / 1024;
}

/// Fifty films, each played for a second: what is left of the last forty.
void FiftyFilms(benchmark::State& state) {
  const ManualClock clock;
  double before = 0;
  for (auto _ : state) {
    for (int i = 0; i < 50; ++i) {
      const Ref<VideoPlayer> player = Add(Large());
      player->Play();
      for (int frame = 0; frame < 30; ++frame) Frame::Step(kStep);
      DestroyNow(player->Owner());
      if (i == 9) before = ResidentMb();
    }
  }
  state.counters["left_mb"] = ResidentMb() - before;
}
BENCHMARK(FiftyFilms)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
