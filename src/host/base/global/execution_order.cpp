/*
 * Reads the marks on the items' classes to compare their orders and to work out which items
 * remain. It handles plain values and indices, so the header's templates can keep their own item
 * types.
 */
#include "host/base/global/execution_order.h"

#include <numeric>

#include "engine/core/console.h"
#include "engine/core/numbers.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

int32_t OrderOf(const Value& item) {
  const Mark* mark = item.Type() ? item.Type()->FindMark("CorlaExecutionOrder") : nullptr;
  return mark ? Numbers::ParseInt32(mark->arguments) : ExecutionOrderComparer::DEFAULT_VAL;
}

}  // namespace

int32_t ExecutionOrderComparer::Compare(const Value& x, const Value& y) {
  const int32_t a = OrderOf(x), b = OrderOf(y);
  // Compares instead of subtracting, because the difference of two large orders can overflow.
  return a == b ? 0 : a > b ? 1 : -1;
}

std::vector<size_t> CorlaExecutionOrderUtil::IndicesLeft(const std::vector<Value>& items) {
  std::vector<size_t> left(items.size());
  std::iota(left.begin(), left.end(), 0);
  for (const Value& item : items) {
    if (!item.Type()) continue;
    for (const Mark& mark : item.Type()->marks) {
      if (mark.name != "CorlaExecutionRemoveOther") continue;
      // Searches only what is left, so a second mark naming the same class removes the next item
      // of it.
      auto named = std::ranges::find_if(
          left, [&](size_t index) { return items[index].Type() && items[index].Type()->FullName() == mark.arguments; });
      if (named == left.end()) continue;
      Console::Info("removing:" + std::string(mark.arguments));
      left.erase(named);
    }
  }
  return left;
}

}  // namespace Lumora::Corla
