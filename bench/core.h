/*
 * Gives bench/core.cpp a reflected class with a virtual method to call.
 */
#pragma once

#include "engine/core/reflect.h"

namespace Engine {

class Counter {
  REFLECT()
 public:
  virtual ~Counter() = default;
  virtual int Add(int more) { return _count += more; }

 private:
  int _count = 0;
};

}  // namespace Engine
