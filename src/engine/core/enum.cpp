/*
 * Checks a value before an `Enum` keeps it, and describes how an `Enum` lies in a slot.
 */
#include "engine/core/enum.h"

namespace Engine {

Enum::Enum(const Value& member) : _member(member) {
  if (!member.IsNone()) Detail::ThrowUnlessFits(member, Types::AnyEnum);
}

// Passes on only as many leading bytes of `number` as the underlying type has: on a little-endian
// machine, 257 for a one-byte enumeration becomes 1.
Enum::Enum(const TypeInfo& type, int64_t number) { _member.SetBits(type, &number, type.underlying->value->size); }

template <>
constinit const Storage StorageFor<Enum>::value{
    .type = &Types::AnyEnum,
    .size = sizeof(Enum),
    .alignment = alignof(Enum),
    .construct = [](void* slot) { new (slot) Enum(); },
    .destroy = [](void* slot) { static_cast<Enum*>(slot)->~Enum(); },
    .load = [](const void* slot, Value& into) { into = static_cast<const Enum*>(slot)->Member(); },
    .store = [](void* slot, const Value& from) { *static_cast<Enum*>(slot) = Enum(from); },
    .isPointer = true};

}  // namespace Engine
