#pragma once

#include "engine/tasks/task.h"

namespace Engine {

/// Work that the engine does beside the frames: a web request, a scene that loads. It never fails itself; what came out
/// stands in the object that started it.
///
///     auto operation = request->Send();
///     operation->OnCompleted([request] { Show(request->Data()); });   // or: co_await *operation
class AsyncOperation {
  REFLECT()
 public:
  explicit AsyncOperation(Task<> work) : _work(std::move(work)) {}

  /// Turns true on its own, also while the main thread is blocked.
  PROPERTY bool IsDone() const { return _work.IsCompleted(); }
  /// Calls `action` once, on the main thread; inside this call when the work is done already.
  void OnCompleted(Action<> action) const;
  void Wait() const { _work.Wait(); }  ///< Blocks the thread.

  HIDDEN auto operator co_await() const { return _work.operator co_await(); }
  /// To await in its place: ends in a `MainThread::PostPromptly`, also when the work is done already, so that a chain of
  /// them neither waits for frames nor holds one up.
  HIDDEN Task<> Promptly() const;

 private:
  Task<> _work;
};

}  // namespace Engine
