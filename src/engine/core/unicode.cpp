/*
 * Converts text between UTF-8, UTF-16 and UTF-32 and offers the character tests, case mapping,
 * trimming and comparison that go with it. `Next` and `Append` are the core: one takes a code
 * point off the front of a UTF-8 view, the other writes one, and the loops over text build on
 * them. The decoders replace malformed input by U+FFFD instead of reporting it. Lengths and sort
 * order follow UTF-16 units, although the text itself is UTF-8.
 */
#include "engine/core/unicode.h"

#include <algorithm>
#include <clocale>
#include <cwctype>

namespace Engine::Unicode {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

constexpr bool IsLead(char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsTrail(char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }
// Each half carries ten bits: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
constexpr char32_t Join(char32_t lead, char32_t trail) { return 0x10000 + ((lead - 0xD800) << 10) + (trail - 0xDC00); }
// 0xD7C0 is 0xD800 less the 0x40 that 0x10000 >> 10 would add, so U+1F600 gives 0xD7C0 + 0x7D =
// 0xD83D.
constexpr char16_t Lead(char32_t codePoint) { return static_cast<char16_t>(0xD7C0 + (codePoint >> 10)); }

bool IsContinuation(char byte) { return (byte & 0xC0) == 0x80; }

// The C library's tables, asked for by name: what the process has set as its locale has no say.
locale_t Tables() {
  // The attempt is made once, so callers have to cope with null for the whole run if the system
  // lacks this locale.
  static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return locale;
}

template <wint_t (*Map)(wint_t, locale_t)>
char32_t MapCase(char32_t codePoint) {
  const locale_t locale = Tables();
  if (!locale) return codePoint;
  const char32_t mapped = Map(codePoint, locale);
  // No letter from beyond ASCII turns into a plain one: a dotless i is not an I, a long s not an S.
  return mapped < 0x80 ? codePoint : mapped;
}

template <char32_t (*Map)(char32_t)>
std::string MapText(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  while (!text.empty()) Append(out, Map(Next(text)));
  return out;
}

template <size_t Width>
char32_t ReadUnit(const char* bytes, bool bigEndian) {
  char32_t unit = 0;
  for (size_t i = 0; i < Width; ++i) {
    // The cast to an unsigned byte keeps a value such as 0xD8 from being sign-extended over the
    // higher bits.
    unit = unit << 8 | static_cast<uint8_t>(bytes[bigEndian ? i : Width - 1 - i]);
  }
  return unit;
}

std::string DecodeUtf16(std::string_view bytes, bool bigEndian) {
  std::u16string units;
  units.reserve(bytes.size() / 2 + 1);
  for (; bytes.size() >= 2; bytes.remove_prefix(2)) {
    units += static_cast<char16_t>(ReadUnit<2>(bytes.data(), bigEndian));
  }
  if (!bytes.empty()) units += static_cast<char16_t>(kReplacement);
  return FromUtf16(units);
}

std::string DecodeUtf32(std::string_view bytes, bool bigEndian) {
  std::string out;
  out.reserve(bytes.size() / 2);
  for (; bytes.size() >= 4; bytes.remove_prefix(4)) Append(out, ReadUnit<4>(bytes.data(), bigEndian));
  if (!bytes.empty()) Append(out, kReplacement);
  return out;
}

}  // namespace

// Needs a non-empty view and takes off at least one byte, so loops over it come to an end.
char32_t Next(std::string_view& text) {
  const auto byte = [&](size_t i) { return static_cast<uint8_t>(text[i]); };
  const char32_t first = byte(0);
  if (first < 0x80) {
    text.remove_prefix(1);
    return first;
  }
  const size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  if (first >= 0xC2 && first <= 0xF4 && text.size() >= length) {
    // Keeps the payload of the first byte: E2 82 AC starts with 2 and grows to 0x82 and then
    // 0x20AC.
    char32_t codePoint = first & (0x7F >> length);
    size_t i = 1;
    while (i < length && IsContinuation(text[i])) codePoint = codePoint << 6 | (byte(i++) & 0x3F);
    constexpr char32_t kSmallest[] = {0x80, 0x800, 0x10000};
    // The table rejects characters written with more bytes than they need. Surrogates pass, so a
    // lone UTF-16 unit survives `FromUtf16` followed by `ToUtf16`.
    if (i == length && codePoint >= kSmallest[length - 2] && codePoint <= 0x10FFFF) {
      text.remove_prefix(length);
      return codePoint;
    }
  }
  // Skips a single byte even if more seemed to belong together, so a valid character right after a
  // broken one is not lost: E2 41 gives U+FFFD and then A.
  text.remove_prefix(1);
  return kReplacement;
}

void Append(std::string& out, char32_t codePoint) {
  const auto tail = [&](int shift) { return static_cast<char>(0x80 | (codePoint >> shift & 0x3F)); };
  if (codePoint < 0x80) {
    out += static_cast<char>(codePoint);
  } else if (codePoint < 0x800) {
    out += {static_cast<char>(0xC0 | codePoint >> 6), tail(0)};
  } else if (codePoint < 0x10000) {
    out += {static_cast<char>(0xE0 | codePoint >> 12), tail(6), tail(0)};
  } else if (codePoint <= 0x10FFFF) {
    out += {static_cast<char>(0xF0 | codePoint >> 18), tail(12), tail(6), tail(0)};
  } else {
    Append(out, kReplacement);
  }
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  while (!text.empty()) {
    const char32_t codePoint = Next(text);
    if (codePoint < 0x10000) {
      units += static_cast<char16_t>(codePoint);
    } else {
      units += {Lead(codePoint), static_cast<char16_t>(0xDC00 | (codePoint & 0x3FF))};
    }
  }
  return units;
}

std::string FromUtf16(std::u16string_view units) {
  std::string out;
  out.reserve(units.size());
  for (size_t i = 0; i < units.size(); ++i) {
    const bool pair = IsLead(units[i]) && i + 1 < units.size() && IsTrail(units[i + 1]);
    Append(out, pair ? Join(units[i], units[i + 1]) : units[i]);
    i += pair;
  }
  return out;
}

size_t Utf16Length(std::string_view text) {
  size_t length = 0;
  while (!text.empty()) length += Next(text) < 0x10000 ? 1 : 2;
  return length;
}

std::string_view FirstUnits(std::string_view text, size_t count) {
  // No character has more units than bytes, so a text this short fits without counting.
  if (text.size() <= count) return text;
  for (std::string_view rest = text; !rest.empty();) {
    const size_t taken = text.size() - rest.size();
    const size_t units = Next(rest) < 0x10000 ? 1 : 2;
    // A pair is not cut in half: with one unit left, a character of two is dropped whole, and the
    // result may be one unit short of `count`.
    if (units > count) return text.substr(0, taken);
    count -= units;
  }
  return text;
}

bool IsLetterOrDigit(char32_t codePoint) { return Tables() ? iswalnum_l(codePoint, Tables()) : iswalnum(codePoint); }

bool IsWhiteSpace(char32_t codePoint) {
  if (codePoint < 0x80) return codePoint == ' ' || (codePoint >= '\t' && codePoint <= '\r');
  return codePoint == 0x85 || codePoint == 0xA0 || codePoint == 0x1680 ||
         (codePoint >= 0x2000 && codePoint <= 0x200A) || codePoint == 0x2028 || codePoint == 0x2029 ||
         codePoint == 0x202F || codePoint == 0x205F || codePoint == 0x3000;
}

std::string_view Trim(std::string_view text) {
  const auto isPlain = [](char byte) { return byte > ' '; };
  if (!text.empty() && isPlain(text.front()) && isPlain(text.back())) return text;

  while (!text.empty()) {
    std::string_view rest = text;
    if (!IsWhiteSpace(Next(rest))) break;
    text = rest;
  }
  while (!text.empty()) {
    size_t start = text.size() - 1;
    while (start > 0 && IsContinuation(text[start])) --start;
    std::string_view last = text.substr(start);
    // Bytes left over mean that stray continuation bytes follow the character, so nothing more is
    // trimmed: a space followed by 0x80 stays.
    if (!IsWhiteSpace(Next(last)) || !last.empty()) break;
    text = text.substr(0, start);
  }
  return text;
}

char32_t ToUpper(char32_t codePoint) {
  if (codePoint < 0x80) return codePoint >= 'a' && codePoint <= 'z' ? codePoint - 32 : codePoint;
  return MapCase<towupper_l>(codePoint);
}

char32_t ToLower(char32_t codePoint) {
  if (codePoint < 0x80) return codePoint >= 'A' && codePoint <= 'Z' ? codePoint + 32 : codePoint;
  return MapCase<towlower_l>(codePoint);
}

std::string ToUpper(std::string_view text) { return MapText<ToUpper>(text); }
std::string ToLower(std::string_view text) { return MapText<ToLower>(text); }

int CompareIgnoreCase(std::string_view a, std::string_view b) {
  while (!a.empty() && !b.empty()) {
    const char32_t x = ToUpper(Next(a));
    const char32_t y = ToUpper(Next(b));
    if (x == y) continue;
    // A character of two units sorts by its first one, which lies below U+E000.
    const char32_t unitX = x < 0x10000 ? x : Lead(x);
    const char32_t unitY = y < 0x10000 ? y : Lead(y);
    // U+1F600 compares as 0xD83D and so sorts before U+FF21, as in UTF-16. Equal first units leave
    // the decision to the code points.
    return unitX != unitY ? (unitX < unitY ? -1 : 1) : (x < y ? -1 : 1);
  }
  // With an equal beginning the shorter text comes first: `a` used up and `b` not gives 0 - 1 =
  // -1.
  return static_cast<int>(b.empty()) - static_cast<int>(a.empty());
}

std::string Decode(std::string_view bytes) {
  using namespace std::string_view_literals;
  // UTF-32 first: its little-endian mark begins with that of UTF-16.
  if (bytes.starts_with("\xFF\xFE\0\0"sv)) return DecodeUtf32(bytes.substr(4), false);
  // The `sv` suffix keeps the zeros; as a plain C string this mark would end at once, and an empty
  // prefix matches any text.
  if (bytes.starts_with("\0\0\xFE\xFF"sv)) return DecodeUtf32(bytes.substr(4), true);
  if (bytes.starts_with("\xFF\xFE"sv)) return DecodeUtf16(bytes.substr(2), false);
  if (bytes.starts_with("\xFE\xFF"sv)) return DecodeUtf16(bytes.substr(2), true);
  return DecodeUtf8(WithoutUtf8Mark(bytes));
}

std::string_view WithoutUtf8Mark(std::string_view bytes) {
  return bytes.starts_with("\xEF\xBB\xBF") ? bytes.substr(3) : bytes;
}

std::string DecodeUtf8(std::string_view bytes) {
  std::string out;
  out.reserve(bytes.size());
  while (!bytes.empty()) {
    // Copies runs of ASCII whole and decodes just the rest, with the same replacements as `Next`.
    const auto ascii =
        std::find_if(bytes.begin(), bytes.end(), [](char byte) { return static_cast<uint8_t>(byte) >= 0x80; });
    out.append(bytes.begin(), ascii);
    bytes.remove_prefix(static_cast<size_t>(ascii - bytes.begin()));
    if (!bytes.empty()) Append(out, Next(bytes));
  }
  return out;
}

std::vector<Text> SplitLines(std::string_view text) {
  std::vector<Text> lines;
  while (!text.empty()) {
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    lines.emplace_back(text.substr(0, end));
    text.remove_prefix(end);
    // A line break at the very end starts no further line: "a\n\nb\n" gives "a", "" and "b".
    if (!text.empty()) text.remove_prefix(text.starts_with("\r\n") ? 2 : 1);
  }
  return lines;
}

}  // namespace Engine::Unicode
