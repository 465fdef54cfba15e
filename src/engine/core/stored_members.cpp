/*
 * Works out which members of a type are stored, and copies objects by that list. `StoredMembersOf`
 * gathers the list at the first request and keeps it for the rest of the run. `StoredCopier::Copy`
 * walks it and sends what isn't trivial through `CloneOf`, which comes back to `Copy` for nested
 * records. This recursion shares the map `_copies`, so a `Replace` has to come before the `Copy`
 * that should heed it.
 */
#include "engine/core/stored_members.h"

#include <cctype>
#include <cstring>
#include <mutex>

#include "engine/core/ref.h"
#include "engine/core/type_of.h"

namespace Engine {
namespace {

bool IsStored(const MemberInfo& member, const Storage* storage) {
  if (!storage || member.isStatic || member.HasMark("Unsaved")) return false;
  const TypeKind kind = storage->type->kind;
  return kind != TypeKind::Delegate && kind != TypeKind::Task && kind != TypeKind::Type;
}

void Gather(const TypeInfo& type, std::vector<StoredMember>& members) {
  // The base goes first, so members of one declaring type stand together, which `Copy` uses to
  // cast once for each group.
  if (const TypeInfo* base = type.Base()) Gather(*base, members);
  for (const FieldInfo& field : type.fields) {
    const bool isMeant = (field.isPublic && !field.isReadOnly) || field.HasMark("Stored");
    if (isMeant && !field.isConstant && IsStored(field, field.storage)) {
      members.push_back({&field, field.storage, field.address, false});
    }
  }
  for (const PropertyInfo& property : type.properties) {
    // A property that lies in memory counts like a field. One that only code can reach needs the
    // mark, and below also a setter, because a copy couldn't be written back without it.
    const bool isMeant =
        property.address ? property.isPublic || property.HasMark("Stored") : property.HasMark("Stored");
    if (isMeant && (property.address || property.setter) && IsStored(property, property.storage)) {
      members.push_back({&property, property.storage, property.address, true});
    }
  }
}

}  // namespace

Value StoredMember::Get(const Value& instance) const {
  return isProperty ? static_cast<const PropertyInfo*>(member)->Get(instance)
                    : static_cast<const FieldInfo*>(member)->Get(instance);
}
void StoredMember::Set(const Value& instance, const Value& value) const {
  if (isProperty) static_cast<const PropertyInfo*>(member)->Set(instance, value);
  else static_cast<const FieldInfo*>(member)->Set(instance, value);
}

std::span<const StoredMember> StoredMembersOf(const TypeInfo& type) {
  static std::mutex mutex;
  // Never destroyed, and the map doesn't move its entries when it grows, so the spans handed out
  // stay valid after the lock is released.
  static auto& known = *new std::unordered_map<const TypeInfo*, std::vector<StoredMember>>();
  std::lock_guard lock(mutex);
  auto [entry, isNew] = known.try_emplace(&type);
  if (isNew) Gather(type, entry->second);
  return entry->second;
}

std::string_view PropertyNameOf(std::string_view field) {
  // At most one prefix comes off: "_size" gives "size", and "m_Size" gives "Size".
  for (const std::string_view prefix : {"_", "m_"}) {
    if (field.starts_with(prefix)) return field.substr(prefix.size());
  }
  return field;
}

bool IsSameProperty(std::string_view a, std::string_view b) {
  // "size" matches "Size" but not "siZe". An empty name matches nothing, and the test for it comes
  // first because `substr(1)` would throw on one.
  return !a.empty() && !b.empty() && a.substr(1) == b.substr(1) &&
         std::tolower(static_cast<unsigned char>(a[0])) == std::tolower(static_cast<unsigned char>(b[0]));
}

void StoredCopier::Replace(const Value& original, const Value& copy) {
  // `emplace` keeps an entry that is already there, so the first copy given for an original stays.
  _copies.emplace(original.Instance(), Copied{original, copy});
}

void StoredCopier::Copy(const Value& from, const Value& to) {
  const TypeInfo& type = *from.Type();
  const TypeInfo* declaring = nullptr;
  void *source = nullptr, *target = nullptr;
  for (const StoredMember& member : StoredMembersOf(type)) {
    if (!member.address) {
      member.Set(to, CloneOf(member.Get(from)));
      continue;
    }
    // `address` expects an object of the declaring type, so both instances are cast whenever that
    // type changes in the list.
    if (declaring != member.member->declaringType) {
      declaring = member.member->declaringType;
      source = type.Cast(from.Instance(), *declaring);
      target = type.Cast(to.Instance(), *declaring);
    }
    const void* slot = member.address(source);
    // Trivial values hold nothing that would need a copy of its own, so their bytes go over
    // without a `Value` in between.
    if (member.storage->isTrivial) {
      std::memcpy(member.address(target), slot, member.storage->size);
      continue;
    }
    Value held;
    member.storage->load(slot, held);
    member.storage->store(member.address(target), CloneOf(held));
  }
}

Value StoredCopier::CloneOf(const Value& value) {
  if (value.IsNone()) return {};
  const TypeInfo& type = *value.Type();
  if (type.container) return CloneOfContainer(value);
  if (type.kind == TypeKind::Struct) {
    const bool isTrivial = type.value && type.value->isTrivial;  // structs of hot code have no such storage
    // A struct without stored members is passed on whole, since a new one would hold only
    // defaults.
    if (isTrivial || StoredMembersOf(type).empty()) return value;
    Value clone = type.Create();
    Copy(value, clone);
    return clone;
  }
  if (type.kind != TypeKind::Class) return value;
  // This comes before the test for engine objects, as those given to `Replace` would otherwise be
  // shared like the others.
  if (const auto known = _copies.find(value.Instance()); known != _copies.end()) return known->second.copy;
  if (TypeOf<Object>().Accepts(type) || !type.HasPublicDefaultConstructor()) return value;
  Value clone = type.Create();
  // Entered before its members are copied, so that a cycle ends: if A refers to B and B back to A,
  // B's copy finds the copy of A here.
  Replace(value, clone);
  Copy(value, clone);
  return clone;
}

/// A list, an array or a dictionary of the same type with copies of the items.
Value StoredCopier::CloneOfContainer(const Value& value) {
  const ContainerInfo& container = *value.Type()->container;
  void* from = value.Instance();
  const bool isDictionary = container.key != nullptr;
  // A dictionary starts empty and gets a slot for each key. A list of 3 is made with 3 items at
  // once, which are then overwritten at 0, 1 and 2.
  std::shared_ptr<void> clone = container.make(isDictionary ? 0 : container.count(from));
  size_t cursor = 0, index = 0;
  const void* key = nullptr;
  while (const void* item = container.next(from, cursor, key)) {
    Value held;
    container.element->load(item, held);
    void* slot = isDictionary ? container.add(clone.get(), key) : container.at(clone.get(), index++);
    container.element->store(slot, CloneOf(held));
  }
  Value result;
  result.SetShared(*value.Type(), std::move(clone));
  return result;
}

}  // namespace Engine
