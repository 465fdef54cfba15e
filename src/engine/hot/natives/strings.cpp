/*
 * Implements the natives of `System.String` that read, cut, join and rewrite text. Arguments
 * become views, the result's length is added up in 64 bits, and `Put` fills the new string piece
 * by piece, each time giving the place for the next piece. Replacing and splitting run the same
 * walk twice, first to count and then to write, so both walks must see the same pieces. Views are
 * kept across allocations, which relies on objects never moving. Trimming, padding and mapping
 * return the string itself when nothing changes.
 */
#include "engine/hot/natives/strings.h"

#include <algorithm>

#include "engine/hot/natives/characters.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/plain_text.h"

/// Making strings of strings. Each native measures first and allocates once, so the heap's limit bounds them all.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;

Heap& HeapOf(Thread& thread) { return *thread.runtime.heap; }

// Writes the parts one behind the other, in the order given; an empty part adds nothing.
template <class... Views>
StringObject* NewJoined(Thread& thread, Views... parts) {
  StringObject* joined = HeapOf(thread).NewString((std::ssize(parts) + ...));
  char16_t* out = joined->Data();
  ((out = Put(out, parts)), ...);
  return joined;
}

int32_t Length(StringObject* self) { return self->length; }

char16_t CharAt(StringObject* self, int32_t index) {
  if (index < 0 || index >= self->length) throw IndexOutOfRangeException("Index was outside the bounds of the array.");
  return self->Data()[index];
}

StringObject* Of(Thread& thread, Object* units, int32_t start, int32_t length) {
  return HeapOf(thread).NewString(Units(units, start, length, "length"));
}

void CopyUnits(Object* units, int32_t start, ArrayObject* to, int32_t at, int32_t count) {
  const View from = Units(units, start, count);
  // `Slice` checks the target range before the first unit is copied, so a bad range leaves the
  // array as it was.
  std::ranges::copy(from, Slice(to->Items<char16_t>(), at, count).begin());
}

StringObject* FindInterned(Thread& thread, StringObject* string) { return HeapOf(thread).FindInterned(string->View()); }
StringObject* Interned(Thread& thread, StringObject* string) { return HeapOf(thread).Intern(string->View()); }

StringObject* Joined(Thread& thread, StringObject* a, StringObject* b, StringObject* c, StringObject* d) {
  // Null counts as empty, so the usual join of two strings needs no look at the others.
  if (!c && !d) return NewJoined(thread, ViewOrEmpty(a), ViewOrEmpty(b));
  return NewJoined(thread, ViewOrEmpty(a), ViewOrEmpty(b), ViewOrEmpty(c), ViewOrEmpty(d));
}

// Gives null, not a text, when one of the objects is of a kind that `PlainText` can't read. The
// three readers have to live until the join is done, since a view may point to digits kept inside
// its reader.
StringObject* JoinedPlain(Thread& thread, Object* a, Object* b, Object* c) {
  PlainText x, y, z;
  return x.Read(thread, a) && y.Read(thread, b) && z.Read(thread, c)
             ? NewJoined(thread, x.view, y.view, z.view)
             : nullptr;
}

StringObject* JoinedAll(Thread& thread, StringObject* separator, ArrayObject* values, int32_t start, int32_t count) {
  const std::span<Object*> parts = Slice(values->Items<Object*>(), start, count);
  const View between = ViewOrEmpty(separator);
  // Parts of 1, 2 and 3 units with ", " between them take 2 * 2 + 6 = 10. `max` keeps an empty
  // range from counting -1 separators.
  int64_t length = std::ssize(between) * std::max(count - 1, 0);
  for (Object* part : parts) {
    PlainText text;
    // Gives up before anything is allocated; the caller gets null.
    if (!text.Read(thread, part)) return nullptr;
    length += std::ssize(text.view);
  }
  StringObject* joined = HeapOf(thread).NewString(length);
  char16_t* out = joined->Data();
  View before;
  for (Object* part : parts) {
    PlainText text;
    text.Read(thread, part);
    // `before` is empty for the first part and the separator from then on, so none stands at the
    // beginning or the end.
    out = Put(Put(out, std::exchange(before, between)), text.view);
  }
  return joined;
}

StringObject* Spliced(Thread& thread, StringObject* self, int32_t start, int32_t count, StringObject* inserted) {
  // Called only for its check, which throws on a bad range. After it, `start + count` can't exceed
  // the length, so the sum and the `substr` below hold.
  Units(self, start, count);
  return NewJoined(
      thread, Units(self, 0, start), inserted->View(), self->View().substr(static_cast<size_t>(start + count)));
}

