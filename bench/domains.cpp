#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/core/clock.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/startup/halv_startup.h"
#include "support/csharp.h"

/// A game's code on its way from the bytes of its assembly to the point where it can be started. Run from the checkout.
namespace Brannock {
namespace {

/// With everything that the host registers in a domain; it is to take less than 3 ms. `unload` is the way back.
void Prepare(benchmark::State& state) {
  const std::string game = CompileFiles(
      "-target:library -r:System.Numerics -r:build/release/Nimbra.Reference.dll "
      "content/hotfix/*.cs content/hotfix/Brannock/*.cs content/samples/hello/*.cs");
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
