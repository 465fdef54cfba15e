#pragma once

#include "engine/core/delegate.h"
#include "engine/core/value.h"

namespace Engine {

class HotCode;

/// A member of the host that has a value, of a class or of an object that all share.
struct HostMember {
  const MemberInfo* info;
  const TypeInfo* type;  ///< The type of its value.
  Value object;          ///< None for a static member.
  Delegate<Value()> get;
  Action<const Value&> set;

  bool operator==(const HostMember& other) const {
    return info == other.info && object.Instance() == other.object.Instance();
  }
};

/// The members that games have changed, with their values from before. A game that ends gives them back, but not those
/// that another game has changed since: that one gives them back at its own end.
class RememberedMembers {
 public:
  /// Comes before a game changes a member.
  static void Add(const HotCode& game, HostMember member);
  /// From now on, what the host itself changes stays.
  static void Leave(const HotCode& game);
  static void PutBack(const HotCode& game);
  /// As long as this number stays the same, the last `Add` of each member still holds, and needs no repetition.
  static uint64_t Version();
};

}  // namespace Engine
