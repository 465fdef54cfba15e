#include "engine/core/decimal.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <tuple>

#include "engine/core/exception.h"
#include "engine/core/number_reader.h"
#include "engine/core/numbers.h"

namespace Engine {
namespace {

using uint128_t = unsigned __int128;

constexpr int kMaxScale = 28;
constexpr uint128_t kMax = (uint128_t{1} << 96) - 1;

}  // namespace

Decimal::Decimal(uint128_t digits, int scale, bool negative)
    : _low(static_cast<uint64_t>(digits)),
      _high(static_cast<uint32_t>(digits >> 64)),
      _scale(static_cast<uint8_t>(scale)),
      _negative(negative) {
  if (digits > kMax || scale < 0 || scale > kMaxScale) {
    throw OverflowException("Value was either too large or too small for a Decimal.");
  }
}

Decimal Decimal::FromUnsigned(uint64_t value) { return {value, 0, false}; }

Decimal Decimal::FromDouble(double value) {
  if (!std::isfinite(value)) throw OverflowException("Value was either too large or too small for a Decimal.");
  return Parse(Numbers::General(value, 15));
}

Decimal Decimal::Parse(std::string_view text) {
  uint128_t digits = 0;
  int dropped = 0;  // digits that no longer fit
  int firstDropped = 0;
  bool anyBelow = false;  // whether something other than zero follows the first dropped one
  Numbers::NumberShape shape;
  const bool valid = Numbers::ReadNumber(text, shape, [&](int digit) {
    // Once one digit does not fit, all later ones are dropped as well and count only for the scale
    // and the rounding.
    if (dropped == 0 && digits <= (kMax - static_cast<unsigned>(digit)) / 10) {
      digits = digits * 10 + static_cast<unsigned>(digit);
    } else if (dropped++ == 0) {
      firstDropped = digit;
    } else {
      anyBelow |= digit != 0;
    }
  });
  if (!valid) throw FormatException("Input string was not in a correct format.");

  int scale = -(shape.exponent + dropped);
  // Gives up one more kept digit for a scale above 28. The former first dropped digit moves into
  // `anyBelow`, so rounding happens once, with everything known.
  const auto dropLast = [&] {
    anyBelow |= firstDropped != 0;
    firstDropped = static_cast<int>(digits % 10);
    digits /= 10;
    --scale;
  };
  while (scale > kMaxScale && (digits != 0 || firstDropped != 0)) dropLast();
  // To the nearest one, halves to the even neighbour.
  if (firstDropped > 5 || (firstDropped == 5 && (anyBelow || digits % 2 == 1))) ++digits;
  // Rounding up can reach 2^96, one too many. A fraction can spare a digit; a whole number is left
  // for the constructor to refuse.
  if (digits > kMax && scale > 0) {
    digits = (digits + 5) / 10;
    --scale;
  }
  // "1e5" goes from 1 with scale -5 to 100000 with scale 0. Stopping above kMax keeps the product
  // within 128 bits.
  for (; scale < 0 && digits != 0 && digits <= kMax; ++scale) digits *= 10;
  return {digits, std::clamp(scale, 0, kMaxScale), shape.negative};
}

double Decimal::ToDouble() const { return Numbers::ParseDouble(ToText()); }

Text Decimal::ToText() const {
  uint128_t digits = Digits();
  std::string text;
  // Runs from the last digit and past the point, so 5 with scale 2 gives "50.0", reversed "0.05".
  for (int place = 0; digits != 0 || place <= _scale; ++place, digits /= 10) {
    if (place == _scale && place > 0) text += '.';
    text += static_cast<char>('0' + static_cast<int>(digits % 10));
  }
  if (_negative && (_low | _high) != 0) text += '-';
  std::ranges::reverse(text);
  return text;
}

bool operator==(const Decimal& a, const Decimal& b) {
  const auto shortest = [](const Decimal& value) {
    uint128_t digits = value.Digits();
    int scale = value._scale;
    // 2.50 shrinks to 25 with scale 1, and zeros of any scale or sign become the same.
    for (; scale > 0 && digits % 10 == 0; --scale) digits /= 10;
    return std::tuple(digits, scale, value._negative && digits != 0);
  };
  return shortest(a) == shortest(b);
}

}  // namespace Engine
