/*
 * Gives the natives behind `System.NumberText` that turn numbers into strings. A value first
 * becomes `Digits`, a rounded run of decimal digits with the place of its point. `Standard` splits
 * the format into letter and precision, and `Write` sends both to the fixed, the floating or the
 * custom writer. All of them append to one `NumberWriter`, whose text becomes a heap string at the
 * end. Integers in D and X go straight to `WriteInBase` and need no `Digits`.
 */
#include "engine/hot/natives/number_formats.h"

#include <charconv>
#include <cmath>
#include <optional>

#include "engine/hot/natives/decimal.h"
#include "engine/hot/natives/natives.h"

/// Numbers as text. A double gives 15 digits and a float 7, unless the format asks for more; it rounds those.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;
using enum NumberSymbols::Symbol;
using enum NumberSymbols::Setting;
using enum NumberSymbols::Grouping;

/// A letter and up to two digits. All other formats are custom ones, and have no `letter` here.
struct Standard {
  // An early return leaves `letter` at 0, which marks the format as custom: "N2" gives 'N' and 2,
  // while "N2x" and "#,##0" give 0. An empty format counts as "G".
  explicit Standard(View format) {
    if (format.empty()) format = u"G";
    const char16_t upper = format[0] & ~32;
    if (format.size() > 3 || upper < 'A' || upper > 'Z') return;
    for (const char16_t digit : format.substr(1)) {
      if (digit < '0' || digit > '9') return;
      // The `max` turns the initial -1 into 0 before the first digit, so "F12" goes -1, 1, 12 and
      // a lone "F" stays at -1.
      precision = std::max(precision, 0) * 10 + digit - '0';
    }
    letter = static_cast<char>(upper);
    isLower = upper != format[0];
  }

  // A precision of 0 counts as given: "F0" shows no decimals, "F" as many as the culture says.
  int PrecisionOr(int usual) const { return precision < 0 ? usual : precision; }
  char16_t Exponent() const { return isLower ? 'e' : 'E'; }

  char letter = 0;
  bool isLower = false;
  int precision = -1;
};

/// In a pattern 'n' is the number; '-', '$' and '%' are the culture's.
View PatternOf(char letter, bool isNegative, NumberSymbols symbols) {
  // The culture's setting is the index into these tables, so their order must stay: a
  // `CurrencyNegative` of 1 gives "-$n".
  static constexpr View kCurrency[] = {u"$n", u"n$", u"$ n", u"n $"};
  static constexpr View kDebt[] = {u"($n)", u"-$n",  u"$-n",  u"$n-",  u"(n$)", u"-n$",  u"n-$",   u"n$-",
                                   u"-n $", u"-$ n", u"n $-", u"$ n-", u"$ -n", u"n- $", u"($ n)", u"(n $)"};
  static constexpr View kPercent[] = {u"n %", u"n%", u"%n", u"% n"};
  static constexpr View kLoss[] = {
      u"-n %", u"-n%", u"-%n", u"%-n", u"%n-", u"n-%", u"n%-", u"-% n", u"n %-", u"% n-", u"% -n", u"n- %"};
  if (letter == 'C') return isNegative ? kDebt[symbols[CurrencyNegative]] : kCurrency[symbols[CurrencyPositive]];
  if (letter == 'P') return isNegative ? kLoss[symbols[PercentNegative]] : kPercent[symbols[PercentPositive]];
  return isNegative ? u"-n" : u"n";
}

// `At` gives '0' outside the stored digits, and that fills both ends. 0.05 is the digit 5 with
// point -1, and with two decimals it becomes "0.", then `At(-1)` as '0' and `At(0)` as '5'.
void WritePlain(NumberWriter& out, const Digits& number, int decimals, View point, View group = {},
                NumberSymbols::Grouping grouping = NumberGroups) {
  if (number.point <= 0) out.Put('0');
  for (int i = 0; i < number.point; ++i) {
    // `number.point - i` is how many integer digits are still to come. The test for `i > 0` keeps
    // a separator from standing before the first digit.
    if (i > 0 && !group.empty() && out.symbols.BeginsGroup(grouping, number.point - i)) out.Put(group);
    out.Put(number.At(i));
  }
  if (decimals > 0) out.Put(point);
  for (int i = 0; i < decimals; ++i) out.Put(number.At(number.point + i));
}

