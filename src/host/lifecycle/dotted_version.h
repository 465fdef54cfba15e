#pragma once

#include <array>
#include <compare>
#include <cstdint>

#include "engine/core/text.h"

namespace App::Main {

/// Two to four numbers: "1.10" is later than "1.9". A number that is missing counts as lower than 0, so "1.2" is earlier
/// than "1.2.0".
struct DottedVersion {
  /// `ArgumentNullException` for an absent text, `FormatException` for one of another form.
  static DottedVersion Parse(const Engine::Text& text);

  friend auto operator<=>(const DottedVersion&, const DottedVersion&) = default;

  std::array<int32_t, 4> parts{-1, -1, -1, -1};
};

}  // namespace App::Main
