/*
 * Gives C# the awaiters it needs for two kinds of C++ operation. The extension methods wrap the
 * shared pointer, and the awaiter then tells whether the operation is done, takes the continuation
 * and hands over the result.
 */
#pragma once

#include "engine/tasks/async_operation.h"
#include "host/services/awaitable.h"

/// Lets C# await what C++ awaits by `co_await`.
class IYieldableAndAwaitableExtensions {
  REFLECT()
 public:
  MARK(Extension) static Pivra::GeneralAwaiter GetAwaiter(Pivra::IYieldableAndAwaitablePtr yaa) {
    return Pivra::GeneralAwaiter(std::move(yaa));
  }
  MARK(Extension) static std::shared_ptr<Pivra::GeneralYielder> Yield(Pivra::IYieldableAndAwaitablePtr yaa) {
    return std::make_shared<Pivra::GeneralYielder>(std::move(yaa));
  }
};

class AsyncOperationAwaiter : public Engine::INotifyCompletion {
  REFLECT(ExcludeFromDoc)
 public:
  explicit AsyncOperationAwaiter(std::shared_ptr<Engine::AsyncOperation> asyncOp) : _asyncOp(std::move(asyncOp)) {
    // Fails at the `await` itself, so the other methods can use the pointer without checking it.
    if (!_asyncOp) throw Engine::NullReferenceException("There is no operation to wait for.");
  }

  PROPERTY bool IsCompleted() const { return _asyncOp->IsDone(); }
  void OnCompleted(Engine::Action<> continuation) const override { _asyncOp->OnCompleted(std::move(continuation)); }
  // The await pattern requires this method, even though there is no value to hand back.
  Engine::Value GetResult() const { return {}; }

 private:
  std::shared_ptr<Engine::AsyncOperation> _asyncOp;
};

class AsyncOperationExtensions {
  REFLECT()
 public:
  MARK(Extension) static AsyncOperationAwaiter GetAwaiter(std::shared_ptr<Engine::AsyncOperation> asyncOp) {
    return AsyncOperationAwaiter(std::move(asyncOp));
  }
};
