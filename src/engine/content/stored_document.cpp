/*
 * Turns a parsed document into live objects or a single record, or only checks it and lists what
 * it refers to. `Builder` makes things and prints mistakes to the console; `Inspector` walks the
 * same tree, makes nothing and collects its findings. Both leave fields to `StoredValues`, which
 * calls back for references and mistakes. Each of them follows "#" paths by its own code, so a
 * change to the path rules must be made in both. Every walk starts with a new `Builder` or
 * `Inspector`, and only the parsed tree stays between calls.
 */
#include "engine/content/stored_document.h"

#include <fmt/format.h>

#include "engine/content/data_asset.h"
#include "engine/content/stored_values.h"
#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "engine/core/type_of.h"

namespace Engine {
namespace {

using Node = StoredTree::Node;

const Node* Find(const Node& node, const char* name) {
  auto found = node.FindMember(name);
  return found == node.MemberEnd() ? nullptr : &found->value;
}

// Gives an empty view when the member is missing or is no string, so callers treat both like an
// empty text.
std::string_view TextIn(const Node& node, const char* name) {
  const Node* found = Find(node, name);
  return found && found->IsString() ? StoredTree::TextOf(*found) : std::string_view();
}

/// The type of the asset that is loaded for a field. For a component that is a template with this component on its first
/// object.
const TypeInfo& AssetTypeFor(const TypeInfo& type) {
  // A component can't be loaded by itself. The caller loads the template and then looks for the
  // component on it.
  return TypeOf<Component>().Accepts(type) ? TypeOf<SceneObject>() : type;
}

/// The class of which an object has one at most, when that is `type` or one above it. A transform gives way to the next.
const TypeInfo* SingleClassOf(const TypeInfo& type) {
  const TypeInfo* single = &type;
  while (single && !single->FindMark("Single")) single = single->Base();
  // The null makes `AddComponent` skip its check for a present component, so it can attach a
  // transform to an object that has one already.
  return TypeOf<Transform>().Accepts(type) ? nullptr : single;
}

/// What stands in every transform; anything else is a field of its class.
constexpr std::initializer_list<std::string_view> kOfTransforms{"type", "position", "rotation", "scale"};

/// Makes the objects of a document in two passes: first all objects with their components, then the fields, which may
/// refer to any of these.
class Builder {
 public:
  // The callbacks hold `this`, so a builder must not be copied or moved. The tree and the source
  // are kept by reference and must outlive it.
  Builder(const StoredTree& tree, const IAssetSource& source)
      : _tree(tree),
        _source(source),
        _values(
            tree,
            [this](std::string_view reference, const TypeInfo& type, int32_t line) {
              return Resolve(reference, type, line);
            },
            [this](int32_t line, const Text& message, const Text&) { Report(line, message); }) {}

  std::vector<std::shared_ptr<SceneObject>> Build() {
    if (const Node* objects = _tree.Root().IsObject() ? Find(_tree.Root(), "objects") : nullptr) {
      // `FindObject` searches `_roots`, which is empty until the whole tree has been built. So no
      // "#" reference can be resolved before the loop below.
      _roots = BuildAll(*objects);
    }
    for (const Pending& pending : _pending) {
      // Paths that begin with "#./" or "#../" start from this object, so it must be set before the
      // fields are read.
      _current = pending.object;
      const bool isTransform = TypeOf<Transform>().Accepts(*pending.type);
      // An exception ends only the filling of this component; the loop goes on with the next one.
      Guarded([&] {
        // `Place` has applied position, rotation and scale by now, so they are skipped here. For
        // other components a member named "position" is an ordinary field.
        if (isTransform) _values.Fill(*pending.node, *pending.type, &pending.target, kOfTransforms);
        else _values.Fill(*pending.node, *pending.type, &pending.target, {"type"});
      });
    }
    return std::move(_roots);
  }

  Value BuildRecord(const TypeInfo& type) {
    Value made;
    const std::string_view name = TextIn(_tree.Root(), "type");
    // Without a "type" the record is of the type asked for. A named type must be that type or one
    // derived from it, or the result is an empty value.
    const TypeInfo* named = name.empty() ? &type : StoredValues::FindType(name);
    if (!named || !type.Accepts(*named)) {
      Report(_tree.LineOf(_tree.Root()), fmt::format("{} is no {}.", name, type.FullName()));
      return {};
    }
    made = named->Create();
    // No objects are built for a record, so a "#" path in its fields finds nothing and is
    // reported.
    _values.Fill(_tree.Root(), *named, &made, {"type"});
    return made;
  }

