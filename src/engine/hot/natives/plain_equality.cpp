/*
 * Decides whether values of a type can be compared natively, by their bits or by their address,
 * instead of through their own `Equals`. The test by bits descends into the fields of structs; the
 * test by address looks for overridden slots in the table of virtual methods.
 */
#include "engine/hot/natives/plain_equality.h"

#include <algorithm>

namespace Engine::Hot {
namespace {

bool IsLibrarys(const Class& type, std::string_view namePrefix) {
  return type.origin == Origin::Library && type.fullName.starts_with(namePrefix);
}

bool IsEquatable(Class& type) {
  return std::ranges::any_of(type.Interfaces(), [](Class* other) { return IsLibrarys(*other, "System.IEquatable`1"); });
}

/// Whether its fields alone decide, each by its own equality.
bool ComparesByFields(Class& type) {
  if (IsLibrarys(type, "System.ValueTuple`")) return true;
  return type.origin == Origin::Guest && !IsEquatable(type) &&
         std::ranges::none_of(type.definition->methods, [](const Cil::MethodDef& method) {
           return method.isVirtual && (method.name == "Equals" || method.name == "GetHashCode");
         });
}

}  // namespace

bool ComparesByBits(Class& type) {
  if (type.kind >= Kind::Int8 && type.kind <= Kind::UInt64) return true;
  if (type.form != Class::Form::Struct || !ComparesByFields(type)) return false;
  uint32_t filled = 0;  // without gaps, since padding may hold anything
  for (Field& field : type.Fields()) {
    if (field.definition->isStatic) continue;
    // A byte followed by an `int` fails here: the byte fills 1, but the `int` lies at offset 4.
    if (field.offset != filled || !ComparesByBits(*field.type)) return false;
    filled += field.type->GetLayout().size;
  }
  // Catches padding at the end: an `int` and then a byte fill 5 of 8 bytes.
  return filled == type.GetLayout().size;
}

bool ComparesByIdentity(Class& type) {
  if (type.kind != Kind::Object || IsEquatable(type)) return false;
  if (type.IsInterface()) return true;
  // `HasOwnEquality` reads the virtual slots, so the class has to be prepared first.
  type.Prepare();
  return !HasOwnEquality(type);
}

bool HasOwnEquality(Class& type) {
  const std::vector<Method*>& roots = type.ancestors.front()->virtuals;
  for (size_t slot = 0; slot < roots.size(); ++slot) {
    if (type.virtuals[slot] != roots[slot] && roots[slot]->Name() != "ToString") return true;
  }
  return false;
}

}  // namespace Engine::Hot
