#pragma once

#include <algorithm>
#include <vector>

namespace Brannock {

/// Takes the `queued` ones out of a list. They come back to the caller, so that the list is whole again before anything
/// ends with them. Allocates nothing when none is queued.
template <class T, class U>
std::vector<std::shared_ptr<T>> TakeOut(std::vector<std::shared_ptr<T>>& list, std::vector<std::shared_ptr<U>> queued) {
  if (queued.empty()) return {};
  std::ranges::sort(queued);
  std::vector<std::shared_ptr<T>> taken;
  std::erase_if(list, [&](const std::shared_ptr<T>& item) {
    const bool isQueued = std::binary_search(queued.begin(), queued.end(), item);
    if (isQueued) taken.push_back(item);
    return isQueued;
  });
  return taken;
}

}  // namespace Brannock
