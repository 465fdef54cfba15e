#pragma once

#include <cstdint>

#include "engine/core/text.h"

namespace Engine {

/// A decimal number of up to 28 digits that keeps them exactly: 96 bits over a power of ten.
class Decimal {
 public:
  constexpr Decimal() = default;
  constexpr Decimal(int64_t value)
      : _low(value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value)), _negative(value < 0) {}
  /// The number `digits` divided by ten to the power of `scale`. Throws `OverflowException` unless `digits` fits 96
  /// bits and `scale` is 0 to 28.
  Decimal(unsigned __int128 digits, int scale, bool negative);
  static Decimal FromUnsigned(uint64_t value);
  /// Rounds to 15 significant digits. Throws `OverflowException` for a number that is too large and for NaN.
  static Decimal FromDouble(double value);
  /// Reads a number that may have a sign, "," between groups of digits, a fraction after "." and an exponent. Throws
  /// `FormatException` or `OverflowException`.
  static Decimal Parse(std::string_view text);

  unsigned __int128 Digits() const { return static_cast<unsigned __int128>(_high) << 64 | _low; }
  int Scale() const { return _scale; }
  bool IsNegative() const { return _negative; }

  double ToDouble() const;  ///< The nearest double.
  Text ToText() const;      ///< Keeps the digits that the number was made with: "2.50" stays "2.50".

  friend bool operator==(const Decimal& a, const Decimal& b);  ///< 2.5 equals 2.50.

 private:
  uint64_t _low = 0;
  uint32_t _high = 0;
  uint8_t _scale = 0;  // 0 to 28
  bool _negative = false;
};

}  // namespace Engine
