#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include "compare.h"
#include "engine/content/bundle.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/graphics.h"
#include "frames.h"
#include "support/make_archive.h"

/// The memory of pictures. Without a graphics card the device's memory is the process's own, too.
namespace Engine {
namespace {

/// What this process alone has in memory, in megabytes.
double PrivateMemory() {
  std::ifstream sums("/proc/self/smaps_rollup");
  double kilobytes = 0;
  for (std::string word; sums >> word;) {
    if (word == "Private_Dirty:") sums >> kilobytes;
  }
  return kilobytes / 1000;
}

/// The memory that `make` adds, in a process of its own that has already drawn something.
template <class Make>
double MemoryFor(Make make) {
  int ends[2];
  if (pipe(ends) != 0) return 0;
  if (const pid_t child = fork(); child > 0) {
    double megabytes = 0;
    if (read(ends[0], &megabytes, sizeof megabytes) < 0) megabytes = 0;
    waitpid(child, nullptr, 0);
    close(ends[0]);
    close(ends[1]);
    return megabytes;
  }
  const auto target = std::make_shared<RenderTexture>(64, 64);
  const auto draw = [&](const std::shared_ptr<Texture>& texture) {
    Graphics::Blit(texture, target);
    Texture(64, 64).ReadTarget({0, 0, 64, 64}, 0, 0);  // waits until it is drawn
  };
  draw(std::make_shared<Texture>(64, 64));
  const double before = PrivateMemory();
  const auto made = make();
  for (const auto& texture : made) draw(texture);
  malloc_trim(0);  // as the app does between scenes
  const double megabytes = PrivateMemory() - before;
  _exit(write(ends[1], &megabytes, sizeof megabytes) < 0);
}

constexpr int32_t kSide = 2048, kCount = 12;

/// A bundle with large pictures.
struct Pictures {
  Pictures() {
    Texture picture(kSide, kSide);
    for (int32_t y = 0; y < kSide; ++y) {
      for (int32_t x = 0; x < kSide; ++x)
        picture.SetPixel(x, y, {.r = float(x) / kSide, .g = float(x * y % 7) / 7, .a = 1});
    }
    const Text file = ViewOf(picture.ToPng());
    std::vector<std::pair<Text, Text>> files;
    for (int32_t i = 0; i < kCount; ++i) files.emplace_back(fmt::format("{}.png", i), file);
    MakeArchive(folder / "pictures.bundle", files);
  }

  /// Loads all while frames run.
  std::vector<std::shared_ptr<Texture>> Load(Frames& frames) const {
    const auto bundle = Bundle::Open(folder / "pictures.bundle");
    std::vector<Task<Value>> loads;
    frames.Run(
        [&] {
          for (int32_t i = 0; i < kCount; ++i)
            loads.push_back(bundle->LoadAsync(TypeOf<Texture>(), fmt::format("{}.png", i)));
        },
        [&] { return std::ranges::all_of(loads, &Task<Value>::IsCompleted); });
    std::vector<std::shared_ptr<Texture>> textures;
    for (const Task<Value>& load : loads) textures.push_back(load.Result().As<std::shared_ptr<Texture>>());
    return textures;
  }

  TemporaryFolder folder;
};

/// `ratio` compares the memory of the pictures with that of bare textures on the device; the limit is 1.1.
void MemoryOfPictures(benchmark::State& state) {
  const Pictures pictures;
  double own = 0, bare = 0;
  for (auto _ : state) {
    bare = MemoryFor([] {
      std::vector<std::shared_ptr<RenderTexture>> textures;
      for (int32_t i = 0; i < kCount; ++i) {
        textures.push_back(std::make_shared<RenderTexture>(
            RenderTextureSettings{.width = kSide, .height = kSide, .mipCount = 12, .makesMipmaps = true}));
        RenderTexture::SetActive(textures.back());
        DrawNow::Clear(false, true, {1, 1, 1, 1});
      }
      return textures;
    });
    own = MemoryFor([&] {
      Frames frames;
      return pictures.Load(frames);
    });
  }
  state.counters["megabytes"] = own;
  state.counters["ratio"] = own / bare;
}
BENCHMARK(MemoryOfPictures)->Iterations(1)->Unit(benchmark::kMillisecond);

/// How long the main thread works at a stretch while the pictures come, and to draw all of them for the first time.
void PicturesComeIntoView(benchmark::State& state) {
  const Pictures pictures;
  const auto target = std::make_shared<RenderTexture>(64, 64);
  Graphics::Blit(std::make_shared<Texture>(64, 64), target);
  Frames frames;
  double drawing = 0;
  for (auto _ : state) {
    const auto textures = pictures.Load(frames);
    const double begin = Clock::Milliseconds();
    for (const auto& texture : textures) Graphics::Blit(texture, target);
    drawing = std::max(drawing, Clock::Milliseconds() - begin);
  }
  state.counters["longest_stall_ms"] = frames.LongestStallMs();
  state.counters["first_drawing_ms"] = drawing;
}
BENCHMARK(PicturesComeIntoView)->Iterations(3)->Unit(benchmark::kMillisecond);

/// A dot on a large picture with all its smaller versions, beside one on a picture that has none.
void PaintedDot(benchmark::State& state) {
  const auto paintOn = [](bool hasMipmaps) {
    const auto picture = std::make_shared<Texture>(kSide, kSide, PixelFormat::RGBA8, hasMipmaps);
    picture->Storage();
    return [picture, place = 0]() mutable {
      place = (place + 37) % kSide;
      picture->SetPixel(place, place, Color::White());
      picture->Apply();
      return &picture->Storage();
    };
  };
  Compare(state, paintOn(true), paintOn(false));
}
BENCHMARK(PaintedDot)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
