/*
 * Calculates with decimals as whole digits of up to 96 bits, a scale and a sign. `Add` and
 * `Compare` bring both numbers to one scale with `Aligned`, and `Multiply` takes the full product,
 * all in the 256 bits of `Wide`. `Quotient` and `Rest` divide digit by digit in 128 bits. These
 * results, except the order from `Compare`, go through `Fitted`, which rounds them back into
 * range; `Rounded` builds its own.
 */
#include "engine/hot/natives/decimal.h"

#include <cmath>

#include "engine/core/numbers.h"
#include "engine/hot/natives/natives.h"

/// The arithmetic of decimals: exact where the result fits, else to the nearest, halves to the even neighbour.
namespace Engine::Hot {
namespace {

using uint128_t = unsigned __int128;

/// Holds any product, and any number at any scale.
struct Wide {
  // `high` must stay first, as the defaulted comparison goes by the order of the fields.
  uint128_t high = 0, low = 0;

  /// Multiplies two numbers of 96 bits.
  static Wide Product(uint128_t a, uint128_t b) {
    const uint128_t lowest = uint128_t{static_cast<uint64_t>(a)} * static_cast<uint64_t>(b);
    // Can't overflow: the upper parts are below 2^32, so both products stay below 2^96.
    const uint128_t middle = (a >> 64) * static_cast<uint64_t>(b) + (b >> 64) * static_cast<uint64_t>(a);
    return Wide{(a >> 64) * (b >> 64) + (middle >> 64), lowest} + Wide{0, middle << 64};
  }
  friend Wide operator+(const Wide& a, const Wide& b) {
    // An unsigned sum that wrapped is smaller than either addend, which gives the carry.
    const uint128_t sum = a.low + b.low;
    return {a.high + b.high + (sum < b.low), sum};
  }
  friend Wide operator-(const Wide& a, const Wide& b) { return {a.high - b.high - (a.low < b.low), a.low - b.low}; }
  friend auto operator<=>(const Wide&, const Wide&) = default;
};

constexpr int kMaxScale = 28;
constexpr uint128_t kMaxDigits = (uint128_t{1} << 96) - 1;

constexpr auto kPowers = [] {
  std::array<uint128_t, kMaxScale + 1> powers{1};
  for (size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
  return powers;
}();

uint128_t Power(int exponent) { return kPowers[static_cast<size_t>(exponent)]; }

/// Gives the last digit.
int DropDigit(Wide& digits) {
  // Long division in two steps of 64 bits, with the remainder of the upper part carried into the
  // lower. `high` must be below 2^64, which holds for products of 96-bit numbers and for the sums
  // made here.
  const uint128_t upper = digits.high << 64 | digits.low >> 64;
  const uint128_t lower = upper % 10 << 64 | static_cast<uint64_t>(digits.low);
  digits = Wide{upper / 10 >> 64, upper / 10 << 64} + Wide{0, lower / 10};
  return static_cast<int>(lower % 10);
}

Decimal Fitted(Wide digits, int scale, bool isNegative) {
  // The last digit dropped, and below it whether any earlier one wasn't zero. 251 at scale 30
  // drops 1, then 5, and becomes 3 at scale 28; 25 at scale 29 is a true tie and becomes 2.
  int dropped = 0;
  bool anyBelow = false;
  const auto rounded = [&] { return digits + Wide{0, dropped > 5 || (dropped == 5 && (anyBelow || digits.low & 1))}; };
  // Tests the rounded number, because rounding up from `kMaxDigits` gives 2^96, which no longer
  // fits and costs another digit.
  for (; scale > kMaxScale || rounded() > Wide{0, kMaxDigits}; --scale) {
    anyBelow |= dropped != 0;
    dropped = DropDigit(digits);
  }
  return {rounded().low, scale, isNegative};
}

/// Two numbers at the larger of their scales.
struct Aligned {
  Aligned(const Decimal& x, const Decimal& y)
      : scale(std::max(x.Scale(), y.Scale())),
        a(Wide::Product(x.Digits(), Power(scale - x.Scale()))),
        b(Wide::Product(y.Digits(), Power(scale - y.Scale()))) {}

  // Must be declared before `a` and `b`, whose initializers read it. 1.5 and 0.25 give scale 2
  // with 150 and 25.
  int scale;
  Wide a, b;
};

DecimalValue Add(DecimalValue x, DecimalValue y) {
  const auto [scale, a, b] = Aligned(x, y);
  if (!x.negative == !y.negative) return Fitted(a + b, scale, x.negative);
  // `Wide` has no sign, so the smaller is taken from the larger. Equal amounts give a zero that
  // isn't negative.
  return a >= b ? Fitted(a - b, scale, x.negative && a != b) : Fitted(b - a, scale, y.negative);
}

int32_t Compare(DecimalValue x, DecimalValue y) {
  const auto [scale, a, b] = Aligned(x, y);
  // With different signs the order is 1 unless both are zero, so that -0 equals 0; the next line
  // turns it round for a negative `x`.
  const int order = !x.negative != !y.negative ? a != Wide() || b != Wide() : (a > b) - (a < b);
  return x.negative ? -order : order;
}

DecimalValue Multiply(DecimalValue x, DecimalValue y) {
  const Decimal a = x, b = y;
  return Fitted(Wide::Product(a.Digits(), b.Digits()), a.Scale() + b.Scale(), a.IsNegative() != b.IsNegative());
}

/// The library has seen to it that `y` isn't zero.
DecimalValue Quotient(DecimalValue x, DecimalValue y) {
  const Decimal a = x, b = y;
  const uint128_t divisor = b.Digits();
  uint128_t digits = a.Digits() / divisor;
  uint128_t rest = a.Digits() % divisor;
  int scale = a.Scale() - b.Scale();
  // Appends a digit per round. 1 / 8 goes 0, 1, 12, 125 and ends at scale 3. A negative scale
  // forces rounds even without a rest: 1 / 0.01 starts as 1 at scale -2 and ends as 100.
  for (; digits <= kMaxDigits && (scale < 0 || (rest != 0 && scale < kMaxScale)); ++scale) {
    const uint128_t longer = digits * 10 + rest * 10 / divisor;
    if (longer > kMaxDigits && scale >= 0) break;
    digits = longer;
    rest = rest * 10 % divisor;
  }
  digits += 2 * rest > divisor || (2 * rest == divisor && digits & 1);
  // An inexact quotient sheds trailing zeros; an exact one keeps its scale.
  for (; rest != 0 && scale > 0 && digits % 10 == 0; --scale) digits /= 10;
  return Fitted({0, digits}, scale, a.IsNegative() != b.IsNegative());
}

DecimalValue Rest(DecimalValue x, DecimalValue y) {
  const Decimal a = x, b = y;
  uint128_t digits = a.Digits(), divisor = b.Digits();
  // Stops once the divisor exceeds the digits: they are then the rest already, and the divisor
  // can't overflow. 7.5 and 2 become 75 and 20, which leaves 15, or 1.5.
  for (int scale = b.Scale(); scale < a.Scale() && divisor <= digits; ++scale) divisor *= 10;
  digits %= divisor;
  // Reduces after every digit, so the number stays small. 1 and 0.3 go 1, then 10 % 3 = 1, or 0.1.
  for (int scale = a.Scale(); scale < b.Scale(); ++scale) digits = digits * 10 % divisor;
  return Fitted({0, digits}, std::max(a.Scale(), b.Scale()), x.negative);
}

// The library passes these as numbers, so their order is fixed.
enum class Rounding : int32_t { ToEven, AwayFromZero, Down, Up, ToZero };

DecimalValue Rounded(DecimalValue value, int32_t decimals, Rounding rounding) {
  const Decimal number = value;
  if (number.Scale() <= decimals) return number;
  const uint128_t unit = Power(number.Scale() - decimals);
  const uint128_t digits = number.Digits() / unit;
  const uint128_t rest = number.Digits() % unit;
  // For 2.5 without decimals `digits` is 2, `rest` 5 and `unit` 10: `ToEven` stays at 2,
  // `AwayFromZero` gives 3. `Down` takes -2.5 to -3, `Up` to -2.
  const bool grows = [&] {
    switch (rounding) {
      case Rounding::ToEven: return 2 * rest > unit || (2 * rest == unit && digits & 1);
      case Rounding::AwayFromZero: return 2 * rest >= unit;
      case Rounding::Down: return rest != 0 && number.IsNegative();
      case Rounding::Up: return rest != 0 && !number.IsNegative();
      default: return false;
    }
  }();
  return Decimal(digits + grows, decimals, number.IsNegative());
}

DecimalValue FromReal(double value, int32_t digits) {
  // Goes by way of a text, not the exact binary value.
  return std::isfinite(value) ? Decimal::Parse(Numbers::General(value, digits)) : Decimal::FromDouble(value);
}

double ToDouble(DecimalValue value) { return Decimal(value).ToDouble(); }

const Natives decimals("System.Decimal",
                       {{"Add", Native<Add>},
                        {"Compare", Native<Compare>},
                        {"Multiply", Native<Multiply>},
                        {"Quotient", Native<Quotient>},
                        {"Rest", Native<Rest>},
                        {"Rounded", Native<Rounded>},
                        {"FromReal", Native<FromReal>},
                        {"ToDouble", Native<ToDouble>}});

}  // namespace
}  // namespace Engine::Hot
