#pragma once

#include "engine/content/asset_format.h"
#include "engine/scene/scene.h"

namespace Engine {

class StoredTree;

/// A scene, a template or a data asset as its JSON file tells it.
/// docs/content.md describes the format:
///
///     {"objects": [{
///       "name": "Ball",
///       "transform": {"position": [0, 1, 0]},
///       "components": [{"type": "SpriteRenderer", "sprite":
///       "pictures/ball.png"},
///                      {"type": "Game.Bouncer", "target": "#Floor", "height":
///                      3}]}]}
///
/// Keys are the names of stored fields, private ones too. What is absent keeps
/// the constructor's value. A mistake is one console line with file and place,
/// and the rest is made all the same.
class StoredDocument {
 public:
  struct Mistake {
    int32_t line;
    Text message;
    Text missingClass = nullptr;  ///< The name that no class has, where that is all.
  };

  /// `FormatException` with file and line when it is no JSON, or nested beyond reason. Any thread may call this.
  StoredDocument(std::string_view text, Text fileName);
  ~StoredDocument();

  /// Makes the objects in `scene`. All their `OnCreate` and `OnEnable` run
  /// before this returns, by execution order.
  void AddTo(const Ref<Scene>& scene, const IAssetSource& source) const;
  /// The root of a template, which lives in no scene: copy it with
  /// `SceneObject::Copy`. None when there is no object.
  std::shared_ptr<SceneObject> MakeTemplate(const IAssetSource& source) const;
  /// A data asset or another record. None when its "type" is no `type`.
  Value MakeObject(const TypeInfo& type, const IAssetSource& source) const;

  /// All mistakes at once, for tools: unknown classes and fields, values that
  /// don't fit, references to objects that aren't there. Nothing is made.
  /// `record` is what a file without a "type" holds.
  std::vector<Mistake> Check(const TypeInfo* record = nullptr) const;
  /// The keys of all assets that it refers to, with the type that each is
  /// wanted as.
  struct Reference {
    Text key;
    const TypeInfo* type;
    int32_t line;
  };
  std::vector<Reference> References() const;
  /// What a file without objects says that it is; null when there is no such class.
  const TypeInfo* RecordType() const;

 private:
  std::unique_ptr<StoredTree> _tree;
};

}  // namespace Engine
