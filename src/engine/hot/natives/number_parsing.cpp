/*
 * Reads integers, floating-point numbers and decimals from text for `System.NumberText`. Each
 * reader clears its result, checks the styles and then lets a `Scanner` reduce the text to a sign,
 * digits and a power of ten. `MagnitudeOf`, `from_chars` or `Decimal::Parse` makes the value from
 * those. Bad text comes back as a `Reading`, while bad styles throw. Integers of plain digits take
 * a shortcut past the scanner.
 */
#include <charconv>
#include <optional>

#include <fmt/format.h>

#include "engine/core/unicode.h"
#include "engine/hot/natives/decimal.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/number_symbols.h"

/// Numbers from text, by `NumberStyles`.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;
using enum NumberSymbols::Symbol;

// Handed back to hot code as a number, so the order is part of the agreement with it. For integers
// `Overflow` also covers a fraction that isn't zero.
enum class Reading : int32_t { Done, Null, Malformed, Overflow };

// clang-format off
enum Style : int32_t {
  // The bits of .NET's `NumberStyles`, which callers pass as they are.
  LeadingWhite = 1, TrailingWhite = 2, LeadingSign = 4, TrailingSign = 8, Parentheses = 16, Point = 32, Thousands = 64,
  Exponent = 128, CurrencySymbol = 256, Hex = 512,
};
// clang-format on

/// Reads a number as its digits, from the first that isn't zero, and the power of ten of the last of them.
class Scanner {
 public:
  Scanner(View text, int32_t styles, NumberSymbols symbols) : _text(text), _styles(styles), _symbols(symbols) {}

  // Has to run once before `Digits` or `Plain`, as it fills what they show. Each step takes its
  // part off the front of `_text`, so the order of the steps is the grammar.
  bool Read() {
    ReadAffixes(LeadingWhite, LeadingSign);
    // A bracket stands for the minus. It is tried only when no sign came before, and setting
    // `_hasSign` keeps one from following inside: "(5)" is -5, "(-5)" is malformed.
    const bool isBracketed = !_hasSign && Allows(Parentheses) && Takes(u"(");
    if (isBracketed) {
      isNegative = _hasSign = true;
      ReadAffixes(LeadingWhite, LeadingSign);
    }
    if (!ReadDigits()) return false;
    if (Allows(Exponent) && !ReadExponent()) return false;
    ReadAffixes(TrailingWhite, TrailingSign);
    if (isBracketed && !Takes(u")")) return false;
    ReadAffixes(TrailingWhite, TrailingSign);
    // Null characters at the end are ignored; anything else left over makes the text malformed.
    return _text.find_first_not_of(u'\0') == View::npos;
  }

  /// As "-123e-2".
  std::string_view Plain() {
    // Appends the exponent to the digits' own buffer, so it may be called once, and `Digits` is of
    // no use afterwards. The minus is always stored first and skipped for a positive number.
    fmt::format_to(fmt::appender(_plain), "{}e{}", Digits().empty() ? "0" : "", exponent);
    return {_plain.data() + !isNegative, _plain.size() - !isNegative};
  }
  std::string_view Digits() const { return {_plain.data() + 1, _plain.size() - 1}; }

  bool isNegative = false;
  int64_t exponent = 0;

 private:
  /// More of them can't tell one double from another, as long as it is known that there were more.
  static constexpr size_t kMostDigits = 780;

  bool Allows(Style style) const { return _styles & style; }

  // An empty symbol must not match: `ReadDigits` would take an empty group separator again and
  // again without moving on.
  bool Takes(View symbol) {
    if (symbol.empty() || !_text.starts_with(symbol)) return false;
    _text.remove_prefix(symbol.size());
    return true;
  }

  // The null at the end of the text is no digit, so callers needn't ask whether anything is left.
  char16_t Next() const { return _text.empty() ? u'\0' : _text[0]; }
  bool IsAtDigit() const {
    return (Next() >= '0' && Next() <= '9') || (Allows(Hex) && (Next() | 32) >= 'a' && (Next() | 32) <= 'f');
  }

