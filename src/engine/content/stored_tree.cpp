/*
 * Parses a JSON text in its own buffer and tells on which line a key or string stands. The nodes
 * point into that buffer, so an address in it is also an offset into the text. Line ends are
 * gathered before parsing and searched on each lookup, so the buffer must stay as the parser left
 * it.
 */
#include "engine/content/stored_tree.h"

#include <algorithm>

#include <fmt/format.h>
#include <rapidjson/error/en.h>

#include "engine/core/exception.h"
#include "engine/core/unicode.h"

namespace Engine {
namespace {

constexpr int kDeepest = 256;  // more than any scene has, and little enough for the stack

// The root has depth 0, so a value at depth 256 passes and one at 257 doesn't. Stopping there also
// bounds this recursion.
bool IsTooDeep(const StoredTree::Node& node, int depth = 0) {
  if (depth > kDeepest) return true;
  auto below = [depth](const StoredTree::Node& child) { return IsTooDeep(child, depth + 1); };
  if (node.IsArray()) return std::any_of(node.Begin(), node.End(), below);
  if (!node.IsObject()) return false;
  return std::any_of(node.MemberBegin(), node.MemberEnd(), [&](const auto& member) { return below(member.value); });
}

}  // namespace

StoredTree::StoredTree(std::string_view text, Text fileName)
    : _text(Unicode::WithoutUtf8Mark(text)), _fileName(std::move(fileName)) {
  // Must come before parsing, which decodes an escaped newline in a string to a real one in the
  // same buffer.
  for (size_t end = _text.find('\n'); end != _text.npos; end = _text.find('\n', end + 1)) _lineEnds.push_back(end);
  _text.append(3, '\0');  // the parser reads a character that is cut off to where its end would be
  // Iterative parsing keeps nesting off the call stack, so a deep text survives until `IsTooDeep`
  // rejects it.
  constexpr unsigned kFlags =
      rapidjson::kParseInsituFlag | rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag |
      rapidjson::kParseCommentsFlag | rapidjson::kParseTrailingCommasFlag;
  _document.ParseInsitu<kFlags>(_text.data());
  if (_document.HasParseError()) {
    const size_t place = std::min(_document.GetErrorOffset(), text.size());
    throw FormatException(fmt::format("{}:{}: {}", _fileName, 1 + std::count(text.begin(), text.begin() + place, '\n'),
                                      rapidjson::GetParseError_En(_document.GetParseError())));
  }
  if (IsTooDeep(_document)) throw FormatException(fmt::format("{}: It is nested too deeply.", _fileName));
}

int32_t StoredTree::LineOf(const Node& node) const {
  if (node.IsString()) return LineOf(node.GetString());
  if (node.IsObject() && node.MemberCount() > 0) return LineOf(*node.MemberBegin());
  if (node.IsArray() && !node.Empty()) return LineOf(node[0]);
  return 0;
}

int32_t StoredTree::LineOf(const char* place) const {
  const char* begin = _text.data();
  if (place < begin || place >= begin + _text.size()) return 0;  // short texts may lie in the node itself
  const auto offset = static_cast<size_t>(place - begin);
  return 1 + static_cast<int32_t>(std::ranges::lower_bound(_lineEnds, offset) - _lineEnds.begin());
}

}  // namespace Engine
