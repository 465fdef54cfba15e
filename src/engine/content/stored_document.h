#pragma once

#include "engine/content/asset_format.h"
#include "engine/scene/scene.h"

namespace Engine {

class StoredTree;

/// The JSON file of a scene, a template or a data asset. docs/content.md describes the format:
///
///     {"objects": [{
///       "name": "Ball",
///       "transform": {"position": [0, 1, 0]},
///       "components": [{"type": "SpriteRenderer", "sprite": "pictures/ball.png"},
///                      {"type": "Game.Bouncer", "target": "#Floor", "height": 3}]}]}
///
/// Keys are the names of stored fields, private ones too. A field that is absent keeps the constructor's value. A mistake
/// affects only its own field: it costs a console line with the file and the line number.
class StoredDocument {
 public:
  struct Mistake {
    int32_t line;
    Text message;
    Text missingClass = nullptr;  ///< The name of the class, when the mistake is that there is no such class.
  };

  /// Throws a `FormatException` with file and line when the text isn't JSON or is nested too deeply. Any thread may call
  /// this.
  StoredDocument(std::string_view text, Text fileName);
  ~StoredDocument();

  /// Makes the objects in `scene`. All their `OnCreate` and `OnEnable` run before this returns, by execution order.
  void AddTo(const Ref<Scene>& scene, const IAssetSource& source) const;
  /// Makes a template. Its root lives in no scene: copy it with `SceneObject::Copy`. Gives none when the file has no
  /// object.
  std::shared_ptr<SceneObject> MakeTemplate(const IAssetSource& source) const;
  /// Makes a data asset or another record. Gives none when the "type" in the file is no `type`.
  Value MakeObject(const TypeInfo& type, const IAssetSource& source) const;

  /// Finds all mistakes without making anything, for tools: unknown classes and fields, values that don't fit, and
  /// references to missing objects. `record` is the class of a file without a "type", or `SceneObject` for a template.
  std::vector<Mistake> Check(const TypeInfo* record = nullptr) const;
  /// An asset that the file refers to, with the type that is wanted.
  struct Reference {
    Text key;
    const TypeInfo* type;
    int32_t line;
  };
  std::vector<Reference> References() const;
  /// The "type" of a file without objects. Null when there is no such class.
  const TypeInfo* RecordType() const;

 private:
  std::unique_ptr<StoredTree> _tree;
};

}  // namespace Engine
