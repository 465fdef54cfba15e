#pragma once

#include "host/base/container/pellix.h"

/// Services for the container to make.
namespace ContainerFixture {

class IGreeter {
  REFLECT()
 public:
  virtual ~IGreeter() = default;
};
class Greeter : public IGreeter {
  REFLECT()
};
class ShyGreeter : public Greeter {
  REFLECT()
 private:
  ShyGreeter() = default;
};
class Stranger {
  REFLECT()
 public:
  virtual ~Stranger() = default;
};

/// Asks the container for something while it is made.
class Asking {
  REFLECT()
 public:
  Asking() { onCreate(); }
  HIDDEN static inline Engine::Action<> onCreate;
};
class Failing {
  REFLECT()
 public:
  Failing() { throw Engine::FormatException("no"); }
};

}  // namespace ContainerFixture