/// C, F, N and P.
void WriteFixed(NumberWriter& out, Digits number, Standard format) {
  const NumberSymbols symbols = out.symbols;
  const auto [digits, point, group, grouping] =
      format.letter == 'C'   ? std::tuple(CurrencyDigits, CurrencyPoint, CurrencyGroup, CurrencyGroups)
      : format.letter == 'P' ? std::tuple(PercentDigits, PercentPoint, PercentGroup, PercentGroups)
                             : std::tuple(NumberDigits, NumberPoint, NumberGroup, NumberGroups);
  const int decimals = format.PrecisionOr(symbols[digits]);
  // Moves the point before rounding, so that the decimals are those of the percentage: 0.125 is
  // rounded as 12.5.
  if (format.letter == 'P') number.point += 2;
  number.Round(number.point + decimals);
  // The pattern has to be chosen after `Round`, which takes the sign from what became zero: -0.001
  // in "F2" is "0.00", not "-0.00".
  for (const char16_t unit : PatternOf(format.letter, number.isNegative, symbols)) {
    switch (unit) {
      case 'n':
        WritePlain(out, number, decimals, symbols[point], format.letter == 'F' ? u"" : symbols[group], grouping);
        break;
      case '-': out.Put(Minus); break;
      case '$': out.Put(Currency); break;
      case '%': out.Put(Percent); break;
      default: out.Put(unit);
    }
  }
}

/// E and G.
void WriteFloating(NumberWriter& out, Digits number, Standard format, int usualDigits) {
  const bool isGeneral = format.letter == 'G';
  // The precision of E counts the digits behind the point, so the one before it is added. That of
  // G counts all digits, and "G0" means the usual number.
  const int digits = !isGeneral ? format.PrecisionOr(6) + 1 : format.precision > 0 ? format.precision : usualDigits;
  number.Round(digits);
  if (number.isNegative) out.Put(Minus);
  // 0.0001 has point -3 and is still written plainly, while 0.00001 becomes "1E-05". At the upper
  // end 123456 in "G3" has point 6, more than its 3 digits, and becomes "1.23E+05".
  if (isGeneral && number.point <= digits && number.point >= -3) {
    // The number of decimals may be negative here, which writes none: 1200 has two digits and
    // point 4, and `At` supplies the zeros.
    return WritePlain(out, number, number.count - number.point, out.symbols[NumberPoint]);
  }
  // The point lies before the first digit in `Digits` but behind it in this notation, hence one
  // less: 1234 has point 4 and exponent 3. Zero has point 0 and would get -1 without the test.
  const int exponent = number.count == 0 ? 0 : number.point - 1;
  number.point = 1;
  WritePlain(out, number, (isGeneral ? number.count : digits) - 1, out.symbols[NumberPoint]);
  out.PutExponent(format.Exponent(), exponent, isGeneral ? 2 : 3, true);
}

StringObject* Finished(Thread& thread, const NumberWriter& out) { return thread.runtime.heap->NewString(out.View()); }

/// The formats that all numbers have.
void Write(NumberWriter& out, const Digits& number, Standard standard, View format, int usualDigits) {
  // D, X and R are handled by the callers that know them. When they come this far, the type has no
  // such format and they end in the exception.
  switch (standard.letter) {
    case 0: WriteCustom(out, number, format); break;
    case 'C':
    case 'F':
    case 'N':
    case 'P': WriteFixed(out, number, standard); break;
    case 'E':
    case 'G': WriteFloating(out, number, standard, usualDigits); break;
    default: throw FormatException("Format specifier was invalid.");
  }
}

