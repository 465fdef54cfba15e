#pragma once

#include <coroutine>
#include <memory>

#include "engine/core/event.h"
#include "engine/tasks/notify_completion.h"
#include "engine/tasks/task.h"

namespace Pivra {

class SimpleTaskAwaiter;

/// A simple wait, which can't fail. Code that awaits it goes on on the main thread, at the very moment at which the wait
/// ends, and gets the wait itself as the result.
class SimpleTask : public std::enable_shared_from_this<SimpleTask> {
  REFLECT()
 public:
  explicit SimpleTask(Engine::Task<> parentTask);

  /// Raised once, when the wait ends.
  PROPERTY Engine::Event<>& Complete() const { return *_complete; }
  PROPERTY bool IsDone() const { return _parentTask.IsCompleted(); }

  SimpleTaskAwaiter GetAwaiter();

 private:
  HIDDEN Engine::Task<> _parentTask;
  HIDDEN std::shared_ptr<Engine::Event<>> _complete;  // the parent task holds it, too
};
using SimpleTaskPtr = std::shared_ptr<SimpleTask>;

class SimpleTaskAwaiter : public Engine::INotifyCompletion {
  REFLECT()
 public:
  explicit SimpleTaskAwaiter(SimpleTaskPtr st) : _st(std::move(st)) {}

  /// Another thread always waits, since it has to get to the main one.
  PROPERTY bool IsCompleted() const { return Engine::MainThread::IsCurrent() && _st->IsDone(); }
  void OnCompleted(Engine::Action<> continuation) const override;
  SimpleTaskPtr GetResult() const { return _st; }

  HIDDEN bool await_ready() const { return IsCompleted(); }
  HIDDEN void await_suspend(std::coroutine_handle<> waiting) const {
    OnCompleted([waiting] { waiting.resume(); });
  }
  HIDDEN SimpleTaskPtr await_resume() const { return _st; }

 private:
  SimpleTaskPtr _st;
};

inline SimpleTaskAwaiter SimpleTask::GetAwaiter() { return SimpleTaskAwaiter(shared_from_this()); }
inline SimpleTaskAwaiter operator co_await(SimpleTaskPtr st) { return SimpleTaskAwaiter(std::move(st)); }

}  // namespace Pivra
