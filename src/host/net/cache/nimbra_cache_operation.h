#pragma once

#include <list>

#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Caching {

/// One try of an item to get its copy. Awaiting it never throws.
///
///     auto operation = item->StartCache();
///     co_await operation;
///     if (operation->Exception()) ...
///
/// Unlike other results it isn't `IsDone` yet while its listeners run; one that is added then is called, too.
class NimbraCacheOperation : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override;
  void RemoveComplete(const Engine::Action<>& callback) override;
  bool IsDone() const override { return _isDone; }
  PROPERTY Engine::ErrorPtr Exception() const { return _exception; }  ///< None after a success.

  /// Does nothing when it is done. A listener's error reaches the caller, and the operation stays open for the others.
  void SetIsDone(Engine::ErrorPtr ex = nullptr);
  HIDDEN void Finish(const Engine::ErrorPtr& error);  ///< The same, but listeners' errors are logged, and it does end.

 private:
  HIDDEN std::list<Engine::Action<>> _listeners;
  Engine::ErrorPtr _exception;
  bool _isDone = false;
};
using NimbraCacheOperationPtr = std::shared_ptr<NimbraCacheOperation>;

}  // namespace Lumora::Nimbra::Caching