// 64 characters hold any value even in base 2. `width` is the least number of digits, and the -1
// of an absent precision adds no zeros. `to_chars` writes small letters, so capitals are made
// here.
void WriteInBase(NumberWriter& out, uint64_t value, int radix, int width, bool isLower) {
  char digits[64];
  const char* end = std::to_chars(digits, std::end(digits), value, radix).ptr;
  for (auto count = end - digits; count < width; ++count) out.Put('0');
  for (const char* digit = digits; digit != end; ++digit) out.Put(*digit >= 'a' && !isLower ? *digit - 32 : *digit);
}

StringObject* OfInteger(Thread& thread, int64_t value, bool isSigned) {
  return thread.runtime.heap->NewString(IntegerText(value, isSigned).View());
}

// The symbols can stay empty because `WriteInBase` puts nothing but digits. `to_chars` wants a
// radix from 2 to 36, and a negative number has to come as its unsigned bits.
StringObject* InBase(Thread& thread, uint64_t value, int32_t radix) {
  NumberWriter out({});
  WriteInBase(out, value, radix, 0, true);
  return Finished(thread, out);
}

// `value` holds the number widened to 64 bits, and `bits` is the size of its own type.
void WriteInteger(NumberWriter& out, int64_t value, bool isSigned, int32_t bits, View format) {
  const Standard standard(format);
  const bool isNegative = isSigned && value < 0;
  const auto raw = static_cast<uint64_t>(value);
  // Negated as unsigned, since the smallest `int64_t` has no positive counterpart of its own type.
  const uint64_t magnitude = isNegative ? 0 - raw : raw;
  if (standard.letter == 'X') {
    // The mask drops the sign bits that widening added: -1 of 32 bits is "FFFFFFFF", not sixteen
    // digits.
    WriteInBase(out, raw & ~uint64_t{0} >> (64 - bits), 16, standard.precision, standard.isLower);
  } else if (standard.letter == 'D') {
    // The minus doesn't count towards the precision: -42 in "D5" is "-00042".
    if (isNegative) out.Put(Minus);
    WriteInBase(out, magnitude, 10, standard.precision, false);
  } else {
    // The largest 64-bit number has 20 digits, so a plain "G" rounds no integer.
    Write(out, Digits(magnitude, 0, isNegative), standard, format, 20);
  }
}

StringObject* FormatInteger(Thread& thread, int64_t value, bool isSigned, int32_t bits, StringObject* format,
                            NumberSymbols symbols) {
  // Without a format and a culture there is nothing to look up, so the writer is skipped.
  if (!format && !symbols.info) return OfInteger(thread, value, isSigned);
  NumberWriter out(symbols);
  WriteInteger(out, value, isSigned, bits, ViewOrEmpty(format));
  return Finished(thread, out);
}

// Whether so many digits are enough to get the same value back. For a double, 15 are enough for
// 0.1 but not for 0.1 + 0.2, which needs 17.
template <class T>
bool ReadsBack(T value, int digits) {
  char text[32];
  T back = 0;
  std::from_chars(
      text, std::to_chars(text, std::end(text), value, std::chars_format::scientific, digits - 1).ptr, back);
  return back == value;
}

template <class T>
void WriteReal(NumberWriter& out, T value, View format) {
  // `Digits` takes finite numbers only. The others are written as the culture's names, and the
  // format isn't even looked at.
  if (!std::isfinite(value)) return out.Put(std::isnan(value) ? NaN : value > 0 ? Infinity : NegativeInfinity);
  constexpr int kUsual = sizeof(T) == sizeof(double) ? 15 : 7;
  Standard standard(format);
  // Decides between the usual digits and two more. E shows one digit beyond its precision, so 15
  // is already too much for a double there, whereas G can still do with it.
  const bool needsAll = standard.letter == 'R'   ? !ReadsBack(value, kUsual)
                        : standard.letter == 'E' ? standard.precision >= kUsual
                                                 : standard.letter == 'G' && standard.precision > kUsual;
  // R goes on as a "G" without precision, so that `digits` below decides how many are shown.
  if (standard.letter == 'R') standard = Standard(u"G");
  const int digits = needsAll ? kUsual + 2 : kUsual;
  Write(out, Digits(value, digits), standard, format, digits);
}

