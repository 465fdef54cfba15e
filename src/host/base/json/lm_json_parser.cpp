#include "host/base/json/lm_json_parser.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <optional>

#include "engine/core/arena.h"
#include "engine/core/byte_block.h"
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

/// What a token's first character says. The others begin a word.
constexpr auto kTokens = [] {
  std::array<TOKEN, 256> tokens{};
  tokens['"'] = TOKEN::STRING;
  tokens[','] = TOKEN::COMMA;
  tokens[':'] = TOKEN::COLON;
  tokens['['] = TOKEN::SQUARED_OPEN;
  tokens[']'] = TOKEN::SQUARED_CLOSE;
  tokens['{'] = TOKEN::CURLY_OPEN;
  tokens['}'] = TOKEN::CURLY_CLOSE;
  tokens['-'] = TOKEN::NUMBER;
  for (int c = '0'; c <= '9'; ++c) tokens[static_cast<size_t>(c)] = TOKEN::NUMBER;
  return tokens;
}();

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

constexpr uint64_t kOnes = ~uint64_t{0} / 255;

/// The first quote or backslash from `at` on, or `end`; sixteen bytes a step.
const char* FindQuoteOrBackslash(const char* at, const char* end) {
  for (; end - at >= 16; at += 16) {
    const ByteBlock bytes = LoadBlock(at);
    if (const uint32_t found = MatchesIn((bytes == '"') | (bytes == '\\'))) return at + std::countr_zero(found);
  }
  while (at < end && *at != '"' && *at != '\\') ++at;
  return at;
}

