#pragma once

#include "engine/hot/natives/strings.h"

namespace Engine::Hot {

/// What a `NumberFormatInfo` says.
struct NumberSymbols {
  // clang-format off
  enum Symbol {
    NumberPoint, NumberGroup, CurrencyPoint, CurrencyGroup, PercentPoint, PercentGroup, Currency, Percent, Minus, Plus,
    NaN, Infinity, NegativeInfinity, kSymbols,
  };
  enum Setting {
    NumberDigits, CurrencyDigits, PercentDigits, CurrencyPositive, CurrencyNegative, PercentPositive, PercentNegative,
    kSettings,
  };
  enum Grouping { NumberGroups, CurrencyGroups, PercentGroups, kGroupings };
  // clang-format on

  /// The fields of the library's class.
  struct Info : Object {
    StringObject* symbols[kSymbols];
    int32_t settings[kSettings];
    uint32_t groupSizes[kGroupings];
  };

  std::u16string_view operator[](Symbol symbol) const {
    static constexpr std::u16string_view kInvariant[] = {
        u".", u",", u".", u",", u".", u",", u"\u00A4", u"%", u"-", u"+", u"NaN", u"Infinity", u"-Infinity"};
    return info ? ViewOrEmpty(info->symbols[symbol]) : kInvariant[symbol];
  }
  int operator[](Setting setting) const { return info ? info->settings[setting] : setting <= PercentDigits ? 2 : 0; }

  /// Whether a separator stands before the last `digits` of a number's whole part.
  bool BeginsGroup(Grouping grouping, int digits) const {
    for (uint32_t sizes = info ? info->groupSizes[grouping] : 3; sizes != 0 && sizes != 15 && digits > 0; sizes >>= 4) {
      const auto size = static_cast<int>(sizes & 15);
      if (sizes < 16 || digits == size) return digits % size == 0;
      digits -= size;
    }
    return false;
  }

  Info* info;  ///< Null for the invariant culture.
};

}  // namespace Engine::Hot
