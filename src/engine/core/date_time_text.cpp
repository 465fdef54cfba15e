/*
 * Splits a pattern into pieces, then writes a DateTime piece by piece or reads a text piece by
 * piece into Fields. The readers take what they recognise off the front of a string_view passed by
 * reference, so the rest of the text is the state they share, and a reader that fails may already
 * have taken some of it. Combine turns the Fields into a DateTime and ApplyOffset then moves that
 * to the local clock, in this order. ParseExact follows one given pattern and throws on a
 * mismatch, while TryParse tries fixed lists of dates and times and returns false.
 */
#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include <fmt/format.h>

#include "engine/core/date_time.h"
#include "engine/core/exception.h"
#include "engine/core/unicode.h"

/// Dates as text and back. Both ways go by the same patterns.
namespace Engine {
namespace {

constexpr int64_t kTicksPerMinute = 60 * TimeSpan::kTicksPerSecond;

constexpr std::array<std::string_view, 7> kDays = {
    "Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr std::array<std::string_view, 12> kMonths = {
    "January", "February", "March",     "April",   "May",      "June",
    "July",    "August",   "September", "October", "November", "December"};
constexpr size_t kShortName = 3;

// GMT is quoted because its M would otherwise be a month. T and Z are no pattern letters and stand
// for themselves, so the Z of 'u' neither converts a time nor marks a text as universal.
constexpr std::pair<char, std::string_view> kStandardPatterns[] = {
    {'s', "yyyy-MM-ddTHH:mm:ss"},
    {'u', "yyyy-MM-dd HH:mm:ssZ"},
    {'r', "ddd, dd MMM yyyy HH:mm:ss 'GMT'"},
    {'R', "ddd, dd MMM yyyy HH:mm:ss 'GMT'"},
    {'d', "MM/dd/yyyy"},
    {'D', "dddd, dd MMMM yyyy"},
    {'t', "HH:mm"},
    {'T', "HH:mm:ss"},
    {'f', "dddd, dd MMMM yyyy HH:mm"},
    {'F', "dddd, dd MMMM yyyy HH:mm:ss"},
    {'g', "MM/dd/yyyy HH:mm"},
    {'G', "MM/dd/yyyy HH:mm:ss"},
    {'m', "MMMM dd"},
    {'M', "MMMM dd"},
    {'y', "yyyy MMMM"},
    {'Y', "yyyy MMMM"},
    {'o', "yyyy-MM-ddTHH:mm:ss.fffffffK"},
    {'O', "yyyy-MM-ddTHH:mm:ss.fffffffK"},
};

/// A run of one pattern letter, or one byte that stands for itself.
struct Piece {
  char character;
  int count;  // 0: stands for itself
};

// A run of one letter becomes one piece: "yyyy-MM" gives y with 4, '-' with 0 and M with 2. Throws
// FormatException for an unknown single letter, an open quote, or a backslash or % with nothing
// after it.
std::vector<Piece> ReadPattern(std::string_view pattern) {
  const auto fail = [] { return FormatException("Input string was not in a correct format."); };
  if (pattern.size() == 1) {
    const auto standard = std::ranges::find(kStandardPatterns, pattern[0], [](auto& entry) { return entry.first; });
    if (standard == std::end(kStandardPatterns)) throw fail();
    pattern = standard->second;
  }

  std::vector<Piece> pieces;
  char quote = 0;
  for (size_t i = 0; i < pattern.size(); ++i) {
    const char c = pattern[i];
    // Tested before the quote state, so a backslash escapes inside quotes as well, even the
    // closing quote.
    if (c == '\\') {
      if (++i == pattern.size()) throw fail();
      pieces.push_back({pattern[i], 0});
    } else if (quote) {
      if (c == quote) {
        quote = 0;
      } else {
        pieces.push_back({c, 0});
      }
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '%') {
      // Lets a single letter be a pattern: "%d".
      if (i + 1 == pattern.size() || pattern[i + 1] == '%') throw fail();
    } else if (std::string_view("dfFghHKmMstyz").find(c) != std::string_view::npos) {
      const size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size());
      const int count = static_cast<int>(end - i);
      // A tick is the seventh decimal of a second, so there are no further digits to show.
      if ((c == 'f' || c == 'F') && count > 7) throw fail();
      pieces.push_back({c, count});
      i = end - 1;
    } else {
      pieces.push_back({c, 0});
    }
  }
  if (quote) throw fail();
  return pieces;
}

std::vector<std::vector<Piece>> ReadPatterns(std::initializer_list<std::string_view> patterns) {
  std::vector<std::vector<Piece>> list;
  for (std::string_view pattern : patterns) list.push_back(ReadPattern(pattern));
  return list;
}

/// What a text said, by the letters of its pattern.
struct Fields {
  std::optional<int> year, month, day, weekday;
  int hour = 0, minute = 0, second = 0;
  int ticks = 0;  // of the second
  std::optional<bool> afternoon;
  std::optional<int> offset;  // minutes
  bool universal = false;     // Z or GMT
};

// True if at least `least` digits were there. Digits stay taken on failure, and with `least` 0 a
// missing number reads as 0.
bool ReadDigits(std::string_view& text, int least, int most, int& value) {
  constexpr int kFarBeyond = 100'000'000;  // every year, and still far from the limits of an int
  int count = 0;
  for (value = 0; count < most && !text.empty() && text[0] >= '0' && text[0] <= '9'; ++count) {
    // A value capped at 100,000,000 grows to at most 1,000,000,009, which an int holds however
    // many digits a long run of y admits.
    value = std::min(value, kFarBeyond) * 10 + text[0] - '0';
    text.remove_prefix(1);
  }
  return count >= least;
}

bool ReadChar(std::string_view& text, char c) {
  if (!text.starts_with(c)) return false;
  text.remove_prefix(1);
  return true;
}

bool ReadWord(std::string_view& text, std::string_view word) {
  if (!Unicode::EqualsIgnoreCase(text.substr(0, word.size()), word)) return false;
  text.remove_prefix(word.size());
  return true;
}

// The index counts from 0, hence the base of 1 for months in ReadPiece. Unless `whole` is set,
// three letters are taken: "September" read by "MMM" leaves "tember" for the next piece.
template <size_t Count>
bool ReadName(std::string_view& text, const std::array<std::string_view, Count>& names, bool whole, int& index) {
  for (index = 0; index < static_cast<int>(Count); ++index) {
    const std::string_view name = names[static_cast<size_t>(index)];
    if (ReadWord(text, whole ? name : name.substr(0, kShortName))) return true;
  }
  return false;
}

// Accepts "+5", "+05", "+0530" and "+05:30"; after a colon both minute digits are required. The
// sign covers hours and minutes alike: "-03:30" gives -(3 * 60 + 30) = -210.
bool ReadOffset(std::string_view& text, int& minutes) {
  const bool negative = text.starts_with('-');
  if (!negative && !text.starts_with('+')) return false;
  text.remove_prefix(1);
  int hour = 0;
  int minute = 0;
  if (!ReadDigits(text, 1, 2, hour)) return false;
  if (ReadChar(text, ':') ? !ReadDigits(text, 2, 2, minute) : !ReadDigits(text, 0, 2, minute)) return false;
  minutes = (hour * 60 + minute) * (negative ? -1 : 1);
  return hour <= 14 && minute < 60;
}

bool ReadPiece(std::string_view& text, const Piece& piece, Fields& fields) {
  const int count = piece.count;
  int value = 0;
  const auto number = [&] { return ReadDigits(text, std::min(count, 2), 2, value); };
  // The reader runs as the argument `read`, so `value` is filled before the body copies it. A
  // failed read leaves the field as it was.
  const auto keep = [&](bool read, auto& field, int base = 0) {
    if (read) field = value + base;
    return read;
  };
  // A count of 0 leads to the default case, so a quoted 'd' is compared as a byte and not read as
  // a day.
  switch (count ? piece.character : '\0') {
    case 'y':
      // "yyyy" takes exactly four digits, "yyy" three or four.
      if (count > 2) return keep(ReadDigits(text, count, std::max(count, 4), value), fields.year);
      if (!number()) return false;
      // Two digits mean 1930 to 2029: 29 becomes 2029 and 30 becomes 1930.
      fields.year = value + (value < 30 ? 2000 : 1900);
      return true;
    case 'M':
      if (count > 2) return keep(ReadName(text, kMonths, count > 3, value), fields.month, 1);
      return keep(number(), fields.month);
    case 'd':
      if (count > 2) return keep(ReadName(text, kDays, count > 3, value), fields.weekday);
      return keep(number(), fields.day);
    case 'h':
      if (!keep(number(), fields.hour)) return false;
      // Without AM or PM the hour counts as morning, so Combine turns 12 into 0. A mark that was
      // read earlier is kept, and a later one replaces this.
      if (!fields.afternoon) fields.afternoon = false;
      return value >= 1 && value <= 12;
    case 'H': return keep(number(), fields.hour);
    case 'm': return keep(number(), fields.minute);
    case 's': return keep(number(), fields.second);
    case 'f':
    case 'F': {
      const size_t before = text.size();
      if (!ReadDigits(text, piece.character == 'f' ? count : 0, count, value)) return false;
      // Scales the digits to ticks: "25" is two digits, so five zeros follow and give 2,500,000, a
      // quarter of a second.
      for (size_t read = before - text.size(); read < 7; ++read) value *= 10;
      fields.ticks = value;
      return true;
    }
    case 't': {
      const bool afternoon = text.starts_with('P') || text.starts_with('p');
      if (!ReadWord(text, std::string_view(afternoon ? "PM" : "AM").substr(0, count > 1 ? 2 : 1))) return false;
      fields.afternoon = afternoon;
      return true;
    }
    case 'g': return ReadWord(text, "A.D.");
    case 'K':
      if (ReadChar(text, 'Z')) {
        fields.universal = true;
        return true;
      }
      // K may match nothing at all; only a sign commits it to a full offset.
      if (!text.starts_with('+') && !text.starts_with('-')) return true;
      [[fallthrough]];
    case 'z': return keep(ReadOffset(text, value), fields.offset);
    default: return ReadChar(text, piece.character);
  }
}

bool ReadPieces(std::string_view& text, const std::vector<Piece>& pieces, Fields& fields) {
  for (size_t i = 0; i < pieces.size(); ++i) {
    // The count tells a real F from a quoted one. This mirrors Format, which drops the point when
    // F writes no digits.
    const bool fraction =
        pieces[i].character == '.' && i + 1 < pieces.size() && pieces[i + 1].character == 'F' && pieces[i + 1].count;
    if (fraction && !text.starts_with('.')) {
      ++i;  // with no fraction, the point goes, too
    } else if (!ReadPiece(text, pieces[i], fields)) {
      return false;
    }
  }
  return true;
}

/// False when there is no such time. The clock is the one that the text names; a zone's offset is not yet applied.
bool Combine(const Fields& fields, DateTime& result) {
  // A time alone is one of today, a date without its year one of this year.
  const DateTime now = fields.year ? DateTime() : DateTime::Now();
  const bool timeOnly = !fields.year && !fields.month && !fields.day;
  const int year = fields.year ? *fields.year : now.Year();
  // Parts missing from a date become the first: a year alone is its 1 January.
  const int month = timeOnly ? now.Month() : fields.month.value_or(1);
  const int day = timeOnly ? now.Day() : fields.day.value_or(1);

  int hour = fields.hour;
  // 1 PM becomes 13, 12 PM stays 12 and 12 AM becomes 0. With neither mark both comparisons are
  // false and the hour stays as read.
  if (fields.afternoon == true && hour < 12) hour += 12;
  if (fields.afternoon == false) {
    if (hour > 12) return false;
    hour %= 12;
  }
  if (!DateTime::TryMake(year, month, day, hour, fields.minute, fields.second, result)) return false;
  if (fields.weekday && result.DayOfWeek() != *fields.weekday) return false;
  result = result + TimeSpan{fields.ticks};
  return true;
}

/// Applies the offset: the same moment on the local clock.
bool ApplyOffset(const Fields& fields, DateTime& result) {
  // The offset says how far the named clock is ahead of universal time: 12:00 at +02:00 is 10:00.
  // Near either end of the calendar the subtraction can leave the range, so it is checked before a
  // DateTime is made.
  const int64_t universal = result.Ticks() - fields.offset.value_or(0) * kTicksPerMinute;
  if (universal < 0 || universal > DateTime::kMaxTicks) return false;
  result = DateTime(universal, DateTime::Kind::Universal).ToLocal();
  return true;
}

std::string OffsetText(TimeSpan offset, int count) {
  // The sign is split off first, so that -210 minutes become "-03:30" and the remainder is not
  // negative.
  const int64_t minutes = std::abs(offset.ticks) / kTicksPerMinute;
  const char sign = offset.ticks < 0 ? '-' : '+';
  if (count == 1) return fmt::format("{}{}", sign, minutes / 60);
  if (count == 2) return fmt::format("{}{:02}", sign, minutes / 60);
  return fmt::format("{}{:02}:{:02}", sign, minutes / 60, minutes % 60);
}

}  // namespace

