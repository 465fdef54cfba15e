#include <thread>

#include "engine/core/clock.h"
#include "engine/core/date_time.h"
#include "engine/core/guarded.h"
#include "engine/hot/natives/natives.h"
#include "engine/tasks/background.h"
#include "engine/tasks/timers.h"
#include "engine/tasks/workers.h"

/// What the library builds its threads, timers and tasks on.
namespace Engine::Hot {
namespace {

enum class Duty : int32_t { MainQueue, Pool, PoolOnOwnThread, Thread, Alarm };

/// Converts ticks to seconds, at most a day. Longer waits are repeated, so that no sum of times can overflow.
double Seconds(int64_t ticks) { return TimeSpan{std::clamp<int64_t>(ticks, 0, TimeSpan::kTicksPerDay)}.TotalSeconds(); }

/// A call that enters the domain to do work of this kind, unless the domain is disposed by then. The work itself waits
/// in the domain's own queues.
Action<> Errand(Runtime& runtime, Duty duty) {
  return [weak = runtime.weak_from_this(), duty] {
    const std::shared_ptr<Runtime> runtime = weak.lock();
    if (!runtime || runtime->isDisposed) return;
    try {
      Visit(*runtime, [&](Thread& thread) {
        Invoke(thread, *runtime->loader->Library("System.Threading.Kernel").FindMethod("Run", 1), duty);
      });
    } catch (...) {
      if (!runtime->isDisposed) Engine::ReportUnhandled(CurrentError());
    }
  };
}

void Summon(Thread& thread, Duty duty) {
  Action<> errand = Errand(thread.runtime, duty);
  if (duty == Duty::MainQueue) return Background::PostToFrame(std::move(errand));
  try {
    if (duty == Duty::Pool) Workers::Post(std::move(errand));
    else std::thread(std::move(errand)).detach();
  } catch (const std::system_error&) {
    throw OutOfMemoryException("The system has no thread left.");
  }
}

/// The domain's one timer in the engine.
struct Alarm {
  explicit Alarm(Runtime&) {}
  ~Alarm() {
    if (timer) Timers::Stop(timer);
  }
  uint64_t timer = 0;
};

void SetAlarm(Thread& thread, int64_t ticks) {
  uint64_t& timer = thread.runtime.Part<Alarm>().timer;
  Timers::Stop(timer);
  // The timers' thread serves the whole engine, and must not wait for a domain.
  timer = Timers::Start(Seconds(ticks), [errand = Errand(thread.runtime, Duty::Alarm)] { Workers::Post(errand); });
}

void Report(Thread& thread, Object* exception) {
  Runtime& runtime = thread.runtime;
  Invoke(thread, *runtime.loader->Library("System.AppDomain").FindMethod("Tell", 1), exception);
  const ErrorPtr error = runtime.border->ToHost(thread, *exception);
  if (!runtime.options.isConsoleProgram) return Unlocked(thread, [&] { Engine::ReportUnhandled(error); });
  const std::string text = fmt::format("Unhandled exception. {}\n", error->ToText());
  if (runtime.options.errorOutput) runtime.options.errorOutput(text);
  else Engine::ReportUnhandled(error);
  runtime.exitCode = 1;
  runtime.threads.Dispose();
  throw Aborted();
}

int32_t ThreadId(Thread& thread) { return thread.id; }

int64_t Now() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TimeSpan::kTicksPerSecond>>;
  return std::chrono::duration_cast<Ticks>(Clock::Elapsed()).count();
}

bool IsInBackground(Thread&) { return Background::IsNow(); }

bool IsConsoleProgram(Thread& thread) { return thread.runtime.options.isConsoleProgram; }

Object* Self(Thread& thread) { return thread.self; }

void SetSelf(Thread& thread, Object* self) { thread.runtime.heap->Store(thread.self, self); }

void Park(Thread& thread, int64_t ticks, bool runsPosted) {
  thread.runtime.threads.Park(thread, Seconds(ticks), runsPosted);
}

void Wake(Thread& thread, int32_t id) { thread.runtime.threads.Wake(id); }

void GiveWay(Thread& thread) { thread.runtime.threads.GiveWay(thread); }

void BeginExclusive(Thread& thread) { thread.BeginExclusive(); }

void EndExclusive(Thread& thread) { thread.EndExclusive(); }

const Natives kernel(
    "System.Threading.Kernel",
    {{"ThreadId", Native<ThreadId>},
     {"Now", Native<Now>},
     {"IsInBackground", Native<IsInBackground>},
     {"IsConsoleProgram", Native<IsConsoleProgram>},
     {"get_Self", Native<Self>},
     {"set_Self", Native<SetSelf>},
     {"Park", Native<Park>},
     {"Wake", Native<Wake>},
     {"GiveWay", Native<GiveWay>},
     {"BeginExclusive", Native<BeginExclusive>},
     {"EndExclusive", Native<EndExclusive>},
     {"Summon", Native<Summon>},
     {"SetAlarm", Native<SetAlarm>},
     {"ReportUnhandled", Native<Report>}});

}  // namespace
}  // namespace Engine::Hot
