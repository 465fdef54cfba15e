/*
 * Measures common work of a scene in pairs: a lambda that goes through the engine and one that
 * does less or plainer work for a similar result, both handed to `Compare`. The setup comes before
 * that call, so the lambdas hold only what is to be timed. Objects are owned by `Passing` or
 * `Loaded`, whose destructors remove them and step one frame, so that a benchmark leaves nothing
 * of its scene to the next. Where drawing counts, `Finish` ends both sides, since the time should
 * include the device's work.
 */
#include <random>

#include "compare.h"
#include "engine/content/asset_format.h"
#include "engine/content/stored_document.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/stock.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/quad_stream.h"
#include "engine/gpu/screen.h"
#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "support/pixels.h"

/// What games ask of the stage in every frame, and when a scene begins, each beside the least work that it takes.
namespace Engine {
namespace {

// The fixed seed gives the same places in each run of the same benchmarks. They share this one
// generator, so running a different selection changes the numbers that a later one draws.
std::mt19937 random{7};
float Anywhere(float size) { return std::uniform_real_distribution<float>(0, size)(random); }

/// An object that goes with the measurement.
struct Passing {
  Ref<SceneObject> object;
  ~Passing() {
    // The frame of zero seconds comes after the destruction, so it runs without these objects and
    // moves no time on.
    DestroyNow(object);
    Frame::Step(0);
  }
};

/// Returns when the device has drawn, too.
Color32 Finish() { return PixelOf(nullptr); }

// `Add` has to be called in the order of the grid, because `Move` derives a place from the index
// alone: number 85 goes to (5 * 16 + x, 1 * 11, 0), with a whole-number division for the row. `x`
// sweeps from -0.5 to 0.5 and jumps back, so the sprites stay near their places however long the
// benchmark runs.
constexpr const char* kMovers = R"(
  using System.Collections.Generic;
  using Engine;

  static class Movers {
    static readonly List<Transform> All = new List<Transform>();
    static float _time;

