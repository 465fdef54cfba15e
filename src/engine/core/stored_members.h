#pragma once

#include <functional>
#include <span>

#include "engine/core/value.h"

namespace Engine {

/// One thing that a scene's file keeps of an object: a public field, or a private one or a property marked
/// `MARK(Stored)`. `MARK(Unsaved)` leaves a public field out.
struct StoredMember {
  const MemberInfo* member;
  const Storage* storage;
  void* (*address)(void* instance);  ///< In an object of the declaring type; null for what only code can reach.
  bool isProperty;

  std::string_view Name() const { return member->name; }
  Value Get(const Value& instance) const;
  void Set(const Value& instance, const Value& value) const;
};

/// The stored members of a type, beginning with those of its base class. Any thread may call this.
std::span<const StoredMember> StoredMembersOf(const TypeInfo& type);

/// Copies what is stored from one object to another of the same type. Records and containers are copied deeply; for an
/// engine object the copy gets what `replace` gives for it.
void CopyStored(const Value& from, const Value& to, const std::function<Value(const Value& engineObject)>& replace);

}  // namespace Engine
