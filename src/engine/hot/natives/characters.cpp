#include "engine/hot/natives/characters.h"

#include <algorithm>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

struct Numeric {
  char16_t unit;
  double value;
};

struct Accented {
  char16_t unit, letter, accent;
};

#include "character_tables.inc"

// Of `UnicodeCategory`.
constexpr int kLastLetter = 4;
constexpr int kDigit = 8;

template <class Row, size_t Count>
const Row* RowOf(const Row (&table)[Count], char16_t unit) {
  const Row* row = std::ranges::lower_bound(table, unit, {}, &Row::unit);
  return row != std::end(table) && row->unit == unit ? row : nullptr;
}

constexpr auto kAsciiWeights = [] {
  constexpr std::string_view kPunctuation = " '-!\"#$%&()*,./:;?@[\\]^_`{|}~+<=>";
  std::array<uint8_t, 128> weights{};
  for (size_t i = 0; i < weights.size(); ++i) weights[i] = static_cast<uint8_t>(i < ' ' ? i : 127);
  for (size_t i = 0; i < kPunctuation.size(); ++i) {
    weights[static_cast<size_t>(kPunctuation[i])] = static_cast<uint8_t>(' ' + i);
  }
  return weights;
}();

/// Letters that are no letter with an accent to Unicode, but stand with one in a dictionary.
constexpr Accented kRelated[] = {{u'ß', 's', 1},     {u'æ', 'a', 0xFFFF}, {u'ð', 'd', 0xFFFF}, {u'ø', 'o', 0x338},
                                 {u'đ', 'd', 0x335}, {u'ı', 'i', 1},      {u'ł', 'l', 0x335},  {u'œ', 'o', 0xFFFF}};

struct Weights {
  int letter, accent, isUpper;
};

Weights WeightsOf(char16_t unit) {
  const char16_t lower = Lower(unit);
  Accented parts{lower, lower, 0};
  if (lower >= 0x80) {
    const Accented* row = RowOf(kAccented, lower);
    if (row || (row = RowOf(kRelated, lower))) parts = *row;
  }
  const int category = kCategories[parts.letter];
  const int weight =
      category <= kLastLetter ? 0x20000 + parts.letter
      : category == kDigit    ? 0x10000 + parts.letter
      : parts.letter < 0x80   ? kAsciiWeights[parts.letter]
                              : parts.letter;
  return {weight, parts.accent, lower != unit};
}

int32_t Category(char16_t unit) { return kCategories[unit]; }

double NumericValue(char16_t unit) {
  const Numeric* row = RowOf(kNumerics, unit);
  return row ? row->value : -1;
}

StringObject* Alone(Thread& thread, char16_t unit) { return thread.runtime.heap->NewString({&unit, 1}); }

const Natives characters("System.Char", {{"Category", Native<Category>},
                                         {"NumericValue", Native<NumericValue>},
                                         {"Upper", Native<Upper>},
                                         {"Lower", Native<Lower>},
                                         {"Alone", Native<Alone>}});

}  // namespace

int Collate(std::u16string_view a, std::u16string_view b, bool ignoresCase) {
  int accents = 0;
  int cases = 0;
  for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    if (a[i] == b[i]) continue;
    const Weights x = WeightsOf(a[i]);
    const Weights y = WeightsOf(b[i]);
    if (x.letter != y.letter) return x.letter < y.letter ? -1 : 1;
    if (accents == 0) accents = x.accent - y.accent;
    if (cases == 0 && !ignoresCase) cases = x.isUpper - y.isUpper;
  }
  if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
  return std::clamp(accents ? accents : cases, -1, 1);
}

}  // namespace Engine::Hot
