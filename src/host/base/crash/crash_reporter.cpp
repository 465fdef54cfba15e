/*
 * Collects errors that nobody caught and hands them to the handlers at a slower pace.
 * OnUnHandledException queues them from the thread that failed, and a component on its own scene
 * object takes one out each second and reports it. The mutex guards the queue alone; the flag, the
 * setter and the handler list rely on being used from the main thread.
 */
#include "host/base/crash/crash_reporter.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <vector>

#include "engine/core/guarded.h"
#include "host/base/global/global_object.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

// Bounds the queue when errors come faster than they are reported: with eleven waiting, a twelfth
// pushes out the first.
constexpr size_t kMostKept = 11;

struct Reporter {
  bool initialized = false;
  std::shared_ptr<ICrashReportInfoSetter> infoSetter;
  std::vector<std::shared_ptr<ICrashReportHandler>> handlers;
  std::mutex mutex;
  std::deque<ErrorPtr> exceptions;  // oldest first, under the lock
};

/// Never destroyed: threads may fail until the very end.
Reporter& TheReporter() {
  // The language makes this initialization thread-safe, so two threads that fail at once get the
  // same reporter.
  static auto& reporter = *new Reporter();
  return reporter;
}

void OnUnHandledException(const ErrorPtr& exception) {
  if (!exception) return;
  Reporter& reporter = TheReporter();
  size_t count;
  {
    std::lock_guard lock(reporter.mutex);
    if (reporter.exceptions.size() == kMostKept) reporter.exceptions.pop_front();
    reporter.exceptions.push_back(exception);
    // Copied under the lock, so that the line can be written after it is released and a slow
    // console holds up no other failing thread.
    count = reporter.exceptions.size();
  }
  Console::Error("UnhandledException added:" + fmt::to_string(count));
}

// Returns null when nothing waits. The error leaves the queue before handlers see it, so the lock
// is never held while they run.
ErrorPtr TakeOldest() {
  Reporter& reporter = TheReporter();
  std::lock_guard lock(reporter.mutex);
  if (reporter.exceptions.empty()) return nullptr;
  ErrorPtr oldest = std::move(reporter.exceptions.front());
  reporter.exceptions.pop_front();
  return oldest;
}

class CrashReporterScript : public Component {
 protected:
  void OnCreate() override {
    InvokeEvery(1, 1, OnTrigger);
    InvokeAfter(5, Test);
  }

 private:
  static void OnTrigger() {
    ErrorPtr exception = TakeOldest();
    if (!exception) return;
    // Loops over a copy, so a handler may register or unregister handlers from within Report.
    for (const auto& handler : std::vector(TheReporter().handlers)) {
      try {
        handler->Report(exception);
      } catch (...) {
        // The other handlers still get the error. It isn't queued again for the one that failed.
        Console::Error("LMCrashReport: unable to send data");
        Console::Exception();
      }
    }
  }

  /// Leaves a line in every log that shows where errors of callbacks end up. It is caught, so it is no crash.
  static void Test() { throw NullReferenceException("test"); }
};

}  // namespace

void CrashReporter::Initialize() {
  // Sets the flag before the work, so a second call adds neither another component nor another
  // subscription.
  if (std::exchange(TheReporter().initialized, true)) return;
  Guarded([] {
    Ref<SceneObject> object = SceneObject::Create("CrashReporter");
    object->SetParent(GlobalObject::Ins());
    object->AddComponent<CrashReporterScript>();
    // Comes last, so errors are queued only once the component that empties the queue exists.
    UnhandledError() += OnUnHandledException;
  });
}

void CrashReporter::RegisterReportHandler(std::shared_ptr<ICrashReportHandler> handler) {
  if (!handler) throw ArgumentNullException("handler");
  auto& handlers = TheReporter().handlers;
  // Compares pointers, so two handlers of one class are both kept.
  if (std::ranges::find(handlers, handler) == handlers.end()) handlers.push_back(std::move(handler));
}
void CrashReporter::UnregisterReportHandler(const std::shared_ptr<ICrashReportHandler>& handler) {
  std::erase(TheReporter().handlers, handler);
}

void CrashReporter::SetInfoSetter(std::shared_ptr<ICrashReportInfoSetter> infoSetter) {
  if (!infoSetter) throw ArgumentNullException("infoSetter");
  TheReporter().infoSetter = std::move(infoSetter);
}
void CrashReporter::SetCustomInfo(const Text& key, const Text& value) {
  // The local copy keeps the setter alive during the call, even if it is replaced meanwhile.
  if (auto setter = TheReporter().infoSetter) setter->SetCustomInfo(key, value);
  else Console::Info("LMCrashReport: InfoSetter is not been set!");
}

}  // namespace Lumora::Corla