 private:
  // A component whose fields wait for the second pass. `node` points into the parsed tree, and
  // `object` doesn't own what it points to.
  struct Pending {
    Value target;
    const TypeInfo* type;
    const Node* node;
    SceneObject* object;
  };

  void Report(int32_t line, const Text& message) const {
    Console::Error(fmt::format("{}:{}: {}", _tree.FileName(), line, message));
  }

  std::vector<std::shared_ptr<SceneObject>> BuildAll(const Node& nodes) {
    std::vector<std::shared_ptr<SceneObject>> objects;
    if (!nodes.IsArray()) return objects;
    objects.reserve(nodes.Size());
    for (const Node& node : nodes.GetArray()) {
      // Entries that are no objects are passed over without a word here; `Inspector` is what
      // reports them.
      if (node.IsObject()) objects.push_back(BuildObject(node));
    }
    return objects;
  }

  std::shared_ptr<SceneObject> BuildObject(const Node& node) {
    std::shared_ptr<SceneObject> object = MakeObject(node);
    // From here on the document's members go over what a template has brought along. A member that
    // is missing or of the wrong kind leaves the present value as it is.
    if (const Node* active = Find(node, "active"); active && active->IsBool()) object->SetActive(active->GetBool());
    if (const Node* layer = Find(node, "layer"); layer && layer->IsInt()) object->layer = layer->GetInt();
    if (const Node* flags = Find(node, "hideFlags"); flags && flags->IsInt()) object->hideFlags = flags->GetInt();
    if (const Node* transform = Find(node, "transform"); transform && transform->IsObject()) Place(*object, *transform);
    if (const Node* components = Find(node, "components"); components && components->IsArray()) {
      for (const Node& component : components->GetArray()) AddComponent(*object, component);
    }
    // Comes after the components of the document, so that it finds them on the object already.
    object->AddRequired();
    // The children are complete with their own children before they go below this object. No scene
    // is given here; `AddTo` names it for the roots at the very end.
    if (const Node* children = Find(node, "children")) SceneObject::Enter(BuildAll(*children), object.get(), nullptr);
    return object;
  }

  std::shared_ptr<SceneObject> MakeObject(const Node& node) {
    const std::string_view name = TextIn(node, "name"), key = TextIn(node, "template");
    std::shared_ptr<SceneObject> object;
    if (!key.empty()) {
      const Value stored = _source.Load(key, TypeOf<SceneObject>(), PlaceOf(node));
      // The loaded original is what other references to this key may lead to, so the document's
      // changes go to a copy.
      if (auto original = stored.As<std::shared_ptr<SceneObject>>()) object = original->CopyApart();
    }
    // Also the way out when a template can't be loaded: a plain object takes its place, and the
    // components and children of the document still have somewhere to go.
    if (!object) object = std::make_shared<SceneObject>(name);
    else if (!name.empty()) object->SetName(name);
    return object;
  }

  /// Reads "position", "rotation" as angles, and "scale", all relative to the parent. A scale without depth has a depth of
  /// 1. A "type" stands for another class of transform, with its own fields.
  void Place(SceneObject& object, const Node& node) {
    // Must come before `GetTransform`, so that the values below are set on the new transform and
    // not on the one it replaces. The fields of its class follow in the second pass.
    if (const std::string_view type = TextIn(node, "type"); !type.empty()) AddComponent(object, type, node);
    Ref<Transform> transform = object.GetTransform();
    // `value` is what reading starts from, and parts that the document leaves out stay as they
    // were. A scale of 2 and 3 that starts from one becomes (2, 3, 1).
    auto read = [&](const char* name, auto set, Value value = {}) {
      const Node* found = Find(node, name);
      if (found && _values.Read(*found, TypeOf<Vector3>(), {_tree.LineOf(node), name}, value)) set(value.As<Vector3>());
    };
    read("position", [&](const Vector3& position) { transform->SetLocalPosition(position); });
    read("rotation", [&](const Vector3& angles) { transform->SetLocalEulerAngles(angles); });
    read("scale", [&](const Vector3& scale) { transform->SetLocalScale(scale); }, Vector3::One());
  }

