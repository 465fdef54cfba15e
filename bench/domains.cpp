#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/core/clock.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/launch/adaptors/app_main_app_domain_initializer.h"
#include "support/csharp.h"

/// Measures how long a game's code takes from the bytes of its assembly to a domain that can be started. Run it from the
/// checkout.
namespace Brannock {
namespace {

/// Loads an assembly and registers everything that the layer needs in its domain. The limit is 3 ms. `unload_ms` is the
/// time until all of it is gone again.
void Prepare(benchmark::State& state) {
  const std::string game = CompileGuestFiles(
      "-r:System.Numerics "
      "content/hotfix/*.cs content/hotfix/Brannock/*.cs content/samples/hello/*.cs");
  Engine::Console::SetOutput([](const Engine::Console::Line&) {});
  HalvStartup::Configure([](const HalvStartup::IOCShellPtr& ioc) {
    using Set = HalvStartupConfigureExtensions;
    Set::SetAppDomainInitializer(ioc, std::make_shared<App::Main::AppMainAppDomainInitializer>());
  });
  HalvStartup::Run(std::make_shared<HalvConfig>()).Wait();
  std::vector<double> unloads;
  for (auto _ : state) {
    const double start = Engine::Clock::Seconds();
    const HalvDomainPtr domain = HalvDomain::RegisterAppDomain("game", Engine::BytesOf(game));
    state.SetIterationTime(Engine::Clock::Seconds() - start);
    const double end = Engine::Clock::Seconds();
    HalvDomain::UnRegisterAppDomain(domain);
    unloads.push_back(Engine::Clock::Seconds() - end);
  }
  state.counters["unload_ms"] = 1000 * Median(unloads);
}
BENCHMARK(Prepare)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Brannock
