#pragma once

#include "engine/core/delegate.h"

namespace App::Main {

/// Which of the maker's server families the app talks to: for its own testers, the public one, or for outside testers.
/// The layer that sends requests to them keeps the choice.
class ServerMode {
 public:
  struct Keeper {
    Engine::Delegate<int32_t()> get;
    Engine::Action<int32_t> set;
  };
  static void SetKeeper(Keeper keeper) { _keeper = std::move(keeper); }

  static int32_t Get() { return _keeper.get ? _keeper.get() : _mode; }
  static void Set(int32_t mode) { _keeper.set ? _keeper.set(mode) : static_cast<void>(_mode = mode); }

 private:
  static inline Keeper _keeper;
  static inline int32_t _mode = 1;
};

}  // namespace App::Main
