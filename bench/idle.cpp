#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

/// What the app costs while nobody plays. Run it from the checkout.
///
/// - `paused`: how often a second the app wakes the processor while it is in the background. The limit is 10.
/// - `shelf`: the seconds of the processor that a shelf needs each second while nobody touches it, without the threads of the
///   graphics driver. The limit is 0.01.
namespace {

struct Use {
  double wakes = 0;
  double seconds = 0;  // of the processor
};

/// Of all threads, except those of the software renderer, whose work a graphics chip does.
Use UseOf(pid_t process) {
  Use use;
  for (const auto& thread : std::filesystem::directory_iterator("/proc/" + std::to_string(process) + "/task")) {
    std::string name, word;
    std::getline(std::ifstream(thread.path() / "comm"), name);
    if (name.starts_with("llvmpipe")) continue;
    std::ifstream status(thread.path() / "status"), schedule(thread.path() / "schedstat");
    while (status >> word && word != "voluntary_ctxt_switches:") continue;
    double wakes = 0, nanoseconds = 0;
    status >> wakes;
    schedule >> nanoseconds;
    use.wakes += wakes;
    use.seconds += nanoseconds * 1e-9;
  }
  return use;
}

/// Runs the app until its shelf has come to rest, and measures what it uses during a command of its script.
void Measure(benchmark::State& state, const char* command, double Use::* what) {
  if (std::system("mkdir -p build/play && printf 'see Shelf\nwait 1\nquit\n' > build/play/once && "
                  "tools/play.sh build/release build/play --data build/play/bench --script build/play/once >&2") != 0) {
    return state.SkipWithError("The samples can't be played.");
  }
  const std::filesystem::path ready = "build/play/ready.png";
  std::filesystem::remove(ready);
  std::ofstream("build/play/script") << "see Shelf\nwait 8\nscreenshot " << ready.string() << "\n"
                                     << command << "\nquit\n";
  const pid_t app = fork();
  if (app == 0) {
    setenv("ALSOFT_DRIVERS", "null", true);  // a sound card that nobody hears
    setenv("PULSE_SERVER", "none", true);
    if (!std::freopen("build/play/log", "w", stdout) || dup2(STDOUT_FILENO, STDERR_FILENO) < 0) _exit(126);
    execl("build/release/bin/nimbra-app", "nimbra-app", "--package", "build/play/samples/app.apk", "--data",
          "build/play/bench", "--script", "build/play/script", nullptr);
    _exit(127);
  }
  while (!std::filesystem::exists(ready) && waitpid(app, nullptr, WNOHANG) == 0) usleep(10'000);
  for (auto _ : state) {
    constexpr unsigned kSeconds = 10;
    sleep(1);
    const Use before = UseOf(app);
    sleep(kSeconds);
    state.counters["a_second"] = (UseOf(app).*what - before.*what) / kSeconds;
  }
  kill(app, SIGTERM);
  waitpid(app, nullptr, 0);
}
BENCHMARK_CAPTURE(Measure, paused, "pause 100", &Use::wakes)->Iterations(1);
BENCHMARK_CAPTURE(Measure, shelf, "wait 100", &Use::seconds)->Iterations(1);

}  // namespace
