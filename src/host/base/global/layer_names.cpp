#include "host/base/global/layer_names.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "engine/scene/hot_code.h"

namespace App::Main {

using namespace Engine;

namespace {
using Names = std::array<Text, 32>;
Names names = {"Default"};
}  // namespace

void LayerNames::Set(int32_t layer, const Text& name) {
  if (layer < 0 || static_cast<size_t>(layer) >= names.size()) throw ArgumentOutOfRangeException("layer");
  HotCode::AtEndOfCaller([before = names] { names = before; });
  std::ranges::replace(names, name, Text());
  names[static_cast<size_t>(layer)] = name;
}

int32_t LayerNames::Find(const Text& name) {
  const auto found = std::ranges::find(names, name);
  if (name == nullptr || found == names.end()) {
    throw ArgumentException(fmt::format("No layer is called \"{}\".", std::string_view(name)));
  }
  return static_cast<int32_t>(found - names.begin());
}

}  // namespace App::Main
