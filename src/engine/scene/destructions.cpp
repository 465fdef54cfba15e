#include "engine/scene/destructions.h"

#include <utility>
#include <vector>

namespace Engine::Destructions {
namespace {
std::vector<Action<>>& Added() {
  static auto& added = *new std::vector<Action<>>();
  return added;
}
}  // namespace

void Add(Action<> finish) { Added().push_back(std::move(finish)); }

void Run() {
  while (!Added().empty()) {
    std::vector<Action<>> finished;  // holds what those may use that are added meanwhile
    while (!Added().empty()) {
      for (Action<>& finish : std::exchange(Added(), {})) {
        finish();
        finished.push_back(std::move(finish));
      }
    }
  }
}

}  // namespace Engine::Destructions
