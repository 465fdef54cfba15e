#pragma once

#include "engine/hot/types/loader.h"

namespace Engine::Hot {

/// The class of what stands in square brackets in a definition of that origin. Null where we lack it: compilers add many
/// that mean nothing at run time. Runs no hot code.
inline Class* ClassOfAttribute(Loader& loader, const Cil::Attribute& attribute, Origin origin) {
  try {
    Class& type = loader.Resolve(*attribute.constructor->owner, {origin});
    return type.form == Class::Form::Class && loader.Library("System.Attribute").Accepts(type) ? &type : nullptr;
  } catch (const TypeLoadException&) {
    return nullptr;
  }
}

}  // namespace Engine::Hot
