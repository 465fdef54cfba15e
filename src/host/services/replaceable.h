#pragma once

#include "engine/scene/hot_code.h"

namespace Pivra {

/// An instance that games may replace, even by none. What a game has put there goes with it, and the one before comes back.
/// Any thread may use it.
template <class I>
class Replaceable {
 public:
  void Set(std::shared_ptr<I> instance) {
    const auto owner = Engine::HotCode::Calling();
    std::vector<Entry> remaining;
    if (owner) {
      std::lock_guard lock(_mutex);
      std::ranges::copy_if(_all, std::back_inserter(remaining), [&](const Entry& entry) {
        return entry.owner != owner && !Engine::HotCode::HasLeft(entry.owner);
      });
    }
    remaining.push_back({std::move(instance), owner});
    std::lock_guard lock(_mutex);
    _all.swap(remaining);
  }
  std::shared_ptr<I> Get() const {
    if (Engine::HotCode::HostWork::IsGoingOn()) return OfHost();
    std::lock_guard lock(_mutex);
    for (size_t i = _all.size(); i-- > 0;) {
      if (!Engine::HotCode::HasLeft(_all[i].owner)) return _all[i].instance;
    }
    return nullptr;
  }
  /// What the host itself has set, for those who keep what they get from it.
  std::shared_ptr<I> OfHost() const {
    std::lock_guard lock(_mutex);
    return _all.empty() || _all.front().owner ? nullptr : _all.front().instance;
  }

 private:
  struct Entry {
    std::shared_ptr<I> instance;
    std::shared_ptr<Engine::HotCode> owner;  // none for the host's own
  };

  mutable std::mutex _mutex;
  std::vector<Entry> _all;  // the last one whose owner is here counts
};

}  // namespace Pivra
