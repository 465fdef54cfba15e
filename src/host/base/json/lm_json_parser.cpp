#include "host/base/json/lm_json_parser.h"

#include <array>
#include <bit>
#include <cstring>

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

using TOKEN = LMJsonParser::TOKEN;

constexpr auto kAsciiWordBreaks = [] {
  std::array<bool, 128> breaks{};
  for (char c : LMJsonParser::WORD_BREAK) breaks[static_cast<size_t>(c)] = true;
  for (char c : {'\t', '\n', '\v', '\f', '\r', ' '}) breaks[static_cast<size_t>(c)] = true;
  return breaks;
}();

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// The first quote or backslash from `at` on, or `end`; eight bytes a step.
const char* FindQuoteOrBackslash(const char* at, const char* end) {
  static_assert(std::endian::native == std::endian::little);
  constexpr uint64_t kOnes = ~uint64_t{0} / 255;
  for (; end - at >= 8; at += 8) {
    uint64_t bytes;
    std::memcpy(&bytes, at, 8);
    auto zeros = [](uint64_t x) { return (x - kOnes) & ~x & kOnes << 7; };  // exact up to the first one
    if (uint64_t found = zeros(bytes ^ kOnes * '"') | zeros(bytes ^ kOnes * '\\')) {
      return at + std::countr_zero(found) / 8;
    }
  }
  while (at < end && *at != '"' && *at != '\\') ++at;
  return at;
}

/// Text that is put together from pieces and from single units of UTF-16; two of these may make one character.
class UnitBuilder {
 public:
  void Append(std::string_view piece) {
    if (!piece.empty() && IsTrail(piece)) {
      char32_t trail = Unicode::Next(piece);
      Append(static_cast<char16_t>(trail));
    }
    _text += piece;
  }
  void Append(char16_t unit) {
    bool isTrail = (unit & 0xFC00) == 0xDC00;
    if (std::string_view end = _text; isTrail && end.size() >= 3 && IsLead(end.substr(end.size() - 3))) {
      end.remove_prefix(end.size() - 3);
      char32_t lead = Unicode::Next(end);
      _text.resize(_text.size() - 3);
      Unicode::Append(_text, 0x10000 + ((lead - 0xD800) << 10) + (unit - 0xDC00));
    } else {
      Unicode::Append(_text, unit);
    }
  }
  Text Take() const { return _text; }

 private:
  static bool IsLead(std::string_view text) { return text[0] == '\xED' && (text[1] & 0xF0) == 0xA0; }
  static bool IsTrail(std::string_view text) {
    return text.size() >= 3 && text[0] == '\xED' && (text[1] & 0xF0) == 0xB0;
  }
  std::string _text;
};

/// Records repeat their keys: those of one text share them.
class KeyCache {
 public:
  const Text& Get(std::string_view key) {
    size_t size = key.size();
    size_t hash = size ? (size * 31 + static_cast<uint8_t>(key[0])) * 31 + static_cast<uint8_t>(key[size / 2]) * 7 +
                             static_cast<uint8_t>(key[size - 1])
                       : 0;
    Text& kept = _keys[hash % std::size(_keys)];
    if (kept != key) kept = key;
    return kept;
  }

 private:
  Text _keys[128];
};

/// One pass over one text. `Item` is what containers hold: wrappers, or plain values.
template <class Item>
class Reader {
 public:
  Reader(const Text& text, const LMJsonOptionsPtr& options)
      : _at(text.CString()), _end(_at + text.Length()), _options(options) {}

  Item Read() { return ReadValue(NextToken()); }

 private:
  static constexpr bool kWrapped = std::is_same_v<Item, LMJsonObjectPtr>;
  using List = std::vector<Item>;
  using Table = Dictionary<Text, Item>;

  Item Wrap(Value value) {
    if constexpr (kWrapped) return std::make_shared<LMJsonObject>(std::move(value), _options);
    else return value;
  }
  template <class Container>
  Item Wrap(std::shared_ptr<Container> container) {
    Value value;
    value.SetShared(TypeOf<Container>(), std::move(container));
    return Wrap(std::move(value));
  }

  /// White space counts as a word break, too. Gives the length of the character that breaks a word here, or 0.
  size_t BreakLength(bool onlyWhiteSpace) const {
    if (auto c = static_cast<uint8_t>(*_at); c < 0x80) {
      return kAsciiWordBreaks[c] && (!onlyWhiteSpace || c <= ' ');
    }
    std::string_view rest(_at, static_cast<size_t>(_end - _at));
    size_t before = rest.size();
    return Unicode::IsWhiteSpace(Unicode::Next(rest)) ? before - rest.size() : 0;
  }

