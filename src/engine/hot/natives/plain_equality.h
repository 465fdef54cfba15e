#pragma once

#include <bit>
#include <cstring>
#include <functional>

#include "engine/hot/natives/strings.h"

/// The default equality of those types for which it takes no hot code: what lets tables and searches run natively.
///
///     WithKey(EqualityOf(type), value, [&](auto key) { return key.Equals(place); });
namespace Engine::Hot {

struct PlainEquality {
  enum class Form : uint8_t {
    None,
    Bits8,
    Bits16,
    Bits32,
    Bits64,
    Bytes,
    String,
    Identity,  ///< Unless the class of the object at hand `HasOwnEquality`.
  };
  Form form;
  uint16_t size;
};

PlainEquality EqualityOf(Class& type);
bool HasOwnEquality(Class& type);  ///< Of a prepared class: whether it overrides `Equals` or `GetHashCode`.

/// What `compute` says of a native method, asked only once. The answer lies in the method itself.
template <class Compute>
auto Remembered(Method& method, Compute compute) {
  struct alignas(void*) Memo {
    decltype(compute()) value;
  };
  constexpr uintptr_t kKnown = uintptr_t{1} << 63;
  static_assert(sizeof(Memo::value) < sizeof(void*) && std::endian::native == std::endian::little);
  if (!method.nativeContext) [[unlikely]] {
    const auto value = compute();
    uintptr_t bits = kKnown;
    std::memcpy(&bits, &value, sizeof value);
    method.nativeContext = reinterpret_cast<void*>(bits);
  }
  return std::bit_cast<Memo>(method.nativeContext).value;
}

namespace Keys {

template <class T>
T Read(const void* place) {
  T value;
  std::memcpy(&value, place, sizeof value);
  return value;
}

/// Neighbouring numbers get neighbouring hashes, which the caches like; all but their low bits are scattered.
inline uint32_t Spread(uint64_t bits) {
  const uint64_t high = bits >> 6 ^ bits >> 35;
  return static_cast<uint32_t>(bits + (high * 0x9E3779B97F4A7C15 >> 32));
}

template <class T>
struct Bits {
  T bits;
  uint32_t Hash() const { return Spread(bits); }
  bool Equals(const void* place) const { return Read<T>(place) == bits; }
};

struct Bytes {
  std::string_view bytes;
  uint32_t Hash() const { return static_cast<uint32_t>(std::hash<std::string_view>()(bytes)); }
  bool Equals(const void* place) const { return std::memcmp(place, bytes.data(), bytes.size()) == 0; }
};

struct String {
  StringObject* text;
  uint32_t Hash() const { return text ? Hot::Hash(*text) : 0; }
  bool Equals(const void* place) const { return AreEqual(text, Read<StringObject*>(place)); }
};

struct Identity {
  Object* object;
  uint32_t Hash() const { return Spread(reinterpret_cast<uintptr_t>(object) / sizeof(Object)); }
  bool Equals(const void* place) const { return Read<Object*>(place) == object; }
};

}  // namespace Keys

/// Calls `use` with the value at `place` as one of `Keys`. The equality isn't `None`.
template <class Use>
[[gnu::always_inline]] inline auto WithKey(PlainEquality equality, const void* place, Use use) {
  using enum PlainEquality::Form;
  if (equality.form == Bits32) return use(Keys::Read<Keys::Bits<uint32_t>>(place));
  if (equality.form == String) return use(Keys::Read<Keys::String>(place));
  switch (equality.form) {
    case Bits8: return use(Keys::Read<Keys::Bits<uint8_t>>(place));
    case Bits16: return use(Keys::Read<Keys::Bits<uint16_t>>(place));
    case Bits64: return use(Keys::Read<Keys::Bits<uint64_t>>(place));
    case Identity: return use(Keys::Read<Keys::Identity>(place));
    default: return use(Keys::Bytes{{static_cast<const char*>(place), equality.size}});
  }
}

}  // namespace Engine::Hot
