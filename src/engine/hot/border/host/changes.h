#pragma once

#include "engine/core/type_info.h"
#include "engine/scene/remembered_members.h"

/// Which calls and stores of hot code change what the next game would find changed.
namespace Engine::Hot {

/// Whether a class, or one above it, has this mark.
bool IsMarked(const TypeInfo& type, std::string_view mark);

/// Whether all games share a member: it is static, or marked `Shared` as the objects of its class are. That mark may
/// stand at the member, or at the class or one above it. A member that is marked `Layered` has a value for each game.
bool IsShared(const MemberInfo& member);

/// The property that a method sets, if all games share it. A method that is no setter says so by the
/// mark `Sets(property)`.
const PropertyInfo* FindChanged(const MethodInfo& method);

/// That property of an object, or of none when it is static.
HostMember ChangedBy(const MethodInfo& method, const PropertyInfo& property, const Value& object);

}  // namespace Engine::Hot
