#include <chrono>
#include <cstdio>
#include <string>

#include <benchmark/benchmark.h>

/// The app from the start of its process until its own start is through, beside what the system needs to load the
/// program and its libraries. Run from the checkout, after `./nimbra run` or `./nimbra bench` has packed the content.
namespace {

constexpr const char* kLoad = "exec build/release/bin/nimbra-app 2>&1";  // says how to use it, and ends
constexpr const char* kStart =
    "exec build/release/bin/nimbra-app --package build/package/base.apk --data build/package/data --frames 0 --debug";

/// Measures until the program says `last`.
void Process(benchmark::State& state, const char* command, const std::string& last) {
  for (auto _ : state) {
    const auto begin = std::chrono::steady_clock::now();
    FILE* output = popen(command, "r");
    char line[4096];
    bool isThrough = false;
    while (!isThrough && fgets(line, sizeof line, output)) isThrough = std::string(line).starts_with(last);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    while (fgets(line, sizeof line, output)) continue;
    pclose(output);
    if (!isThrough) return state.SkipWithError("The app didn't start.");
  }
}
BENCHMARK_CAPTURE(Process, load, kLoad, "--package")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Process, start, kStart, "AppStartup处理完毕")->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
