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
  if (!string.hash) [[unlikely]]
    string.hash = Hash(string.View());
  return string.hash;
}

/// `==` of strings, which may be null.
inline bool AreEqual(StringObject* a, StringObject* b) {
  if (a == b) return true;
  return a && b && a->length == b->length && std::memcmp(a->Data(), b->Data(), static_cast<size_t>(a->length) * 2) == 0;
}

inline std::u16string_view ViewOrEmpty(StringObject* string) { return string ? string->View() : u""; }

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

/// Gives the end. Most texts are too short to be worth a call.
inline char16_t* Put(char16_t* out, std::u16string_view units) {
  const size_t count = units.size();
  const auto bothEnds = [&](size_t each) {
    std::memcpy(out, units.data(), each * 2);
    std::memcpy(out + count - each, units.data() + count - each, each * 2);
  };
  if (count > 16) std::memcpy(out, units.data(), count * 2);
  else if (count >= 8) bothEnds(8);
  else if (count >= 4) bothEnds(4);
  else if (count >= 2) bothEnds(2);
  else if (count == 1) *out = units[0];
  return out + count;
}

/// The first place of `unit`, or the size.
size_t Find(std::u16string_view text, char16_t unit);
/// The first place of `sought` from `start` on, or `npos`.
size_t Find(std::u16string_view text, std::u16string_view sought, size_t start, bool ignoresCase);

/// The decimal digits of an integer, with its sign.
class IntegerText {
 public:
  IntegerText() = default;
  explicit IntegerText(int64_t value, bool isSigned = true) { Set(value, isSigned); }

  std::u16string_view Set(int64_t value, bool isSigned = true) {
    const bool isNegative = isSigned && value < 0;
    uint64_t rest = isNegative ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    size_t start = std::size(_units);
    do {
      _units[--start] = static_cast<char16_t>('0' + rest % 10);
    } while (rest /= 10);
    if (isNegative) _units[--start] = '-';
    _start = start;
    return View();
  }
  std::u16string_view View() const { return {_units + _start, std::size(_units) - _start}; }

 private:
  char16_t _units[20];
  size_t _start = std::size(_units);
};

}  // namespace Engine::Hot