  void AddComponent(SceneObject& object, const Node& node) {
    const std::string_view name = node.IsObject() ? TextIn(node, "type") : std::string_view();
    if (name.empty()) Report(_tree.LineOf(node), "A component needs a \"type\".");
    else AddComponent(object, name, node);
  }
  void AddComponent(SceneObject& object, std::string_view name, const Node& node) {
    const TypeInfo* type = StoredValues::FindType(name);
    // An abstract class is a known type but can't be created, so it is refused together with
    // unknown names.
    if (!type || !TypeOf<Component>().Accepts(*type) || type->isAbstract) {
      Report(_tree.LineOf(node), fmt::format("{} is no component.", name));
      return;
    }
    const TypeInfo* single = SingleClassOf(*type);
    if (const Ref<Component> present = single ? object.GetComponent(*single) : nullptr) {
      // The present component, which a template may have brought along, gets the fields when it is
      // of the named class or one derived from it. Say B derives from A, and A is the single
      // class: with a B present, an entry "A" fills that B, but with an A present, an entry "B" is
      // reported and dropped.
      if (type->Accepts(ClassOf(*present))) _pending.push_back({present, type, &node, &object});
      else Report(_tree.LineOf(node), fmt::format("{} has a {} already.", object.Name(), single->FullName()));
      return;
    }
    // When a constructor throws, only that component is missing.
    Guarded([&] {
      auto component = type->Create().As<std::shared_ptr<Component>>();
      // Takes its reference before the move below empties `component`. The order of this list is
      // also the order in which fields are filled.
      _pending.push_back({Ref<Component>(component.get()), type, &node, &object});
      object.Attach(std::move(component));
    });
  }

  std::string PlaceOf(const Node& node) const { return fmt::format("{}:{}", _tree.FileName(), _tree.LineOf(node)); }

  /// "#Path/To/Object" leads to an object of this document. The path begins at the top, or with "#./" and "#../" at the
  /// object that refers. Everything else is the key of an asset.
  Value Resolve(std::string_view reference, const TypeInfo& type, int32_t line) const {
    Ref<SceneObject> object;
    if (reference.starts_with('#')) {
      object = FindObject(reference.substr(1));
      if (!object) Report(line, fmt::format("There is no object {}.", reference));
    } else if (!reference.empty()) {
      const TypeInfo& asset = AssetTypeFor(type);
      const Value loaded = _source.Load(reference, asset, fmt::format("{}:{}", _tree.FileName(), line));
      // The addresses differ only when a component is wanted. Everything else is handed on just as
      // the source gave it.
      if (&asset == &type) return loaded;
      // The result is a component of the stored template itself, not of a copy.
      object = loaded.As<std::shared_ptr<SceneObject>>().get();
    }
    if (!object) return {};
    if (type.Accepts(TypeOf<SceneObject>())) return object;
    const Ref<Component> component = object->GetComponent(type);
    if (!component) Report(line, fmt::format("{} has no {}.", reference, type.FullName()));
    return component;
  }

  Ref<SceneObject> FindObject(std::string_view path) const {
    Ref<SceneObject> from = nullptr;  // none: the top of the document
    if (path == "." || path.starts_with("./") || path.starts_with("..")) {
      // Each ".." takes up to 3 characters and goes up one level, so "../../Lamp" leaves "Lamp"
      // and the parent's parent. A ".." at the end has only 2 characters to take.
      for (from = _current; path.starts_with(".."); path.remove_prefix(std::min<size_t>(3, path.size()))) {
        if (!from) return nullptr;
        from = from->Parent();
      }
      // Takes "./" away, or a single "." at the end, which leaves an empty path and so the object
      // itself.
      if (path.starts_with('.')) path.remove_prefix(std::min<size_t>(2, path.size()));
    }
    // Going up from a root leaves no object, and the search goes on among the roots: from root
    // "A", "../B" finds root "B". One more ".." gives null.
    if (from || path.empty()) return path.empty() ? from : from->FindChild(path);
    const std::string_view name = path.substr(0, path.find('/'));
    for (const auto& root : _roots) {
      if (root->Name() != name) continue;
      if (name.size() == path.size()) return root.get();
      // Roots may share a name. When the rest of the path, "Door" in "House/Door", isn't below
      // this one, the next root of that name is tried.
      if (const Ref<SceneObject> found = root->FindChild(path.substr(name.size() + 1))) return found;
    }
    return nullptr;
  }