// `width` is that of the whole result: "abc" padded on the left to 5 gets two units at 0 and its
// text at 2. A width that is negative or too small changes nothing.
StringObject* Padded(Thread& thread, StringObject* self, int32_t width, char16_t padding, bool isLeft) {
  if (width <= self->length) return self;
  StringObject* padded = HeapOf(thread).NewString(width);
  const int32_t count = width - self->length;
  std::fill_n(padded->Data() + (isLeft ? 0 : self->length), count, padding);
  Put(padded->Data() + (isLeft ? count : 0), self->View());
  return padded;
}

/// Some characters; none stand for white space.
struct Among {
  // A null array and an empty one mean the same.
  explicit Among(ArrayObject* chars) : set(chars ? Units(chars, 0, chars->length) : View()) {}
  bool operator()(char16_t unit) const {
    return set.empty() ? Unicode::IsWhiteSpace(unit) : set.find(unit) != View::npos;
  }
  View set;
};

// `ends` is a set of bits: 1 trims the front, 2 the back, and 3 both.
StringObject* Trimmed(Thread& thread, StringObject* self, ArrayObject* chars, int32_t ends) {
  const Among isTrimmed(chars);
  View text = self->View();
  while (ends & 1 && !text.empty() && isTrimmed(text.front())) text.remove_prefix(1);
  while (ends & 2 && !text.empty() && isTrimmed(text.back())) text.remove_suffix(1);
  // Trimming only ever shortens, so an equal length means an equal text.
  return std::ssize(text) == self->length ? self : HeapOf(thread).NewString(text);
}

// Replaces unit by unit, so the length stays the same. `map` is called more than once for a unit
// and has to give the same result each time.
template <class Map>
StringObject* Mapped(Thread& thread, StringObject* self, Map map) {
  if (std::ranges::all_of(self->View(), [&](char16_t unit) { return map(unit) == unit; })) return self;
  StringObject* mapped = HeapOf(thread).NewString(self->length);
  std::ranges::transform(self->View(), mapped->Data(), map);
  return mapped;
}

StringObject* Cased(Thread& thread, StringObject* self, bool isUpper) {
  return Mapped(thread, self, [=](char16_t unit) { return isUpper ? Upper(unit) : Lower(unit); });
}

StringObject* WithChar(Thread& thread, StringObject* self, char16_t oldChar, char16_t newChar) {
  return Mapped(thread, self, [=](char16_t unit) { return unit == oldChar ? newChar : unit; });
}

StringObject* WithText(Thread& thread, StringObject* self, StringObject* oldValue, StringObject* newValue,
                       bool ignoresCase) {
  if (!oldValue) throw ArgumentNullException("oldValue");
  // An empty text would be found at `start` again and again, and the walk below would never end.
  if (oldValue->length == 0) throw ArgumentException("String cannot be of zero length.", "oldValue");
  const View text = self->View();
  const View sought = oldValue->View();
  // Visits what stands before each match and returns what follows the last one. The search goes on
  // behind a match, so matches don't overlap: "aaa" holds "aa" once.
  const auto forEachGap = [&](auto&& visit) {
    size_t start = 0;
    for (size_t at; (at = Find(text, sought, start, ignoresCase)) != View::npos; start = at + sought.size()) {
      visit(text.substr(start, at - start));
    }
    return text.substr(start);
  };
  int64_t count = 0;
  forEachGap([&](View) { ++count; });
  if (count == 0) return self;
  // Replacing "-" by "--" in "a-b-c" takes 5 + 2 * (2 - 1) = 7 units.
  StringObject* replaced = HeapOf(thread).NewString(self->length + count * (newValue->length - oldValue->length));
  char16_t* out = replaced->Data();
  const View rest = forEachGap([&](View gap) { out = Put(Put(out, gap), newValue->View()); });
  Put(out, rest);
  return replaced;
}

