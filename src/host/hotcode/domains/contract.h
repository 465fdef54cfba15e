#pragma once

#include "engine/hot/domain.h"
#include "engine/tasks/task.h"
#include "host/hotcode/domains/shells.h"

/// Finds the members by which the host calls hot code. They are static, and inherited ones don't count.
namespace Brannock::Contract {

/// Gives the method with this name and number of parameters. When only the number differs, it gives the first method of
/// that name, so that the call fails with an error that explains it. Gives null when there is no such name.
const Engine::MethodInfo* FindStatic(const ITypeShellPtr& type, std::string_view name, size_t parameterCount,
                                     bool mayBePublic = true);

/// Gives the task when the value is one, with or without a result, and else none.
Engine::Task<> TaskIn(const Engine::Value& value);

}  // namespace Brannock::Contract
