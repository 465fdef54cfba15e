/*
 * Finds colours and curves by a linear search for their key, and logs an error and falls back to a
 * default when there is no match.
 */
#include "host/components/small/complex_data.h"

#include <algorithm>

#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;

namespace {

/// Null for a key that nobody has.
template <class Item>
const Item* Find(const std::vector<std::shared_ptr<Item>>& items, const Text& key) {
  if (key.IsBlank()) {
    Pivra::Log::Error("[ComplexData] 无效的Key：" + key);
    return nullptr;
  }
  // Null items are skipped, and of two items with the same key the first one wins.
  const auto found = std::ranges::find_if(items, [&](const auto& item) { return item && item->key == key; });
  if (found != items.end()) return found->get();
  Pivra::Log::Error("[ComplexData] 不存在Key：" + key);
  return nullptr;
}

}  // namespace

Color ComplexData::GetColor(const Text& key) const {
  const ColorItem* item = Find(_colors, key);
  return item ? item->value : Color::Black();
}

std::shared_ptr<AnimationCurve> ComplexData::GetCurve(const Text& key) const {
  const CurveItem* item = Find(_curves, key);
  // The constant curve only stands in for a missing item. An item that has no curve gives null.
  return item ? item->value : std::make_shared<AnimationCurve>(AnimationCurve::Constant(0, 1, 1));
}

}  // namespace App::Main