template <class T>
StringObject* FormatReal(Thread& thread, T value, StringObject* format, NumberSymbols symbols) {
  NumberWriter out(symbols);
  WriteReal(out, value, ViewOrEmpty(format));
  return Finished(thread, out);
}

// `Digits` drops trailing zeros, so a plain "G" becomes F with the number's own scale to bring
// them back: 150 with scale 2 is "1.50". This also keeps it from turning to an exponent.
StringObject* FormatDecimal(Thread& thread, DecimalValue value, StringObject* format, NumberSymbols symbols) {
  const Decimal number = value;
  Standard standard(ViewOrEmpty(format));
  // It shows all the decimals that it has, zeros too.
  if (standard.letter == 'G' && standard.precision < 0) {
    standard.letter = 'F';
    standard.precision = number.Scale();
  }
  NumberWriter out(symbols);
  Write(out, Digits(number.Digits(), number.Scale(), number.IsNegative()), standard, ViewOrEmpty(format), 29);
  return Finished(thread, out);
}

// The last one, ten to the 22nd, takes 74 bits. With the 53 of a mantissa that makes 127, so the
// product fits.
constexpr auto kPowersOfTen = [] {
  std::array<unsigned __int128, 23> powers{1};  // as many as can multiply 53 bits
  for (size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
  return powers;
}();

/// The first `precision` digits of a number of everyday size, for which 128 bits are exact.
std::optional<Digits> EverydayDigits(double value, int precision) {
  // The value is `mantissa` divided by two to `shift`. Zero and subnormal numbers lack the leading
  // bit that is added here, but their exponent gives a scale far beyond the table, so they leave
  // with nothing.
  const auto bits = std::bit_cast<uint64_t>(std::abs(value));
  const uint64_t mantissa = (bits & ((uint64_t{1} << 52) - 1)) | uint64_t{1} << 52;
  const int exponent = static_cast<int>(bits >> 52) - 1023;
  const int shift = 52 - exponent;
  int scale = precision - 1 - (exponent * 1233 >> 12);  // log10(2) is 1233/4096; this may be one too large
  if (shift < 1 || scale < 1 || scale >= std::ssize(kPowersOfTen)) return std::nullopt;
  // Twice the scaled value, so that its lowest bit tells whether half a unit or more is left over.
  // Adding one and halving then rounds halves away from zero.
  const auto doubled = [&] { return mantissa * kPowersOfTen[static_cast<size_t>(scale)] >> (shift - 1); };
  // For 12.5 and 15 digits the scale is first 14, which gives 16 digits; with 13 it is
  // 125000000000000. `doubled` reads `scale` anew at each call, so the next line uses the
  // corrected one.
  if (doubled() / 2 >= kPowersOfTen[static_cast<size_t>(precision)]) --scale;
  return Digits((doubled() + 1) / 2, scale, value < 0);
}

// The names must be those of the `extern` methods, as they are looked up by them.
const Natives formats("System.NumberText",
                      {{"OfInteger", Native<OfInteger>},
                       {"InBase", Native<InBase>},
                       {"FormatInteger", Native<FormatInteger>},
                       {"FormatSingle", Native<FormatReal<float>>},
                       {"FormatDouble", Native<FormatReal<double>>},
                       {"FormatDecimal", Native<FormatDecimal>}});

}  // namespace

