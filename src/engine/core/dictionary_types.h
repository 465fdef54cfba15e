#pragma once

#include "engine/core/type_info.h"

namespace Engine::Types {

/// The type of the dictionaries with these keys, which may be of any type. Hot code has such dictionaries.
const TypeInfo& DictionaryOf(const TypeInfo& key, const TypeInfo& value);

}  // namespace Engine::Types
