#include <thread>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

int32_t ProcessorCount() { return static_cast<int32_t>(std::max(std::thread::hardware_concurrency(), 1u)); }

StringObject* StackTrace(Thread& thread) { return ToString(*thread.runtime.heap, StackText(thread)); }

int32_t ExitCode(Thread& thread) { return thread.runtime.exitCode; }

void SetExitCode(Thread& thread, int32_t code) { thread.runtime.exitCode = code; }

void Exit(Thread& thread, int32_t code) {
  thread.runtime.exitCode = code;
  thread.runtime.threads.Dispose();
  throw Aborted();
}

const Natives environment("System.Environment",
                          {{"get_ProcessorCount", Native<ProcessorCount>},
                           {"get_StackTrace", Native<StackTrace>},
                           {"get_ExitCode", Native<ExitCode>},
                           {"set_ExitCode", Native<SetExitCode>},
                           {"Exit", Native<Exit>}});

}  // namespace
}  // namespace Engine::Hot
