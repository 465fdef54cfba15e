/*
 * Writes numbers by custom formats such as "#,##0.0#". `WriteCustom` picks the section for the
 * sign, and a `Picture` goes over its tokens twice: the constructor counts places, commas and
 * percent signs, then `Write` puts the text. In between, `Rounded` scales and rounds the number by
 * those counts, and only then is it known whether the section for zero applies.
 */
#include "engine/hot/natives/number_formats.h"

/// The custom formats of numbers, which draw a picture of their text.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;
using enum NumberSymbols::Symbol;
using enum NumberSymbols::Grouping;

constexpr char16_t kPerMille = u'\u2030';

/// One of `0#.,%;` and the per-mille sign, 'E' for a whole exponent, or 0 for a text that stands as it is.
struct Token {
  char16_t kind;
  View text;
};

// Cuts one token off the front of `format`, which must not be empty. The token's text points into
// the format or is empty.
Token Take(View& format) {
  const auto cut = [&](char16_t kind, size_t start, size_t length, size_t closing = 0) {
    const View text = format.substr(start, length);
    // A quote without its partner runs to the end of the format, and the `min` keeps the missing
    // one from being counted.
    format.remove_prefix(std::min(start + text.size() + closing, format.size()));
    return Token{kind, text};
  };
  const char16_t first = format[0];
  if (first == '\\') return cut(0, 1, 1);
  if (first == '\'' || first == '"') return cut(0, 1, format.substr(1).find(first), 1);
  // An E is an exponent only with a zero behind it or behind its sign: "E+00" is one, the E in
  // "Enter" is plain text.
  if (first == 'E' || first == 'e') {
    const size_t zeros = format.size() > 1 && (format[1] == '+' || format[1] == '-') ? 2 : 1;
    if (format.substr(zeros).starts_with('0')) return cut('E', 0, format.find_first_not_of('0', zeros));
  }
  return cut(View(u"0#.,%;\u2030").find(first) == View::npos ? 0 : first, 0, 1);
}

/// The sections are for positive numbers, negative ones and zero. Empty when there is no such one.
View Section(View format, int index) {
  // Going by tokens passes over a ';' that is quoted or escaped. "0;(0);none" gives "(0)" for 1.
  for (View rest = format; !rest.empty();) {
    if (Take(rest).kind != ';') continue;
    if (index-- == 0) return format.substr(0, format.size() - rest.size() - 1);
    format = rest;
  }
  return index == 0 ? format : View();
}

class Picture {
 public:
  explicit Picture(View section) : _section(section) {
    bool isBehindPoint = false;
    int commas = 0;  // since the last place of a digit
    while (!section.empty()) {
      const char16_t kind = Take(section).kind;
      if (kind == '0' || kind == '#') {
        if (isBehindPoint) {
          ++_decimals;
          if (kind == '0') _leastDecimals = _decimals;
        } else {
          ++_integers;
          // From the first '0' on, each place must be filled: "#0#" needs two digits.
          _leastIntegers += kind == '0' || _leastIntegers > 0;
          // Commas between places turn on groups and are used up here. Those still left at the end
          // each divide by a thousand, so "0,," shows 1234567 as "1".
          _hasGroups |= std::exchange(commas, 0) > 0;
        }
      }
      commas += kind == ',' && _integers > 0 && !isBehindPoint;
      isBehindPoint |= kind == '.';
      _hasExponent |= kind == 'E';
      _shift += kind == '%' ? 2 : kind == kPerMille ? 3 : 0;
    }
    _shift -= 3 * commas;  // those right before the point divide
  }

  Digits Rounded(Digits number) const {
    number.point += _shift;
    // With an exponent the places say how many digits are kept, wherever the point is: "0.00E+0"
    // makes 1234 into 1.23E+3.
    number.Round((_hasExponent ? _integers : number.point) + _decimals);
    return number;
  }

  /// Without the sign.
  void Write(NumberWriter& out, Digits number) const {
    // Chosen so that as many digits stand before the point as the picture has places there. Zero
    // keeps 0.
    const int exponent = _hasExponent && number.count > 0 ? number.point - _integers : 0;
    number.point -= exponent;
    // Places count from the point: 1 is that of the units, 0 that of the tenths.
    const int lowest = 1 - std::max(_leastDecimals, number.count - number.point);
    // The next place to be written, counting down. It starts above the picture's first place when
    // the number is longer.
    int due = std::max({number.point, _leastIntegers, 0});
    // The first place thus takes all surplus digits: 12345 in "0-0" is "1234-5". Stopping at
    // `lowest` leaves out the '#' places that have nothing to show.
    const auto writeDownTo = [&](int place) {
      for (; due >= std::max(place, lowest); --due) {
        out.Put(number.At(number.point - due));
        if (_hasGroups && out.symbols.BeginsGroup(NumberGroups, due - 1)) out.Put(NumberGroup);
      }
    };

    int place = _integers;
    bool hadPoint = false;
    bool hadExponent = false;
    for (View rest = _section; !rest.empty();) {
      const auto [kind, text] = Take(rest);
      if (kind == '0' || kind == '#') {
        writeDownTo(place--);
      } else if (kind == '.') {
        // Writes what is left of the integer part, so ".00" shows 12.5 as "12.50". The point
        // itself is left out when no decimals follow: 5 in "0.##" is "5".
        writeDownTo(1);
        if (!std::exchange(hadPoint, true) && lowest < 1) out.Put(NumberPoint);
      } else if (kind == 'E' && !std::exchange(hadExponent, true)) {
        out.PutExponent(text[0], exponent, static_cast<int>(std::ranges::count(text, '0')), text[1] == '+');
      } else if (kind != ',') {
        out.Put(kind == '%' ? out.symbols[Percent] : text);
      }
    }
  }

 private:
  View _section;
  int _integers = 0, _leastIntegers = 0;
  int _decimals = 0, _leastDecimals = 0;
  int _shift = 0;
  bool _hasGroups = false;
  bool _hasExponent = false;
};

}  // namespace

void WriteCustom(NumberWriter& out, const Digits& number, View format) {
  if (format.size() > NumberWriter::kLongest) throw FormatException("Format specifier was invalid.");
  const View negative = number.isNegative ? Section(format, 1) : View();
  const Picture picture(negative.empty() ? Section(format, 0) : negative);
  const Digits rounded = picture.Rounded(number);
  // Asked after rounding: -0.4 in "0;(0);none" is rounded for the negative section, becomes zero
  // and gives "none".
  if (rounded.count == 0) {
    const View zero = Section(format, 2);
    return Picture(zero.empty() ? Section(format, 0) : zero).Write(out, rounded);
  }
  // A negative section brings its own sign. Otherwise the minus goes before the whole picture,
  // texts included: -5 in "$0" is "-$5".
  if (rounded.isNegative && negative.empty()) out.Put(Minus);
  picture.Write(out, rounded);
}

}  // namespace Engine::Hot
