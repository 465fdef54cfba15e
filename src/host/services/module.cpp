#include "host/services/module.h"

#include <condition_variable>
#include <mutex>

namespace Pivra {

/// The sole right to start one module. A thread waits for it, unless that would be for ever: then it goes on without,
/// just as a bootstrapper does that reaches its own service.
class Module::Turn {
 public:
  explicit Turn(Module& module) : _module(module) {
    std::unique_lock lock(Shared().mutex);
    _own.awaited = &module;
    Shared().freed.wait(lock, [&] { return !module._starter || WaitsForItself(); });
    _own.awaited = nullptr;
    _isTaken = !module._starter;
    if (_isTaken) module._starter = &_own;
  }
  Turn(const Turn&) = delete;
  ~Turn() {
    if (!_isTaken) return;
    std::lock_guard lock(Shared().mutex);
    _module._starter = nullptr;
    Shared().freed.notify_all();
  }

  bool IsTaken() const { return _isTaken; }

 private:
  struct Queue {
    std::mutex mutex;  // for all `_starter`s and what they await
    std::condition_variable freed;
  };
  static Queue& Shared() {
    static auto& queue = *new Queue();
    return queue;
  }

  /// Directly, or through bootstrappers on other threads that use each other's service.
  static bool WaitsForItself() {
    const Starter* other = _own.awaited->_starter;
    while (other && other != &_own) other = other->awaited ? other->awaited->_starter : nullptr;
    return other;
  }

  static inline thread_local Starter _own;
  Module& _module;
  bool _isTaken;
};

void Module::Touch() {
  if (_initialized || _firstUse == FirstUse::ChecksNothing) return;
  if (const Turn turn(*this); !turn.IsTaken() || std::exchange(_touched, true) || !Start()) return;
  CheckFields();
}

bool Module::CheckInit() {
  Touch();
  if (!_initialized) {
    const Turn turn(*this);
    if (!turn.IsTaken()) return true;
    if (!Start()) return false;
  }
  CheckFields();
  return true;
}

}  // namespace Pivra
