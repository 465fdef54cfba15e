#pragma once

#include <cstring>
#include <string_view>
#include <utility>

#include <fmt/format.h>

#include "engine/cil/image.h"

namespace Engine::Cil {

template <class... A>
[[noreturn, gnu::cold]] void Fail(fmt::format_string<A...> format, A&&... arguments) {
  throw BadImageFormatException(fmt::format(format, std::forward<A>(arguments)...));
}

/// Reads bytes one after the other, and never beyond their end.
class Cursor {
 public:
  /// `what` begins the sentence that tells of too few bytes: "A signature".
  Cursor(std::string_view bytes, const char* what) : _bytes(bytes), _what(what) {}

  size_t Position() const { return _position; }
  bool IsAtEnd() const { return _position == _bytes.size(); }
  std::string_view Rest() const { return _bytes.substr(_position); }

  std::string_view Take(size_t count) {
    if (count > _bytes.size() - _position) Fail("{} is cut off.", _what);
    return {_bytes.data() + std::exchange(_position, _position + count), count};
  }
  Cursor& Skip(size_t count) {
    Take(count);
    return *this;
  }
  Cursor& Align(size_t unit) { return Skip((unit - _position % unit) % unit); }

  template <class T>
  T Read() {
    T value;
    std::memcpy(&value, Take(sizeof value).data(), sizeof value);
    return value;
  }

  /// A number of one, two or four bytes, the highest first.
  uint32_t Packed() {
    const uint32_t first = Read<uint8_t>();
    if (first < 0x80) return first;
    if (first < 0xC0) return (first & 0x3F) << 8 | Read<uint8_t>();
    if (first >= 0xE0) Fail("{} has a malformed number.", _what);
    uint32_t value = first & 0x1F;
    for (char next : Take(3)) value = value << 8 | static_cast<uint8_t>(next);
    return value;
  }
  /// How many of something follow, each of which takes a byte at least.
  uint32_t Count() {
    const uint32_t count = Packed();
    Cursor(*this).Skip(count);
    return count;
  }

 private:
  std::string_view _bytes;
  const char* _what;
  size_t _position = 0;
};

}  // namespace Engine::Cil
