/*
 * Measures what a log line costs when its level is off, when it goes to the console, and when a
 * debug build collects it too, beside spdlog. Net sets our log up once and gives a logger at the
 * level asked for; Yardstick makes its counterpart. Where lines are written, Redirected sends the
 * standard output to a file, so it has to live for as long as Compare runs.
 */
#include "host/services/log/log.h"

#include <thread>

#include <fcntl.h>
#include <spdlog/sinks/basic_file_sink.h>
#include <spdlog/sinks/stdout_sinks.h>
#include <spdlog/spdlog.h>

#include "compare.h"
#include "engine/application/app.h"
#include "engine/files/temporary_folder.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/diagnostics/logging/logger_factory.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/services/save/bootstrapper.h"
#include "support/modules.h"

/// Lines that are suppressed, and lines that are written, beside spdlog's to the same file. Both hand each console line
/// to the system at once, so that a crash loses none.
namespace Pivra {
namespace {

using namespace Engine;
using Impl::Log::Default::LogUploader;

constexpr char kText[] = "Downloaded the catalog of s12, version 1.2.0, in 250 ms";

// The folder is made at the first call and kept until the program ends, as the app's data and the
// console file stay in it from one benchmark to the next.
const TemporaryFolder& Folder() {
  static const TemporaryFolder folder;
  return folder;
}

/// The standard output goes to a file while it lives.
class Redirected {
 public:
  // The initializer of the member has already saved the old output when this body runs. The flush
  // has to come first, or text that is still in the buffer would land in the file.
  Redirected() {
    std::fflush(stdout);
    const int file = open((Folder() / "console").CString(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND, 0600);
    // From here on the standard output refers to the file by itself, so the extra descriptor can
    // be closed.
    dup2(file, STDOUT_FILENO);
    close(file);
  }
  ~Redirected() {
    dup2(_before, STDOUT_FILENO);
    close(_before);
  }

 private:
  int _before = dup(STDOUT_FILENO);
};

/// Starts the log without its collector.
std::shared_ptr<Log::ILogger> Net(Log::LogLevel level) {
  // The modules are set up once in a process. Later calls only set the levels, which differ
  // between the benchmarks.
  if (!Bootstrapper::Has("Log")) {
    App::Configure({.data = Folder().Path()});
    RegisterModule("Log", [] { Log::SetInstance(std::make_shared<Impl::Log::Default::LoggerFactory>()); });
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Impl::Save::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Impl::Cheat::Bootstrapper>());
    // Lives to the end of this block, so that what the start prints doesn't mix with the results
    // of the benchmarks.
    const Redirected quiet;
    Lumora::Nimbra::NimbraLogHandler::Initialize();
    Log::DefaultLogger();
  }
  Log::DefaultLogger()->SetLogLevel(level);
  auto logger = Log::GetLogger("Net");
  logger->SetLogLevel(level);
  return logger;
}

spdlog::logger Yardstick(spdlog::level::level_enum level) {
  spdlog::logger logger("Net", std::make_shared<spdlog::sinks::stdout_sink_mt>());
  // Prints the name and the text, as in "Net: Downloaded the catalog", without time or level.
  logger.set_pattern("%n: %v");
  logger.set_level(level);
  return logger;
}

void SuppressedByFacade(benchmark::State& state) {
  Net(Log::LogLevel::Warning);
  for (auto _ : state) Log::Info(kText);
}
BENCHMARK(SuppressedByFacade);

void SuppressedByLogger(benchmark::State& state) {
  const auto logger = Net(Log::LogLevel::Warning);
  for (auto _ : state) logger->Info(kText);
}
BENCHMARK(SuppressedByLogger);

void SuppressedBySpdlog(benchmark::State& state) {
  auto logger = Yardstick(spdlog::level::warn);
  for (auto _ : state) logger.info(kText);
}
BENCHMARK(SuppressedBySpdlog);

// Returns the number of lines, so that the functions given to Compare have a result.
template <class Write>
int Repeat(int lines, Write write) {
  for (int line = 0; line < lines; ++line) write();
  return lines;
}

void HundredWrittenBesideSpdlog(benchmark::State& state) {
  const auto ours = Net(Log::LogLevel::Info);
  auto theirs = Yardstick(spdlog::level::info);
  // Replaces the descriptor beneath stdout, so it also takes effect for the sink that was made
  // before it.
  const Redirected console;
  Compare(
      state, [&] { return Repeat(100, [&] { ours->Info(kText); }); },
      [&] { return Repeat(100, [&] { theirs.info(kText); }); });
}
BENCHMARK(HundredWrittenBesideSpdlog)->UseManualTime();

/// A debug build's lines go to the console, and as entries to a second file. Only ours take a stack, on the main thread.
void ThousandCollectedBesideSpdlog(benchmark::State& state, bool takesStacks) {
  const auto ours = Net(Log::LogLevel::Info);
  const Redirected console;
  setenv("NIMBRA_LOG_SERVER", "http://localhost:9996/", true);
  // Has to follow the call of Net, which configures the app without the debug flag when it is the
  // first.
  App::Configure({.data = Folder().Path(), .isDebugBuild = true});
  LogUploader::Initialize();
  auto theirs = Yardstick(spdlog::level::info);
  theirs.sinks().push_back(std::make_shared<spdlog::sinks::basic_file_sink_mt>((Folder() / "entries").String()));
  // Changes this sink alone. The console's keeps the pattern that Yardstick gave it.
  theirs.sinks().back()->set_pattern("| %Y-%m-%d %H:%M:%S | %n | %L |\n%v\n\n");

  // The flush belongs to the measured run, so that lines which are still waiting count too. The
  // worker is joined before it, so all 1000 lines have been handed over by then. Both sides pay
  // for starting the thread.
  auto run = [&](auto write, auto flush) {
    if (takesStacks) Repeat(1000, write);
    else std::thread([&] { Repeat(1000, write); }).join();
    flush();
    return 1000;
  };
  Compare(
      state, [&] { return run([&] { ours->Info(kText); }, &LogUploader::Flush); },
      [&] { return run([&] { theirs.info(kText); }, [&] { theirs.flush(); }); });
}
BENCHMARK_CAPTURE(ThousandCollectedBesideSpdlog, OnAWorker, false)->UseManualTime();
BENCHMARK_CAPTURE(ThousandCollectedBesideSpdlog, WithStacks, true)->UseManualTime();

}  // namespace
}  // namespace Pivra
