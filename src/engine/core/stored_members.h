#pragma once

#include <span>
#include <unordered_map>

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

/// What files may call a private field: "size" or "Size" for `_size` and `m_Size`. Other names stay as they are.
std::string_view PropertyNameOf(std::string_view field);
/// Whether two names are the same but perhaps for the case of their first letters.
bool IsSameProperty(std::string_view a, std::string_view b);

/// Copies what is stored of one object or of several, with the records, lists and dictionaries that belong to them. Each
/// record is copied once, so that the copies refer to each other as the originals do.
class StoredCopier {
 public:
  /// Lets the copies refer to `copy` where the originals refer to the engine object `original`. They share all others.
  void Replace(const Value& original, const Value& copy);
  void Copy(const Value& from, const Value& to);  ///< Both have the same type.

 private:
  Value CloneOf(const Value& value);
  Value CloneOfContainer(const Value& value);

  struct Copied {
    Value original;  // keeps its address from being used again
    Value copy;
  };
  std::unordered_map<const void*, Copied> _copies;
};

}  // namespace Engine
