/*
 * Scans a demangled name from left to right. `TakePlain` copies the text before the parameters and
 * drops template arguments, then `TakeBracket` cuts the parameters off. Both shorten the view they
 * are given, so `FrameName` must call them in this order. What remains after that, such as a
 * lambda's `::`, marks an inner function.
 */
#include "engine/core/frame_name.h"

#include <algorithm>

#include <fmt/format.h>

namespace Engine {
namespace {

constexpr std::string_view kOperator = "operator";
constexpr std::string_view kUnnamed = "(anonymous namespace)::";

/// Takes a bracket off the front, with all that it holds.
std::string_view TakeBracket(std::string_view& text, char close) {
  // The opening character itself makes the depth 1. Without its partner, all the text is taken.
  size_t length = 0;
  for (int depth = 0; length < text.size() && (depth > 0 || length == 0); ++length)
    depth += (text[length] == text[0]) - (text[length] == close);
  const std::string_view bracket = text.substr(0, length);
  text.remove_prefix(length);
  return bracket;
}

/// Takes the text up to the parameters off the front, and gives it without what nobody wants to read.
std::string TakePlain(std::string_view& text) {
  std::string plain;
  while (!text.empty()) {
    if (text.starts_with(kUnnamed)) {
      text.remove_prefix(kUnnamed.size());
    } else if (plain.ends_with(kOperator) && std::ispunct(static_cast<unsigned char>(text[0])) && text[0] != '_') {
      // The symbols of an operator are copied first, or `operator<` would seem to open template
      // arguments and `operator()` the parameters.
      const size_t length =
          text.starts_with("()") ? 2 : std::max<size_t>(text.find_first_not_of("<>=!+-*/%&|^~[],"), 1);
      plain += text.substr(0, length);
      text.remove_prefix(std::min(length + text.substr(std::min(length, text.size())).starts_with(' '), text.size()));
    } else if (text[0] == '<' || text[0] == '[') {
      TakeBracket(text, text[0] == '<' ? '>' : ']');
    } else if (text[0] != '(') {
      plain += text[0];
      text.remove_prefix(1);
    } else if (plain.ends_with("decltype") || plain.ends_with("decltype ")) {
      // This bracket belongs to the result type and must not be taken for the parameters.
      TakeBracket(text, ')');
    } else {
      break;
    }
  }
  return plain;
}

std::string Dotted(std::string name) {
  for (size_t at = 0; (at = name.find("::", at)) != std::string::npos;) name.replace(at, 2, ".");
  return name;
}

std::string PlainParameters(std::string_view parameters) {
  std::string plain = TakePlain(parameters);
  while (!parameters.empty()) {
    parameters.remove_prefix(1);
    // `TakePlain` stops at each "(", as in `(void (*)(int))`, so it is put back here.
    plain += '(' + TakePlain(parameters);
  }
  return plain.empty() ? "()" : Dotted(std::move(plain));
}

}  // namespace

std::string FrameName(std::string_view demangled) {
  std::string name = TakePlain(demangled);
  // The result type ends at the last space, but the space in `operator bool` belongs to the name,
  // so the search starts before it.
  if (size_t result = name.rfind(' ', name.find(std::string(kOperator) + ' ')); result != std::string::npos)
    name.erase(0, result + 1);
  if (size_t method = name.rfind("::"); method != std::string::npos) name.erase(method, 1);
  const std::string parameters = PlainParameters(TakeBracket(demangled, ')'));
  const bool isInner = demangled.find("::") != std::string_view::npos;
  return fmt::format("{} {}{}", Dotted(std::move(name)), parameters, isInner ? " [inner]" : "");
}

}  // namespace Engine
