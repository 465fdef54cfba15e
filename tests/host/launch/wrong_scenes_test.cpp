/*
 * Builds scenes whose components have random values in their stored fields, and expects each to
 * load without an exception and to last for a few frames. The fixture writes the text and is also
 * the source of the assets that the text asks for. Both draw from one generator, which SceneWith
 * seeds from the class's name and a number. A scene must therefore be written and loaded in turn,
 * and a failing one comes back with the same seed.
 */
#include <random>
#include <set>

#include "engine/content/stored_document.h"
#include "engine/core/stored_members.h"
#include "engine/core/types.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/screen.h"
#include "engine/gpu/texture.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"
#include "support/built_in_package.h"

namespace Engine {
namespace {

/// Writes scenes whose components have anything in their fields, as a broken download may.
class WrongScenes : public World, public IAssetSource {
 protected:
  /// A component of this class on "Thing", and all that its fields ask for on "Part" below it.
  std::string SceneWith(const TypeInfo& type, uint32_t number) {
    // Each class has numbers of its own, so that a change of one leaves the scenes of all others as they are.
    _random.seed(static_cast<uint32_t>(std::hash<std::string_view>()(type.FullName())) + number);
    // Anything fills this while Record runs, so it must be empty before and can be read only
    // afterwards.
    _wanted.clear();
    std::string fields = Record(type, 0), parts;
    // The component's object is already open, so the brace of the record goes: {"a": 1} becomes ,
    // "a": 1} and an empty record just the closing brace.
    fields = fields == "{}" ? "}" : ", " + fields.substr(1);
    for (const std::string_view each : _wanted) parts += fmt::format(R"({}{{"type": "{}"}})", Comma(parts), each);
    return fmt::format(R"({{"objects": [
        {{"name": "Eye", "components": [{{"type": "Camera"}}]}},
        {{"name": "Thing", "components": [{{"type": "MeshFilter", "mesh": "a"}}, {{"type": "{}"{}],
          "children": [{{"name": "Part", "components": [{}]}}]}}]}})",
                       type.FullName(), fields, parts);
  }

  /// Assets are empty, or small and odd.
  Value Load(std::string_view, const TypeInfo& type, std::string_view) const override {
    if (&type == &TypeOf<Mesh>()) return Pick(2) ? Mesh::Quad()->Copy() : std::make_shared<Mesh>();
    // Sides run from 0 to 2, so textures without any area come up too.
    if (&type == &TypeOf<Texture>()) return std::make_shared<Texture>(Pick(3), Pick(3));
    return type.HasPublicDefaultConstructor() ? type.Create() : Value();
  }

 private:
  // The count must not be 0, as the remainder would be undefined.
  int32_t Pick(size_t count) const { return static_cast<int32_t>(_random() % count); }
  const char* OneOf(std::initializer_list<const char*> texts) const { return texts.begin()[Pick(texts.size())]; }
  static const char* Comma(std::string_view before) { return before.empty() ? "" : ", "; }

