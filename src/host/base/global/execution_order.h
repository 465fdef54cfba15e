#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/value.h"

/// Lists whose items know their own place, by marks of their classes:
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

  /// Below, equal to or above zero, as `x` stands before, beside or after `y`.
  static int32_t Compare(const Engine::Value& x, const Engine::Value& y);
};

class CorlaExecutionOrderUtil {
 public:
  /// Equal ones keep their order.
  template <class T>
  static std::vector<T> SortItemsByExecutionOrder(std::vector<T> items) {
    std::ranges::stable_sort(items, [](const T& x, const T& y) { return ExecutionOrderComparer::Compare(x, y) < 0; });
    return items;
  }

  /// Without the items that others ask to remove. Each mark removes the first item of the class it names, and counts
  /// even when its own item is removed.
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