  const StoredTree& _tree;
  const IAssetSource& _source;
  StoredValues _values;
  std::vector<std::shared_ptr<SceneObject>> _roots;
  std::vector<Pending> _pending;
  SceneObject* _current = nullptr;
};

/// Reads a document without making anything.
class Inspector {
 public:
  // `Fill` gets no target in this class, yet still calls back for references and mistakes. These
  // callbacks sort what comes in: asset keys go to `references`, and "#" paths are checked against
  // the tree right away.
  explicit Inspector(const StoredTree& tree)
      : _tree(tree),
        _values(
            tree,
            [this](std::string_view reference, const TypeInfo& type, int32_t line) {
              if (!reference.starts_with('#')) {
                if (!reference.empty()) references.push_back({reference, &AssetTypeFor(type), line});
              } else if (const Node* object = FindObject(reference.substr(1)); !object) {
                mistakes.push_back({line, fmt::format("There is no object {}.", reference), nullptr});
              } else if (!MayHave(*object, type)) {
                mistakes.push_back({line, fmt::format("{} has no {}.", reference, type.FullName()), nullptr});
              }
              return Value();
            },
            [this](int32_t line, const Text& message, const Text& missingClass) {
              mistakes.push_back({line, message, missingClass});
            }) {}

  void Inspect(const TypeInfo* record = nullptr) {
    const Node& root = _tree.Root();
    if (!root.IsObject()) return mistakes.push_back({1, "The file holds no object."});
    if (const Node* objects = Find(root, "objects")) {
      // `MakeTemplate` takes only the first object, so others beside it would be lost. The mistake
      // is put at the line of the second one.
      if (record == &TypeOf<SceneObject>() && objects->IsArray() && objects->Size() > 1) {
        mistakes.push_back({_tree.LineOf((*objects)[1]), "A template has one object, with all others below it."});
      }
      return InspectObjects(*objects);
    }
    if (record == &TypeOf<SceneObject>())
      return mistakes.push_back({1, "A template's object stands in a list: {\"objects\": [{...}]}."});
    if (!Find(root, "type")) {
      // As in `BuildRecord`, the expected type says which fields there are when the file names
      // none.
      if (record) return _values.Fill(root, *record, nullptr);
      return mistakes.push_back({1, "The file needs a list \"objects\" or a \"type\"."});
    }
    // Any object type will do here. Whether it fits the expected record isn't checked.
    InspectTyped(root, TypeOf<Object>(), {"type"});
  }

  std::vector<StoredDocument::Mistake> mistakes;
  std::vector<StoredDocument::Reference> references;

 private:
  void InspectObjects(const Node& nodes) {
    if (!nodes.IsArray()) return mistakes.push_back({_tree.LineOf(nodes), "Objects stand in a list."});
    for (const Node& node : nodes.GetArray()) {
      if (node.IsObject()) InspectObject(node);
      else mistakes.push_back({_tree.LineOf(node), "This is no object."});
    }
  }

