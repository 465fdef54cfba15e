#include <algorithm>
#include <optional>

#include "engine/hot/natives/number_formats.h"
#include "engine/hot/natives/plain_text.h"
#include "engine/hot/natives/string_builder.h"

/// Texts with holes, as `String.Format` and interpolation have them. Holes that need no hot code are filled here.
namespace Engine::Hot {
namespace {

using View = std::u16string_view;

struct Hole {
  int32_t index, width, formatStart, formatLength;
};

/// Reads "{index,width:format}" from behind its first brace.
class HoleReader {
 public:
  HoleReader(View format, size_t start) : at(start), _format(format) {}

  Hole Read() {
    Hole hole{.index = Number()};
    if (Takes(',')) {
      SkipBlanks();
      hole.width = Takes('-') ? -Number() : Number();
    }
    if (Takes(':')) {
      hole.formatStart = static_cast<int32_t>(at);
      for (; at < _format.size(); ++at) {
        if (_format[at] != '{' && _format[at] != '}') continue;
        // In "{{{0:X}}}" the first closing brace is the hole's; only a format that opened one closes it.
        const bool isEscape = _format.substr(at).starts_with(_open ? u"}}" : u"{{");
        if (!isEscape) break;
        _open = !_open;
        ++at;
      }
      hole.formatLength = static_cast<int32_t>(at) - hole.formatStart;
    }
    if (!Takes('}')) Refuse();
    return hole;
  }

  [[noreturn]] static void Refuse() { throw FormatException("Input string was not in a correct format."); }

  size_t at;

 private:
  bool Takes(char16_t unit) {
    if (at == _format.size() || _format[at] != unit) return false;
    ++at;
    return true;
  }

  void SkipBlanks() {
    while (at < _format.size() && _format[at] == ' ') ++at;
  }

  int32_t Number() {
    const size_t start = at;
    int32_t number = 0;
    for (; at < _format.size() && _format[at] >= '0' && _format[at] <= '9' && number < 1'000'000; ++at) {
      number = number * 10 + _format[at] - '0';
    }
    if (at == start) Refuse();
    SkipBlanks();
    return number;
  }

  View _format;
  bool _open = false;
};

/// Room for a short text on the native stack, which grows as a `Builder` does until it is full.
class Line {
 public:
  /// Null when it doesn't fit.
  char16_t* Extend(Thread&, int64_t count) {
    if (count > std::ssize(_units) - _length) return nullptr;
    return _units + std::exchange(_length, _length + count);
  }
  View Text() const { return {_units, static_cast<size_t>(_length)}; }

 private:
  char16_t _units[512];
  int64_t _length = 0;
};

/// With blanks up to `width`: before the text where that is positive, else behind it. False when there is no room.
bool AppendAligned(Thread& thread, auto& out, View text, int32_t width = 0) {
  const int64_t blanks = std::max<int64_t>(std::abs(width) - std::ssize(text), 0);
  char16_t* place = out.Extend(thread, std::ssize(text) + blanks);
  if (!place) return false;
  if (width > 0) Put(std::fill_n(place, blanks, ' '), text);
  else std::fill_n(Put(place, text), blanks, ' ');
  return true;
}

bool Fill(Thread& thread, auto& out, View format, const Hole& hole, std::span<Object* const> arguments) {
  if (hole.index >= std::ssize(arguments)) return false;
  Object* argument = arguments[static_cast<size_t>(hole.index)];
  const View style = format.substr(static_cast<size_t>(hole.formatStart), static_cast<size_t>(hole.formatLength));
  if (PlainText text; style.empty() && text.Read(thread, argument)) {
    return AppendAligned(thread, out, text.view, hole.width);
  }
  NumberWriter number({});
  return argument && std::ranges::find(style, '{') == style.end() && WriteBoxed(number, *argument, style) &&
         AppendAligned(thread, out, number.View(), hole.width);
}

/// Appends `format` from `at` on. It stops behind the first hole that it can't fill, and gives that; or, with an empty
/// hole, where `out` is full.
std::optional<Hole> Append(Thread& thread, auto& out, View format, std::span<Object* const> arguments, size_t& at) {
  while (at < format.size()) {
    size_t brace = at;
    while (brace < format.size() && format[brace] != '{' && format[brace] != '}') ++brace;
    const bool isEscape = brace + 1 < format.size() && format[brace + 1] == format[brace];
    if (!AppendAligned(thread, out, format.substr(at, brace - at + isEscape))) return Hole();
    at = brace + 2;
    if (isEscape || brace == format.size()) continue;
    if (format[brace] == '}') HoleReader::Refuse();
    HoleReader reader(format, brace + 1);
    const Hole hole = reader.Read();
    at = reader.at;
    if (!Fill(thread, out, format, hole, arguments)) return hole;
  }
  return std::nullopt;
}

bool AppendUpToHole(Thread& thread, Builder* self, StringObject* format, ArrayObject* arguments, int32_t* at,
                    Hole* hole) {
  auto place = static_cast<size_t>(*at);
  const std::optional<Hole> open =
      Append(thread, *self, format->View(), arguments ? arguments->Items<Object*>() : std::span<Object*>(), place);
  if (!open) return false;
  *at = static_cast<int32_t>(place);
  *hole = *open;
  return true;
}

StringObject* Formatted(Thread& thread, StringObject* format, std::span<Object* const> arguments) {
  Line line;
  size_t at = 0;
  if (!format || Append(thread, line, format->View(), arguments, at)) return nullptr;
  return thread.runtime.heap->NewString(line.Text());
}

StringObject* FormattedFew(Thread& thread, StringObject* format, int32_t count, Object* a, Object* b, Object* c) {
  Object* const arguments[] = {a, b, c};
  return Formatted(thread, format, std::span(arguments).first(static_cast<size_t>(count)));
}

StringObject* FormattedAll(Thread& thread, StringObject* format, ArrayObject* arguments) {
  return arguments ? Formatted(thread, format, arguments->Items<Object*>()) : nullptr;
}

const Natives formattingBuilders("System.Text.StringBuilder", {{"AppendUpToHole", Native<AppendUpToHole>}});
const Natives formattedStrings("System.String",
                               {{"FormattedFew", Native<FormattedFew>}, {"FormattedAll", Native<FormattedAll>}});

}  // namespace
}  // namespace Engine::Hot
