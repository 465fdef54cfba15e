#pragma once

#include "engine/core/reflect.h"

namespace Engine {

/// The base of what C# code writes in square brackets: `[LMJsonIgnore]` is the class `LMJsonIgnoreAttribute`. C++ headers
/// say the same with `MARK(LMJsonIgnore)`.
class Attribute {
  REFLECT(name("System.Attribute"))
};

}  // namespace Engine
