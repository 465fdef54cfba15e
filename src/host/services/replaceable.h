#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/stand_in.h"

namespace Pivra {

/// An instance that games may replace. What a game's code has put there goes with it, and the one before comes back.
template <class I>
class Replaceable {
 public:
  void Set(std::shared_ptr<I> instance) {
    const bool isOfAGame = dynamic_cast<const Engine::IStandIn*>(instance.get());
    _all.erase(isOfAGame ? std::ranges::find(_all, instance) : _all.begin(), _all.end());
    _all.push_back(std::move(instance));
  }
  std::shared_ptr<I> Get() const {
    while (!_all.empty() && !Engine::IsAlive(_all.back())) _all.pop_back();
    return _all.empty() ? nullptr : _all.back();
  }

 private:
  mutable std::vector<std::shared_ptr<I>> _all;  // the last living one counts
};

}  // namespace Pivra
