#pragma once

#include "engine/content/resource_location.h"

namespace Engine {

/// What a bundle's location carries as its data.
struct BundleRequestOptions {
  REFLECT()
  uint32_t crc = 0;
  int64_t size = 0;
  bool useWebRequestForLocalBundles = false;
};

/// Where the keys of one catalog lead. Its file lists bundles first, then assets, each with the types that it can be
/// loaded as:
///
///     {"id": "island",
///      "bundles": {"pictures.bundle": {"path": "#island#/pictures.bundle", "crc": 7, "needs": ["common.bundle"]}},
///      "assets": {"pictures/map.png": {"bundle": "pictures.bundle", "types": ["Engine.Texture", "Engine.Sprite"]}}}
class ContentLocator {
  REFLECT()
 public:
  /// `FormatException` with file and line for a text that is no catalog. From any thread.
  HIDDEN static std::shared_ptr<ContentLocator> Parse(std::string_view text, Text fileName);

  PROPERTY const Text& Id() const { return _id; }
  PROPERTY const std::vector<Value>& Keys() const { return _keys; }  ///< In the catalog's order.
  /// Those that a `type` can be loaded from, or all without one. Whatever follows a "[" in a text key names a part of the
  /// asset and isn't looked at.
  std::vector<ResourceLocationPtr> Locate(const Value& key, const TypeInfo* type = nullptr) const;

 private:
  friend class ContentSystem;
  Text _id;
  std::vector<Value> _keys;
  std::unordered_map<std::string, std::vector<ResourceLocationPtr>> _locations;
};
using ContentLocatorPtr = std::shared_ptr<ContentLocator>;

}  // namespace Engine
