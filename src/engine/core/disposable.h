#pragma once

#include "engine/core/reflect.h"

namespace Engine {

/// Something that holds more than memory. `Dispose` lets go of it; a second call does nothing.
class IDisposable {
  REFLECT(name("System.IDisposable"))
 public:
  virtual ~IDisposable() = default;
  virtual void Dispose() = 0;
};

}  // namespace Engine
