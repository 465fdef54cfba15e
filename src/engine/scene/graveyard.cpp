/*
 * Collects actions and calls them in rounds, each on a list swapped for an empty one, so that an
 * action may bury more.
 */
#include "engine/scene/graveyard.h"

#include <utility>
#include <vector>

namespace Engine::Graveyard {
namespace {
std::vector<Action<>>& Buried() {
  static auto& buried = *new std::vector<Action<>>();
  return buried;
}
}  // namespace

void Bury(Action<> lastRites) { Buried().push_back(std::move(lastRites)); }

void Run() {
  while (!Buried().empty()) {
    for (const Action<>& lastRites : std::exchange(Buried(), {})) lastRites();
  }
}

}  // namespace Engine::Graveyard
