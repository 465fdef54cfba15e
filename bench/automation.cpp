/*
 * Times a dump of a scene against the serialization of such a dump to JSON. The scene has one tree
 * with 2,500 labels under a canvas and another with 2,500 sprites, and Compare runs both sides in
 * turns.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/label.h"
#include "host/base/json/lm_json.h"
#include "host/diagnostics/automation/scene_hierarchy_dumper.h"

/// A dump of 5,000 objects beside the writing of its JSON.
namespace Vantor {
namespace {

using namespace Engine;

void DumpBesideItsJson(benchmark::State& state) {
  SceneObject::Create("Camera")->AddComponent<Camera>()->GetTransform()->SetPosition({0, 0, -10});
  const Ref<SceneObject> page = SceneObject::Create("Page"), world = SceneObject::Create("World");
  page->AddComponent<Canvas>();
  for (int i = 0; i < 2500; ++i) {
    const Ref<SceneObject> label = SceneObject::Create("Label " + std::to_string(i));
    label->SetParent(page, false);
    label->AddComponent<Label>()->SetText("Text");
    const Ref<SceneObject> thing = SceneObject::Create("Thing " + std::to_string(i));
    thing->SetParent(world);
    thing->AddComponent<SpriteRenderer>();
  }
  // Made once, before the timing, so that the yardstick pays for the writing alone and not for a
  // walk through the scene. The lambda below holds it by reference.
  Value dumped = SceneHierarchyDumper::DumpHierarchy(false);
  Compare(
      state, [] { return SceneHierarchyDumper::DumpHierarchy(false); },
      [&] { return Lumora::Corla::LMJson::Serialize(dumped); });
  for (const Ref<SceneObject>& root : {page, world}) DestroyNow(root);
}
BENCHMARK(DumpBesideItsJson)->UseManualTime();

}  // namespace
}  // namespace Vantor
