/*
 * Compares strings and looks for characters, sets of characters and texts in them. The natives
 * check their arguments, cut the searched range out as a view, and turn a place in that view back
 * into an index of the whole string, or -1. Short texts are tried at each place, while longer ones
 * go to a search in linear time, which also runs backwards over reversed views. The two `Find`
 * functions at the end serve other natives as well.
 */
#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/hot/natives/characters.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

/// Comparing strings, and finding things in them.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;

constexpr int32_t kOrdinal = 4;  // of `StringComparison`, whose odd members ignore case

// The first units that differ decide; if there are none, the shorter text comes first. Case
// matters for the sign: "a" against "B" gives 97 - 66 = 31, but -1 when case is ignored, as 65 -
// 66.
int32_t OrderOfUnits(View a, View b, bool ignoresCase) {
  for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    if (a[i] == b[i]) continue;
    if (const int difference = ignoresCase ? Upper(a[i]) - Upper(b[i]) : a[i] - b[i]) return difference;
  }
  return static_cast<int32_t>(std::ssize(a) - std::ssize(b));
}

/// `sought` has to fit in there.
bool Matches(View text, size_t at, View sought, bool ignoresCase) {
  return OrderOfUnits({text.data() + at, sought.size()}, sought, ignoresCase) == 0;
}

/// Up to this length it is quickest to try a text at every place.
constexpr size_t kShortSought = 32;

/// Where the first `sought` ends in `text`, or `npos`. It takes linear time whatever they hold (Knuth, Morris, Pratt).
size_t EndOfFirst(const auto& text, const auto& sought, bool ignoresCase) {
  // For "abab" this becomes 0, 0, 1, 2: after all four units, the last two are again the beginning
  // "ab".
  std::vector<uint32_t> borders(sought.size());  // of each beginning: how much of its end begins `sought`, too
  const auto extended = [&](uint32_t matched, char16_t unit) {
    const auto goesOn = [&] { return ignoresCase ? Upper(sought[matched]) == Upper(unit) : sought[matched] == unit; };
    while (matched > 0 && !goesOn()) matched = borders[matched - 1];
    // `matched` has to be less than the length of `sought` here. That holds because a border is
    // shorter than its beginning, and the search returns at the first full match.
    return matched + goesOn();
  };
  for (uint32_t i = 1; i < sought.size(); ++i) borders[i] = extended(borders[i - 1], sought[i]);
  for (uint32_t at = 0, matched = 0; at < text.size(); ++at) {
    matched = extended(matched, text[at]);
    if (matched == sought.size()) return at + 1;
  }
  return View::npos;
}

size_t FindLast(View text, View sought, bool ignoresCase) {
  if (sought.size() > text.size()) return View::npos;
  if (sought.size() > kShortSought) {
    // The last occurrence is the first one in the reversed texts, and its end there is its
    // beginning here. With 100 units and a match at 50 to 89, the reversed match ends at 50, and
    // 100 - 50 gives the place.
    const size_t end = EndOfFirst(std::views::reverse(text), std::views::reverse(sought), ignoresCase);
    return end == View::npos ? end : text.size() - end;
  }
  // Counting down from 0 wraps around to `npos`, which ends the loop as not found. An empty
  // `sought` matches at once, at the end of the text.
  size_t at = text.size() - sought.size();
  while (at != View::npos && !Matches(text, at, sought, ignoresCase)) --at;
  return at;
}

View Sought(StringObject* value) { return value ? value->View() : throw ArgumentNullException("value"); }

int32_t Order(StringObject* a, StringObject* b, int32_t comparison) {
  // Null comes before any string and equals null: null against a string gives 0 - 1 = -1.
  if (!a || !b) return (a != nullptr) - (b != nullptr);
  return (comparison >= kOrdinal ? OrderOfUnits : Collate)(a->View(), b->View(), comparison & 1);
}

bool HasAt(StringObject* self, int32_t start, StringObject* value, bool ignoresCase) {
  const View sought = Sought(value);
  // Subtracting can't overflow once `start` is known not to be negative, whereas `start +
  // value->length` could. A start beyond the end leaves a negative number, so the answer is false.
  return start >= 0 && value->length <= self->length - start &&
         Matches(self->View(), static_cast<size_t>(start), sought, ignoresCase);
}

int32_t IndexAt(int32_t start, size_t found) { return found == View::npos ? -1 : start + static_cast<int32_t>(found); }

int32_t FindChar(StringObject* self, char16_t value, int32_t start, int32_t count) {
  const View text = Units(self, start, count);
  const size_t found = Find(text, value);
  // The search for a single unit gives the size rather than `npos` when there is none.
  return found < text.size() ? IndexAt(start, found) : -1;
}

int32_t FindAny(StringObject* self, ArrayObject* anyOf, int32_t start, int32_t count, bool isLast) {
  if (!anyOf) throw ArgumentNullException("anyOf");
  const View text = Units(self, start, count);
  const View set = Units(anyOf, 0, anyOf->length);
  return IndexAt(start, isLast ? text.find_last_of(set) : text.find_first_of(set));
}

int32_t FindText(StringObject* self, StringObject* value, int32_t start, int32_t count, bool ignoresCase, bool isLast) {
  const View sought = Sought(value);
  const View text = Units(self, start, count);
  // An empty value is found at `start` going forwards, and at `start + count` going backwards.
  return IndexAt(start, isLast ? FindLast(text, sought, ignoresCase) : Find(text, sought, 0, ignoresCase));
}

uint32_t HashCode(StringObject* self) { return Hash(*self); }

const Natives searches("System.String",
                       {{"AreEqual", Native<AreEqual>},
                        {"Order", Native<Order>},
                        {"HasAt", Native<HasAt>},
                        {"FindChar", Native<FindChar>},
                        {"FindAny", Native<FindAny>},
                        {"FindText", Native<FindText>},
                        {"GetHashCode", Native<HashCode>}});

}  // namespace

// Compares eight units at a time and the remaining ones singly; gives the size of `text` when
// `unit` isn't there.
size_t Find(View text, char16_t unit) {
  using Eight = uint16_t __attribute__((vector_size(16)));
  size_t at = 0;
  for (Eight units; at + 8 <= text.size(); at += 8) {
    std::memcpy(&units, text.data() + at, sizeof units);
    const auto equal = std::bit_cast<unsigned __int128>(units == static_cast<uint16_t>(unit));
    // Each equal lane is 16 bits of ones, so a first match in lane 3 has 48 zeros below it, and 48
    // / 16 = 3.
    if (equal) return at + static_cast<size_t>(__builtin_ctzg(equal)) / 16;
  }
  while (at < text.size() && text[at] != unit) ++at;
  return at;
}

size_t Find(View text, View sought, size_t start, bool ignoresCase) {
  if (sought.size() > text.size()) return View::npos;
  // The places at which `sought` still fits: 8 of them for 3 units in a text of 10.
  const View beginnings = text.substr(0, text.size() - sought.size() + 1);
  if (sought.empty()) return start;
  if (sought.size() > kShortSought) {
    const size_t end = EndOfFirst(text.substr(start), sought, ignoresCase);
    // `end` counts from `start`, and lies behind the match.
    return end == View::npos ? end : start + end - sought.size();
  }
  for (size_t at = start; at < beginnings.size(); ++at) {
    // Skips to the next place with the right first unit. If there is none, `at` becomes the size
    // of `beginnings`, which ends the loop.
    if (!ignoresCase) at += Find(beginnings.substr(at), sought[0]);
    if (at < beginnings.size() && Matches(text, at, sought, ignoresCase)) return at;
  }
  return View::npos;
}

}  // namespace Engine::Hot
