/*
 * Works out from type information which property a host method alters, so that its value can be
 * read and put back. FindChanged picks the property, by mark or by setter; ChangedBy binds it to
 * one object as two closures.
 */
#include "engine/hot/border/host/changes.h"

#include "engine/core/assert.h"

namespace Engine::Hot {
namespace {

/// The property as it was declared first: whichever class it is called by, it is one.
const PropertyInfo* FindFirst(const TypeInfo& type, std::string_view name) {
  for (const BaseInfo& base : type.bases) {
    if (const PropertyInfo* above = FindFirst(*base.type, name)) return above;
  }
  const auto own = std::ranges::find(type.properties, name, &PropertyInfo::name);
  // A declaration that lacks an accessor counts as none: if A::X has only a getter and the derived
  // B::X has both, B's is found.
  return own != type.properties.end() && own->getter && own->setter ? &*own : nullptr;
}

}  // namespace

bool IsMarked(const TypeInfo& type, std::string_view mark) {
  return type.FindMark(mark) ||
         std::ranges::any_of(type.bases, [&](const BaseInfo& base) { return IsMarked(*base.type, mark); });
}

bool IsShared(const MemberInfo& member) {
  // Tested first, because it outweighs static and a Shared class.
  if (member.HasMark("Layered")) return false;
  return member.isStatic || member.HasMark("Shared") || IsMarked(*member.declaringType, "Shared");
}

const PropertyInfo* FindChanged(const MethodInfo& method) {
  const TypeInfo& type = *method.declaringType;
  const auto mark = std::ranges::find(method.marks, "Sets", &Mark::name);
  if (mark != method.marks.end()) {
    const PropertyInfo* named = type.FindProperty(mark->arguments);
    ENGINE_ASSERT(named);
    return named;
  }
  const auto property = std::ranges::find(type.properties, &method, [](const auto& each) { return &each.setter; });
  if (property == type.properties.end() || !property->getter || !IsShared(*property)) return nullptr;
  return method.isStatic ? &*property : FindFirst(type, property->name);
}

HostMember ChangedBy(const MethodInfo& method, const PropertyInfo& property, const Value& object) {
  const bool isSetter = method.parameters.size() == 1 && method.parameters[0].storage->type == property.storage->type;
  // Holds the object by value but method and property by reference, so those two must outlive the
  // result. A method with two parameters, say, can't take the lone value, so property.Set does.
  const auto set = [&method, &property, object, isSetter](const Value& value) {
    if (isSetter) method.Invoke(object, {&value, 1});
    else property.Set(object, value);
  };
  return {&property, property.storage->type, object, [&property, object] { return property.Get(object); }, set};
}

}  // namespace Engine::Hot
