#pragma once

#include <span>

#include "engine/hot/border/border.h"
#include "engine/hot/machine/machine.h"

namespace Engine::Hot {

enum class Dispatch { Virtual, Direct };

struct CallManner {
  Dispatch dispatch = Dispatch::Virtual;
  Sharing sharing = Sharing::Shared;  ///< Of the arguments.
  const Storage* result = nullptr;    ///< Where that is to go, as `Border::ToValue` takes it.
};

/// Calls a hot method with the host's values, and writes what it leaves in `ref` parameters back to them. `self` is an
/// object or a box, and is ignored by static methods. What doesn't fit the method is an error.
Value CallWithValues(Thread& thread, Method& method, Object* self, std::span<Value> arguments, CallManner manner = {});

/// What a call that is allowed to come too late does then: says so on the console, and gives none.
Value WarnOfDisposed(std::string_view method);

}  // namespace Engine::Hot
