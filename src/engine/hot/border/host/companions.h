#pragma once

#include "engine/cil/image.h"
#include "engine/core/type_info.h"

/// The C# that stands beside the host's headers (`engine/core/reflect.h` tells how to write it). A class of its own runs
/// like one of hot code, which may use it by name. A `partial` class of one in the type table gives that more members.
namespace Engine::Hot::Companions {

const Cil::TypeDef* Find(std::string_view fullName);      ///< A class of its own, or null.
const Cil::TypeDef* PartOf(const TypeInfo& type);         ///< What has more members for it, or null.
bool Define(const Cil::TypeDef& type);                    ///< Whether they do.
const Cil::Image* ImageOf(const Cil::MethodDef& method);  ///< Where its code is; null for all other code.

}  // namespace Engine::Hot::Companions