// The number is `magnitude` divided by ten to `scale`: 1250 with scale 2 has four digits and point
// 2. The largest magnitude has 39 digits, so the array holds them all.
Digits::Digits(unsigned __int128 magnitude, int scale, bool negative) : isNegative(negative) {
  const char* end = magnitude >> 64 ? fmt::format_to(digits, "{}", magnitude)
                                    : std::to_chars(digits, std::end(digits), static_cast<uint64_t>(magnitude)).ptr;
  count = static_cast<int>(end - digits);
  point = count - scale;
  // Nothing is cut off here. The call strips the zeros at the end, and it gives zero its one form:
  // no digits, point 0 and no sign.
  Round(count);
}

Digits::Digits(double value, int precision) : count(std::size(digits)), isNegative(value < 0) {
  if (const std::optional<Digits> everyday = EverydayDigits(value, precision)) {
    *this = *everyday;
    return;
  }
  // With digits to spare, since `to_chars` would round a half to the even neighbour.
  char text[48];  // "d.ddde+dd"
  // `count` is still the size of the whole array, 40, so the text has one digit, a point and 39
  // more.
  const char* end = std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific, count - 1).ptr;
  digits[0] = text[0];
  std::copy_n(text + 2, count - 1, digits + 1);
  // `from_chars` takes no plus, so the sign is skipped here and read by the next line. One is
  // added because the point moves before the first digit: 2.5e-07 becomes 0.25 with point -6.
  std::from_chars(text + count + 3, end, point);
  point = text[count + 2] == '-' ? 1 - point : 1 + point;
  Round(precision);
}

// `kept` may be negative or more than there are; `At` gives '0' for both, and nothing is rounded
// up. The deciding digit must be read before `count` changes.
void Digits::Round(int kept) {
  const bool grows = At(kept) >= '5';
  // When rounding up, the nines at the end are dropped and the digit before them grows: 1996 to
  // three digits goes "199", "1", "2", and the point stays.
  count = std::clamp(kept, 0, count);
  while (count > 0 && digits[count - 1] == (grows ? '9' : '0')) --count;
  if (grows && count > 0) {
    ++digits[count - 1];
  } else if (grows) {
    // Only nines were kept, or nothing at all, so the carry becomes a new first digit: 996 to two
    // digits is a 1 with the point one further right.
    digits[count++] = '1';
    ++point;
  } else if (count == 0) {
    point = 0;
    isNegative = false;
  }
}

// The class is compared by identity with the known ones. Each integer passes its own size along,
// on which the digits of a negative one in X depend.
bool WriteBoxed(NumberWriter& out, Object& boxed, View format) {
  const Class& type = *boxed.type;
  if (type.form != Class::Form::Primitive) return false;
  const KnownClasses& known = type.loader->Known();
  if (&type == &known.float64) WriteReal(out, *boxed.Boxed<double>(), format);
  else if (&type == &known.float32) WriteReal(out, *boxed.Boxed<float>(), format);
  else if (&type == &known.int32) WriteInteger(out, *boxed.Boxed<int32_t>(), true, 32, format);
  else if (&type == &known.int64) WriteInteger(out, *boxed.Boxed<int64_t>(), true, 64, format);
  else if (&type == &known.uint32) WriteInteger(out, *boxed.Boxed<uint32_t>(), false, 32, format);
  else if (&type == &known.uint8) WriteInteger(out, *boxed.Boxed<uint8_t>(), false, 8, format);
  else return false;
  return true;
}

// The minus is always shown, the plus on request. `width` counts digits alone: 5 with width 3 is
// "+005" behind the letter.
void NumberWriter::PutExponent(char16_t letter, int exponent, int width, bool showsPlus) {
  Put(letter);
  if (exponent < 0 || showsPlus) Put(exponent < 0 ? Minus : Plus);
  WriteInBase(*this, static_cast<uint64_t>(std::abs(exponent)), 10, width, false);
}

}  // namespace Engine::Hot
