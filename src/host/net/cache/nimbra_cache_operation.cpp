/*
 * Calls an operation's listeners one at a time and marks it done after the last.
 */
#include "host/net/cache/nimbra_cache_operation.h"

#include "engine/core/guarded.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

void NimbraCacheOperation::AddComplete(Action<> callback) {
  if (callback && !_isDone) _listeners.push_back(std::move(callback));
}

void NimbraCacheOperation::RemoveComplete(const Action<>& callback) {
  // Searches from the back: of equal callbacks, the one added last goes.
  const auto last = std::find(_listeners.rbegin(), _listeners.rend(), callback);
  if (last != _listeners.rend()) _listeners.erase(std::prev(last.base()));
}

void NimbraCacheOperation::SetIsDone(ErrorPtr ex) {
  if (_isDone) return;
  _exception = std::move(ex);
  while (!_listeners.empty()) {
    // Leaves the list before its call, so when it throws, the next round in `Finish` goes on with
    // the listener after it.
    const Action<> listener = std::move(_listeners.front());
    _listeners.pop_front();
    listener();
  }
  _isDone = true;
}

void NimbraCacheOperation::Finish(const ErrorPtr& error) {
  while (!_isDone) Guarded([&] { SetIsDone(error); });
}

}  // namespace Lumora::Nimbra::Caching