  // Takes spaces, a sign and a currency symbol in any order until nothing fits, the latter two
  // once each in the whole text.
  void ReadAffixes(Style white, Style sign) {
    for (;;) {
      // No space may stand between a leading sign and the digits unless the currency came too: "-
      // 5" is malformed, "-$ 5" is not.
      const bool isBehindSign = white == LeadingWhite && _hasSign && !_hasCurrency;
      if (Allows(white) && !isBehindSign && Next() < 0x80 && Unicode::IsWhiteSpace(Next())) _text.remove_prefix(1);
      else if (Allows(sign) && !_hasSign && Takes(_symbols[Plus])) _hasSign = true;
      else if (Allows(sign) && !_hasSign && Takes(_symbols[Minus])) isNegative = _hasSign = true;
      else if (Allows(CurrencySymbol) && !_hasCurrency && Takes(_symbols[Currency])) _hasCurrency = true;
      else return;
    }
  }

  // True if there was any digit, even just zeros. "12,345.60" gives the digits 1234560 and the
  // exponent -2. Separators may stand anywhere behind the first digit and before the point; the
  // size of groups isn't checked.
  bool ReadDigits() {
    _plain.push_back('-');
    bool any = false;
    for (bool isFraction = false;;) {
      if (IsAtDigit()) {
        any = true;
        // Zeros behind the point count here although `AddDigit` drops them: "0.05" is the digit 5
        // with exponent -2.
        exponent -= isFraction;
        AddDigit(static_cast<char>(Next()));
        _text.remove_prefix(1);
      } else if (Allows(Point) && !isFraction && Takes(_symbols[_hasCurrency ? CurrencyPoint : NumberPoint])) {
        isFraction = true;
      } else if (!Allows(Thousands) || !any || isFraction ||
                 !Takes(_symbols[_hasCurrency ? CurrencyGroup : NumberGroup])) {
        return any;
      }
    }
  }

  void AddDigit(char digit) {
    // The buffer is full, so a further digit only raises the exponent. If it isn't zero, the last
    // kept digit becomes '1' to show that something followed, which can decide a rounding. The
    // index is right because the minus lies at 0.
    if (Digits().size() == kMostDigits) {
      ++exponent;
      if (digit != '0') _plain[kMostDigits] = '1';
    } else if (digit != '0' || !Digits().empty()) {
      _plain.push_back(digit);
    }
  }

