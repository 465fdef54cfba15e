#pragma once

#include <functional>

#include "engine/content/stored_tree.h"
#include "engine/core/value.h"

namespace Engine {

/// Makes values of the type table from JSON.
///
/// - Numbers, bools and texts as they are; enumerations by name or number.
/// - Plain structs as a list of their fields, `[1, 2.5]`, or by name, `{"x": 1}`. A colour also as "#FF8000" or "red", a
///   rotation also as its three angles.
/// - Records, lists and dictionaries by their content. A record of a class derived from the field's has a "type".
/// - Engine objects as a text, which `resolve` turns into one.
class StoredValues {
 public:
  /// Where a value stands, for reports.
  struct Place {
    int32_t line = 0;
    std::string_view field;
  };
  using Resolve = std::function<Value(std::string_view reference, const TypeInfo& type, int32_t line)>;
  /// Gets the name of a class when the mistake is that there is no such class.
  using Report = std::function<void(int32_t line, Text message, Text missingClass)>;

  StoredValues(const StoredTree& tree, Resolve resolve, Report report)
      : _tree(tree), _resolve(std::move(resolve)), _report(std::move(report)) {}

  /// Sets the fields of `target` that the node has, except `skipped` keys. Without a target it only looks for mistakes.
  void Fill(const StoredTree::Node& node, const TypeInfo& type, const Value* target,
            std::initializer_list<std::string_view> skipped = {}) const;
  /// Reads a value of this type. When it doesn't fit, that is reported, and the result is false. A struct that is in `into`
  /// already keeps what the node doesn't have.
  bool Read(const StoredTree::Node& node, const TypeInfo& type, const Place& place, Value& into) const;

  /// Finds a type by its full name, or a type of the engine without its namespace. Null when there is none.
  static const TypeInfo* FindType(std::string_view name);

 private:
  bool Fail(const Place& place, const StoredTree::Node& node, const TypeInfo& type) const;
  bool ReadStruct(const StoredTree::Node& node, const TypeInfo& type, const Place& place, Value& into) const;
  bool ReadContainer(const StoredTree::Node& node, const TypeInfo& type, const Place& place, Value& into) const;
  bool ReadRecord(const StoredTree::Node& node, const TypeInfo& type, const Place& place, Value& into) const;

  const StoredTree& _tree;
  Resolve _resolve;
  Report _report;
};

}  // namespace Engine
