#pragma once

#include "engine/hot/translator/steps.h"

namespace Engine::Hot::Translation {

/// An entry of the evaluation stack: a constant or a temporary, neither of which changes, and what is known of it.
struct Entry {
  /// A class that accepts the object, for a reference; but an interface proves nothing. A narrow integer is in its range.
  /// A pointer is never null, and leads to exactly its element type.
  Class* type;
  Operand operand;
  bool isInFrame = false;   ///< A pointer that has not been made yet: `operand` is the register that it leads to.
  bool isReadOnly = false;  ///< A pointer that may lead to a reference of a more derived type.
  bool isNonNull = false;
  Class* exact = nullptr;    ///< The class of the object, if there is one.
  Class* denoted = nullptr;  ///< What a `Type` or its handle stands for.
  /// What it was made of: the value in a box that nobody else can have changed, or the `Int32` that was converted.
  Operand source;
  bool isCopy = false;  ///< A pointer into a copy of the host's data: what is written there would be lost.

  bool operator==(const Entry&) const = default;
  Kind StackKind() const { return Widened(type->kind); }
  bool IsNull() const { return type->kind == Kind::Object && operand.IsConstant() && !operand.bits; }
  Class* Exact() const { return exact ? exact : type->kind == Kind::Object && type->IsSealed() ? type : nullptr; }
  /// Call this when the entry gets a second user.
  void Share() {
    if (exact && exact->kind == Kind::Struct) source = {};
  }
};

void RequireWritable(const Entry& pointer);
/// Whether memory of one type may be used as the other: also integers of one size.
bool AreAlike(Class& a, Class& b);
/// Whether a value of `from` may be used as a `to` without a step.
bool IsAssignable(Class& to, Class& from);
/// Whether the reference is sure to pass a cast to `type`.
bool IsProven(const Entry& reference, Class& type);
/// Whether the integer needn't be cut for a variable of the narrow kind.
bool Fits(const Entry& integer, Kind kind);
/// What holds for all of them, without an operand. Refuses entries that have nothing in common.
Entry Merged(std::span<const Entry> entries);

}  // namespace Engine::Hot::Translation
