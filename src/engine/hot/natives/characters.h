#pragma once

#include <string_view>

#include "engine/core/unicode.h"

/// Case and order of UTF-16 units, as the invariant culture has them.
namespace Engine::Hot {

inline char16_t Upper(char16_t unit) {
  if (unit >= 0x80) return static_cast<char16_t>(Unicode::ToUpper(unit));
  return unit >= 'a' && unit <= 'z' ? unit - 32 : unit;
}

inline char16_t Lower(char16_t unit) {
  if (unit >= 0x80) return static_cast<char16_t>(Unicode::ToLower(unit));
  return unit >= 'A' && unit <= 'Z' ? unit + 32 : unit;
}

/// -1, 0 or 1. Punctuation comes before digits and those before letters. Where that leaves a tie the first accent
/// decides, and then the first difference of case, small letters first. Hyphens and apostrophes count last of all, so
/// that "co-op" stands right behind "coop".
int Collate(std::u16string_view a, std::u16string_view b, bool ignoresCase);

}  // namespace Engine::Hot
