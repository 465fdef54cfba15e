#pragma once

#include "engine/core/stand_in.h"
#include "engine/core/type_of.h"

namespace Engine {

/// For an adaptor object, the hot object that it stands in for, whose type is the class that authors know. Any other
/// object is returned as it is.
inline Value OriginalOf(const Value& object) {
  if (object.IsNone()) return object;
  void* standIn = object.Type()->Cast(object.Instance(), TypeOf<IStandIn>());
  return standIn ? static_cast<IStandIn*>(standIn)->Original() : object;
}

/// The class of an object as authors know it: that of hot code, where `Types::Of` gives the adaptor's.
template <class T>
const TypeInfo& ClassOf(const T& object) {
  const auto* standIn = dynamic_cast<const IStandIn*>(&object);
  const TypeInfo* original = standIn ? standIn->Original().Type() : nullptr;
  return original ? *original : Types::Of(object);
}

/// The same object seen as another interface, or null. Unlike `dynamic_pointer_cast`, it also finds the interfaces that
/// hot code implements.
template <class I, class T>
std::shared_ptr<I> SeenAs(const std::shared_ptr<T>& object) {
  if (auto seen = std::dynamic_pointer_cast<I>(object)) return seen;
  return OriginalOf(object).template Or<std::shared_ptr<I>>(nullptr);
}

}  // namespace Engine