  std::string Anything(const TypeInfo& type, int depth) {
    if (type.IsEnum()) return OneOf({"0", "1", "2", "77", "-1"});
    if (type.kind == TypeKind::Bool) return OneOf({"true", "false"});
    if (type.kind == TypeKind::Text) return OneOf({R"("")", R"("Thing")", "null"});
    if (type.kind == TypeKind::Float || type.kind == TypeKind::Double)
      return OneOf({"0", "-1", "0.5", "3", "1e30", "-1e30", "1e-30", "1e308"});
    if (type.IsNumber()) return OneOf({"0", "-1", "1", "3", "255", "1000000000", "2147483647", "-2147483648"});
    if (type.container && !type.container->key) {
      std::string items;
      // Up to three items, but none from depth 3 on, so that nested lists come to an end.
      for (int32_t i = depth > 2 ? 0 : Pick(4); i > 0; --i)
        items += Comma(items) + Anything(*type.container->element->type, depth + 1);
      return "[" + items + "]";
    }
    const bool isComponent = TypeOf<Component>().Accepts(type);
    // What the field could refer to is noted even if it becomes null below; SceneWith then puts
    // one of each on "Part".
    if (isComponent && !type.isAbstract && &type != &TypeOf<Transform>()) _wanted.insert(type.FullName());
    // The path stands here twice, so that two of three references are set.
    if (isComponent || &type == &TypeOf<SceneObject>()) return OneOf({R"("#Thing/Part")", R"("#Thing/Part")", "null"});
    if (TypeOf<Object>().Accepts(type)) return OneOf({R"("asset")", "null"});
    const bool isRecord = type.kind == TypeKind::Struct || type.kind == TypeKind::Class;
    // Record goes one level deeper for its fields; from depth 4 on a record is null, which ends
    // types that contain themselves.
    return isRecord && depth < 4 ? Record(type, depth) : "null";
  }
  std::string Record(const TypeInfo& type, int depth) {
    std::string fields;
    for (const StoredMember& member : StoredMembersOf(type)) {
      if (Pick(3) == 0) continue;  // it keeps its usual value
      fields += fmt::format(R"({}"{}": {})", Comma(fields), member.Name(), Anything(*member.storage->type, depth + 1));
    }
    return "{" + fields + "}";
  }

  std::set<std::string_view> _wanted;
  // Load is const but draws numbers as well.
  mutable std::mt19937 _random;
};

TEST_F(WrongScenes, AreNoMoreThanErrors) {
  constexpr uint32_t kTimes = 4;
  static const BuiltInPackage package;
  Screen::SetSize(64, 64);
  std::vector<const TypeInfo*> types;
  for (const Assembly* assembly : Types::Assemblies()) {
    for (const TypeInfo* type : assembly->Types()) {
      const auto isIn = [&](std::string_view room) { return type->FullName().starts_with(room); };
      const bool isForScenes =
          isIn("App.") || isIn("ChineseCharacters.") || isIn("Hotfix.") || isIn("Lumora.CodingTools.") ||
          isIn("Lumora.GamePlay.") || isIn("Lumora.Nimbra.ChangeCloth.") || isIn("Lumora.Nimbra.Rope.") ||
          isIn("Lumora.Nimbra.Softbody.") || isIn("Lumora.Nimbra.Water2D.") || isIn("AlphaMask.") ||
          isIn("LightMap.") || isIn("Lumora.Nimbra.Art.") || isIn("LumoraEffectToolkit.") ||
          isIn("LumoraPostProcessing.") || isIn("URendering.") || isIn("Vesko.");
      if (type->Name() == "ParticleExporterFrame") continue;  // it writes files where the scene says
      // Abstract components, and those that need arguments, can't be made from a scene's text.
      if (isForScenes && TypeOf<Component>().Accepts(*type) && type->HasPublicDefaultConstructor())
        types.push_back(type);
    }
  }
  // With an empty list the loops below would pass without having tried anything.
  EXPECT_GT(types.size(), 40u);
  for (const TypeInfo* type : types) {
    for (uint32_t i = 0; i < kTimes; ++i) {
      const std::string text = SceneWith(*type, i);
      // A failure shows the whole scene, so it can be tried on its own.
      SCOPED_TRACE(text);
      const Ref<Scene> wrong = Scene::Create("wrong");
      Scene::SetActive(wrong);
      EXPECT_NO_THROW(StoredDocument(text, "wrong.scene").AddTo(wrong, *this));
      // The first frame takes no time at all, so code that divides by its length meets a 0.
      for (const float seconds : {0.f, 0.02f, 0.1f}) Frame::Step(seconds);
      // The fixture's own scene becomes active before the wrong one goes, and one more frame runs
      // before the next is built.
      Scene::SetActive(scene);
      Scene::Unload(wrong);
      Frame::Step(0);
    }
  }
}

}  // namespace
}  // namespace Engine
