#pragma once

#include <string>
#include <vector>

#include <rapidjson/document.h>

#include "engine/core/text.h"

namespace Engine {

/// A JSON text that remembers where things stood.
class StoredTree {
 public:
  using Node = rapidjson::Value;

  StoredTree(std::string_view text,
             Text fileName);  ///< `FormatException` with file and line.

  const Node& Root() const { return _document; }
  const Text& FileName() const { return _fileName; }
  /// Of the member's name. Texts lie where the file had them, so their
  /// addresses tell.
  int32_t LineOf(const Node::Member& member) const { return LineOf(member.name.GetString()); }
  /// Of the first text in it; 0 where there is none.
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
