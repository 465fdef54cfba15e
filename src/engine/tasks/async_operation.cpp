/*
 * Hands the end of background work over to the main thread, either as a callback or as a task.
 */
#include "engine/tasks/async_operation.h"

namespace Engine {

void AsyncOperation::OnCompleted(Action<> action) const {
  _work.Then([action] { MainThread::RunOrPost(action); });
}

Task<> AsyncOperation::Promptly() const {
  TaskSource<> source;
  _work.Then([source] { MainThread::PostPromptly([source] { source.SetResult(); }); });
  return source.Get();
}

}  // namespace Engine
