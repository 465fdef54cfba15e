#pragma once

#include "engine/core/delegate.h"

namespace Engine {

/// What C# asks of an awaiter, beside `IsCompleted` and `GetResult`. C++ awaits without it.
class INotifyCompletion {
  REFLECT(name("System.Runtime.CompilerServices.INotifyCompletion"))
 public:
  virtual ~INotifyCompletion() = default;
  /// Calls `continuation` once, when the wait is over; inside this call when it is over already.
  virtual void OnCompleted(Action<> continuation) const = 0;
};

class ICriticalNotifyCompletion : public INotifyCompletion {
  REFLECT(name("System.Runtime.CompilerServices.ICriticalNotifyCompletion"))
 public:
  virtual void UnsafeOnCompleted(Action<> continuation) const = 0;
};

}  // namespace Engine
