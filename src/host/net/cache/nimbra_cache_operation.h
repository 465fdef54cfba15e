#pragma once

#include <list>

#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Caching {

/// One attempt of an item to get its copy. Awaiting it never throws.
///
///     auto operation = item->StartCache();
///     co_await operation;
///     if (operation->Exception()) ...
///
/// Unlike other results, `IsDone` is still false while the listeners run, so a listener that is added meanwhile is
/// called, too.
class NimbraCacheOperation : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override;
  void RemoveComplete(const Engine::Action<>& callback) override;
  bool IsDone() const override { return _isDone; }
  PROPERTY Engine::ErrorPtr Exception() const { return _exception; }  ///< The error, or none after a success.

  /// Ends the operation, unless it has ended already. When a listener throws, the caller gets the error, and the
  /// operation isn't done yet, so that the other listeners can still be called.
  void SetIsDone(Engine::ErrorPtr ex = nullptr);
  /// Ends the operation in any case: the errors of listeners are logged.
  HIDDEN void Finish(const Engine::ErrorPtr& error);

 private:
  HIDDEN std::list<Engine::Action<>> _listeners;
  Engine::ErrorPtr _exception;
  bool _isDone = false;
};
using NimbraCacheOperationPtr = std::shared_ptr<NimbraCacheOperation>;

}  // namespace Lumora::Nimbra::Caching
