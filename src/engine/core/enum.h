#pragma once

#include "engine/core/value.h"

namespace Engine {

/// A member of any enumeration: what C# calls *Enum*.
///
///     void Send(const Enum& key);
///     Send(MessageNames::Back);      // key.Name() == "Back"
class Enum {
 public:
  Enum() = default;
  template <class E>
    requires std::is_enum_v<E>
  Enum(E member) : _member(member) {}
  explicit Enum(const Value& member);  ///< Throws `InvalidCastException` for anything but a member or none.
  /// The member of the enumeration `type` that has this number, whoever has declared it.
  Enum(const TypeInfo& type, int64_t number);

  Text Name() const { return _member.ToText(); }
  const Value& Member() const { return _member; }

 private:
  Value _member;
};

template <>
const Storage StorageFor<Enum>::value;

}  // namespace Engine
