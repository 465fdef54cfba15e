#pragma once

#include "engine/core/event.h"
#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Product {

/// The shell's splash, from its start to its end. For `Welcome`, which gives it to whoever waits for that.
class WelcomeStartSplashContext : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  void StartSplash();  ///< Without waiting for it. An error goes to the log.
  /// Asks the shell for the splash as soon as its answer can be heard. Only the first call does anything.
  Engine::Task<> StartSplashAsync();
  void SetComplete();

 private:
  HIDDEN Engine::Event<> _complete;
  HIDDEN bool _isDone = false;
  HIDDEN bool _started = false;
};

}  // namespace Lumora::Nimbra::Product
