#pragma once

#include <coroutine>

#include "engine/scene/routine.h"
#include "engine/tasks/notify_completion.h"
#include "engine/tasks/task.h"
#include "host/base/callbacks/safe_delegate.h"

/// Results that are ready later, such as answers, downloads and responses. You can await a result, wait for it in a
/// routine, or add a callback.
///
///     auto answer = Cast::Get("shop")->Query("price", data);
///     co_await answer;
///     co_yield Yield(answer);                                       // in a routine
///     AddCompleteCallback(answer, panel, [](auto answer) { ... });  // while `panel` lives
namespace Pivra {

class IYieldableAndAwaitable {
  REFLECT(ExcludeFromDoc)
 public:
  virtual ~IYieldableAndAwaitable() = default;
  /// `Complete` is raised after `IsDone` has turned true, on the thread that finished the result. A request's response
  /// may be finished, and raise it, again.
  PROPERTY virtual void AddComplete(Engine::Action<> callback) = 0;
  PROPERTY virtual void RemoveComplete(const Engine::Action<>& callback) = 0;
  PROPERTY virtual bool IsDone() const = 0;
};
using IYieldableAndAwaitablePtr = std::shared_ptr<IYieldableAndAwaitable>;

/// A result without a value. When it has failed, awaiting it throws the error.
class IYieldableAndAwaitableVoidResult {
  REFLECT(ExcludeFromDoc)
 public:
  virtual ~IYieldableAndAwaitableVoidResult() = default;
  virtual void GetResult() const = 0;
};

/// A result with a value, which awaiting it gives.
class IYieldableAndAwaitableResult {
  REFLECT(ExcludeFromDoc)
 public:
  virtual ~IYieldableAndAwaitableResult() = default;
  virtual Engine::Value GetResult() const = 0;
};

/// One wait of an asynchronous routine. A routine of the main thread goes on there, whoever finishes the result.
class GeneralAwaiter : public Engine::ICriticalNotifyCompletion {
  REFLECT(ExcludeFromDoc)
 public:
  explicit GeneralAwaiter(IYieldableAndAwaitablePtr yaa);

  PROPERTY bool IsCompleted() const { return _yaa->IsDone(); }
  void OnCompleted(Engine::Action<> continuation) const override;
  void UnsafeOnCompleted(Engine::Action<> continuation) const override { OnCompleted(std::move(continuation)); }
  Engine::Value GetResult() const;

  /// Called inside the raising of `Complete`, on whatever thread that is; inside this call when the result is done.
  HIDDEN void AddCallback(Engine::Action<> callback) const;

  HIDDEN bool await_ready() const { return IsCompleted(); }
  HIDDEN bool await_suspend(std::coroutine_handle<> waiting) const;
  HIDDEN Engine::Value await_resume() const { return GetResult(); }

 private:
  IYieldableAndAwaitablePtr _yaa;
};

class GeneralYielder : public Engine::CustomWait {
  REFLECT()
 public:
  explicit GeneralYielder(IYieldableAndAwaitablePtr detail) : _awaiter(std::move(detail)) {}
  bool KeepWaiting() const override { return !_awaiter.IsCompleted(); }

 private:
  GeneralAwaiter _awaiter;
};

/// A wait for routines that ends when the task ends, even by an error. Without a task it ends at once.
class TaskYielder : public Engine::CustomWait {
  REFLECT()
 public:
  explicit TaskYielder(Engine::Task<> task) : _task(std::move(task)) {}
  bool KeepWaiting() const override { return _task && !_task.IsCompleted(); }

 private:
  Engine::Task<> _task;
};

template <std::derived_from<IYieldableAndAwaitable> T>
GeneralAwaiter operator co_await(std::shared_ptr<T> yaa) {
  return GeneralAwaiter(std::move(yaa));
}

inline Engine::RoutinePtr Yield(IYieldableAndAwaitablePtr yaa) {
  return std::make_shared<GeneralYielder>(std::move(yaa));
}

/// Calls `onComplete` when the result is done, or at once when it is done already.
template <std::derived_from<IYieldableAndAwaitable> T>
void AddCompleteCallback(std::shared_ptr<T> yaa,
                         std::shared_ptr<Lumora::Corla::SafeAction<std::shared_ptr<T>>> onComplete) {
  GeneralAwaiter(yaa).AddCallback([weak = std::weak_ptr(yaa), onComplete] {  // the result holds this
    if (auto done = weak.lock(); done && onComplete) onComplete->Invoke(done);
  });
}
template <std::derived_from<IYieldableAndAwaitable> T>
void AddCompleteCallback(std::shared_ptr<T> yaa, const Lumora::Corla::IDestroyablePtr& thisObj,
                         std::type_identity_t<Engine::Action<std::shared_ptr<T>>> onComplete) {
  AddCompleteCallback(
      yaa, std::make_shared<Lumora::Corla::SafeAction<std::shared_ptr<T>>>(thisObj, std::move(onComplete)));
}

}  // namespace Pivra
