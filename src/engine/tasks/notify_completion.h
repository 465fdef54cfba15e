#pragma once

#include "engine/core/delegate.h"

namespace Engine {

/// The interface that C# needs of an awaiter, beside `IsCompleted` and `GetResult`. C++ doesn't need it.
class INotifyCompletion {
  REFLECT(name("System.Runtime.CompilerServices.INotifyCompletion"))
 public:
  virtual ~INotifyCompletion() = default;
  /// Calls `continuation` once, when the wait is over. When it is over already, that happens inside this call.
  virtual void OnCompleted(Action<> continuation) const = 0;
};

class ICriticalNotifyCompletion : public INotifyCompletion {
  REFLECT(name("System.Runtime.CompilerServices.ICriticalNotifyCompletion"))
 public:
  virtual void UnsafeOnCompleted(Action<> continuation) const = 0;
};

}  // namespace Engine
