#include "host/services/awaitable.h"

#include "engine/tasks/main_thread.h"

namespace Pivra {

using namespace Engine;

namespace {

/// Calls `continuation` once: when the result is raised as complete, or now, if that happened before we subscribed.
/// True when it is still to come.
bool Subscribe(IYieldableAndAwaitable& yaa, Action<> continuation) {
  auto called = std::make_shared<std::atomic<bool>>(false);
  yaa.AddComplete([called, continuation = std::move(continuation)] {
    if (!called->exchange(true)) continuation();
  });
  return !yaa.IsDone() || called->exchange(true);
}

}  // namespace

GeneralAwaiter::GeneralAwaiter(IYieldableAndAwaitablePtr yaa) : _yaa(std::move(yaa)) {
  if (!_yaa) throw NullReferenceException("There is no result to wait for.");
}

void GeneralAwaiter::OnCompleted(Action<> continuation) const {
  if (!continuation) return;
  if (_yaa->IsDone() || !Subscribe(*_yaa, continuation)) continuation();
}

bool GeneralAwaiter::await_suspend(std::coroutine_handle<> waiting) const {
  const bool returnToMain = MainThread::IsCurrent();
  return Subscribe(*IYieldableAndAwaitablePtr(_yaa), [waiting, returnToMain] {
    if (returnToMain && !MainThread::IsCurrent()) MainThread::Post([waiting] { waiting.resume(); });
    else waiting.resume();
  });
}

Value GeneralAwaiter::GetResult() const {
  if (auto* result = dynamic_cast<const IYieldableAndAwaitableVoidResult*>(_yaa.get())) {
    result->GetResult();
    return {};
  }
  auto* result = dynamic_cast<const IYieldableAndAwaitableResult*>(_yaa.get());
  return result ? result->GetResult() : Value();
}

}  // namespace Pivra
