#include "engine/tasks/async_operation.h"

namespace Engine {

void AsyncOperation::OnCompleted(Action<> action) const {
  _work.Then([action] {
    if (MainThread::IsCurrent()) action();
    else MainThread::Post(action);
  });
}

}  // namespace Engine
