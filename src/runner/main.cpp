/*
 * Runs an assembly's Main in a fresh domain, or only checks it, and turns the outcome into the
 * exit code of the process. `Run` sets up the host's services first, then the flusher, then the
 * domain, so they are torn down the other way round and the data folder goes last. A check gives 1
 * when it finds faults. An assembly that can't be loaded gives 2, and an exception that escapes
 * Main gives 1.
 */
#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include <unistd.h>

#include "engine/application/app.h"
#include "engine/core/fault_trace.h"
#include "engine/core/program_thread.h"
#include "engine/files/files.h"
#include "engine/hot/domain.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/launch/app_startup.h"
#include "host/launch/startup/pivra_bootstrapper.h"
#include "shell/device_shell.h"

using namespace Engine;

namespace {

constexpr const char* kUsage = R"(nimbra-hot [--check] FILE.dll [arguments]

  Runs the assembly's Main in a fresh domain, and ends with its exit code.
  --check   runs nothing, and lists what the assembly uses that the interpreter lacks or refuses
)";

Hot::Options OnStandardStreams() {
  return {.heapLimit = size_t{4} << 30,
          .allowsAllDelegates = true,
          .isConsoleProgram = true,
          .output = [](std::string_view text) { std::fwrite(text.data(), 1, text.size(), stdout); },
          .errorOutput =
              [](std::string_view text) {
                // Standard output is buffered and errors aren't, so without this an error would
                // appear before text that was written earlier.
                std::fflush(stdout);
                std::fwrite(text.data(), 1, text.size(), stderr);
              },
          .input = []() -> Text {
            // A prompt such as "Name: " has no line end, and must be seen before the program waits
            // for the answer.
            std::fflush(stdout);
            std::string line;
            if (!std::getline(std::cin, line)) return nullptr;
            if (line.ends_with('\r')) line.pop_back();
            return line;
          }};
}

/// Shows what a program has written soon, even when it draws a line piece by piece, waits, or never ends. Writing each
/// piece at once would take most of the time of a program that prints much.
struct Flusher {
  // The destructor of the jthread asks for the stop and joins. The wait takes the stop token, so
  // it ends at once instead of after its 20 ms.
  std::jthread thread{[](std::stop_token stop) {
    std::mutex mutex;
    std::condition_variable_any ended;
    for (std::unique_lock lock(mutex); !stop.stop_requested(); std::fflush(stdout)) {
      ended.wait_for(lock, stop, std::chrono::milliseconds(20), [] { return false; });
    }
  }};
};

/// The host's services, with a data folder that lasts as long as the run.
class Host {
 public:
  Host() {
    if (mkdtemp(_data)) App::Configure({.data = _data});
    // Only now, because `End` removes the folder whose name `mkdtemp` has just filled in.
    for (int signal : {SIGINT, SIGTERM, SIGHUP, SIGPIPE}) std::signal(signal, &End);
    Console::SetOutput([](const Console::Line& line) {  // the output is the program's, not that of our start
      if (line.level != Console::Level::Info) Console::Print(line);
    });
    Native::Install(std::make_shared<Shell::DeviceShell>());
    Lumora::Nimbra::NimbraLogHandler::Initialize();
    AppStartup::RegisterServices();
    Pivra::Impl::PivraBootstrapper::InitializeCaching();
    Console::SetOutput(nullptr);
  }
  Host(const Host&) = delete;
  ~Host() {
    std::error_code ignored;
    std::filesystem::remove_all(_data, ignored);
  }

 private:
  /// A handler can only take away an empty folder, but that is what nearly every run has.
  static void End(int signal) {
    // `rmdir` may be called in a signal handler, while `remove_all` allocates and may not. Raising
    // the signal again with its default action lets the parent process see what ended this one.
    rmdir(_data);
    std::signal(signal, SIG_DFL);
    std::raise(signal);
  }

  // Writable, since `mkdtemp` replaces the X's in place, and static, since a signal handler has no
  // object.
  static inline char _data[] = "/tmp/nimbra-hot-XXXXXX";
};

int Check(Hot::Domain& domain) {
  const std::vector<Text> faults = domain.Check();
  for (const Text& fault : faults) fmt::print("{}\n", fault);
  return faults.empty() ? 0 : 1;
}

int Run(const std::vector<Text>& arguments, bool checks) {
  const Host host;
  const Flusher flusher;
  Hot::Domain domain(OnStandardStreams());
  try {
    domain.Load(ViewOf(Files::ReadAll(arguments[0])));
  } catch (const Exception& error) {
    fmt::print(stderr, "{}: {}\n", arguments[0], error.Message());
    return 2;
  }
  try {
    // Main doesn't get the file's name: "a.dll x y" passes "x" and "y".
    return checks ? Check(domain) : domain.RunMain(std::span(arguments).subspan(1));
  } catch (const Exception& error) {
    std::fflush(stdout);
    fmt::print(stderr, "Unhandled exception. {}\n", error.ToText());
    return 1;
  }
}

}  // namespace

int main(int count, char** given) {
  ProgramThread::Begin();
  TraceFaults();
  std::vector<Text> arguments(given + 1, given + count);
  const bool checks = !arguments.empty() && arguments[0] == "--check";
  if (checks) arguments.erase(arguments.begin());
  if (arguments.empty() || arguments[0] == "--help") {
    std::cerr << kUsage;
    return 2;
  }
  int code = Run(arguments, checks);
  // The flush finds an error in the last piece, and `ferror` remembers those of earlier writes. A
  // code other than 0 from the run is kept.
  if (std::fflush(stdout) != 0 || std::ferror(stdout)) {
    std::cerr << "The program's output couldn't be written.\n";
    code = code ? code : 2;
  }
  ProgramThread::End(code);
}
