#pragma once

#include <bit>
#include <cstring>

#include "engine/hot/heap/object.h"

/// What natives know about the texts of hot code.
namespace Engine::Hot {

/// Never 0. Four units a step.
inline uint32_t Hash(std::u16string_view text) {
  constexpr uint64_t kOdd = 0x9E37'79B9'7F4A'7C15;
  uint64_t hash = text.size();
  uint64_t word = 0;
  for (; text.size() >= 4; text.remove_prefix(4)) {
    std::memcpy(&word, text.data(), sizeof word);
    hash = std::rotl((hash ^ word) * kOdd, 29);
  }
  word = 0;
  for (const char16_t unit : text) word = word << 16 | unit;
  hash = (hash ^ word) * kOdd;
  const auto mixed = static_cast<uint32_t>((hash ^ hash >> 32) * kOdd >> 32);
  return mixed ? mixed : 1;
}

/// `String.GetHashCode`.
inline uint32_t Hash(StringObject& string) {
  if (!string.hash) [[unlikely]] string.hash = Hash(string.View());
  return string.hash;
}

/// `==` of strings, which may be null.
inline bool AreEqual(StringObject* a, StringObject* b) {
  if (a == b) return true;
  return a && b && a->length == b->length && std::memcmp(a->Data(), b->Data(), static_cast<size_t>(a->length) * 2) == 0;
}

[[noreturn]] void ThrowOutOfRange(int32_t length, int32_t start, int32_t count, const char* countName);

/// The part that a guest asks for; `ArgumentOutOfRangeException` unless all of it is there.
template <class T>
std::span<T> Slice(std::span<T> all, int32_t start, int32_t count, const char* countName = "count") {
  if ((start | count) < 0 || int64_t{start} + count > std::ssize(all)) [[unlikely]] {
    ThrowOutOfRange(static_cast<int32_t>(all.size()), start, count, countName);
  }
  return all.subspan(static_cast<size_t>(start), static_cast<size_t>(count));
}

/// The same of a string or a `char[]`, which lie alike.
inline std::u16string_view Units(Object* text, int32_t start, int32_t count, const char* countName = "count") {
  int32_t length;
  std::memcpy(&length, text->At(sizeof(Object)), sizeof length);
  const auto part =
      Slice(std::span(text->At<char16_t>(sizeof(StringObject)), static_cast<size_t>(length)), start, count, countName);
  return {part.data(), part.size()};
}

inline char16_t* Put(char16_t* out, std::u16string_view units) {
  if (!units.empty()) std::memcpy(out, units.data(), units.size() * sizeof(char16_t));
  return out + units.size();
}

}  // namespace Engine::Hot