Text DateTime::Format(std::string_view pattern) const {
  const Date date = Parts();
  // Hours 0 and 12 both show as 12, and 13 shows as 1.
  const int hour12 = Hour() % 12 ? Hour() % 12 : 12;
  const std::string_view dayName = kDays[static_cast<size_t>(DayOfWeek())];
  const std::string_view monthName = kMonths[static_cast<size_t>(date.month - 1)];

  std::string text;
  for (const auto [character, count] : ReadPattern(pattern.empty() ? "G" : pattern)) {
    const auto number = [&, width = std::min(count, 2)](int value) {
      fmt::format_to(std::back_inserter(text), "{:0{}}", value, width);
    };
    const auto name = [&, length = count](std::string_view whole) {
      text += length > 3 ? whole : whole.substr(0, kShortName);
    };
    switch (count ? character : '\0') {
      case 'y':
        if (count > 2) {
          fmt::format_to(std::back_inserter(text), "{:0{}}", date.year, count);
        } else {
          number(date.year % 100);
        }
        break;
      case 'M': count > 2 ? name(monthName) : number(date.month); break;
      case 'd': count > 2 ? name(dayName) : number(date.day); break;
      case 'h': number(hour12); break;
      case 'H': number(Hour()); break;
      case 'm': number(Minute()); break;
      case 's': number(Second()); break;
      case 'f':
      case 'F': {
        // Padding to seven digits keeps leading zeros: 500,000 ticks are "0500000", of which "ff"
        // leaves "05". Digits beyond the count are cut off, not rounded.
        std::string fraction = fmt::format("{:07}", _ticks % TimeSpan::kTicksPerSecond);
        fraction.resize(static_cast<size_t>(count));
        if (character == 'F') {
          // When all digits are zeros, npos + 1 wraps to 0 and empties the fraction.
          fraction.resize(fraction.find_last_not_of('0') + 1);
          if (fraction.empty() && text.ends_with('.')) text.pop_back();
        }
        text += fraction;
        break;
      }
      case 't': text += std::string_view(Hour() < 12 ? "AM" : "PM").substr(0, count > 1 ? 2 : 1); break;
      case 'g': text += "A.D."; break;
      case 'K':
        if (_kind == Kind::Universal) text += 'Z';
        if (_kind == Kind::Local) text += OffsetText(Offset(), 3);
        break;
      case 'z': text += OffsetText(Offset(), count); break;
      default: text += character;
    }
  }
  return text;
}

