/*
 * Parses a catalog's text into a table from keys to resource locations, and looks keys up in it.
 * `CatalogReader` checks the shape of the text and throws at the first fault, and `Bundles` gives
 * each bundle an index and follows its needs. `Parse` adds the bundles first, then the assets,
 * each with the full list of bundles it needs, so that `Locate` has nothing left to work out. The
 * reader and `Bundles` hold references and views into the parsed tree and must not outlive it; the
 * locator copies what it keeps.
 */
#include "engine/content/content_catalog.h"

#include <fmt/format.h>

#include "engine/content/bundle.h"
#include "engine/content/stored_values.h"
#include "engine/scene/scene.h"

namespace Engine {
namespace {

using Node = StoredTree::Node;

/// Reads a catalog into locations. Every mistake ends it: half a catalog would hide the rest of a game.
class CatalogReader {
 public:
  explicit CatalogReader(const StoredTree& tree) : _tree(tree) {}

  const Node& Section(const char* name) const {
    const Node* found = Find(_tree.Root(), name);
    if (!found || !found->IsObject()) {
      throw FormatException(fmt::format("{}: It has no \"{}\".", _tree.FileName(), name));
    }
    return *found;
  }

  std::string_view TextIn(const Node& node, const char* name) const {
    const Node* found = Find(node, name);
    if (!found || !found->IsString()) Fail(node, name);
    return StoredTree::TextOf(*found);
  }
  // A list that is missing counts as empty, but one that isn't an array of texts fails.
  std::vector<std::string_view> TextsIn(const Node& node, const char* name) const {
    std::vector<std::string_view> texts;
    const Node* found = Find(node, name);
    if (!found) return texts;
    if (!found->IsArray()) Fail(node, name);
    for (const Node& text : found->GetArray()) {
      if (!text.IsString()) Fail(node, name);
      texts.push_back(StoredTree::TextOf(text));
    }
    return texts;
  }
  // Numbers are optional: a missing one reads as 0, which for "crc" makes `Bundle::Open` skip the
  // checksum.
  int64_t NumberIn(const Node& node, const char* name) const {
    const Node* found = Find(node, name);
    return found && found->IsInt64() ? found->GetInt64() : 0;
  }

  // As it never returns, callers may use what they looked up right after their check. `name` is a
  // member's name or, from `Bundles::Find`, that of an unknown bundle.
  [[noreturn]] void Fail(const Node& node, std::string_view name) const {
    throw FormatException(
        fmt::format("{}:{}: \"{}\" is missing or wrong.", _tree.FileName(), _tree.LineOf(node), name));
  }

 private:
  static const Node* Find(const Node& node, const char* name) {
    // Lets callers pass any node: an entry that is a number, say, ends as "missing or wrong"
    // instead of being searched for members.
    if (!node.IsObject()) return nullptr;
    const auto found = node.FindMember(name);
    return found == node.MemberEnd() ? nullptr : &found->value;
  }
  const StoredTree& _tree;
};

/// The bundles of a catalog. They may need each other in circles, so what a location depends on has no dependencies
/// itself: it stands there once for each bundle, however deep it was found.
class Bundles {
 public:
  explicit Bundles(const CatalogReader& reader) : _reader(reader) {
    const Node& bundles = reader.Section("bundles");
    for (const auto& entry : bundles.GetObject()) {
      _byName.emplace(StoredTree::TextOf(entry.name), _all.size());
      _all.push_back({Read(entry), {}});
    }
    // Needs are resolved in a second pass, since a bundle may need one that is listed after it.
    // `_all` doesn't grow any more, so the reference to `needs` stays valid.
    for (const auto& entry : bundles.GetObject()) {
      auto& needs = _all[Find(entry.value, StoredTree::TextOf(entry.name))].needs;
      for (std::string_view needed : reader.TextsIn(entry.value, "needs")) needs.push_back(Find(entry.value, needed));
    }
  }

  /// The bundle itself, then all that it needs.
  std::vector<ResourceLocationPtr> WithNeeds(size_t bundle) {
    std::vector<size_t> found{bundle};
    std::vector<bool> isFound(_all.size());
    isFound[bundle] = true;
    // `found` is the result and the queue of a breadth-first walk, and `isFound` stops circles. If
    // 0 needs 1 and 2, and 1 needs 0 and 3, it grows from [0] to [0, 1, 2] and then [0, 1, 2, 3].
    for (size_t i = 0; i < found.size(); ++i) {
      for (size_t needed : _all[found[i]].needs) {
        if (isFound[needed]) continue;
        isFound[needed] = true;
        found.push_back(needed);
      }
    }
    std::vector<ResourceLocationPtr> locations;
    for (size_t index : found) locations.push_back(_all[index].location);
    return locations;
  }

