#pragma once

#include <array>
#include <cstring>

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

/// The default equality of those types for which it takes no hot code: what lets tables and searches run natively.
///
///     return ForKey(type, Always<-1>(method), []<class Key>(Key) { return Native<Find<Key>>; });
namespace Engine::Hot {

/// Each lies in memory as the values that it stands for.
namespace Keys {

/// Neighbouring numbers get neighbouring hashes, which the caches like; all but their low bits are scattered.
inline uint32_t Spread(uint64_t bits) {
  const uint64_t high = bits >> 6 ^ bits >> 35;
  return static_cast<uint32_t>(bits + (high * 0x9E3779B97F4A7C15 >> 32));
}

/// Integers, enumerations, and structs of nothing else.
template <size_t size>
struct Bits {
  std::array<std::byte, size> bytes;

  uint32_t Hash() const {
    uint64_t words[2] = {};
    std::memcpy(words, &bytes, size);
    return Spread(words[0] + words[1] * 0xD6E8FEB86659FD93);
  }
  bool operator==(const Bits& other) const { return std::memcmp(&bytes, &other.bytes, size) == 0; }
};

struct String {
  StringObject* text;

  uint32_t Hash() const { return text ? Hot::Hash(*text) : 0; }
  bool operator==(const String& other) const { return AreEqual(text, other.text); }
};

/// Compares objects by their address, which is right for all whose class doesn't have an equality of its own
/// (`HasOwnEquality`).
struct Identity {
  Object* object;

  uint32_t Hash() const { return Spread(reinterpret_cast<uintptr_t>(object) / sizeof(Object)); }
  bool operator==(const Identity&) const = default;
};

}  // namespace Keys

bool ComparesByBits(Class& type);
bool ComparesByIdentity(Class& type);
bool HasOwnEquality(Class& type);  ///< Whether a prepared class overrides `Equals` or `GetHashCode`.

/// What `bodyFor` gives for the one of `Keys` that stands for `type`; `otherwise` where none does.
template <class BodyFor>
NativeBody ForKey(Class& type, NativeBody otherwise, BodyFor bodyFor) {
  if (type.form == Class::Form::String) return bodyFor(Keys::String());
  if (ComparesByIdentity(type)) return bodyFor(Keys::Identity());
  switch (ComparesByBits(type) ? type.GetLayout().size : 0) {
    case 1: return bodyFor(Keys::Bits<1>());
    case 2: return bodyFor(Keys::Bits<2>());
    case 4: return bodyFor(Keys::Bits<4>());
    case 8: return bodyFor(Keys::Bits<8>());
    case 12: return bodyFor(Keys::Bits<12>());
    case 16: return bodyFor(Keys::Bits<16>());
    default: return otherwise;
  }
}

/// A body that gives `value`, whatever the method takes.
template <int32_t value>
NativeBody Always(Method& method) {
  return {[](Thread&, Method&, std::byte*, void* result) { WriteSlot(result, value); }, method.GetSignature().size};
}

}  // namespace Engine::Hot
