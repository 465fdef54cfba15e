#include "compare.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/gpu/screen.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/pointer_hits.h"
#include "engine/ui/world_raycaster.h"

/// A finger on toys that have 3,000 sprites together, beside a walk that only asks each of them for its box. At a height of 55
/// the finger is still on the colliders of all toys, but on none of their sprites.
namespace Engine {
namespace {

constexpr int32_t kParts = 3000;

void OnToysOfManyParts(benchmark::State& state) {
  Screen::SetSize(100, 60);
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 30;
  camera->Owner()->AddComponent<WorldRaycaster>();
  std::vector<Ref<SceneObject>> toys(static_cast<size_t>(state.range(0)));
  for (Ref<SceneObject>& toy : toys) {
    toy = SceneObject::Create("Toy");
    toy->AddComponent<BoxCollider2D>()->SetSize({100, 60});
    toy->GetTransform()->SetPosition({0, 0, 20});
  }
  const auto picture = Sprite::Create(std::make_shared<Texture>(4, 4), {0, 0, 4, 4}, {0.5f, 0.5f}, 4);
  for (int32_t i = 0; i < kParts; ++i) {
    const Ref<SceneObject> part = SceneObject::Create("Part");
    part->SetParent(toys[static_cast<size_t>(i) % toys.size()], false);
    part->AddComponent<SpriteRenderer>()->sprite = picture;
    part->GetTransform()->SetLocalPosition({static_cast<float>(i % 100) - 50, static_cast<float>(i / 100) - 15, 0});
  }
  Frame::Step(0.02f);
  const auto askAll = [] {
    Vector3 all;
    for (const Renderer* part : Renderer::Enabled()) all += part->Bounds().center;
    return all;
  };
  const Vector2 finger{50, static_cast<float>(state.range(1))};
  Compare(state, [&] { return PointerHits::At(finger).size(); }, askAll);
  for (const Ref<SceneObject>& toy : toys) DestroyNow(toy);
  DestroyNow(camera->Owner());
}
BENCHMARK(OnToysOfManyParts)
    ->ArgNames({"toys", "height"})
    ->ArgsProduct({{1, 40}, {30, 55}})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
