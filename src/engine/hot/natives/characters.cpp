/*
 * Looks up properties of single UTF-16 units in tables, normalizes strings and compares them in
 * the order of a dictionary. Normalizing splits units into parts, orders the marks among them and
 * then, if asked, joins them again; each step relies on the one before. Comparing weighs only the
 * units that differ: letters decide at once, while accents, case and joiners are remembered and
 * count in that order if no letter differs.
 */
#include "engine/hot/natives/characters.h"

#include <algorithm>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

struct Numeric {
  char16_t unit;
  double value;
};

struct Decomposition {
  char16_t unit;
  uint16_t length;
  uint32_t start;  // in `kParts`
};

struct Composition {
  uint32_t pair;
  char16_t unit;
};

#include "character_tables.inc"

// Members of `UnicodeCategory`.
constexpr int kSmallLetter = 1;
constexpr int kLastLetter = 4;
constexpr int kDigit = 8;

template <class Row, size_t Count>
const Row* RowOf(const Row (&table)[Count], char16_t unit) {
  // A binary search, so each table has to be sorted by `unit`, including those written by hand.
  const Row* row = std::ranges::lower_bound(table, unit, {}, &Row::unit);
  return row != std::end(table) && row->unit == unit ? row : nullptr;
}

constexpr auto kAsciiWeights = [] {
  constexpr std::string_view kPunctuation = " !\"#$%&()*,./:;?@[\\]^_`{|}~+<=>";
  std::array<uint8_t, 128> weights{};
  // Control characters keep their value. The rest start at 127, and punctuation then gets 32 and
  // up by its place in the string, so `+` weighs 59 and comes after `~` with 58.
  for (size_t i = 0; i < weights.size(); ++i) weights[i] = static_cast<uint8_t>(i < ' ' ? i : 127);
  for (size_t i = 0; i < kPunctuation.size(); ++i) {
    weights[static_cast<size_t>(kPunctuation[i])] = static_cast<uint8_t>(' ' + i);
  }
  return weights;
}();

/// What `unit` consists of, which may be just itself.
std::u16string_view PartsOf(const char16_t& unit, bool isCompatible) {
  const Decomposition* row = isCompatible ? RowOf(kCompatible, unit) : RowOf(kCanonical, unit);
  // Without a row the view points at `unit` itself, so callers have to pass a reference to
  // something that outlives it, not a temporary.
  return row ? std::u16string_view(kParts + row->start, row->length) : std::u16string_view(&unit, 1);
}

struct Accented {
  char16_t unit, letter, accent;
};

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
    const std::u16string_view units = PartsOf(lower, false);
    // Only small letters are split, and only the first mark counts as the accent.
    if (units.size() > 1 && kCategories[lower] == kSmallLetter) parts = {lower, units[0], units[1]};
    else if (const Accented* row = RowOf(kRelated, lower)) parts = *row;
  }
  const int category = kCategories[parts.letter];
  // The offsets exceed any 16-bit unit, so punctuation comes before digits and digits before
  // letters. For É the letter is 0x20000 + 'e', the accent 0x301, and `isUpper` is 1.
  const int weight =
      category <= kLastLetter ? 0x20000 + parts.letter
      : category == kDigit    ? 0x10000 + parts.letter
      : parts.letter < 0x80   ? kAsciiWeights[parts.letter]
                              : parts.letter;
  return {weight, parts.accent, lower != unit};
}

/// The apostrophe or hyphen with which `text` begins, or 0.
int TakeJoiner(std::u16string_view& text) {
  const char16_t first = text.empty() ? u'\0' : text[0];
  if (first != '\'' && first != '-') return 0;
  text.remove_prefix(1);
  return first;
}

int32_t Category(char16_t unit) { return kCategories[unit]; }

double NumericValue(char16_t unit) {
  const Numeric* row = RowOf(kNumerics, unit);
  return row ? row->value : -1;
}

StringObject* Alone(Thread& thread, char16_t unit) { return thread.runtime.heap->NewString({&unit, 1}); }

int CombiningClass(char16_t unit) { return kCombiningClasses[unit]; }