  size_t Find(const Node& node, std::string_view name) const {
    const auto found = _byName.find(name);
    if (found == _byName.end()) _reader.Fail(node, name);
    return found->second;
  }
  size_t Count() const { return _all.size(); }

 private:
  struct Entry {
    ResourceLocationPtr location;
    std::vector<size_t> needs;
  };

  ResourceLocationPtr Read(const Node::Member& entry) const {
    auto options = std::make_shared<BundleRequestOptions>();
    options->crc = static_cast<uint32_t>(_reader.NumberIn(entry.value, "crc"));
    options->size = _reader.NumberIn(entry.value, "size");
    options->useWebRequestForLocalBundles = _reader.NumberIn(entry.value, "webRequest") != 0;
    auto location = std::make_shared<ResourceLocation>();
    location->name = StoredTree::TextOf(entry.name);
    location->internalId = _reader.TextIn(entry.value, "path");
    location->providerId = "Engine.Bundle";
    location->resourceType = &TypeOf<Bundle>();
    location->data = options;
    return location;
  }

  const CatalogReader& _reader;
  std::vector<Entry> _all;
  std::unordered_map<std::string_view, size_t> _byName;
};

}  // namespace

std::shared_ptr<ContentLocator> ContentLocator::Parse(std::string_view text, Text fileName) {
  constexpr size_t kMostDependencies = 1 << 23;  // a short text could ask for any number
  const StoredTree tree(text, std::move(fileName));
  const CatalogReader reader(tree);
  auto locator = std::make_shared<ContentLocator>();
  locator->_id = reader.TextIn(tree.Root(), "id");

  size_t dependencies = 0;
  auto add = [&](const Text& key, std::vector<ResourceLocationPtr> locations) {
    // Dependencies are counted over all keys and checked before the locations are stored. 3000
    // bundles in one circle need 2999 others each, which makes 8,997,000 and exceeds the limit of
    // 8,388,608.
    for (const auto& location : locations) dependencies += location->dependencies.size();
    if (dependencies > kMostDependencies) throw FormatException(fmt::format("{}: It is too large.", tree.FileName()));
    // The first use of a key wins, and `_keys` lists it once. Bundles come first, so an asset with
    // a bundle's name is dropped.
    if (locator->_locations.try_emplace(key.String(), std::move(locations)).second) locator->_keys.emplace_back(key);
  };
  Bundles bundles(reader);
  for (size_t i = 0; i < bundles.Count(); ++i) {
    auto needs = bundles.WithNeeds(i);
    // The dependencies go into a copy. The shared location must stay without any: two bundles that
    // need each other would otherwise own each other and never be freed.
    auto location = std::make_shared<ResourceLocation>(*needs.front());
    location->dependencies.assign(needs.begin() + 1, needs.end());
    add(location->name, {location});
  }
  for (const auto& entry : reader.Section("assets").GetObject()) {
    const Text key = StoredTree::TextOf(entry.name);
    // The asset's own bundle comes first in `needs`. `ContentSystem` relies on that order to know
    // which archive to load from.
    const auto needs = bundles.WithNeeds(bundles.Find(entry.value, reader.TextIn(entry.value, "bundle")));
    std::vector<ResourceLocationPtr> locations;
    for (std::string_view type : reader.TextsIn(entry.value, "types")) {
      // A type that this app lacks belongs to a newer one; the asset can still be loaded as the others.
      const TypeInfo* found = StoredValues::FindType(type);
      if (!found) continue;
      locations.push_back(std::make_shared<ResourceLocation>(ResourceLocation{key, key, "Engine.Asset", found, needs}));
    }
    // An asset none of whose types are known is added too: its key is listed, but `Locate` finds
    // no location for it.
    add(key, std::move(locations));
  }
  return locator;
}

std::vector<ResourceLocationPtr> ContentLocator::Locate(const Value& key, const TypeInfo* type) const {
  const std::string text = key.Is<Text>() ? key.As<Text>().String() : std::string();
  // Without a "[" the search gives `npos`, which `min` turns into the whole length. For
  // "pictures/map.png[left]" `part` is 16: "pictures/map.png" is looked up, and "[left]" is
  // appended to the internal ids below.
  const size_t part = std::min(text.find('['), text.size());
  const auto found = _locations.find(text.substr(0, part));
  if (found == _locations.end()) return {};
  std::vector<ResourceLocationPtr> locations = found->second;
  if (type) std::erase_if(locations, [type](const auto& location) { return !type->Accepts(*location->resourceType); });
  if (part == text.size()) return locations;
  for (ResourceLocationPtr& location : locations) {
    // The stored locations are shared with every caller, so the part's name goes into a copy.
    location = std::make_shared<ResourceLocation>(*location);
    location->internalId = location->internalId + text.substr(part);
  }
  return locations;
}

}  // namespace Engine
