#pragma once

#include "engine/core/event.h"
#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Product {

/// The native shell's splash, from its start to its end. `Welcome` gives it to code that waits for the end.
class WelcomeStartSplashContext : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  void StartSplash();  ///< Starts the splash without waiting for it. An error is logged.
  /// Asks the shell for the splash as soon as its answer can be heard. Only the first call does anything.
  Engine::Task<> StartSplashAsync();
  void SetComplete();

 private:
  HIDDEN Engine::Event<> _complete;
  HIDDEN bool _isDone = false;
  HIDDEN bool _started = false;
};

}  // namespace Lumora::Nimbra::Product
