/*
 * Keeps 32 layer names and finds layers by them.
 */
#include "host/base/global/layer_names.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "engine/scene/layered.h"

namespace App::Main {

using namespace Engine;

namespace {
std::array<Layered<Text>, 32> names = {Layered<Text>("Default")};
}  // namespace

void LayerNames::Set(int32_t layer, const Text& name) {
  if (layer < 0 || static_cast<size_t>(layer) >= names.size()) throw ArgumentOutOfRangeException("layer");
  // Clearing the name everywhere first keeps it on one layer at most. The range check stands
  // before this, so a refused call changes nothing.
  for (Layered<Text>& other : names) {
    if (name != nullptr && other.Get() == name) other.Set(nullptr);
  }
  names[static_cast<size_t>(layer)].Set(name);
}

int32_t LayerNames::Find(const Text& name) {
  const auto found = std::ranges::find(names, name, &Layered<Text>::Get);
  // Null is refused apart from the search, because a layer that lost its name could match it.
  if (name == nullptr || found == names.end()) {
    throw ArgumentException(fmt::format("No layer is called \"{}\".", std::string_view(name)));
  }
  return static_cast<int32_t>(found - names.begin());
}

}  // namespace App::Main
