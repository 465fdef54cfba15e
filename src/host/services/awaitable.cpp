#include "host/services/awaitable.h"

#include <atomic>

#include "engine/core/original_of.h"
#include "engine/tasks/main_thread.h"

namespace Pivra {

using namespace Engine;

namespace {

/// Goes to the first that takes it. A result keeps its callbacks, which may hold the result in turn, so nothing must
/// stay here.
struct Continuation {
  Action<> Take() { return taken.exchange(true) ? nullptr : std::move(action); }
  Action<> action;
  std::atomic<bool> taken{false};
};

/// Has `continuation` called when the result is raised as complete. Gives it back when that has happened meanwhile.
Action<> Subscribe(IYieldableAndAwaitable& yaa, Action<> continuation) {
  auto shared = std::make_shared<Continuation>(std::move(continuation));
  yaa.AddComplete([shared] {
    // The game that waits may have ended meanwhile.
    if (Action<> next = shared->Take(); next && next.IsAlive()) next();
  });
  return yaa.IsDone() ? shared->Take() : nullptr;
}

Action<> ReturningToMain(Action<> continuation) {
  if (!continuation || !MainThread::IsCurrent()) return continuation;
  return [continuation] { MainThread::RunOrPost(continuation); };
}

}  // namespace

GeneralAwaiter::GeneralAwaiter(IYieldableAndAwaitablePtr yaa) : _yaa(std::move(yaa)) {
  if (!_yaa) throw NullReferenceException("There is no result to wait for.");
}

void GeneralAwaiter::AddCallback(Action<> callback) const {
  if (callback && !_yaa->IsDone()) callback = Subscribe(*_yaa, std::move(callback));
  if (callback) callback();
}

void GeneralAwaiter::OnCompleted(Action<> continuation) const { AddCallback(ReturningToMain(std::move(continuation))); }

bool GeneralAwaiter::await_suspend(std::coroutine_handle<> waiting) const {
  return !Subscribe(*IYieldableAndAwaitablePtr(_yaa), ReturningToMain([waiting] { waiting.resume(); }));
}

Value GeneralAwaiter::GetResult() const {
  if (const auto result = SeenAs<IYieldableAndAwaitableVoidResult>(_yaa)) {
    result->GetResult();
    return {};
  }
  const auto result = SeenAs<IYieldableAndAwaitableResult>(_yaa);
  return result ? result->GetResult() : Value();
}

}  // namespace Pivra
