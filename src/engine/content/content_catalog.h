#pragma once

#include "engine/content/resource_location.h"

namespace Engine {

/// The data of a bundle's location.
struct BundleRequestOptions {
  REFLECT()
  uint32_t crc = 0;
  int64_t size = 0;
  bool useWebRequestForLocalBundles = false;
};

/// Finds the locations for the keys of one catalog. The catalog's file lists the bundles first, then the assets with
/// the types that each can be loaded as:
///
///     {"id": "island",
///      "bundles": {"pictures.bundle": {"path": "#island#/pictures.bundle", "crc": 7, "needs": ["common.bundle"]}},
///      "assets": {"pictures/map.png": {"bundle": "pictures.bundle", "types": ["Engine.Texture", "Engine.Sprite"]}}}
class ContentLocator {
  REFLECT()
 public:
  /// Reads a catalog. When the text isn't one, it throws a `FormatException` that names the file and the line. Any
  /// thread may call it.
  HIDDEN static std::shared_ptr<ContentLocator> Parse(std::string_view text, Text fileName);

  PROPERTY const Text& Id() const { return _id; }
  PROPERTY const std::vector<Value>& Keys() const { return _keys; }  ///< All keys, in the catalog's order.
  /// The locations of a key from which a `type` can be loaded, or all of them when `type` is null. In a text key,
  /// whatever follows a "[" names a part of the asset: it isn't looked for here, but stays in the internal ids.
  std::vector<ResourceLocationPtr> Locate(const Value& key, const TypeInfo* type = nullptr) const;

 private:
  friend class ContentSystem;
  Text _id;
  std::vector<Value> _keys;
  std::unordered_map<std::string, std::vector<ResourceLocationPtr>> _locations;
};
using ContentLocatorPtr = std::shared_ptr<ContentLocator>;

}  // namespace Engine
