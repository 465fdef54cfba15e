#pragma once

#include "engine/core/reflect.h"

namespace Engine {

/// An object that holds more than memory, such as an open file. `Dispose` releases that; a second call does nothing.
class IDisposable {
  REFLECT(name("System.IDisposable"))
 public:
  virtual ~IDisposable() = default;
  virtual void Dispose() = 0;
};

}  // namespace Engine