  std::string_view ReadWord() {
    const char* start = _at;
    while (_at < _end && !BreakLength(false)) ++_at;
    return {start, static_cast<size_t>(_at - start)};
  }

  TOKEN NextToken() {
    if (_at == _end) throw LMJsonDeserializeException(FormatException("The text ends too early.").Share());
    while (size_t length = BreakLength(true)) {
      _at += length;
      if (_at == _end) return TOKEN::NONE;
    }
    switch (*_at) {
      case '"': return TOKEN::STRING;
      case ',': ++_at; return TOKEN::COMMA;
      case ':': return TOKEN::COLON;
      case '[': return TOKEN::SQUARED_OPEN;
      case ']': ++_at; return TOKEN::SQUARED_CLOSE;
      case '{': return TOKEN::CURLY_OPEN;
      case '}': ++_at; return TOKEN::CURLY_CLOSE;
      default: break;
    }
    if (IsDigit(*_at) || *_at == '-') return TOKEN::NUMBER;
    std::string_view word = ReadWord();
    if (word == "true") return TOKEN::TRUE;
    if (word == "false") return TOKEN::FALSE;
    return word == "null" ? TOKEN::NULL_ : TOKEN::NONE;
  }

  Item ReadValue(TOKEN token) {
    switch (token) {
      case TOKEN::CURLY_OPEN: return ReadContainer(&Reader::ReadObject);
      case TOKEN::SQUARED_OPEN: return ReadContainer(&Reader::ReadArray);
      case TOKEN::STRING: return Wrap(ReadString([](std::string_view text) { return Text(text); }));
      case TOKEN::NUMBER: return Wrap(ReadNumber());
      case TOKEN::TRUE: return Wrap(Value(true));
      case TOKEN::FALSE: return Wrap(Value(false));
      case TOKEN::NULL_: return Wrap(Value());
      default: return Item();
    }
  }

  Item ReadContainer(Item (Reader::*read)()) {
    if (++_depth > LMJsonParser::kMaxDepth) {
      throw LMJsonDeserializeException(FormatException("The values are nested too deeply.").Share());
    }
    ++_at;
    Item container = (this->*read)();
    --_depth;
    return container;
  }

  // Items wait in one list for all open containers, so that each container is made once, in its final size.

  Item ReadObject() {
    size_t first = _members.size();
    for (;;) {
      TOKEN token = NextToken();
      if (token == TOKEN::COMMA) continue;
      if (token == TOKEN::CURLY_CLOSE) break;
      if (token != TOKEN::NONE) {
        Text key = ReadString([this](std::string_view text) { return _keys.Get(text); });
        if (NextToken() == TOKEN::COLON) {
          ++_at;
          Item value = ReadValue(NextToken());
          _members.emplace_back(std::move(key), std::move(value));
          continue;
        }
      }
      _members.resize(first);
      return Item();
    }
    auto table = std::make_shared<Table>();
    table->Reserve(_members.size() - first);
    for (size_t i = first; i < _members.size(); ++i) table->Set(std::move(_members[i].first), std::move(_members[i].second));
    _members.resize(first);
    return Wrap(std::move(table));
  }

  Item ReadArray() {
    size_t first = _items.size();
    for (;;) {
      TOKEN token = NextToken();
      if (token == TOKEN::COMMA) continue;
      if (token == TOKEN::SQUARED_CLOSE) break;
      if (token == TOKEN::NONE || token == TOKEN::COLON) {
        _items.resize(first);
        return Item();
      }
      _items.push_back(ReadValue(token));
    }
    auto start = std::make_move_iterator(_items.begin()) + static_cast<ptrdiff_t>(first);
    auto list = std::make_shared<List>(start, std::make_move_iterator(_items.end()));
    _items.resize(first);
    return Wrap(std::move(list));
  }

  /// Whatever character stands here counts as the opening quote. `make` turns text without escapes into a `Text`.
  template <class Make>
  Text ReadString(Make make) {
    if (_at == _end) throw FormatException("The text ends too early.");
    if (static_cast<uint8_t>(*_at) < 0x80) {
      ++_at;
    } else {
      std::string_view rest(_at, static_cast<size_t>(_end - _at));
      Unicode::Next(rest);
      _at = rest.data();
    }
    const char* start = _at;
    _at = FindQuoteOrBackslash(_at, _end);
    std::string_view text(start, static_cast<size_t>(_at - start));
    if (_at == _end) return make(text);
    if (*_at++ == '"') return make(text);
    return ReadEscaped(text);
  }

