/*
 * Converts numbers to text and back. On the way out, a magnitude becomes a `Rounded`, an integer
 * of decimal digits with an exponent, and `Write` lays it out with or without an exponent; whole
 * numbers and those with few decimals take shorter paths. `RoundForReadingBack` finds the digits
 * with one wide multiplication and leaves close decisions to the standard library. On the way in,
 * the `Read` functions report failure by value, so that the `Parse` functions can throw and the
 * `Try` functions can return nothing.
 */
#include "engine/core/numbers.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include <fmt/format.h>

#include "engine/core/exception.h"
#include "engine/core/number_reader.h"
#include "engine/core/unicode.h"

namespace Engine::Numbers {
namespace {

using uint128_t = unsigned __int128;

// 10^0 to 10^19, the last power that fits into 64 bits.
constexpr auto kPowersOfTen = [] {
  std::array<uint64_t, 20> powers{1};
  for (size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
  return powers;
}();

/// The upper 128 bits of every power of ten that a double needs, the first bit always set.
class WidePowers {
 public:
  // A double with decimal exponent e asks for the power 16 - e, so exponents from -308 to 308 need
  // -292 to 324.
  static constexpr int kFirst = -300;
  static constexpr int kLast = 330;

  constexpr WidePowers() {
    // A one whose first bit is set, as in all entries: 10^0 is stored as 2^127, and `Exponent(0)`
    // is -127.
    constexpr Limbs kOne{uint64_t{1} << 63, 0, 0};
    Limbs power = kOne;
    for (int i = 0; i <= kLast; ++i, power = TimesTen(power)) Store(i, power);
    power = kOne;
    for (int i = 0; i >= kFirst; --i, power = OverTen(power)) Store(i, power);
  }

  constexpr uint128_t operator[](int power) const { return _powers[static_cast<size_t>(power - kFirst)]; }

  /// 10^power is its entry times two to this.
  static constexpr int Exponent(int power) { return (power * 217706 >> 16) - 127; }

 private:
  // The third one keeps the errors of all steps together below the last bit that is stored.
  using Limbs = std::array<uint64_t, 3>;

  constexpr void Store(int power, const Limbs& limbs) {
    _powers[static_cast<size_t>(power - kFirst)] = uint128_t{limbs[0]} << 64 | limbs[1];
  }

  static constexpr Limbs TimesTen(const Limbs& limbs) {
    std::array<uint64_t, 4> product{};
    uint128_t carry = 0;
    // Goes from the lowest limb to the highest. What is carried out of the top, 5 to 9, becomes a
    // limb of its own.
    for (size_t i = 3; i > 0; --i, carry >>= 64) {
      carry += uint128_t{limbs[i - 1]} * 10;
      product[i] = static_cast<uint64_t>(carry);
    }
    product[0] = static_cast<uint64_t>(carry);
    return Normalized(product);
  }

  static constexpr Limbs OverTen(const Limbs& limbs) {
    // The fourth limb receives further bits of the quotient, which `Normalized` moves up into the
    // third.
    std::array<uint64_t, 4> quotient{limbs[0], limbs[1], limbs[2], 0};
    uint128_t rest = 0;
    for (uint64_t& limb : quotient) {
      rest = rest << 64 | limb;
      limb = static_cast<uint64_t>(rest / 10);
      rest %= 10;
    }
    return Normalized(quotient);
  }

  static constexpr Limbs Normalized(const std::array<uint64_t, 4>& limbs) {
    // The first limb must be neither zero nor have its top bit set, because a shift by 64 is
    // undefined. A product has 60 or 61 zero bits here, a quotient 3 or 4.
    const int shift = std::countl_zero(limbs[0]);
    Limbs result{};
    for (size_t i = 0; i < 3; ++i) result[i] = limbs[i] << shift | limbs[i + 1] >> (64 - shift);
    return result;
  }

  std::array<uint128_t, kLast - kFirst + 1> _powers{};
};

constexpr WidePowers kWidePowers;

/// d.ddd times ten to the exponent, as `precision` digits in one integer.
struct Rounded {
  // 1234.5 with precision 5 is held as digits 12345 and exponent 3. Zeros at the end count: with
  // precision 7 the digits are 1234500.
  uint64_t digits = 0;
  int precision = 0;
  int exponent = 0;
};

template <class T>
constexpr int kShortDigits = std::numeric_limits<T>::digits10 == 15 ? 15 : 7;

template <class T>
Rounded ToDigits(T magnitude, int precision) {
  char text[32];
  const char* end = std::to_chars(text, std::end(text), magnitude, std::chars_format::scientific, precision - 1).ptr;
  Rounded result{.precision = precision};
  const char* c = text;
  for (; *c != 'e'; ++c) {
    if (*c != '.') result.digits = result.digits * 10 + static_cast<uint64_t>(*c - '0');
  }
  // `from_chars` accepts a minus but no plus, so the plus is skipped along with the "e".
  c += c[1] == '+' ? 2 : 1;
  std::from_chars(c, end, result.exponent);
  return result;
}

template <class T>
Rounded RoundForReadingBackSlowly(T magnitude) {
  char text[32];
  const char* end =
      std::to_chars(text, std::end(text), magnitude, std::chars_format::scientific, kShortDigits<T> - 1).ptr;
  // Stays 0 when the short form rounds up beyond the largest finite number. It then differs from
  // `magnitude`, and the longer form is chosen.
  T back = 0;
  std::from_chars(text, end, back);
  return ToDigits(magnitude, back == magnitude ? kShortDigits<T> : kShortDigits<T> + 2);
}

/// One multiplication by a power of ten gives all digits and a long fraction. The few numbers for which the last bits
/// of that fraction would decide go the slow way.
template <class T>
Rounded RoundForReadingBack(T magnitude) {
  using Bits = std::conditional_t<sizeof(T) == 8, uint64_t, uint32_t>;
  constexpr int kMantissa = std::numeric_limits<T>::digits;
  constexpr int kShort = kShortDigits<T>;

  const Bits bits = std::bit_cast<Bits>(magnitude);
  // `magnitude` has no sign bit, so only the exponent is left after the shift.
  const int biased = static_cast<int>(bits >> (kMantissa - 1));
  const uint64_t fraction = static_cast<uint64_t>(bits) << (65 - kMantissa);  // the bits after the first one
  // Neither the smallest numbers nor the powers of two have both neighbours at the distance that is assumed below.
  if (biased == 0 || fraction == 0) return RoundForReadingBackSlowly(magnitude);

  // magnitude = mantissa * 2^(binary - 63), and log2(1 + x) lies a little above x.
  const uint64_t mantissa = fraction >> 1 | uint64_t{1} << 63;
  const int binary = biased - std::numeric_limits<T>::max_exponent + 1;
  constexpr int64_t kLog2 = 1'292'913'986;  // of ten to the base of two, 2^32 times
  // Estimates the decimal exponent from below, with log10(2) as the factor; the shift removes 16
  // bits of fraction and 32 of the factor. For 10.1 it computes 3.26 * 0.301 = 0.98 and so 0, and
  // the loop moves on to 1.
  int exponent = static_cast<int>((binary * 65536 + static_cast<int64_t>(fraction >> 48)) * kLog2 >> 48);

  for (;; ++exponent) {
    // Scales the number so that `kShort + 2` digits stand before the point: 17 for a double, 9 for
    // a float.
    const int power = kShort + 1 - exponent;
    const uint128_t wide = kWidePowers[power];
    // The upper 128 bits of a product of 64 by 128 bits. The lower half of `wide` adds only its
    // carry part, and the sum can't overflow.
    const uint128_t product = uint128_t{mantissa} * static_cast<uint64_t>(wide >> 64) +
                              (uint128_t{mantissa} * static_cast<uint64_t>(wide) >> 64);
    // How many low bits of `product` lie after the binary point. The 1 is what remains of the 64
    // bits dropped from the product and the 63 of the mantissa.
    const int point = -(binary + 1 + WidePowers::Exponent(power));
    const uint64_t digits = static_cast<uint64_t>(product >> point);
    if (digits >= kPowersOfTen[kShort + 2]) continue;  // the exponent was one too low

    // What the short form would drop or add, with 57 bits after the point.
    constexpr uint64_t kOne = uint64_t{1} << 57;
    // Allows for the bits cut off from the table entry, the product and `halfStep`.
    constexpr uint64_t kError = 4;
    // Unsigned wrapping makes this a test of distance in both directions: `a` may be up to 4 below
    // or above `b`, and 5 below wraps to a huge number.
    const auto near = [](uint64_t a, uint64_t b) { return a - b + kError <= 2 * kError; };
    const uint64_t rest = static_cast<uint64_t>(product >> (point - 57)) & (kOne - 1);
    // How far the number lies above the short form that is rounded down, in units of the last long
    // digit. With 57 bits for the fraction, 100 units still fit into 64 bits; with 58 they
    // wouldn't.
    const uint64_t above = digits % 100 * kOne + rest;
    // Digits that end in 97 are 97 units above one short form but only about 3 below the next.
    const uint64_t distance = std::min(above, 100 * kOne - above);
    // Whatever is nearer than half the way to the next number reads back as this one.
    const uint64_t halfStep = static_cast<uint64_t>(wide >> (kMantissa + 1 + point - 57));
    // Three decisions may be too close: whether the short form rounds up, whether it reads back,
    // and whether the long form rounds up. Exact ties also end here.
    if (near(above, 50 * kOne) || near(distance, halfStep) || near(rest, kOne / 2)) break;
    // Rounding up can't add a digit here: just below 10^17, the nearest short form is less than
    // one unit away, while half a step is more than five.
    if (distance > halfStep) return {digits + (rest > kOne / 2), kShort + 2, exponent};
    const uint64_t rounded = digits / 100 + (above > 50 * kOne);
    if (rounded < kPowersOfTen[kShort]) return {rounded, kShort, exponent};
    // Rounding up nines gave 10^15 for a double, one digit too many, so it becomes 10^14 with the
    // next exponent.
    return {rounded / 10, kShort, exponent + 1};
  }
  return RoundForReadingBackSlowly(magnitude);
}

/// The eight digits of `number`, one a byte, the first one lowest.
uint64_t SpreadDigits(uint64_t number) {
  // `number` must be below 10^8. Each step splits all lanes at once: 12345678 becomes 1234 and
  // 5678, then 12, 34, 56 and 78, then single digits.
  uint64_t spread = number / 10'000 | number % 10'000 << 32;
  // Multiplying by 10486 and shifting by 20 divides by 100 for values up to 9999: 1234 gives 12.
  // The mask removes what the upper lane shifts into the lower one.
  const uint64_t hundreds = (spread * 10'486 >> 20) & 0x7F'0000'007F;
  spread = hundreds | (spread - hundreds * 100) << 16;
  // In the same way, 103 / 1024 stands for a tenth, exact when rounded down for values up to 99.
  const uint64_t tens = (spread * 103 >> 10) & 0x000F'000F'000F'000F;
  return tens | (spread - tens * 10) << 8;
}

// Stores whole blocks of 16 bytes, so it may write past the end that it returns. The buffer needs
// room for that, as `kRoundTripRoom` gives.
char* Write(char* out, const Rounded& number) {
  static_assert(std::endian::native == std::endian::little);
  constexpr size_t kDigits = 17;
  constexpr uint64_t kZeros = 0x3030'3030'3030'3030;

  // Filled up with zeros to 17 digits whatever the precision, so that one layout serves all: one
  // first digit and two groups of eight.
  const uint64_t all = number.digits * kPowersOfTen[kDigits - static_cast<size_t>(number.precision)];
  const char first = static_cast<char>('0' + all / kPowersOfTen[16]);
  const uint64_t high = SpreadDigits(all / kPowersOfTen[8] % kPowersOfTen[8]);
  const uint64_t low = SpreadDigits(all % kPowersOfTen[8]);
  // The last digit is in the highest byte, so leading zero bytes are zeros at the end of the
  // number. They are counted before "0" is added to each byte.
  const int zeros = low ? std::countl_zero(low) / 8 : 8 + std::countl_zero(high) / 8;
  const int count = static_cast<int>(kDigits) - zeros;
  // The digits stay in registers: reading back what was just stored in pieces would stall.
  uint128_t others = uint128_t{low | kZeros} << 64 | (high | kZeros);
  const auto store = [&](char* to) { std::memcpy(to, &others, sizeof(others)); };

  const bool scientific = number.exponent >= number.precision || number.exponent < -4;
  const int integers = scientific ? 1 : number.exponent + 1;
  if (integers <= 0) {
    std::memcpy(out, "0.000", 5);
    // Keeps just the zeros needed: 0.00123 has exponent -3, so `integers` is -2 and four
    // characters, "0.00", stay before the first digit.
    out += 2 - integers;
    *out = first;
    store(out + 1);
    return out + count;
  }
  *out = first;
  store(out + 1);
  if (count > integers) {
    out[integers] = '.';
    // Drops the digits that already stand before the point. For 12.5, `others` begins with "25";
    // one byte is shifted out, and "5" follows the point.
    others >>= 8 * (integers - 1);
    store(out + integers + 1);
    out += count + 1;
  } else {
    // Zeros before the point must stay: 100 has a `count` of 1 but three integer digits, and the
    // block already holds the zeros.
    out += integers;
  }
  if (scientific) {
    const int exponent = std::abs(number.exponent);
    *out++ = 'E';
    *out++ = number.exponent < 0 ? '-' : '+';
    // The exponent has at least two digits, as in "1E-05".
    if (exponent < 10) *out++ = '0';
    out = std::to_chars(out, out + 3, exponent).ptr;
  }
  return out;
}

std::string NotFinite(double value) { return std::isnan(value) ? "NaN" : value < 0 ? "-Infinity" : "Infinity"; }

template <class T>
std::string GeneralForm(T value, int precision) {
  if (!std::isfinite(value)) return NotFinite(value);
  // Negative zero loses its sign here, while `WriteForReadingBack` writes "-0".
  if (value == 0) return "0";
  char text[kRoundTripRoom];
  text[0] = '-';
  // The text starts at the minus for negative numbers and one character later for positive ones.
  return std::string(text + (value > 0), Write(text + 1, ToDigits(std::abs(value), precision)));
}

/// Writes a number that isn't whole.
char* WriteMillionths(char* out, uint64_t number) {
  // 1'500'000 gives "1", the point and then the digits 50000000, of which only the "5" is kept. A
  // whole number would end in a bare point.
  out = WriteInteger(out, number / 1'000'000);
  *out++ = '.';
  const uint64_t digits = SpreadDigits(number % 1'000'000 * 100);
  const uint64_t text = digits | 0x3030'3030'3030'3030;
  std::memcpy(out, &text, sizeof(text));
  return out + 8 - std::countl_zero(digits) / 8;
}

template <class T>
char* WriteForReadingBack(char* out, T value) {
  if (!std::isfinite(value)) {
    const std::string text = NotFinite(value);
    return std::copy(text.begin(), text.end(), out);
  }
  if (std::signbit(value)) *out++ = '-';
  const T magnitude = std::abs(value);
  constexpr T kWholeLimit = static_cast<T>(kPowersOfTen[kShortDigits<T>]);
  // The limit is tested first, because converting a larger number to an integer could be
  // undefined. Below it, an integer has no more digits than the short form allows.
  if (magnitude < kWholeLimit && static_cast<T>(static_cast<uint64_t>(magnitude)) == magnitude) {
    return std::to_chars(out, out + kRoundTripRoom - 1, static_cast<uint64_t>(magnitude)).ptr;
  }
  if constexpr (std::is_same_v<T, double>) {
    // Most numbers have few decimals. If such a one reads back as this number, its digits are the short form.
    if (magnitude >= 1e-4 && magnitude < 1e8) {
      // At most 14 digits, so the integer is exact in a double, and the division gives the double
      // nearest to that decimal: 0.1 becomes 100'000 and reads back as 0.1.
      const uint64_t millionths = static_cast<uint64_t>(magnitude * 1e6 + 0.5);
      if (static_cast<double>(millionths) / 1e6 == magnitude) return WriteMillionths(out, millionths);
    }
  }
  return Write(out, RoundForReadingBack(magnitude));
}

template <class T>
std::string ForReadingBack(T value) {
  std::string text(kRoundTripRoom, '\0');
  text.resize(static_cast<size_t>(WriteForReadingBack(text.data(), value) - text.data()));
  return text;
}

enum class Failure { None, Format, Overflow };

template <class T>
Failure ReadInteger(std::string_view text, T& value) {
  text = Unicode::Trim(text);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  uint64_t magnitude = 0;
  const char* end = text.data() + text.size();
  const auto [read, error] = std::from_chars(text.data(), end, magnitude);
  // Comes before the range check: too many digits followed by a letter are a format error, not an
  // overflow. Empty text and a second sign end here too.
  if (read != end || error == std::errc::invalid_argument) return Failure::Format;

  // The negative side of a signed type reaches one further: 128 for an int8_t, against 127. For
  // unsigned types it is 0, so "-0" is read and "-1" overflows.
  const uint64_t limit = negative ? uint64_t{0} - static_cast<uint64_t>(std::numeric_limits<T>::min())
                                  : static_cast<uint64_t>(std::numeric_limits<T>::max());
  if (error != std::errc() || magnitude > limit) return Failure::Overflow;
  value = static_cast<T>(negative ? 0 - magnitude : magnitude);
  return Failure::None;
}

template <class T>
T ParseInteger(std::string_view text, const char* type) {
  T value = 0;
  switch (ReadInteger(text, value)) {
    case Failure::None: break;
    case Failure::Format: throw FormatException("Input string was not in a correct format.");
    case Failure::Overflow:
      throw OverflowException(fmt::format("Value was either too large or too small for {}.", type));
  }
  return value;
}

template <class T>
std::optional<T> ReadSpecial(std::string_view text) {
  if (text == "NaN") return std::numeric_limits<T>::quiet_NaN();
  if (text == "Infinity") return std::numeric_limits<T>::infinity();
  if (text == "-Infinity") return -std::numeric_limits<T>::infinity();
  return std::nullopt;
}

template <class T>
std::optional<T> ReadReal(std::string_view text) {
  text = Unicode::Trim(text);
  const auto read = [&](T& value) { return std::from_chars(text.data(), text.data() + text.size(), value); };
  T value = 0;
  // Nearly all numbers are plain ones. Letters go on: "inf" and "nan" are no numbers here.
  if (!text.empty() && text.back() >= '0' && text.back() <= '9') {
    // A plus, a group separator or a number out of range fails this test and is handled below.
    const auto [end, error] = read(value);
    if (error == std::errc() && end == text.data() + text.size()) return value;
  }

  NumberShape shape;
  // Counts the digits from the first one that isn't zero, to tell too large from too small later.
  int count = 0;
  if (!ReadNumber(text, shape, [&](int digit) { count += count > 0 || digit > 0; })) return ReadSpecial<T>(text);
  std::string plain(text);
  std::erase(plain, ',');
  if (plain.starts_with('+')) plain.erase(0, 1);
  // `read` refers to `text` itself, so from here on it sees the cleaned copy.
  text = plain;
  if (read(value).ec == std::errc::result_out_of_range) {
    // `from_chars` doesn't say which end of the range was missed. "1e400" gives 1 + 400 and so
    // infinity; "1e-400" gives 1 - 400 and so zero.
    value = count + shape.exponent > 0 ? std::numeric_limits<T>::infinity() : 0;
    if (shape.negative) value = -value;
  }
  return value;
}

template <class T>
T ParseReal(std::string_view text) {
  if (const std::optional<T> value = ReadReal<T>(text)) return *value;
  throw FormatException("Input string was not in a correct format.");
}

}  // namespace

// More than 17 digits would not fit the layout of `Write`, and scientific form needs at least one.
std::string General(double value, int digits) { return GeneralForm(value, std::clamp(digits, 1, 17)); }
std::string General(float value) { return GeneralForm(value, kShortDigits<float>); }

std::string RoundTrip(double value) { return ForReadingBack(value); }
std::string RoundTrip(float value) { return ForReadingBack(value); }
char* WriteRoundTrip(char* out, double value) { return WriteForReadingBack(out, value); }
char* WriteRoundTrip(char* out, float value) { return WriteForReadingBack(out, value); }

char* WriteInteger(char* out, uint64_t number) {
  if (number >= 100'000'000) return std::to_chars(out, out + 20, number).ptr;
  // The length doesn't come from the digits: whoever goes on writing needn't wait for them.
  const size_t guess = static_cast<size_t>(std::bit_width(number | 1)) * 1233 >> 12;
  // The guess is the bit width times log10(2), and one comparison corrects it: 99 and 100 both
  // have 7 bits and a guess of 2, but only 100 reaches 10^2 and gets length 3. Zero is treated as
  // 1 and gets one digit.
  const size_t length = guess + ((number | 1) >= kPowersOfTen[guess]);
  // Leading zeros are in the lowest bytes and are shifted out. Eight bytes are stored even for a
  // short number.
  const uint64_t digits = (SpreadDigits(number) | 0x3030'3030'3030'3030) >> (64 - 8 * length);
  std::memcpy(out, &digits, sizeof(digits));
  return out + length;
}

std::string Fixed(double value, int decimals) {
  if (!std::isfinite(value)) return NotFinite(value);
  // People mean the half that they read: 1.005 has two decimals "1.01", although its double lies just below.
  const Rounded number = ToDigits(std::abs(value), kShortDigits<double>);
  uint64_t digits = number.digits;
  // The number of digits beyond the wanted decimals. 1.005 with two decimals has 15 - 1 - 0 - 2 =
  // 12 of them, and adding half a unit before dividing by 10^12 gives 101.
  const int surplus = number.precision - 1 - number.exponent - decimals;
  if (surplus > 0) {
    // With so many surplus digits, the 15 that exist lie far below half a unit and round to zero.
    const uint64_t unit = surplus < 19 ? kPowersOfTen[static_cast<size_t>(surplus)] : 0;
    digits = unit ? (digits + unit / 2) / unit : 0;
  }
  std::string text = std::to_string(digits);
  if (surplus < 0 && digits != 0) text.append(static_cast<size_t>(-surplus), '0');
  const size_t fraction = static_cast<size_t>(std::max(decimals, 0));
  // Ensures a digit before the point: 0.05 with two decimals is "5" here, then "005" and finally
  // "0.05".
  if (text.size() <= fraction) text.insert(0, fraction + 1 - text.size(), '0');
  if (fraction > 0) text.insert(text.size() - fraction, 1, '.');
  // A negative number that rounds to zero has no minus: -0.001 with two decimals is "0.00".
  if (value < 0 && digits != 0) text.insert(0, 1, '-');
  return text;
}

int32_t ParseInt32(std::string_view text) { return ParseInteger<int32_t>(text, "an Int32"); }
int64_t ParseInt64(std::string_view text) { return ParseInteger<int64_t>(text, "an Int64"); }
uint32_t ParseUInt32(std::string_view text) { return ParseInteger<uint32_t>(text, "a UInt32"); }
uint64_t ParseUInt64(std::string_view text) { return ParseInteger<uint64_t>(text, "a UInt64"); }
double ParseDouble(std::string_view text) { return ParseReal<double>(text); }
float ParseFloat(std::string_view text) { return ParseReal<float>(text); }

bool ParseBool(std::string_view text) {
  text = Unicode::Trim(text);
  const bool value = Unicode::EqualsIgnoreCase(text, "true");
  if (!value && !Unicode::EqualsIgnoreCase(text, "false")) {
    throw FormatException("String was not recognized as a valid Boolean.");
  }
  return value;
}

std::optional<int64_t> TryInt64(std::string_view text) {
  int64_t value = 0;
  return ReadInteger(text, value) == Failure::None ? std::optional(value) : std::nullopt;
}

// A number too large for a double gives infinity, not an empty result.
std::optional<double> TryDouble(std::string_view text) { return ReadReal<double>(text); }

template <class T>
T Round(double value) {
  const double whole = std::nearbyint(value);
  // One above the largest value is a power of two and so, unlike that value, always a double.
  const double limit = std::ldexp(1.0, std::numeric_limits<T>::digits);
  // NaN fails both comparisons and so reaches the throw.
  if (whole >= static_cast<double>(std::numeric_limits<T>::min()) && whole < limit) return static_cast<T>(whole);
  throw OverflowException("Value was either too large or too small for the integer type.");
}

int32_t Truncate(double value) {
  using Limits = std::numeric_limits<int32_t>;
  // `std::clamp` would let NaN through, and converting it to an integer is undefined. The clamp
  // prevents the same for numbers out of range.
  if (std::isnan(value)) return 0;
  return static_cast<int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

// The header only declares the template, so other sources can link only the types listed here.
template int8_t Round<int8_t>(double);
template uint8_t Round<uint8_t>(double);
template int16_t Round<int16_t>(double);
template uint16_t Round<uint16_t>(double);
template int32_t Round<int32_t>(double);
template uint32_t Round<uint32_t>(double);
template int64_t Round<int64_t>(double);
template uint64_t Round<uint64_t>(double);

}  // namespace Engine::Numbers
