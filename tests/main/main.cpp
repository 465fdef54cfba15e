#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/program_thread.h"
#include "engine/core/types.h"
#include "main/leaks.h"
#include "main/libraries.h"

namespace ProgramThread = Engine::ProgramThread;

/// Every test runs in a process of its own, forked from one that has run nothing but static initialisers. So each
/// finds all static state as a new program has it, whatever ran before: no test resets anything, and any order is fine.
/// Only for a debugger does a single one run in the first process.
namespace {

/// What the usual printer says of a test, without its frame of counts: those are the parent's to tell.
class TestPrinter : public testing::EmptyTestEventListener {
 public:
  explicit TestPrinter(testing::TestEventListener* usual) : _usual(usual) {}

  void OnTestStart(const testing::TestInfo& test) override { _usual->OnTestStart(test); }
  void OnTestPartResult(const testing::TestPartResult& result) override { _usual->OnTestPartResult(result); }
  void OnTestEnd(const testing::TestInfo& test) override { _usual->OnTestEnd(test); }

 private:
  std::unique_ptr<testing::TestEventListener> _usual;
};

/// The tests that the options and the shard leave. GoogleTest settles that on its way to listing them.
std::vector<std::string> ChosenTests() {
  std::fflush(stdout);
  const int output = dup(STDOUT_FILENO);
  if (!std::freopen("/dev/null", "w", stdout)) std::abort();
  GTEST_FLAG_SET(list_tests, true);
  (void)RUN_ALL_TESTS();
  GTEST_FLAG_SET(list_tests, false);
  std::fflush(stdout);
  dup2(output, STDOUT_FILENO);
  close(output);

  std::vector<std::string> names;
  const testing::UnitTest& all = *testing::UnitTest::GetInstance();
  for (int i = 0; i < all.total_test_suite_count(); ++i) {
    const testing::TestSuite& suite = *all.GetTestSuite(i);
    for (int j = 0; j < suite.total_test_count(); ++j) {
      const testing::TestInfo& test = *suite.GetTestInfo(j);
      if (test.should_run()) names.push_back(std::string(suite.name()) + "." + test.name());
    }
  }
  return names;
}

/// How a test's process ends when all went well. A program that ends itself early says 0.
enum Outcome { kSkipped = 77, kPassed = 78 };
/// In seconds. Only a test that hangs takes so long, however busy the machine is.
constexpr unsigned kLimit = 30 * 60;

[[noreturn]] void RunHere(const std::string& name) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  alarm(kLimit);
  GTEST_FLAG_SET(filter, name);
  unsetenv("GTEST_TOTAL_SHARDS");
  unsetenv("GTEST_SHARD_INDEX");
  testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();
  listeners.Append(new TestPrinter(listeners.Release(listeners.default_result_printer())));
  Leaks::Begin();
  const int code = RUN_ALL_TESTS();
  Libraries::Tell();
  const bool isSkipped = testing::UnitTest::GetInstance()->skipped_test_count() > 0;
  ProgramThread::End(code != 0 ? code : isSkipped ? kSkipped : kPassed);
}

/// In each new process, the address sanitizer's `fork` would go through four megabytes to unlock what nobody has locked.
pid_t Fork() { return __has_feature(thread_sanitizer) ? fork() : _Fork(); }

/// Several tests at a time, each with its output in a file of its own until it ends.
class Runs {
 public:
  void Start(const std::string& name) {
    while (_running.size() >= (IsProcessorFree() ? kMost : kLeast)) FinishOne();
    std::fflush(nullptr);
    const int output = memfd_create("output", MFD_CLOEXEC);
    const pid_t child = Fork();
    if (child == 0) {
      dup2(output, STDOUT_FILENO);
      dup2(output, STDERR_FILENO);
      RunHere(name);
    }
    _running[child] = {name, output};
  }

  void Finish() {
    while (!_running.empty()) FinishOne();
  }
  const std::vector<std::string>& Failed() const { return _failed; }
  const std::vector<std::string>& Skipped() const { return _skipped; }

 private:
  struct Run {
    std::string name;
    int output;
  };
  static constexpr size_t kLeast = 2, kMost = 8;  // cmake/Nimbra.cmake tells ctest of two

  /// Whether a processor has nothing to do. Other programs run beside this one, and many tests only wait.
  static bool IsProcessorFree() {
    size_t active = 0;
    std::ifstream load("/proc/loadavg");
    load.ignore(100, ' ').ignore(100, ' ').ignore(100, ' ') >> active;
    return active <= std::thread::hardware_concurrency();
  }

  void FinishOne() {
    int status = 0;
    const auto run = _running.extract(wait(&status)).mapped();
    char block[4096];
    for (off_t at = 0, count; (count = pread(run.output, block, sizeof block, at)) > 0; at += count) {
      std::fwrite(block, 1, static_cast<size_t>(count), stdout);
    }
    close(run.output);
    Libraries::Load();
    if (WIFSIGNALED(status)) std::printf("%s was ended: %s\n", run.name.c_str(), strsignal(WTERMSIG(status)));
    const int code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    if (code == 0) std::printf("%s has ended the program.\n", run.name.c_str());
    if (code == kSkipped) _skipped.push_back(run.name);
    else if (code != kPassed) _failed.push_back(run.name);
  }

  std::map<pid_t, Run> _running;
  std::vector<std::string> _failed, _skipped;
};

}  // namespace

int main(int count, char** arguments) {
  unsetenv("LD_BIND_NOW");  // it was meant for this program, not for all that tests start
  testing::InitGoogleTest(&count, arguments);
  if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();
  const std::vector<std::string> names = ChosenTests();
  // A death test may begin the program anew, and then reads how it ends.
  const bool isDebugged = GTEST_FLAG_GET(break_on_failure), isAnew = !GTEST_FLAG_GET(internal_run_death_test).empty();
  if (names.size() == 1 && (isDebugged || isAnew)) {
    if (!isDebugged) alarm(kLimit);  // who looks for a fault by hand takes longer
    Leaks::Begin();
    ProgramThread::End(RUN_ALL_TESTS());
  }

  if (isatty(STDOUT_FILENO) && GTEST_FLAG_GET(color) == "auto") GTEST_FLAG_SET(color, "yes");
  Engine::Types::Find("");  // puts all types in order, which each test would do anew
  Libraries::Begin();
  Runs runs;
  for (const std::string& name : names) runs.Start(name);
  runs.Finish();
  std::printf("[  PASSED  ] %zu tests.\n", names.size() - runs.Failed().size() - runs.Skipped().size());
  for (const std::string& name : runs.Skipped()) std::printf("[  SKIPPED ] %s\n", name.c_str());
  if (!runs.Failed().empty()) std::printf("[  FAILED  ] %zu tests, listed below:\n", runs.Failed().size());
  for (const std::string& name : runs.Failed()) std::printf("[  FAILED  ] %s\n", name.c_str());
  return !runs.Failed().empty();
}
