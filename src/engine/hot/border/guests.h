#pragma once

#include <memory>

#include "engine/core/value.h"
#include "engine/hot/heap/object.h"

namespace Engine::Hot {

class Runtime;

/// Hot classes and their objects as the host sees them: entries of the type table, and values of those. All of it needs
/// the domain's lock.
class Guests {
 public:
  explicit Guests(Runtime& runtime);
  ~Guests();

  const TypeInfo& Describe(Class& type);     ///< For classes that the host has no entry of its own for.
  Class* ClassBehind(const TypeInfo& type);  ///< Null unless this domain described it.

  /// An object or a box of such a class as the host gets it where it asks for `wanted`: the adaptor object if the class
  /// has one, else the instance itself. Always the same for one object.
  Value HostSide(Object& object, const TypeInfo* wanted = nullptr);
  /// The way back; null for values that aren't this domain's objects.
  Object* Behind(const Value& value);
};

}  // namespace Engine::Hot