  /// The object to which a path leads, as `Builder` follows it; the nearest template in place of what that brings along.
  const Node* FindObject(std::string_view path) const {
    const Node* from = &_tree.Root();
    if (path == "." || path.starts_with("./") || path.starts_with("..")) {
      // `depth` counts the objects from the top down to the starting point. With House and Door on
      // the stack, "../Lamp" in Door lowers it from 2 to 1, so the search starts at `_around[0]`,
      // House. At 0 it starts at the top of the document.
      size_t depth = _around.size();
      for (; path.starts_with(".."); path.remove_prefix(std::min<size_t>(3, path.size()))) {
        if (depth-- == 0) return nullptr;
      }
      if (path.starts_with('.')) path.remove_prefix(std::min<size_t>(2, path.size()));
      if (depth > 0) from = _around[depth - 1];
    }
    while (!path.empty()) {
      // What lies within the template isn't in this tree, so the rest of the path can't be
      // followed and the template stands for it.
      if (Find(*from, "template")) return from;
      const Node* below = Find(*from, from == &_tree.Root() ? "objects" : "children");
      if (!below || !below->IsArray()) return nullptr;
      const std::string_view name = path.substr(0, path.find('/'));
      const auto found = std::find_if(below->Begin(), below->End(), [&](const Node& child) {
        // A child with a template but no name of its own gets its name from the template. It could
        // be any name, so it counts as a match.
        return child.IsObject() && (TextIn(child, "name") == name || (Find(child, "template") && !Find(child, "name")));
      });
      if (found == below->End()) return nullptr;
      from = found;
      path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    // A path that ends at the top, such as a bare "#", leads to no object.
    return from == &_tree.Root() ? nullptr : from;
  }

  /// Whether the object can be referred to as a `wanted`. What a template or an unknown class brings along isn't known here.
  static bool MayHave(const Node& object, const TypeInfo& wanted) {
    if (Find(object, "template") || wanted.Accepts(TypeOf<SceneObject>())) return true;
    const Node *transform = Find(object, "transform"), *components = Find(object, "components");
    // An object without a typed transform still has a plain one, so references to a `Transform`
    // hold.
    if (MayBring(transform && Find(*transform, "type") ? TextIn(*transform, "type") : "Transform", wanted)) return true;
    return components && components->IsArray() &&
           std::any_of(components->Begin(), components->End(), [&](const Node& component) {
             // An entry that is no object counts as a match, because `InspectComponents` reports
             // it already and a second mistake about the reference would only mislead.
             return !component.IsObject() || MayBring(TextIn(component, "type"), wanted);
           });
  }
  static bool MayBring(std::string_view component, const TypeInfo& wanted, int depth = 0) {
    constexpr int kDeepest = 8;  // two classes may require each other
    const TypeInfo* type = StoredValues::FindType(component);
    if (!type || wanted.Accepts(*type)) return true;
    // At depth 8 the class itself has still been compared above, but what it requires is no longer
    // followed. This ends the recursion when A requires B and B requires A.
    if (depth == kDeepest) return false;
    // Requirements of base classes count too. If A derives from Base, and Base requires B, a
    // reference to a B on an object with an A is accepted.
    for (; type; type = type->Base()) {
      for (const Mark& mark : type->marks) {
        if (mark.name == "Requires" && MayBring(mark.arguments, wanted, depth + 1)) return true;
      }
    }
    return false;
  }

  void InspectObject(const Node& node) {
    // The object itself must be on the stack while its parts are read, since "#./" means the last
    // entry and "#../" the one before. Every push needs its pop, or later paths start from the
    // wrong object.
    _around.push_back(&node);
    InspectParts(node);
    _around.pop_back();
  }
  void InspectParts(const Node& node) {
    // Goes through all members instead of asking for the known ones, so that a misspelt key is
    // noticed.
    for (const auto& entry : node.GetObject()) {
      const std::string_view key = StoredTree::TextOf(entry.name);
      if (key == "children") InspectObjects(entry.value);
      else if (key == "components") InspectComponents(entry.value);
      else if (key == "transform") InspectTransform(entry.value);
      else if (key == "template" && entry.value.IsString()) {
        references.push_back({StoredTree::TextOf(entry.value), &TypeOf<SceneObject>(), _tree.LineOf(entry)});
      } else if (!IsObjectKey(key, entry.value)) {
        mistakes.push_back({_tree.LineOf(entry), fmt::format("An object has no {} like this.", key)});
      }
    }
  }
  static bool IsObjectKey(std::string_view key, const Node& value) {
    return (key == "name" && value.IsString()) || (key == "active" && value.IsBool()) ||
           ((key == "layer" || key == "hideFlags") && value.IsInt());
  }

  void InspectTransform(const Node& node) {
    if (!node.IsObject()) return mistakes.push_back({_tree.LineOf(node), "A transform is an object."});
    const TypeInfo* type = &TypeOf<Transform>();
    if (const std::string_view name = TextIn(node, "type"); !name.empty()) {
      type = StoredValues::FindType(name);
      if (!type || !TypeOf<Transform>().Accepts(*type)) {
        return mistakes.push_back({_tree.LineOf(node), fmt::format("{} is no transform.", name)});
      }
    }
    _values.Fill(node, *type, nullptr, kOfTransforms);
    for (const char* name : {"position", "rotation", "scale"}) {
      // The value is thrown away; reading it serves to report mistakes in it. `Fill` has skipped
      // these three, as it does in `Builder`.
      Value ignored;
      if (const Node* found = Find(node, name))
        _values.Read(*found, TypeOf<Vector3>(), {_tree.LineOf(node), name}, ignored);
    }
  }

  void InspectComponents(const Node& nodes) {
    if (!nodes.IsArray()) return mistakes.push_back({_tree.LineOf(nodes), "Components stand in a list."});
    std::vector<const TypeInfo*> singles;
    for (const Node& node : nodes.GetArray()) {
      if (!node.IsObject()) {
        mistakes.push_back({_tree.LineOf(node), "This is no component."});
        continue;
      }
      // Reports an unknown class, so the lookup below can pass over a null without a word.
      InspectTyped(node, TypeOf<Component>(), {"type"});
      const TypeInfo* type = StoredValues::FindType(TextIn(node, "type"));
      const TypeInfo* single = type ? SingleClassOf(*type) : nullptr;
      if (!single) continue;
      // Compares the class that bears the mark, not the one named. Two different classes derived
      // from the same single class are therefore a mistake. What a template brings along isn't
      // counted.
      if (std::ranges::count(singles, single)) {
        mistakes.push_back({_tree.LineOf(node), fmt::format("An object has one {} at most.", single->Name())});
      }
      singles.push_back(single);
    }
  }

  void InspectTyped(const Node& node, const TypeInfo& base, std::initializer_list<std::string_view> skipped) {
    const std::string_view name = TextIn(node, "type");
    const TypeInfo* type = StoredValues::FindType(name);
    if (type && base.Accepts(*type)) return _values.Fill(node, *type, nullptr, skipped);
    const TypeInfo& wanted = &base == &TypeOf<Object>() ? TypeOf<DataAsset>() : base;  // what an author can derive from
    // The name is given a second time by itself, as the missing class, so that callers needn't
    // take it out of the message.
    mistakes.push_back({_tree.LineOf(node), fmt::format("There is no {} \"{}\".", wanted.Name(), name), name});
  }

  const StoredTree& _tree;
  StoredValues _values;
  std::vector<const Node*> _around;  // the object that is looked at, and those above it, from the top
};

}  // namespace

StoredDocument::StoredDocument(std::string_view text, Text fileName)
    : _tree(std::make_unique<StoredTree>(text, std::move(fileName))) {}
StoredDocument::~StoredDocument() = default;

void StoredDocument::AddTo(const Ref<Scene>& scene, const IAssetSource& source) const {
  // `Build` has filled all fields before any object enters the scene.
  SceneObject::Enter(Builder(*_tree, source).Build(), nullptr, scene.Get());
}

std::shared_ptr<SceneObject> StoredDocument::MakeTemplate(const IAssetSource& source) const {
  auto objects = Builder(*_tree, source).Build();
  // The template belongs to no scene. A document without objects gives null, which `MakeObject` in
  // `Builder` answers with a plain object.
  return objects.empty() ? nullptr : objects.front();
}

Value StoredDocument::MakeObject(const TypeInfo& type, const IAssetSource& source) const {
  if (!_tree->Root().IsObject()) return {};
  Value made = Builder(*_tree, source).BuildRecord(type);
  // Stays null for an empty value and for records of other classes, which have no `OnLoad`.
  if (auto* asset =
          static_cast<DataAsset*>(made.IsNone() ? nullptr : made.Type()->Cast(made.Instance(), TypeOf<DataAsset>()))) {
    // The fields are set by now, as `OnLoad` expects. When it throws, the record is still
    // returned.
    Guarded([&] { asset->OnLoad(); });
  }
  return made;
}

std::vector<StoredDocument::Mistake> StoredDocument::Check(const TypeInfo* record) const {
  Inspector inspector(*_tree);
  inspector.Inspect(record);
  return std::move(inspector.mistakes);
}

const TypeInfo* StoredDocument::RecordType() const {
  return _tree->Root().IsObject() ? StoredValues::FindType(TextIn(_tree->Root(), "type")) : nullptr;
}

std::vector<StoredDocument::Reference> StoredDocument::References() const {
  Inspector inspector(*_tree);
  // No record type is given, so a file with neither "objects" nor "type" yields no references. The
  // mistakes found on the way are dropped; `Check` is there for them.
  inspector.Inspect();
  return std::move(inspector.references);
}

}  // namespace Engine