/// `next(text)` gives the place and the length of the first separator; the size as the place when there is none.
template <class Next>
ArrayObject* Split(Thread& thread, Method& method, View text, int32_t limit, bool dropsEmpty, Next next) {
  if (limit < 0) throw ArgumentOutOfRangeException("count", "Count cannot be less than zero.");
  const auto forEachPart = [&](auto&& visit) {
    View rest = text;
    // `limit` bounds the parts that are kept; a dropped empty one doesn't use it up. With a limit
    // of 0 there are no parts.
    for (int32_t left = limit; left > 0;) {
      // With a limit of 1 the text stays whole and no separator is sought. Otherwise "-a" would
      // lose its "-" when empty parts are dropped.
      const auto [at, length] = limit == 1 ? std::pair(rest.size(), size_t{0}) : next(rest);
      // The last part allowed takes all the rest, separators included: "a,b,c" with a limit of 2
      // gives "a" and "b,c".
      if (at > 0 || !dropsEmpty) visit(--left == 0 ? rest : rest.substr(0, at));
      // No separator was left. A text that ends in one still gets here with an empty rest, which
      // counts as a last, empty part unless those are dropped.
      if (at == rest.size()) break;
      rest.remove_prefix(at + length);
    }
  };
  int64_t count = 0;
  forEachPart([&](View) { ++count; });
  Heap& heap = HeapOf(thread);
  // The array's type comes from the signature of the native being called.
  ArrayObject* parts = heap.NewArray(*method.GetSignature().result, count);
  StringObject** out = parts->Data<StringObject*>();
  forEachPart([&](View part) { *out++ = heap.NewString(part); });
  return parts;
}

ArrayObject* SplitAtChar(Thread& thread, Method& method, StringObject* self, char16_t separator, int32_t limit,
                         bool dropsEmpty) {
  return Split(thread, method, self->View(), limit, dropsEmpty,
               [=](View text) { return std::pair(Find(text, separator), size_t{1}); });
}

ArrayObject* SplitAtChars(Thread& thread, Method& method, StringObject* self, ArrayObject* separators, int32_t limit,
                          bool dropsEmpty) {
  // Without any separators, `Among` splits at white space.
  return Split(thread, method, self->View(), limit, dropsEmpty, [isSeparator = Among(separators)](View text) {
    return std::pair(static_cast<size_t>(std::ranges::find_if(text, isSeparator) - text.begin()), size_t{1});
  });
}

ArrayObject* SplitAtTexts(Thread& thread, Method& method, StringObject* self, ArrayObject* separators, int32_t limit,
                          bool dropsEmpty) {
  // A single separator is common enough to be worth the faster search; an empty or null one leaves
  // `only` empty.
  const View only = separators->length == 1 ? ViewOrEmpty(separators->Items<StringObject*>()[0]) : View();
  return Split(thread, method, self->View(), limit, dropsEmpty, [=](View text) {
    // `Find` gives `npos` for none, but `Split` expects the size, hence `min`.
    if (!only.empty()) return std::pair(std::min(Find(text, only, 0, false), text.size()), only.size());
    for (size_t at = 0; at < text.size(); ++at) {
      // At the same place the separator listed first wins, not the longest: with "a" and "ab",
      // "xab" is split at 1 with a length of 1. Null and empty ones are passed over, and if there
      // are no others the text stays whole.
      for (StringObject* separator : separators->Items<StringObject*>()) {
        const View sought = ViewOrEmpty(separator);
        if (!sought.empty() && text.substr(at).starts_with(sought)) return std::pair(at, sought.size());
      }
    }
    return std::pair(text.size(), size_t{0});
  });
}

const Natives strings(
    "System.String",
    {{"get_Length", Native<Length>},
     {"get_Chars", Native<CharAt>},
     {"Of", Native<Of>},
     {"CopyUnits", Native<CopyUnits>},
     {"FindInterned", Native<FindInterned>},
     {"Interned", Native<Interned>},
     {"Joined", Native<Joined>},
     {"JoinedPlain", Native<JoinedPlain>},
     {"JoinedAll", Native<JoinedAll>},
     {"Spliced", Native<Spliced>},
     {"Padded", Native<Padded>},
     {"Trimmed", Native<Trimmed>},
     {"Cased", Native<Cased>},
     {"WithChar", Native<WithChar>},
     {"WithText", Native<WithText>},
     {"SplitAtChar", Native<SplitAtChar>},
     {"SplitAtChars", Native<SplitAtChars>},
     {"SplitAtTexts", Native<SplitAtTexts>}});

}  // namespace

// Expects that the range has already failed its check, and only picks the message. The start is
// blamed before the count, so the final throw is reached just when the start itself is fine.
void ThrowOutOfRange(int32_t length, int32_t start, int32_t count, const char* countName) {
  if (start < 0) throw ArgumentOutOfRangeException("startIndex", "StartIndex cannot be less than zero.");
  if (start > length) {
    throw ArgumentOutOfRangeException("startIndex", "startIndex cannot be larger than length of string.");
  }
  throw ArgumentOutOfRangeException(
      countName,
      count < 0 ? "Length cannot be less than zero." : "Index and length must refer to a location within the string.");
}

}  // namespace Engine::Hot
