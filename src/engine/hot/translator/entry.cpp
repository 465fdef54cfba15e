#include "engine/hot/translator/entry.h"

#include <algorithm>

#include "engine/hot/translator/outline.h"
#include "engine/hot/types/loader.h"

namespace Engine::Hot::Translation {
namespace {

bool IsArrayOfReferences(const Class& type) {
  return type.form == Class::Form::Array && type.element->kind == Kind::Object;
}

/// Where this is too little, the uses of the reference get their casts.
Class& CommonClass(Class& a, Class& b) {
  Class& object = a.loader->Known().object;
  if (b.Accepts(a)) return b;
  if (IsArrayOfReferences(a) && IsArrayOfReferences(b) && a.rank == b.rank && !a.Accepts(b))
    return a.loader->ArrayOf(object, a.rank);
  Class* common = &a;
  while (common && !common->Accepts(b)) common = common->Base();
  return common ? *common : object;
}

Entry MergedReferences(std::span<const Entry> entries) {
  Entry merged = {.type = nullptr, .isNonNull = std::ranges::all_of(entries, &Entry::isNonNull)};
  for (const Entry& entry : entries) {
    if (entry.IsNull()) continue;
    merged.exact = !merged.type || merged.exact == entry.exact ? entry.exact : nullptr;
    merged.type = merged.type ? &CommonClass(*merged.type, *entry.type) : entry.type;
  }
  if (!merged.type) merged.type = entries[0].type;
  return merged;
}

Class& CommonInteger(std::span<const Entry> entries) {
  const KnownClasses& known = entries[0].type->loader->Known();
  for (Class* narrow : {&known.boolean, &known.character}) {
    if (std::ranges::all_of(entries, [&](const Entry& entry) { return Fits(entry, narrow->kind); })) return *narrow;
  }
  return known.int32;
}

bool MayMeet(const Entry& a, const Entry& b) {
  if (a.StackKind() != b.StackKind()) return IsReal(a.StackKind()) && IsReal(b.StackKind());
  return (a.StackKind() != Kind::Struct && a.StackKind() != Kind::Pointer) || IsAssignable(*a.type, *b.type);
}

}  // namespace

void RequireWritable(const Entry& pointer) {
  if (pointer.isReadOnly) Refuse("An address that is only for reading is written to.");
  if (pointer.isCopy) Refuse("This field of the host can't be changed in place: change a variable, and assign that.");
}

bool AreAlike(Class& a, Class& b) {
  return &a == &b || (IsInteger(a.kind) && IsInteger(b.kind) && SizeOf(a.kind) == SizeOf(b.kind));
}

bool IsAssignable(Class& to, Class& from) {
  if (to.kind != from.kind) return false;
  if (to.kind == Kind::Object) return to.IsInterface() || to.Accepts(from);
  return to.kind == Kind::Pointer ? AreAlike(*to.element, *from.element) : AreAlike(to, from);
}

bool IsProven(const Entry& reference, Class& type) {
  if (reference.IsNull()) return true;
  Class& known = reference.exact ? *reference.exact : *reference.type;
  return !(known.IsInterface() && type.IsInterface()) && type.Accepts(known);
}

bool Fits(const Entry& integer, Kind kind) {
  if (integer.operand.IsConstant())
    return Fold({.op = Op::Convert, .kind = kind, .from = Kind::Int32, .a = integer.operand}) == integer.operand.bits;
  const Kind own = integer.type->kind;
  return own == kind || (SizeOf(own) < SizeOf(kind) && (IsSigned(kind) || !IsSigned(own)));
}

Entry Merged(std::span<const Entry> entries) {
  Entry merged = {entries[0].type};
  for (const Entry& entry : entries) {
    if (!MayMeet(entries[0], entry))
      Refuse("{} and {} meet on the stack.", entries[0].type->fullName, entry.type->fullName);
    if (entry.StackKind() == Kind::Double) merged.type = entry.type;
    merged.isReadOnly |= entry.isReadOnly;
    merged.isCopy |= entry.isCopy;
  }
  if (merged.StackKind() == Kind::Object) return MergedReferences(entries);
  if (merged.StackKind() == Kind::Int32) merged.type = &CommonInteger(entries);
  return merged;
}

}  // namespace Engine::Hot::Translation
