#pragma once

#include <string>
#include <vector>

#include <rapidjson/document.h>

#include "engine/core/text.h"

namespace Engine {

/// A JSON text that was read, with the line number of each part.
class StoredTree {
 public:
  using Node = rapidjson::Value;

  /// Throws a `FormatException` with file and line when the text isn't JSON.
  StoredTree(std::string_view text, Text fileName);

  const Node& Root() const { return _document; }
  const Text& FileName() const { return _fileName; }
  // The lines are known because the parser leaves all texts at their place in the file's content.
  int32_t LineOf(const Node::Member& member) const { return LineOf(member.name.GetString()); }
  /// The line of the first text in a node, or 0 when it has no text.
  int32_t LineOf(const Node& node) const;

  static std::string_view TextOf(const Node& node) { return {node.GetString(), node.GetStringLength()}; }

 private:
  int32_t LineOf(const char* place) const;

  std::string _text;
  std::vector<size_t> _lineEnds;  // as they were before the parser wrote into the text
  Text _fileName;
  rapidjson::Document _document;
};

}  // namespace Engine
