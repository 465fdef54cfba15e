/*
 * Judges by declarations alone whether the values of a type survive the way to JSON and back.
 * `IsDoubtful` starts a fresh `Survey`, which goes depth first through members and item types. It
 * stops at the first doubtful part, as that makes every type around it doubtful too, so only good
 * results are worth remembering.
 */
#include "host/base/json/round_trip.h"

#include <algorithm>

#include "host/base/json/record.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

class Survey {
 public:
  bool IsDoubtful(const TypeInfo& type) {
    if (type.IsEnum()) return !RoundTrip::CanBeWritten(type);
    if (type.kind < TypeKind::Enum) return false;
    // A type met again inside itself could hold a cycle of objects. Calling it doubtful also ends
    // the recursion.
    if (type.kind == TypeKind::Object || type.IsInterface() || Has(_outer, type)) return true;
    if (Has(_sure, type)) return false;
    _outer.push_back(&type);
    const bool isDoubtful = HasDoubtfulPart(type);
    _outer.pop_back();
    if (!isDoubtful) _sure.push_back(&type);
    return isDoubtful;
  }

 private:
  static bool Has(const std::vector<const TypeInfo*>& types, const TypeInfo& type) {
    return std::ranges::find(types, &type) != types.end();
  }

  /// Whether reading the member runs code of a game. The compiler has written the accessors of a property with a field of
  /// its own.
  static bool MayThrow(const RecordMember& member) {
    const TypeInfo& type = *member.declaringType;
    return member.property && !type.native && type.Namespace().substr(0, 6) != "System" &&
           !type.FindField(fmt::format("<{}>k__BackingField", member.name));
  }

  bool HasDoubtfulPart(const TypeInfo& type) {
    const bool isContainer = type.kind >= TypeKind::Array && type.kind <= TypeKind::Sequence;
    const auto record = isContainer ? nullptr : Record::Of(type);
    if (!isContainer && !record->contents) {
      return std::ranges::any_of(record->members, [this](const RecordMember& member) {
        return member.isRepeated || MayThrow(member) || IsDoubtful(*member.storage->type);
      });
    }
    // The last argument is the item type. With two, the first is the key, so `Dictionary<TimeSpan,
    // T>` is doubtful whatever `T` is.
    const auto items = type.genericArguments;
    return items.empty() || (items.size() == 2 && !RoundTrip::CanBeKey(*items[0])) || IsDoubtful(*items.back());
  }

  std::vector<const TypeInfo*> _outer;  ///< The types that are being looked through, each inside the one before.
  std::vector<const TypeInfo*> _sure;
};

}  // namespace

bool RoundTrip::CanBeKey(const TypeInfo& type) {
  // This relies on the order of `TypeKind`: a kind put before `Enum` becomes a key too.
  return type.kind <= TypeKind::Enum && type.kind != TypeKind::TimeSpan;
}
bool RoundTrip::CanBeWritten(const TypeInfo& enumeration) {
  const TypeInfo* number = enumeration.underlying;
  return number && (number->kind == TypeKind::Int32 || number->kind == TypeKind::UInt32);
}
bool RoundTrip::IsDoubtful(const TypeInfo& type) { return Survey().IsDoubtful(type); }

}  // namespace Lumora::Corla