  bool ReadExponent() {
    // An exponent may be missing, but an "e" without digits spoils the whole number.
    if (!Takes(u"e") && !Takes(u"E")) return true;
    const bool isDown = !Takes(_symbols[Plus]) && Takes(_symbols[Minus]);
    if (!IsAtDigit()) return false;
    int64_t power = 0;
    // The cap keeps a long exponent from overflowing, and is far beyond what any of the types can
    // hold.
    for (; IsAtDigit(); _text.remove_prefix(1)) power = std::min<int64_t>(power * 10 + Next() - '0', 10'000'000'000);
    exponent += isDown ? -power : power;
    return true;
  }

  View _text;
  int32_t _styles;
  NumberSymbols _symbols;
  fmt::basic_memory_buffer<char, 64> _plain;
  bool _hasSign = false;
  bool _hasCurrency = false;
};

// `2 * Hex` is the first bit without a meaning. Hex goes with white space only, so its letters
// can't be confused with an exponent's "e".
void CheckStyles(int32_t styles, bool allowsHex) {
  if (styles < 0 || styles >= 2 * Hex)
    throw ArgumentException("An undefined NumberStyles value is being used.", "style");
  if (styles & Hex && (!allowsHex || styles & ~(Hex | LeadingWhite | TrailingWhite))) {
    throw ArgumentException("The number style AllowHexSpecifier is not supported here.", "style");
  }
}

/// Absent beyond 64 bits, and with a fraction.
std::optional<uint64_t> MagnitudeOf(const Scanner& number, int radix) {
  std::string_view digits = number.Digits();
  // Zero has no digits, and its exponent doesn't matter.
  if (digits.empty()) return 0;
  int64_t exponent = number.exponent;
  // Zeros behind the point cancel out: "12.00" comes as 1200 with -2 and leaves 12, while "12.5"
  // keeps its -1 and is refused below. The first digit isn't zero, so the digits can't run out.
  for (; exponent < 0 && digits.back() == '0'; ++exponent) digits.remove_suffix(1);
  uint64_t magnitude = 0;
  if (exponent < 0 || std::from_chars(digits.begin(), digits.end(), magnitude, radix).ec != std::errc()) return {};
  // `magnitude` is at least 1 here, so even a huge exponent overflows and ends the loop within 20
  // rounds.
  for (; exponent > 0; --exponent) {
    if (__builtin_mul_overflow(magnitude, uint64_t{10}, &magnitude)) return {};
  }
  return magnitude;
}

/// Nearly all integers are a few digits and nothing else.
std::optional<uint64_t> FewDigits(View text) {
  // 19 digits always fit 64 bits, so the loop needs no check. Absent doesn't mean malformed: the
  // scanner then has its turn.
  if (text.empty() || text.size() > 19) return {};
  uint64_t magnitude = 0;
  for (const char16_t digit : text) {
    if (digit < '0' || digit > '9') return {};
    magnitude = magnitude * 10 + (digit - '0');
  }
  return magnitude;
}

// A negative number is stored as its 64-bit two's complement.
Reading ReadInteger(StringObject* text, int32_t styles, NumberSymbols symbols, bool isSigned, int32_t bits,
                    uint64_t* result) {
  *result = 0;
  CheckStyles(styles, true);
  if (!text) return Reading::Null;
  const bool isHex = styles & Hex;
  bool isNegative = false;
  // Not for hex, where "10" is sixteen.
  std::optional<uint64_t> magnitude = isHex ? std::nullopt : FewDigits(text->View());
  if (!magnitude) {
    Scanner number(text->View(), styles, symbols);
    if (!number.Read()) return Reading::Malformed;
    isNegative = number.isNegative;
    magnitude = MagnitudeOf(number, isHex ? 16 : 10);
  }
  const uint64_t all = ~uint64_t{0} >> (64 - bits);
  // For 32 signed bits this is 2147483647, and one more behind a minus. Hex may fill all bits, so
  // "FFFFFFFF" is accepted for an `int`. An unsigned type takes a minus before zero only.
  const uint64_t limit = isSigned && !isHex ? all / 2 + isNegative : isNegative ? 0 : all;
  if (!magnitude || *magnitude > limit) return Reading::Overflow;
  *result = isNegative ? 0 - *magnitude : *magnitude;
  return Reading::Done;
}

// The names must match exactly, capitals included, once the spaces around them are gone. Otherwise
// `result` keeps its zero.
template <class T>
Reading ReadName(View text, NumberSymbols symbols, T& result) {
  while (!text.empty() && Unicode::IsWhiteSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && Unicode::IsWhiteSpace(text.back())) text.remove_suffix(1);
  if (text == symbols[NaN]) result = std::numeric_limits<T>::quiet_NaN();
  else if (text == symbols[Infinity]) result = std::numeric_limits<T>::infinity();
  else if (text == symbols[NegativeInfinity]) result = -std::numeric_limits<T>::infinity();
  else return Reading::Malformed;
  return Reading::Done;
}

template <class T>
Reading ReadReal(StringObject* text, int32_t styles, NumberSymbols symbols, T* result) {
  if (!result) throw NullReferenceException();
  *result = 0;
  CheckStyles(styles, false);
  if (!text) return Reading::Null;
  Scanner number(text->View(), styles, symbols);
  if (!number.Read()) return ReadName(text->View(), symbols, *result);
  // `from_chars` reports too large and too small alike. The sum is where the point lies: 1000 for
  // "1e999", an overflow, and -998 for "1e-999", which is done and stays 0. It has to be taken
  // before `Plain` changes the buffer.
  const bool isLarge = std::ssize(number.Digits()) + number.exponent > 0;
  const std::string_view plain = number.Plain();
  const bool fits = std::from_chars(plain.begin(), plain.end(), *result).ec == std::errc();
  return fits || !isLarge ? Reading::Done : Reading::Overflow;
}

// Only the overflow of `Decimal::Parse` becomes a `Reading`; other exceptions pass through.
Reading ReadDecimal(StringObject* text, int32_t styles, NumberSymbols symbols, DecimalValue* result) {
  if (!result) throw NullReferenceException();
  *result = Decimal();
  CheckStyles(styles, false);
  if (!text) return Reading::Null;
  Scanner number(text->View(), styles, symbols);
  if (!number.Read()) return Reading::Malformed;
  try {
    *result = Decimal::Parse(number.Plain());
    return Reading::Done;
  } catch (const OverflowException&) {
    return Reading::Overflow;
  }
}

// `number_formats.cpp` registers natives for the same class, so the names in both lists have to
// differ.
const Natives readers("System.NumberText", {{"ReadInteger", Native<ReadInteger>},
                                            {"ReadSingle", Native<ReadReal<float>>},
                                            {"ReadDouble", Native<ReadReal<double>>},
                                            {"ReadDecimal", Native<ReadDecimal>}});

}  // namespace
}  // namespace Engine::Hot
