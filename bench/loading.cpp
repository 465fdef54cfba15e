#include <benchmark/benchmark.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/files/temporary_folder.h"
#include "engine/ui/graphic.h"
#include "frames.h"
#include "host/assets/loaders/loader_queue.h"
#include "host/assets/loaders/url_loader.h"
#include "host/net/cache/items/default_cache_item_factory.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/services/fidi/bootstrapper.h"
#include "support/web_server.h"

/// Pictures that come into a list while frames run at 60 Hz.
namespace Lumora::Nimbra::Loaders {
namespace {

using namespace Engine;

Text PictureFile(int32_t side) {
  Texture picture(side, side);
  for (int32_t y = 0; y < side; ++y) {
    for (int32_t x = 0; x < side; ++x)
      picture.SetPixel(x, y, {.r = float(x) / float(side), .g = float(x * y % 7) / 7, .b = 1, .a = 1});
  }
  return ViewOf(picture.ToPng());
}

/// The processor time of this thread, which other programs on the machine don't change.
double ThreadMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1000 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// `longest_work_ms` is the most that the main thread works at a stretch. Nothing is drawn: where there is no graphics card,
/// that takes longer than all else. `textures_left` counts those that are still there when the list has gone.
void TwoHundredPictures(benchmark::State& state) {
  constexpr int kPictures = 200;
  static const TemporaryFolder data;
  App::Configure({.data = data.Path()});
  Pivra::Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Pivra::Impl::FiDi::Bootstrapper>());
  Caching::NimbraCaching::Intiailize(std::make_shared<Caching::DefaultCacheItemFactory>());
  WebServer server;
  server.Script("/picture", [file = PictureFile(256)](const auto&) { return WebServer::Answer{.body = file}; });

  Frames frames;
  size_t left = 0;
  double longest = 0;
  for (int run = 0; auto _ : state) {
    const Ref<SceneObject> list = SceneObject::Create("List");
    Frame::Step(1 / 60.f);
    const auto queue = std::make_shared<BasicLoaderQueue>();
    queue->MaxConcurrentCount = 5;
    std::vector<Ref<UrlLoader>> loaders;
    for (int i = 0; i < kPictures; ++i) {
      const Ref<SceneObject> cell = SceneObject::Create("Cell");
      cell->SetParent(list, false);
      cell->AddComponent<UiTransform>()->SetAnchoredPosition({float(i % 20) * 60 - 570, float(i / 20) * 60 - 270});
      loaders.push_back(cell->AddComponent<UrlLoader>());
      loaders.back()->loadType = LoaderUtil::LoadType::Texture;
      loaders.back()->options->fillMode = LoaderUtil::FillMode::Fit;
      loaders.back()->url = server.Url(fmt::format("/picture?{}.{}", run, i));
      loaders.back()->Queue = queue;
    }
    ++run;
    double before = ThreadMilliseconds();
    frames.Run(
        [&] {
          for (const auto& loader : loaders) loader->Load();
        },
        [&] {  // asked after each frame
          const double now = ThreadMilliseconds();
          longest = std::max(longest, now - before);
          before = now;
          return std::ranges::all_of(loaders, [](const auto& loader) { return loader->IsDone; });
        });
    std::vector<std::weak_ptr<Object>> textures;
    for (const auto& loader : loaders) {
      const Ref<RawImage> image = loader->Owner()->GetComponentInChildren<RawImage>();
      if (!image) return state.SkipWithError(loader->Exception ? loader->Exception->what() : "no picture");
      textures.push_back(image->GetTexture());
    }
    Destroy(list);
    Frame::Step(1 / 60.f);
    left += static_cast<size_t>(std::ranges::count_if(textures, [](const auto& each) { return !each.expired(); }));
  }
  state.counters["longest_work_ms"] = longest;
  state.counters["textures_left"] = static_cast<double>(left);
}
BENCHMARK(TwoHundredPictures)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Lumora::Nimbra::Loaders
