#pragma once

#include <functional>

#include "engine/core/type_info.h"

/// The classes of hot code, which aren't in the type table. Stored documents find them here. Any thread may call this.
namespace Engine::HotClasses {

using Source = std::function<const TypeInfo*(std::string_view fullName)>;
/// Adds a source, which `owner` stands for. When two sources have a class of the same name, the one that was added last
/// counts.
void Add(const void* owner, Source source);
void Remove(const void* owner);
const TypeInfo* Find(std::string_view fullName);  ///< Null when there is none.

/// What catalogs write in place of a class of hot code, which is unknown when they are read: the nearest class above it
/// that is in the type table. A class of the host stands for itself.
const TypeInfo& HostTypeOf(const TypeInfo& type);

}  // namespace Engine::HotClasses
