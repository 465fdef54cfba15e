/*
 * Lays out JSON text in one pass, without parsing it. Blanks outside quotes are dropped, quoted
 * parts are copied, and brackets, commas and colons decide the spacing. The position, indent and
 * open quotes are members shared with the helpers, and `Format` resets them at its start.
 */
#include "host/base/json/lm_json_formatter.h"

#include <algorithm>

namespace Lumora::Corla {

using namespace Engine;

static constexpr std::string_view kBlanks = " \t\n\v\f\r";

LMJsonFormatter::LMJsonFormatter(Text str, LMJsonOptionsPtr options)
    : _json(std::move(str)), _options(options ? std::move(options) : std::make_shared<LMJsonOptions>()) {}

Text LMJsonFormatter::Format() {
  if (_options->formatJsonIndentSize < 1) return _json;
  std::string_view json = _json;
  _builder.clear();
  _quoteStack.clear();
  _indent = 0;
  for (_currentIndex = 0; _currentIndex < json.size(); ++_currentIndex) {
    char c = json[_currentIndex];
    if (_quoteStack.empty() && kBlanks.find(c) != kBlanks.npos) continue;
    _builder += c;
    // An apostrophe counts as a quote, too: the layout waits for its twin.
    if (c == '"' || c == '\'') {
      if (!_quoteStack.empty() && _quoteStack.back() == c) _quoteStack.pop_back();
      else _quoteStack += c;
    }
    if (c == '\\') {
      // The escaped character is copied unseen, so `\"` doesn't end a string.
      if (++_currentIndex < json.size()) _builder += json[_currentIndex];
      continue;
    }
    if (!_quoteStack.empty()) continue;
    switch (c) {
      case ',':
        if (IsNext('{')) _builder += ' ';
        else BreakLine();
        break;
      case ':': _builder += ' '; break;
      case '[':
        // `[{` adds no indent and `}]` removes none, which keeps a list of objects balanced.
        if (IsNext('{')) break;
        [[fallthrough]];
      case '{':
        ++_indent;
        BreakLine();
        break;
      case ']':
        if (IsPrevious('}')) break;
        [[fallthrough]];
      case '}': Close(); break;
      default: break;
    }
  }
  return _builder;
}

void LMJsonFormatter::BreakLine() {
  _builder += '\n';
  _builder.append(static_cast<size_t>(_indent) * static_cast<size_t>(_options->formatJsonIndentSize), ' ');
}

void LMJsonFormatter::Close() {
  // `Format` has already appended the bracket, so it is lifted off and put back after the line
  // break.
  char bracket = _builder.back();
  _builder.pop_back();
  // Stray closing brackets stop at 0; a negative indent would become a huge size in `BreakLine`.
  _indent = std::max(_indent - 1, 0);
  BreakLine();
  _builder += bracket;
}

bool LMJsonFormatter::IsNext(char c) const {
  std::string_view json = _json;
  size_t next = json.find_first_not_of(kBlanks, _currentIndex + 1);
  return next != json.npos && json[next] == c;
}

bool LMJsonFormatter::IsPrevious(char c) const {
  // At index 0 the subtraction below would wrap round and search the whole text.
  if (_currentIndex == 0) return false;
  std::string_view json = _json;
  size_t previous = json.find_last_not_of(kBlanks, _currentIndex - 1);
  return previous != json.npos && json[previous] == c;
}

}  // namespace Lumora::Corla