/// Appends the digits at `at` to `number` and gives their end. Up to eight a step, without a branch for each: no
/// processor guesses how long numbers are.
const char* ReadDigits(const char* at, const char* end, uint64_t& number) {
  static_assert(std::endian::native == std::endian::little);
  static constexpr uint64_t kPowers[] = {1, 10, 100, 1000, 10'000, 100'000, 1'000'000, 10'000'000, 100'000'000};
  while (end - at >= 8) {
    uint64_t digits;
    std::memcpy(&digits, at, 8);
    digits ^= kOnes * '0';
    uint64_t others = (digits | (digits + kOnes * (127 - 9))) & kOnes << 7;  // exact up to the first one
    unsigned count = others ? static_cast<unsigned>(std::countr_zero(others)) / 8 : 8;
    if (count == 0) return at;
    digits <<= 64 - 8 * count;
    // Neighbours join to numbers of two digits, these to numbers of four, and those to all eight.
    digits = digits * 10 + (digits >> 8);
    constexpr uint64_t kPairs = 0x0000'00FF'0000'00FF;
    digits = ((digits & kPairs) * (100 + (uint64_t{1'000'000} << 32)) +
              (digits >> 16 & kPairs) * (1 + (uint64_t{10'000} << 32))) >>
             32;
    number = number * kPowers[count] + digits;
    at += count;
    if (count < 8) return at;
  }
  for (; IsDigit(*at); ++at) number = number * 10 + static_cast<uint64_t>(*at - '0');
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

/// Records repeat their keys, and mostly in one order: those of one text are shared, up to a number, and each remembers
/// which one came after it.
class KeyCache {
 public:
  struct Known {
    Text key;
    uint64_t start = 0;  // its first bytes with the closing quote, as far as they fit
    uint64_t mask = 0;
    Known* next = nullptr;
  };

  /// Takes the key that begins at `at`, and its closing quote, when it is the expected one.
  Known* TakeExpected(const char*& at, const char* end) {
    Known* next = _last->next;
    if (!next || end - at < 8) return nullptr;
    uint64_t start;
    std::memcpy(&start, at, 8);
    if ((start ^ next->start) & next->mask) return nullptr;
    size_t size = next->key.Length();
    if (size >= 8) {
      if (static_cast<size_t>(end - at) <= size || at[size] != '"') return nullptr;
      if (std::memcmp(at + 8, next->key.CString() + 8, size - 8) != 0) return nullptr;
    }
    at += size + 1;
    return _last = next;
  }

  /// Null when there are too many already. `make` gives a text for a new one.
  template <class Make>
  Known* Find(std::string_view key, Make make) {
    for (size_t at = std::hash<std::string_view>()(key);; ++at) {
      Known& known = _known[at % kSize];
      if (known.key != key) {
        if (known.key != nullptr) continue;
        if (_count == kSize / 2) return nullptr;
        ++_count;
        Remember(known, make(key));
      }
      return _last = _last->next = &known;
    }
  }

  size_t IndexOf(const Known* known) const { return static_cast<size_t>(known - _known); }
  static constexpr size_t kSize = 128;

 private:
  static void Remember(Known& known, Text key) {
    char start[8] = {};
    size_t size = std::min<size_t>(key.Length(), 8);
    std::memcpy(start, key.CString(), size);
    if (size < 8) start[size++] = '"';
    std::memcpy(&known.start, start, 8);
    known.mask = ~uint64_t{0} >> (64 - 8 * size);
    known.key = std::move(key);
  }

  Known _known[kSize];
  Known _none;
  Known* _last = &_none;
  size_t _count = 0;
};

/// The keys that one object has had so far.
class KeySet {
 public:
  bool Add(size_t index) {
    uint64_t bit = uint64_t{1} << index % 64;
    uint64_t& word = _bits[index / 64];
    bool isNew = !(word & bit);
    word |= bit;
    return isNew;
  }

 private:
  uint64_t _bits[KeyCache::kSize / 64] = {};
};

/// One pass over one text. `Item` is what containers hold: wrappers, or plain values.
template <class Item>
class Reader {
 public:
  Reader(const Text& text, const LMJsonOptionsPtr& options)
      : _at(text.CString()), _end(_at + text.Length()), _options(options) {
    // The values of a short text would keep a chunk that they don't fill.
    if (text.Length() >= 1 << 14) _arena.emplace();
  }

  Item Read() { return ReadValue(NextToken()); }

 private:
  static constexpr bool kWrapped = std::is_same_v<Item, LMJsonObjectPtr>;
  using List = std::vector<Item>;
  using Table = Dictionary<Text, Item>;

  template <class T, class... A>
  [[gnu::flatten]] std::shared_ptr<T> Make(A&&... arguments) {
    if (!_arena) return std::make_shared<T>(std::forward<A>(arguments)...);
    return std::allocate_shared<T>(ArenaAllocator<T>(), std::forward<A>(arguments)...);
  }
  Text MakeText(std::string_view text) { return _arena ? Text(text, *_arena) : Text(text); }

  /// An item whose value `fill(Value&)` makes.
  template <class Fill>
  Item MakeItem(Fill fill) {
    if constexpr (kWrapped) {
      return Make<LMJsonObject>(_options, fill);
    } else {
      Value value;
      fill(value);
      return value;
    }
  }
  template <class T>
  Item Wrap(T scalar) {
    return MakeItem([&](Value& value) { value.SetBits(TypeOf<T>(), &scalar, sizeof scalar); });
  }
  Item Wrap(Text text) {
    return MakeItem([&](Value& value) { value.SetText(std::move(text)); });
  }
  template <class Container>
  Item Wrap(std::shared_ptr<Container> container) {
    return MakeItem([&](Value& value) { value.SetShared(TypeOf<Container>(), std::move(container)); });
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
    TOKEN token = kTokens[static_cast<uint8_t>(*_at)];
    if (token == TOKEN::NONE) token = NextAfterSpace();
    constexpr unsigned kConsumed = 1u << static_cast<int>(TOKEN::COMMA) | 1u << static_cast<int>(TOKEN::CURLY_CLOSE) |
                                   1u << static_cast<int>(TOKEN::SQUARED_CLOSE);
    _at += kConsumed >> static_cast<int>(token) & 1;
    return token;
  }

  [[gnu::noinline]] TOKEN NextAfterSpace() {
    if (_at == _end) throw LMJsonDeserializeException(FormatException("The text ends too early.").Share());
    while (size_t length = BreakLength(true)) {
      _at += length;
      if (_at == _end) return TOKEN::NONE;
    }
    TOKEN token = kTokens[static_cast<uint8_t>(*_at)];
    if (token != TOKEN::NONE) return token;
    std::string_view word = ReadWord();
    if (word == "true") return TOKEN::TRUE;
    if (word == "false") return TOKEN::FALSE;
    return word == "null" ? TOKEN::NULL_ : TOKEN::NONE;
  }

  Item ReadValue(TOKEN token) {
    switch (token) {
      case TOKEN::CURLY_OPEN: return ReadObject();
      case TOKEN::SQUARED_OPEN: return ReadArray();
      case TOKEN::STRING: return Wrap(ReadString([this](std::string_view text) { return MakeText(text); }));
      case TOKEN::NUMBER: return ReadNumber();
      case TOKEN::TRUE: return Wrap(true);
      case TOKEN::FALSE: return Wrap(false);
      case TOKEN::NULL_: return MakeItem([](Value&) {});
      default: return Item();
    }
  }

  /// Steps into a container for as long as it lives.
  class Nesting {
   public:
    explicit Nesting(Reader& reader) : _depth(reader._depth) {
      if (++_depth > LMJsonParser::kMaxDepth) {
        throw LMJsonDeserializeException(FormatException("The values are nested too deeply.").Share());
      }
      ++reader._at;
    }
    ~Nesting() { --_depth; }

   private:
    int& _depth;
  };

  // Items wait in one list for all open containers, so that each container is made once, in its final size.

  Item ReadObject() {
    Nesting nesting(*this);
    size_t first = _members.size();
    KeySet keys;
    bool areNew = true;
    for (;;) {
      Text key;
      if (!TakeExpectedKey(key, keys, areNew)) {
        TOKEN token = NextToken();
        if (token == TOKEN::COMMA) continue;
        if (token == TOKEN::CURLY_CLOSE) break;
        if (token == TOKEN::NONE || !ReadKey(key, keys, areNew)) {
          _members.resize(first);
          return Item();
        }
      }
      Item value = ReadValue(NextToken());
      _members.push_back({std::move(key), std::move(value)});
    }
    auto table = Make<Table>();
    std::span members(_members.begin() + static_cast<ptrdiff_t>(first), _members.end());
    if (areNew) {
      table->TakeNew(members);
    } else {
      for (auto& [name, value] : members) table->Set(std::move(name), std::move(value));
    }
    _members.resize(first);
    return Wrap(std::move(table));
  }

  /// The short way for compact text whose keys come as before: an optional comma, the key, and its colon.
  bool TakeExpectedKey(Text& key, KeySet& keys, bool& areNew) {
    const char* at = _at;
    at += *at == ',';
    if (*at++ != '"') return false;
    auto* known = _keys.TakeExpected(at, _end);
    if (!known || *at != ':') return false;
    _at = at + 1;
    areNew &= keys.Add(_keys.IndexOf(known));
    key = known->key.CopyUnseen();
    return true;
  }

  /// False when no colon follows.
  bool ReadKey(Text& key, KeySet& keys, bool& areNew) {
    bool isNew = false;  // not known of a key with escapes
    key = ReadString([&](std::string_view text) {
      auto* known = _keys.Find(text, [this](std::string_view key) { return MakeText(key); });
      isNew = known && keys.Add(_keys.IndexOf(known));
      return known ? known->key.CopyUnseen() : MakeText(text);
    });
    areNew &= isNew;
    if (NextToken() != TOKEN::COLON) return false;
    ++_at;
    return true;
  }

  Item ReadArray() {
    Nesting nesting(*this);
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
    auto list = Make<List>(start, std::make_move_iterator(_items.end()));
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
      if (_at == _end) break;
      if (*_at++ == '"') break;
    }
    return builder.Take();
  }

  void ReadEscape(UnitBuilder& builder) {
    std::string_view rest(_at, static_cast<size_t>(_end - _at));
    char32_t escape = Unicode::Next(rest);
    _at = rest.data();
    switch (escape) {
      case '"':
      case '\\':
      case '/': return builder.Append(static_cast<char16_t>(escape));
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

  Item ReadNumber() {
    // Nearly all numbers fit into a few digits; the others, and what is no number, go the long way.
    static constexpr double kPowers[] = {
        1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17};
    const char* at = _at;
    bool isNegative = *at == '-';
    at += isNegative;
    const char* first = at;
    uint64_t digits = 0;
    at = ReadDigits(at, _end, digits);
    const char* point = at;
    if (*at == '.') at = ReadDigits(at + 1, _end, digits);
    bool isPlain = point > first && at - first <= 18 &&
                   (at == _end || (static_cast<uint8_t>(*at) < 0x80 && kAsciiWordBreaks[static_cast<uint8_t>(*at)]));
    if (isPlain && point == at) {
      _at = at;
      return Wrap(static_cast<int64_t>(isNegative ? 0 - digits : digits));
    }
    // Both numbers are exact, so their quotient is the nearest double.
    if (isPlain && digits <= uint64_t{1} << 53) {
      _at = at;
      double value = static_cast<double>(digits) / kPowers[at - point - 1];
      return Wrap(isNegative ? -value : value);
    }
    std::string_view word = ReadWord();
    if (word.find('.') == word.npos) return Wrap(Numbers::TryInt64(word).value_or(0));
    double value = Numbers::TryDouble(word).value_or(0);
    return Wrap(std::isfinite(value) ? value : 0.0);
  }

  const char* _at;
  const char* _end;
  const LMJsonOptionsPtr& _options;
  int _depth = 0;
  std::optional<Arena> _arena;
  std::vector<Item> _items;
  std::vector<typename Table::Entry> _members;
  KeyCache _keys;
};

}  // namespace

Value LMJsonParser::Parse(const Text& jsonString, bool noWrapperObj, const LMJsonOptionsPtr& options) {
  if (noWrapperObj) return Reader<Value>(jsonString, options).Read();
  return Reader<LMJsonObjectPtr>(jsonString, options).Read();
}

bool LMJsonParser::IsWordBreak(char16_t c) { return c < 0x80 ? kAsciiWordBreaks[c] : Unicode::IsWhiteSpace(c); }

}  // namespace Lumora::Corla
