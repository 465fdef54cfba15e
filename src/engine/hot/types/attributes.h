#pragma once

#include <algorithm>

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

inline bool HasAttribute(const Cil::Member& member, std::string_view className) {
  return std::ranges::any_of(
      member.attributes, [&](const Cil::Attribute& each) { return each.constructor->owner->name == className; });
}

/// Whether it is one of the library's methods that no thread may interrupt between their calls. They are never inlined.
inline bool IsAtomic(const Method& method) {
  constexpr std::string_view kMark = "System.Threading.AtomicAttribute";
  const Class& owner = *method.owner;
  return owner.origin == Origin::Library && owner.definition &&
         (HasAttribute(*method.definition, kMark) || HasAttribute(*owner.definition, kMark));
}

}  // namespace Engine::Hot
