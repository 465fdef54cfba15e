#pragma once

#include <algorithm>
#include <string_view>

#include "engine/core/unicode.h"

namespace Engine::Numbers {

/// What a number's text says apart from its digits.
struct NumberShape {
  bool negative = false;
  int exponent = 0;  ///< The power of ten by which the last digit counts.
};

/// The grammar of all our decimal numbers: white space around, a sign, digits with "," between groups, "." and an
/// exponent. Hands every digit to `digit(int)`; false when the text is no number.
template <class Digit>
bool ReadNumber(std::string_view text, NumberShape& shape, Digit&& digit) {
  text = Unicode::Trim(text);
  const auto next = [&] { return text.empty() ? '\0' : text.front(); };
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  const auto readSign = [&] {
    const bool negative = next() == '-';
    if (negative || next() == '+') text.remove_prefix(1);
    return negative;
  };

  shape.negative = readSign();
  bool any = false;
  for (; isDigit(next()) || (any && next() == ','); text.remove_prefix(1)) {
    if (next() == ',') continue;
    any = true;
    digit(next() - '0');
  }
  if (next() == '.') {
    text.remove_prefix(1);
    for (; isDigit(next()); text.remove_prefix(1)) {
      any = true;
      digit(next() - '0');
      --shape.exponent;
    }
  }
  if (any && (next() == 'e' || next() == 'E')) {
    text.remove_prefix(1);
    const bool negative = readSign();
    if (text.empty()) return false;
    int exponent = 0;
    // Far beyond any range, and still far from the limits of an int.
    for (; isDigit(next()); text.remove_prefix(1)) exponent = std::min(exponent * 10 + next() - '0', 100'000'000);
    shape.exponent += negative ? -exponent : exponent;
  }
  return any && text.empty();
}

}  // namespace Engine::Numbers
