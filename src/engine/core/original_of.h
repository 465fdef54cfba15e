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

}  // namespace Engine
