#pragma once

#include "engine/core/type_info.h"

namespace Engine {

/// The `T` of a field that C# declares as `T?` and C++ as `std::optional<T>`. Null for fields of all other types.
inline const TypeInfo* HeldByNullable(const TypeInfo& type) {
  const bool isNullable = type.IsGeneric() && type.fullName.starts_with("System.Nullable`1");
  return isNullable ? type.genericArguments[0] : nullptr;
}

}  // namespace Engine