    public static void Add(Transform transform) => All.Add(transform);
    public static void Move() {
      _time += 0.01f;
      float x = _time % 1 - 0.5f;
      for (int i = 0; i < All.Count; ++i) All[i].LocalPosition = new Vector3(i % 80 * 16 + x, i / 80 * 11, 0);
    }
  })";

/// 5,000 translucent sprites of 32 pixels, each an object that C# moves, beside one call that draws such quads.
void MovedSprites(benchmark::State& state) {
  constexpr int kSprites = 5000;
  constexpr float kSize = 32;
  Screen::SetSize(1280, 720);
  const Passing view{SceneObject::Create("Camera")}, root{SceneObject::Create("Sprites")};
  const Ref<Camera> camera = view.object->AddComponent<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 360;
  view.object->GetTransform()->SetPosition({640, 360, -10});

  Guest guest(CompileSource(kMovers, "-target:library -optimize+ " + ReferenceOption()));
  // 4 pixels at 4 / 32 = 0.125 pixels per unit make a sprite 32 units wide, the size of the plain
  // quads.
  const auto picture = Sprite::Create(PictureOf({1, 1, 1, 0.5f}), {0, 0, 4, 4}, {0.5f, 0.5f}, 4 / kSize);
  Gpu::QuadStream quads;
  for (int i = 0; i < kSprites; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("Sprite");
    // Below `root`, the sprites go with the one `Passing` that holds it.
    object->SetParent(root.object);
    object->AddComponent<SpriteRenderer>()->sprite = picture;
    guest.Call("Movers", "Add", {object->GetTransform()});
    // The same grid as in `Move`, without its small sweep, so both sides cover nearly the same
    // pixels.
    const float x = static_cast<float>(i % 80) * 16, y = static_cast<float>(i / 80) * 11, half = kSize / 2;
    const Color32 white{255, 255, 255, 255};
    const Gpu::QuadStream::Vertex a{{x - half, y - half, 0}, {0, 0}, white}, b{{x - half, y + half, 0}, {0, 1}, white},
        c{{x + half, y + half, 0}, {1, 1}, white}, d{{x + half, y - half, 0}, {1, 0}, white};
    quads.Add({a, b, c, a, c, d});
  }
  // The vertices are sent once, before the measurement; the plain side only draws them again.
  quads.SendTriangles();
  Gpu::PropertyBlock own;
  own.SetTexture(Shader::PropertyId("_MainTex"), picture->GetTexture());

  Compare(
      state,
      [&] {
        // Moves before the step, so that the frame drawn by it shows the new places.
        guest.Call("Movers", "Move");
        Frame::Step(1 / 60.f);
        return Finish();
      },
      [&] {
        Gpu::DrawInto(nullptr, {0, 0, 1280, 720});
        DrawNow::Clear(true, true, {});
        Gpu::UsePass(*Stock::Sprites(), 0, {Matrix4x4::Identity(), &own});
        quads.DrawTrianglesAgain(0, kSprites * 6);
        return Finish();
      });
}
BENCHMARK(MovedSprites)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A canvas of 2,000 images and labels of which one moves, beside the same at rest.
void CanvasWithOneMoving(benchmark::State& state) {
  Screen::SetSize(1280, 720);
  const Passing view{SceneObject::Create("Camera")}, canvas{SceneObject::Create("Canvas")};
  view.object->AddComponent<Camera>();
  canvas.object->AddComponent<Canvas>();
  // Ends up as widget 1999, a label because its number is odd.
  Ref<UiTransform> last;
  for (int i = 0; i < 2000; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("Widget");
    object->SetParent(canvas.object, false);
    if (i % 2 == 0) object->AddComponent<Image>();
    else object->AddComponent<Label>()->SetText("Level 7");
    last = object->GetTransform().As<UiTransform>();
    last->SetSizeDelta({40, 20});
    last->SetAnchoredPosition({Anywhere(1200) - 600, Anywhere(700) - 350});
  }
  // Shared by both sides, so that they differ in nothing but the one changed position.
  const auto frame = [] {
    Frame::Step(1 / 60.f);
    return Finish();
  };
  float x = 0;
  Compare(
      state,
      [&] {
        // Counts from 0 to 101 and starts over. The value differs from the one before in each
        // call, so the canvas has a real change to deal with.
        last->SetAnchoredPosition({x = x > 100 ? 0 : x + 1, 0});
        return frame();
      },
      frame);
}
BENCHMARK(CanvasWithOneMoving)->UseManualTime()->Unit(benchmark::kMillisecond);

// Answers each request with an empty value, so no asset is read from a disk while the scene is
// built.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

/// A scene of 10,000 objects, beside the mere reading of its JSON.
void SceneLoad(benchmark::State& state) {
  std::string text = R"({"objects": [)";
  for (int i = 0; i < 10'000; ++i) {
    // Doubled braces come out as single ones. Object 108 is "Tree 108" at [8, 0, 1.5] with the
    // sorting order 3; the first one gets no comma before it.
    text += fmt::format(
        R"({}{{"name": "Tree {}", "transform": {{"position": [{}, 0, 1.5]}}, "components": [{{"type": "SpriteRenderer", "sortingOrder": {}}}]}})",
        i ? ",\n" : "", i, i % 100, i % 7);
  }
  text += "]}";
  struct Loaded {
    Ref<Scene> scene;
    ~Loaded() {
      Scene::Unload(scene);
      Frame::Step(0);
    }
  };
  Compare(
      state,
      [&] {
        auto loaded = std::make_unique<Loaded>(Scene::Create("Wood"));
        // Parses the text as the other side does, so what this side takes beyond that is the
        // building of the objects.
        StoredDocument(text, "wood.scene").AddTo(loaded->scene, NoAssets());
        return loaded;
      },
      [&] { return std::make_unique<StoredDocument>(text, "wood.scene"); });
}
BENCHMARK(SceneLoad)->UseManualTime()->Unit(benchmark::kMillisecond);

Ref<SceneObject> BuildTree() {
  const Ref<SceneObject> root = SceneObject::Create("Tree");
  // Starts at 1, because the root is the first of the 100 objects.
  for (int i = 1; i < 100; ++i) {
    const Ref<SceneObject> leaf = SceneObject::Create("Leaf");
    leaf->SetParent(root, false);
    leaf->GetTransform()->SetLocalPosition({static_cast<float>(i), 0, 0});
    leaf->AddComponent<SpriteRenderer>()->sortingOrder = i;
  }
  return root;
}

/// Copying a template of 100 objects, beside building it by code.
void TemplateCopy(benchmark::State& state) {
  const Passing original{BuildTree()};
  // Both sides return the tree they made, so its destruction isn't part of either lambda.
  Compare(
      state, [&] { return std::make_unique<Passing>(original.object->Copy()); },
      [] { return std::make_unique<Passing>(BuildTree()); });
}
BENCHMARK(TemplateCopy)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Moving a root and reading 100,000 places in the world below it, beside a flat loop over matrices.
void WorldPlaces(benchmark::State& state) {
  constexpr size_t kObjects = 100'000;
  const Passing root{SceneObject::Create("Root")};
  std::vector<Ref<Transform>> transforms;
  std::vector<Matrix4x4> places;
  for (size_t i = 0; i < kObjects; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("Child");
    object->SetParent(root.object, false);
    object->GetTransform()->SetLocalPosition({Anywhere(100), Anywhere(100), Anywhere(100)});
    transforms.push_back(object->GetTransform());
    // Takes the place back from the transform, so that both sides add up the same numbers.
    places.push_back(Matrix4x4::Translate(object->GetTransform()->LocalPosition()));
  }
  // Only the engine's side advances it; the plain loop reads where the root was last put.
  float x = 0;
  Compare(
      state,
      [&] {
        // A new place in each call, so that world places worked out in the call before no longer
        // hold.
        root.object->GetTransform()->SetPosition({x += 1, 0, 0});
        Vector3 sum;
        for (const Ref<Transform>& transform : transforms) sum += transform->Position();
        return sum;
      },
      [&] {
        const Matrix4x4 above = Matrix4x4::Translate({x, 0, 0});
        Vector3 sum;
        for (const Matrix4x4& place : places) {
          // The whole product is computed although only its translation, the last column, is used.
          // The sum is returned so that the work has a visible result.
          const Matrix4x4 world = above * place;
          sum += {world.m03, world.m13, world.m23};
        }
        return sum;
      });
}
BENCHMARK(WorldPlaces)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
