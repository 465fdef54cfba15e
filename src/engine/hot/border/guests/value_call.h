#pragma once

#include <span>

#include "engine/hot/border/border.h"
#include "engine/hot/machine/machine.h"

namespace Engine::Hot {

enum class Dispatch { Virtual, Direct };

struct CallOptions {
  Dispatch dispatch = Dispatch::Virtual;
  Sharing sharing = Sharing::Shared;  ///< Whether somebody else may see the arguments' containers.
  const Storage* result = nullptr;    ///< The storage that gets the result, as `Border::ToValue` takes it.
};

/// Calls a hot method with the host's values, and writes what it leaves in `ref` parameters back to them. `self` is an
/// object or a box, and is ignored by static methods. What doesn't fit the method is an error.
Value CallWithValues(Thread& thread, Method& method, Object* self, std::span<Value> arguments,
                     CallOptions options = {});

/// For calls that may come after the domain was disposed: writes a warning that names the method, and gives none.
Value WarnOfDisposed(std::string_view method);

}  // namespace Engine::Hot
