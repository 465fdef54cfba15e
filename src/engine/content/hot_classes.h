#pragma once

#include <functional>

#include "engine/core/type_info.h"

/// The classes of hot code, which aren't in the type table. Stored documents find them here. Any thread may call this.
namespace Engine::HotClasses {

using Source = std::function<const TypeInfo*(std::string_view fullName)>;
/// `owner` tells sources apart. Of two with the same class the one added last counts.
void Add(const void* owner, Source source);
void Remove(const void* owner);
const TypeInfo* Find(std::string_view fullName);  ///< Null when there is none.

}  // namespace Engine::HotClasses
