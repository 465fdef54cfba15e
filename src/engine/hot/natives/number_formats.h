#pragma once

#include <fmt/format.h>

#include "engine/hot/errors.h"
#include "engine/hot/natives/number_symbols.h"

/// What the standard and the custom formats of numbers have in common.
namespace Engine::Hot {

/// 0.ddd times ten to `point`, without zeros at either end of its digits.
struct Digits {
  Digits(unsigned __int128 magnitude, int scale, bool negative);
  Digits(double value, int precision);  ///< The digits of a finite number; at most 17.

  /// To the first `kept` digits, halves away from zero. What becomes zero loses its sign.
  void Round(int kept);
  char At(int index) const { return index >= 0 && index < count ? digits[index] : '0'; }

  char digits[40];
  int count = 0;
  int point = 0;
  bool isNegative = false;
};

/// A number's text while it is written. It lies outside the heap, so it has a limit of its own.
class NumberWriter {
 public:
  explicit NumberWriter(NumberSymbols given) : symbols(given) {}

  void Put(char16_t unit) {
    if (_units.size() == kLongest) [[unlikely]]
      throw OutOfMemoryException("The text of the number is too long.");
    _units.push_back(unit);
  }
  void Put(NumberSymbols::Symbol symbol) { Put(symbols[symbol]); }
  void Put(std::u16string_view text) {
    for (const char16_t unit : text) Put(unit);
  }
  /// With at least `width` digits.
  void PutExponent(char16_t letter, int exponent, int width, bool showsPlus);

  std::u16string_view View() const { return {_units.data(), _units.size()}; }

  const NumberSymbols symbols;
  static constexpr size_t kLongest = 1 << 20;

 private:
  fmt::basic_memory_buffer<char16_t, 128> _units;
};

/// Does nothing and says so, unless it is the box of one of the usual number types.
bool WriteBoxed(NumberWriter& out, Object& boxed, std::u16string_view format);

/// "0.00", "#,##0;(#,##0);none", "0.0%", "0.00E+0".
void WriteCustom(NumberWriter& out, const Digits& number, std::u16string_view format);

}  // namespace Engine::Hot
