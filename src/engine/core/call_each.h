#pragma once

#include "engine/core/event.h"
#include "engine/core/guarded.h"

namespace Engine {

/// Calls listeners that have nothing to do with each other: an error of one is logged, and the next one gets its call.
///
///     CallEach(event.Snapshot(), scene);
template <class... P, class... A>
void CallEach(const std::shared_ptr<const std::vector<Delegate<void(P...)>>>& listeners, const A&... arguments) {
  if (!listeners) return;
  for (const auto& listener : *listeners) {
    if (listener.IsAlive()) Guarded([&] { listener(arguments...); });
  }
}

}  // namespace Engine