  Text ReadEscaped(std::string_view before) {
    UnitBuilder builder;
    builder.Append(before);
    while (_at < _end) {
      ReadEscape(builder);
      const char* start = _at;
      _at = FindQuoteOrBackslash(_at, _end);
      builder.Append(std::string_view(start, static_cast<size_t>(_at - start)));
      if (_at == _end || *_at++ == '"') break;
    }
    return builder.Take();
  }

  void ReadEscape(UnitBuilder& builder) {
    std::string_view rest(_at, static_cast<size_t>(_end - _at));
    char32_t escape = Unicode::Next(rest);
    _at = rest.data();
    switch (escape) {
      case '"': case '\\': case '/': return builder.Append(static_cast<char16_t>(escape));
      case 'b': return builder.Append(u'\b');
      case 'f': return builder.Append(u'\f');
      case 'n': return builder.Append(u'\n');
      case 'r': return builder.Append(u'\r');
      case 't': return builder.Append(u'\t');
      case 'u': return builder.Append(ReadUnit());
      default: return;
    }
  }

  char16_t ReadUnit() {
    if (_end - _at < 4) throw FormatException("The text ends inside an escape.");
    std::string_view digits(_at, 4);
    _at += 4;
    if (digits[0] == '0' && (digits[1] | 0x20) == 'x') digits.remove_prefix(2);
    unsigned unit = 0;
    for (char c : digits) {
      char letter = static_cast<char>(c | 0x20);
      if (IsDigit(c)) unit = unit * 16 + static_cast<unsigned>(c - '0');
      else if (letter >= 'a' && letter <= 'f') unit = unit * 16 + static_cast<unsigned>(letter - 'a' + 10);
      else throw FormatException("An escape has something else than four hexadecimal digits.");
    }
    return static_cast<char16_t>(unit);
  }

  Value ReadNumber() {
    static constexpr double kPowers[] = {1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9,
                                         1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18};
    const char* at = _at;
    bool isNegative = *at == '-';
    if (isNegative) ++at;
    const char* first = at;
    int64_t digits = 0;
    auto readDigits = [&] {
      // The text ends with a zero, which is no digit. 18 of them always fit; with more the long way is taken.
      for (; IsDigit(*at) && at - first < 20; ++at) {
        if (at - first < 18) digits = digits * 10 + (*at - '0');
      }
    };
    readDigits();
    const char* point = at;
    bool hasPoint = *at == '.';
    if (hasPoint) {
      ++at;
      readDigits();
    }
    auto count = at - first - hasPoint;
    bool isWhole = at == _end || (static_cast<uint8_t>(*at) < 0x80 && kAsciiWordBreaks[static_cast<uint8_t>(*at)]);
    if (isWhole && count > 0 && at - first <= 18) {
      if (!hasPoint) {
        _at = at;
        return isNegative ? -digits : digits;
      }
      // Both numbers are exact, so the quotient is the nearest double.
      if (digits <= int64_t{1} << 53) {
        _at = at;
        double value = static_cast<double>(digits) / kPowers[at - point - 1];
        return isNegative ? -value : value;
      }
    }
    std::string_view word = ReadWord();
    if (word.find('.') == word.npos) return Numbers::TryInt64(word).value_or(0);
    double value = Numbers::TryDouble(word).value_or(0);
    return std::isfinite(value) ? value : 0.0;
  }

  const char* _at;
  const char* _end;
  const LMJsonOptionsPtr& _options;
  int _depth = 0;
  std::vector<Item> _items;
  std::vector<std::pair<Text, Item>> _members;
  KeyCache _keys;
};

}  // namespace

Value LMJsonParser::Parse(const Text& jsonString, bool noWrapperObj, const LMJsonOptionsPtr& options) {
  if (noWrapperObj) return Reader<Value>(jsonString, options).Read();
  return Reader<LMJsonObjectPtr>(jsonString, options).Read();
}

bool LMJsonParser::IsWordBreak(char16_t c) {
  return c < 0x80 ? kAsciiWordBreaks[c] : Unicode::IsWhiteSpace(c);
}

}  // namespace Lumora::Corla
