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
    const auto found = _tree.Root().IsObject() ? _tree.Root().FindMember(name) : Node::ConstMemberIterator();
    if (!_tree.Root().IsObject() || found == _tree.Root().MemberEnd() || !found->value.IsObject()) {
      throw FormatException(fmt::format("{}: It has no \"{}\".", _tree.FileName(), name));
    }
    return found->value;
  }

  std::string_view TextIn(const Node& node, const char* name) const {
    const auto found = node.IsObject() ? node.FindMember(name) : Node::ConstMemberIterator();
    if (!node.IsObject() || found == node.MemberEnd() || !found->value.IsString()) Fail(node, name);
    return StoredTree::TextOf(found->value);
  }
  std::vector<std::string_view> TextsIn(const Node& node, const char* name) const {
    std::vector<std::string_view> texts;
    const auto found = node.FindMember(name);
    if (found == node.MemberEnd()) return texts;
    if (!found->value.IsArray()) Fail(node, name);
    for (const Node& text : found->value.GetArray()) {
      if (!text.IsString()) Fail(node, name);
      texts.push_back(StoredTree::TextOf(text));
    }
    return texts;
  }
  int64_t NumberIn(const Node& node, const char* name) const {
    const auto found = node.FindMember(name);
    return found != node.MemberEnd() && found->value.IsInt64() ? found->value.GetInt64() : 0;
  }

  [[noreturn]] void Fail(const Node& node, std::string_view name) const {
    throw FormatException(
        fmt::format("{}:{}: \"{}\" is missing or wrong.", _tree.FileName(), _tree.LineOf(node), name));
  }

 private:
  const StoredTree& _tree;
};

/// The bundle itself, then all that it needs, each once.
std::vector<ResourceLocationPtr> WithNeeds(const ResourceLocationPtr& bundle) {
  std::vector<ResourceLocationPtr> all{bundle};
  for (size_t i = 0; i < all.size(); ++i) {
    for (const auto& needed : all[i]->dependencies) {
      if (std::ranges::find(all, needed) == all.end()) all.push_back(needed);
    }
  }
  return all;
}

}  // namespace

std::shared_ptr<ContentLocator> ContentLocator::Parse(std::string_view text, Text fileName) {
  const StoredTree tree(text, std::move(fileName));
  const CatalogReader reader(tree);
  auto locator = std::make_shared<ContentLocator>();
  locator->_id = reader.TextIn(tree.Root(), "id");

  auto add = [&](const Text& key, std::vector<ResourceLocationPtr> locations) {
    if (locator->_locations.try_emplace(key.String(), std::move(locations)).second) locator->_keys.emplace_back(key);
  };
  const Node& bundles = reader.Section("bundles");
  for (const auto& entry : bundles.GetObject()) {
    auto options = std::make_shared<BundleRequestOptions>();
    auto location = std::make_shared<ResourceLocation>();
    location->name = StoredTree::TextOf(entry.name);
    location->internalId = reader.TextIn(entry.value, "path");
    location->providerId = "Engine.Bundle";
    location->resourceType = &TypeOf<Bundle>();
    options->crc = static_cast<uint32_t>(reader.NumberIn(entry.value, "crc"));
    options->size = reader.NumberIn(entry.value, "size");
    options->useWebRequestForLocalBundles = reader.NumberIn(entry.value, "webRequest") != 0;
    location->data = options;
    add(location->name, {location});
  }
  auto bundleNamed = [&](const Node& node, std::string_view name) {
    const auto found = locator->_locations.find(std::string(name));
    if (found == locator->_locations.end()) reader.Fail(node, name);
    return found->second.front();
  };
  for (const auto& entry : bundles.GetObject()) {
    const ResourceLocationPtr bundle = bundleNamed(entry.value, StoredTree::TextOf(entry.name));
    for (std::string_view needed : reader.TextsIn(entry.value, "needs")) {
      bundle->dependencies.push_back(bundleNamed(entry.value, needed));
    }
  }

  for (const auto& entry : reader.Section("assets").GetObject()) {
    const Text key = StoredTree::TextOf(entry.name);
    const auto needs = WithNeeds(bundleNamed(entry.value, reader.TextIn(entry.value, "bundle")));
    std::vector<ResourceLocationPtr> locations;
    for (std::string_view type : reader.TextsIn(entry.value, "types")) {
      // A type that this app lacks belongs to a newer one; the asset can still be loaded as the others.
      const TypeInfo* found = StoredValues::FindType(type);
      if (!found) continue;
      locations.push_back(std::make_shared<ResourceLocation>(ResourceLocation{key, key, "Engine.Asset", found, needs}));
    }
    add(key, std::move(locations));
  }
  return locator;
}

std::vector<ResourceLocationPtr> ContentLocator::Locate(const Value& key, const TypeInfo* type) const {
  const std::string text = key.Is<Text>() ? key.As<Text>().String() : std::string();
  const auto found = _locations.find(text.substr(0, text.find('[')));
  if (found == _locations.end()) return {};
  std::vector<ResourceLocationPtr> locations = found->second;
  if (type) std::erase_if(locations, [type](const auto& location) { return !type->Accepts(*location->resourceType); });
  return locations;
}

}  // namespace Engine