void OrderMarks(std::span<char16_t> units) {
  for (auto run = units.begin(); run != units.end();) {
    run = std::find_if(run, units.end(), CombiningClass);
    const auto end = std::find_if_not(run, units.end(), CombiningClass);
    // Stable, because marks of one class must keep their order. Marks of classes 230 and 220
    // change places. The exchange also moves `run` on to the end of this run.
    std::ranges::stable_sort(std::exchange(run, end), end, {}, CombiningClass);
  }
}

/// In place. A mark joins the last unit that is none, unless one of its own class or a higher one stands between them.
std::u16string_view Compose(std::span<char16_t> units) {
  size_t count = 0;
  char16_t* starter = nullptr;
  for (const char16_t unit : units) {
    if (starter && (starter == &units[count - 1] || CombiningClass(units[count - 1]) < CombiningClass(unit))) {
      // The order of the table: 'a' with 0x301 gives 0x00610301.
      const uint32_t pair = uint32_t{*starter} << 16 | unit;
      const Composition* row = std::ranges::lower_bound(kCompositions, pair, {}, &Composition::pair);
      if (row != std::end(kCompositions) && row->pair == pair) {
        *starter = row->unit;
        // The mark is dropped and the joined unit stays the starter, so another mark can join it:
        // e, 0x302, 0x301 becomes ê and then ế.
        continue;
      }
    }
    if (CombiningClass(unit) == 0) starter = &units[count];
    // `count` never passes the unit being read, so nothing unread is overwritten.
    units[count++] = unit;
  }
  return {units.data(), count};
}

/// Characters beyond 16 bits stay as they are.
StringObject* Normalized(Thread& thread, StringObject* self, bool isCompatible, bool isComposed) {
  int64_t length = 0;
  // Measures first, so that the string is made with its final length.
  for (const char16_t& unit : self->View()) length += std::ssize(PartsOf(unit, isCompatible));
  StringObject* apart = thread.runtime.heap->NewString(length);
  char16_t* out = apart->Data();
  for (const char16_t& unit : self->View()) out = std::ranges::copy(PartsOf(unit, isCompatible), out).out;
  const std::span units(apart->Data(), out);
  // `Compose` compares a mark only with the last unit kept, which suffices only once the marks are
  // in order.
  OrderMarks(units);
  return isComposed ? thread.runtime.heap->NewString(Compose(units)) : apart;
}

const Natives forms("System.String", {{"Normalized", Native<Normalized>}});
const Natives characters("System.Char", {{"Category", Native<Category>},
                                         {"NumericValue", Native<NumericValue>},
                                         {"Upper", Native<Upper>},
                                         {"Lower", Native<Lower>},
                                         {"Alone", Native<Alone>}});

}  // namespace

int Collate(std::u16string_view a, std::u16string_view b, bool ignoresCase) {
  int accents = 0;
  int cases = 0;
  int joiners = 0;
  while (!a.empty() || !b.empty()) {
    if (a.empty() || b.empty() || a[0] != b[0]) {
      const int joinerOfA = TakeJoiner(a);
      const int joinerOfB = TakeJoiner(b);
      // Only the first difference counts, here as for accents and case.
      if (joiners == 0) joiners = joinerOfA - joinerOfB;
      // Looks again without the joiner: "co-op" and "coop" then match to the end, and the hyphen
      // alone puts "co-op" second.
      if (joinerOfA || joinerOfB) continue;
      if (a.empty() || b.empty()) return a.empty() ? -1 : 1;
      const Weights x = WeightsOf(a[0]);
      const Weights y = WeightsOf(b[0]);
      if (x.letter != y.letter) return x.letter < y.letter ? -1 : 1;
      if (accents == 0) accents = x.accent - y.accent;
      // A small letter comes before its capital: 0 - 1 is negative.
      if (cases == 0 && !ignoresCase) cases = x.isUpper - y.isUpper;
    }
    a.remove_prefix(1);
    b.remove_prefix(1);
  }
  return std::clamp(accents ? accents : cases ? cases : joiners, -1, 1);
}

}  // namespace Engine::Hot
