#pragma once

#include "engine/core/stand_in.h"
#include "engine/core/type_of.h"

namespace Engine {

/// The hot object that an adaptor object stands in for; any other object itself. Its type is the class that authors know.
inline Value OriginalOf(const Value& object) {
  if (object.IsNone()) return object;
  void* standIn = object.Type()->Cast(object.Instance(), TypeOf<IStandIn>());
  return standIn ? static_cast<IStandIn*>(standIn)->Original() : object;
}

}  // namespace Engine
