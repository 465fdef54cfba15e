#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/value.h"

/// Sorts lists by marks of the items' classes, and lets one item remove others:
///
///     class LogStage : public IStage { REFLECT(CorlaExecutionOrder(-5)) ... };
///     class FastStage : public IStage { REFLECT(CorlaExecutionRemoveOther("Lumora.Nimbra.SlowStage")) ... };
///
///     using Util = CorlaExecutionOrderUtil;
///     stages = Util::SortItemsByExecutionOrder(Util::RemoveItemsByAttribute(stages));
///
/// A mark counts for the very class that carries it, not for those derived from it.
namespace Lumora::Corla {

struct ExecutionOrderComparer {
  static constexpr int32_t DEFAULT_VAL = 1'000'000;  ///< The order of classes without the mark.

  /// Compares the orders of two objects: below zero when `x` comes first, above zero when `y` does, else zero.
  static int32_t Compare(const Engine::Value& x, const Engine::Value& y);
};

class CorlaExecutionOrderUtil {
 public:
  /// Sorts the items by the orders of their classes. Items with the same order stay as they were.
  template <class T>
  static std::vector<T> SortItemsByExecutionOrder(std::vector<T> items) {
    std::ranges::stable_sort(items, [](const T& x, const T& y) { return ExecutionOrderComparer::Compare(x, y) < 0; });
    return items;
  }

  /// Removes the items that the marks of others name. Each mark removes the first item of the class that it names, even
  /// when the item with the mark is removed itself.
  template <class T>
  static std::vector<T> RemoveItemsByAttribute(const std::vector<T>& items) {
    const std::vector<Engine::Value> values(items.begin(), items.end());
    std::vector<T> left;
    for (size_t index : IndicesLeft(values)) left.push_back(items[index]);
    return left;
  }

 private:
  static std::vector<size_t> IndicesLeft(const std::vector<Engine::Value>& items);
};

}  // namespace Lumora::Corla