// The whole text must be used up. An empty pattern is refused here, though Format takes it for
// "G". A text read with K that has a Z or an offset ends up on the local clock.
DateTime DateTime::ParseExact(std::string_view text, std::string_view pattern) {
  Fields fields;
  DateTime result;
  const bool valid =
      !pattern.empty() && ReadPieces(text, ReadPattern(pattern), fields) && text.empty() && Combine(fields, result);
  const bool zoned = fields.offset || fields.universal;
  if (!valid || (zoned && !ApplyOffset(fields, result))) {
    throw FormatException("String was not recognized as a valid DateTime.");
  }
  return result;
}

// Writes `result` only on success. A text with Z or GMT keeps its clock and becomes universal,
// while one with an offset is converted to local time.
bool DateTime::TryParse(std::string_view text, DateTime& result) {
  // The longer form before the one that it begins with.
  static const auto kDates = ReadPatterns({"yyyy-M-d", "yyyy/M/d", "yyyy-M", "M/d/yyyy", "M/d", "ddd, d MMM yyyy",
                                           "dddd, d MMMM yyyy", "d MMMM yyyy", "d MMM yyyy"});
  static const auto kTimes = ReadPatterns({"H:m:s.FFFFFFF", "H:m"});

  Fields fields;
  // Each pattern works on copies, so one that fails halfway leaves no trace in `text` or `fields`
  // for the next.
  const auto readOne = [&](const std::vector<std::vector<Piece>>& list) {
    return std::ranges::any_of(list, [&](const std::vector<Piece>& pieces) {
      std::string_view rest = text;
      Fields read = fields;
      if (!ReadPieces(rest, pieces, read)) return false;
      text = rest;
      fields = read;
      return true;
    });
  };
  const auto skipSpace = [&] { text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())); };

  text = Unicode::Trim(text);
  const bool hasDate = readOne(kDates);
  // Without a date the text must be a time, so an empty one fails here. After a date, a T or a
  // space has to come before the time.
  if (!hasDate || !text.empty()) {
    if (hasDate && !ReadChar(text, 'T') && !ReadChar(text, ' ')) return false;
    skipSpace();
    const std::string_view time = text;
    if (!readOne(kTimes)) return false;
    const bool hasFraction = time.substr(0, time.size() - text.size()).find('.') != time.npos;
    // Digits after the seventh are dropped: ".123456789" keeps 1,234,567 ticks. Without a fraction
    // nothing is skipped, so "10:301" is still refused.
    for (int finerThanTick = 0; hasFraction && ReadDigits(text, 1, 1, finerThanTick);) continue;
    skipSpace();
    if (ReadPiece(text, {'t', 2}, fields)) skipSpace();
    if (ReadWord(text, "GMT")) {
      fields.universal = true;
    } else if (!ReadPiece(text, {'K', 1}, fields)) {
      return false;
    }
  }
  DateTime read;
  if (!text.empty() || !Combine(fields, read)) return false;
  if (fields.offset && !ApplyOffset(fields, read)) return false;
  result = fields.universal ? read.WithKind(Kind::Universal) : read;
  return true;
}

}  // namespace Engine
