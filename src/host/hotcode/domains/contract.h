#pragma once

#include "engine/hot/domain.h"
#include "engine/tasks/task.h"
#include "host/hotcode/domains/shells.h"

/// How the host finds the members that hot code has for it by agreement: static ones that the class itself declares.
namespace Brannock::Contract {

/// Null when there is none. Some count only when they aren't public. Of several methods, the first that takes so many arguments; else the first at all, and calling
/// that will say what is wrong.
const Engine::MethodInfo* FindStatic(const ITypeShellPtr& type, std::string_view name, size_t parameterCount,
                                     bool mayBePublic = true);

/// If the value is a task of any kind, that; else none.
Engine::Task<> TaskIn(const Engine::Value& value);

}  // namespace Brannock::Contract
