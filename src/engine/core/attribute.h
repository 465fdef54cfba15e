#pragma once

#include "engine/core/reflect.h"

namespace Engine {

/// The base of what C# code writes in square brackets: `[Unsaved]` is the class `UnsavedAttribute`. C++ headers say the
/// same with `MARK(Unsaved)`.
class Attribute {
  REFLECT(name("System.Attribute"))
};

}  // namespace Engine
