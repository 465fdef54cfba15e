/*
 * Chooses by reflection the members of a class that JSON reads and writes, and keeps the choice
 * for native types. `Of` is the way in: it searches a table shared by all threads and builds a
 * `Record` only when none is found. The constructor makes the choice, fields before properties.
 * Records in the table are never freed.
 */
#include "host/base/json/record.h"

#include <algorithm>
#include <atomic>

#include "engine/core/contents.h"
#include "engine/core/unicode.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

constexpr std::string_view kIgnoreMark = "LMJsonIgnore";

// `Next` takes the first character off the view, so the append adds just the rest: "Level" becomes
// "level".
Text LowerFirst(std::string_view name) {
  std::string lower;
  if (!name.empty()) Unicode::Append(lower, Unicode::ToLower(Unicode::Next(name)));
  return lower.append(name);
}

}  // namespace

Record::Record(const TypeInfo& type) {
  std::string_view name = type.FullName();
  isAdHoc = name.find("__AnonType") != name.npos || name.find("__AnonymousType") != name.npos;
  auto add = [this](RecordMember member) {
    // A field and a property may share a name, since `seen` holds only properties. Both stay, and
    // the later one is marked.
    member.isRepeated = std::ranges::find(members, member.name, &RecordMember::name) != members.end();
    members.push_back(std::move(member));
  };
  for (const FieldInfo* field : type.AllFields()) {
    bool isWritable = !field->isReadOnly && !field->isConstant && !field->isStatic;
    if (isAdHoc || !field->isPublic || !isWritable || field->HasMark(kIgnoreMark)) continue;
    add({field->name, nullptr, field->storage, field, nullptr, field->declaringType, field->address});
  }
  std::vector<std::string_view> seen;
  for (const PropertyInfo* property : type.AllProperties()) {
    // An override stands for what it overrides.
    if (std::ranges::find(seen, property->name) != seen.end()) continue;
    // The name goes in before the checks for access, so a private property also hides an inherited
    // one.
    seen.push_back(property->name);
    if (property->name == kContents) contents = property;
    if (contents == property) continue;
    // What stands in a text must not change what all objects share.
    if (!property->isPublic || property->isStatic) continue;
    bool hasBoth = property->address || (property->getter && property->setter);
    if (!isAdHoc && (!hasBoth || property->HasMark(kIgnoreMark))) continue;
    add({property->name, LowerFirst(property->name), property->storage, nullptr, property, property->declaringType,
         property->address});
  }
}

std::shared_ptr<const Record> Record::Of(const TypeInfo& type) {
  // A type that comes and goes with its assembly leaves its address to the next one.
  if (!type.native) return std::make_shared<Record>(type);

  struct Known {
    const TypeInfo* type;
    Record record;
    Known* next;
  };
  // Read without a lock, and only ever added to.
  static constinit std::atomic<Known*> known[256];
  std::atomic<Known*>& bucket = known[reinterpret_cast<uintptr_t>(&type) / alignof(TypeInfo) % std::size(known)];
  Known* found = bucket.load(std::memory_order_acquire);
  while (found && found->type != &type) found = found->next;
  if (!found) {
    found = new Known{&type, Record(type), bucket.load(std::memory_order_relaxed)};
    // A failed exchange puts the new head into `found->next`, so trying again is enough. Two
    // threads may both add the same type; the records are alike, and either will do.
    while (!bucket.compare_exchange_weak(found->next, found, std::memory_order_release, std::memory_order_relaxed)) {
    }
  }
  // This pointer has no owner: it counts nothing and frees nothing.
  return {std::shared_ptr<void>(), &found->record};
}

}  // namespace Lumora::Corla
