#include "host/hotcode/domains/contract.h"

#include "engine/tasks/task.h"

namespace Brannock {

using namespace Engine;

const MethodInfo* Contract::FindStatic(const ITypeShellPtr& type, std::string_view name, size_t parameterCount,
                                       bool mayBePublic) {
  const MethodInfo* found = nullptr;
  for (const MethodInfo& method : type->CLRType().methods) {
    if (method.name != name || !method.isStatic) continue;
    if (method.isPublic && !mayBePublic) continue;
    if (method.parameters.size() == parameterCount) return &method;
    if (!found) found = &method;
  }
  return found;
}

Task<> Contract::TaskIn(const Value& value) { return value && value.Type()->task ? value.As<Task<>>() : nullptr; }

}  // namespace Brannock
