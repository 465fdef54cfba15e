#pragma once

#include "engine/tasks/task.h"

namespace Engine {

/// Work that the engine does in the background, such as a web request or the loading of a scene. An operation never
/// fails itself: the object that started it holds the result or the error.
///
///     auto operation = request->Send();
///     operation->OnCompleted([request] { Show(request->Data()); });   // or: co_await *operation
class AsyncOperation {
  REFLECT()
 public:
  explicit AsyncOperation(Task<> work) : _work(std::move(work)) {}

  /// Whether the work has ended. This becomes true even while the main thread is blocked.
  PROPERTY bool IsDone() const { return _work.IsCompleted(); }
  /// Calls `action` once, on the main thread, when the work has ended. When it has ended already, `action` is called
  /// inside this call.
  void OnCompleted(Action<> action) const;
  void Wait() const { _work.Wait(); }  ///< Blocks the calling thread until the work has ended.

  HIDDEN auto operator co_await() const { return _work.operator co_await(); }
  /// Await this in place of the operation to go on through `MainThread::PostPromptly`, even when the work is done
  /// already. So a chain of such waits neither waits for frames nor holds one up.
  HIDDEN Task<> Promptly() const;

 private:
  Task<> _work;
};

}  // namespace Engine
