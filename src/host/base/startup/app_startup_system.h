#pragma once

#include "engine/scene/routine.h"
#include "engine/tasks/notify_completion.h"
#include "engine/tasks/task.h"

/// The app's start, once in a process. It makes an object of the app's own class `AppStartup`, which is found by its
/// name, and runs the sections that this adds.
///
///     App::Run(settings, &AppStartupSystem::StartProcess);
///     co_yield AppStartupSystem::StartupContext()->Yield();      // in a routine that must wait for it
namespace Lumora::Corla {

class AppStartupContext : public Engine::INotifyCompletion, public std::enable_shared_from_this<AppStartupContext> {
  REFLECT()
 public:
  class Yielder;

  PROPERTY bool IsCompleted() const { return _completion.Get().IsCompleted(); }
  /// Calls `continuation` once the app has started, or at once when it has started already.
  void OnCompleted(Engine::Action<> continuation) const override { _completion.Get().Then(std::move(continuation)); }
  std::shared_ptr<AppStartupContext> GetResult() { return shared_from_this(); }
  std::shared_ptr<Yielder> Yield() const;

  HIDDEN void Complete() const { _completion.SetResult(); }

 private:
  HIDDEN Engine::TaskSource<> _completion;
};

/// A wait for routines that ends when the app has started.
class AppStartupContext::Yielder : public Engine::CustomWait {
  REFLECT()
 public:
  HIDDEN explicit Yielder(std::shared_ptr<const AppStartupContext> ctx) : _ctx(std::move(ctx)) {}
  bool KeepWaiting() const override { return !_ctx->IsCompleted(); }

 private:
  HIDDEN std::shared_ptr<const AppStartupContext> _ctx;
};

inline std::shared_ptr<AppStartupContext::Yielder> AppStartupContext::Yield() const {
  return std::make_shared<Yielder>(shared_from_this());
}

class AppStartupSystem {
  REFLECT()
 public:
  enum class StateValue { NotStarted, Starting, Started };

  /// The assembly of the app itself, where `AppStartup` belongs.
  static constexpr const char* MAIN_SCRIPT_ASSEMBLY = "Nimbra";

  static void StartProcess();
  PROPERTY static StateValue State();  ///< How far the start has come. Any thread may ask.
  PROPERTY static std::shared_ptr<AppStartupContext> StartupContext();
};

}  // namespace Lumora::Corla
