#pragma once

#include "engine/core/value.h"

namespace Engine {

/// An object that takes the place of one of another class, as an adaptor object does for a hot one. The type table's
/// members of that class work on both.
class IStandIn {
  REFLECT()
 public:
  virtual ~IStandIn() = default;
  HIDDEN virtual Value Original() const = 0;  ///< The object stays in memory as long as this one.
  HIDDEN virtual bool IsAlive() const = 0;    ///< False once the original's domain is disposed.
};

/// False for an object of hot code whose domain is disposed. Its members can only throw, so code that keeps a list of
/// handlers skips such objects and drops them.
template <class T>
bool IsAlive(const std::shared_ptr<T>& object) {
  const auto* standIn = dynamic_cast<const IStandIn*>(object.get());
  return !standIn || standIn->IsAlive();
}

/// Implements interfaces of the type table without a C++ class for each of them, as hot code does.
/// `TypeInfo::implement` makes the objects that C++ calls.
class IImplementation {
 public:
  virtual Value Original() const = 0;
  virtual bool IsAlive() const = 0;
  virtual Value Call(const MethodInfo& method, std::span<Value> arguments) const = 0;

 protected:
  ~IImplementation() = default;
};

/// Base of the objects that `TypeInfo::implement` makes. `tools/typegen` writes a class for each interface.
class Forwarder : public IStandIn {
 public:
  explicit Forwarder(const IImplementation& implementation) : _implementation(implementation) {}

 protected:
  Value Call(const MethodInfo& method, std::span<Value> arguments) const {
    return _implementation.Call(method, arguments);
  }

 private:
  Value Original() const override { return _implementation.Original(); }
  bool IsAlive() const override { return _implementation.IsAlive(); }
  const IImplementation& _implementation;
};

}  // namespace Engine
