/*
 * Compares what the screen shows at one pixel with what PointerHits::At names at the same spot.
 * Tests build coloured things through the fixture's Add methods; Seen steps a frame and reads the
 * colour, and Hit asks for the frontmost object, so that in the intricate cases the picture itself
 * decides which object is right. A thing's shape and its picture are separate components, and
 * several tests take one of them away to learn which sets its place. Everything overlaps in the
 * middle of the screen, so loops over cases destroy what they add, or a leftover would cover the
 * next case.
 */
#include "engine/ui/pointer_hits.h"

#include "engine/drawing/built_in_pipeline.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/stock.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/ui/mask.h"
#include "engine/ui/ui_fixture.h"
#include "engine/ui/world_raycaster.h"
#include "support/pixels.h"

namespace Engine {
namespace {

/// Things of one colour each, which cover the middle of the screen.
class SeenThings : public Ui {
 protected:
  SeenThings() {
    camera->orthographic = true;
    // Half the height of the view: 30 units up and 30 down fill the 60 pixels of the screen.
    camera->orthographicSize = 30;  // a unit is a pixel
    camera->Owner()->AddComponent<WorldRaycaster>();
  }

  Ref<SceneObject> AddMesh(const Color& color, float distance, int32_t order = 0) {
    const Ref<SceneObject> object = AddAt(distance, order, SceneObject::Create("Mesh")->AddComponent<MeshRenderer>());
    object->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
    // A material of its own, so that the colour set next reaches no other mesh.
    object->GetComponent<MeshRenderer>()->SetSharedMaterial(std::make_shared<Material>(Stock::Unlit()));
    object->GetComponent<MeshRenderer>()->SharedMaterial()->SetColor(Shader::PropertyId("_Color"), color);
    object->AddComponent<BoxCollider>();
    return object;
  }
  Ref<SceneObject> AddSprite(const Color& color, float distance, int32_t order = 0) {
    const Ref<SceneObject> object =
        AddAt(distance, order, SceneObject::Create("Sprite")->AddComponent<SpriteRenderer>());
    // Four pixels at four to a unit make a picture one unit wide, which AddAt has scaled to 20.
    object->GetComponent<SpriteRenderer>()->sprite = Sprite::Create(PictureOf(color), {0, 0, 4, 4}, {0.5f, 0.5f}, 4);
    object->AddComponent<BoxCollider2D>();
    return object;
  }
  // Returns the widget and not its canvas, so whoever wants both gone has to destroy the widget's
  // Root().
  Ref<SceneObject> AddWidget(CanvasMode mode, const Color& color, float distance, int32_t order = 0) {
    const Ref<Canvas> on = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    on->SetMode(mode);
    on->camera = camera;
    on->planeDistance = distance;
    on->sortingOrder = order;
    // The plane distance places a canvas before the camera; one in the world needs its transform
    // moved instead.
    if (mode == CanvasMode::World) on->GetTransform()->SetPosition({0, 0, distance});
    const Ref<SceneObject> object = SceneObject::Create("Widget");
    object->SetParent(on->Owner(), false);
    object->AddComponent<Image>()->SetColor(color);
    return object;
  }

  // Takes away what a finger can hit and leaves the picture. It is destroyed at once because
  // callers ask for hits without stepping a frame first. Meshes made here carry a Collider,
  // sprites a Collider2D.
  static void RemoveCollider(const Ref<SceneObject>& object) {
    if (const Ref<Collider> solid = object->GetComponent<Collider>()) DestroyNow(solid);
    else DestroyNow(object->GetComponent<Collider2D>());
  }

  // The frame takes no time, but it has to be stepped for the latest changes to get into the
  // picture.
  static Color32 Seen() {
    Frame::Step(0);
    return PixelOf(nullptr, 50, 30);
  }
  // Asks at the centre of the pixel that Seen reads, and gives null if nothing is hit. What is
  // passed as also competes with the things found there, even if it has no shape of its own.
  static Ref<SceneObject> Hit(const UiHit* also = nullptr) {
    const std::vector<UiHit> hits = PointerHits::At({50.5f, 30.5f}, also);
    return hits.empty() ? nullptr : hits.front().object;
  }

 private:
  static Ref<SceneObject> AddAt(float distance, int32_t order, const Ref<Renderer>& renderer) {
    renderer->sortingOrder = order;
    renderer->GetTransform()->SetPosition({0, 0, distance});
    // The depth stays at 1, so a cube at 20 reaches from 19.5 to 20.5 and keeps clear of things at
    // 10 and 30.
    renderer->GetTransform()->SetLocalScale({20, 20, 1});
    return renderer->Owner();
  }
};

// Sets each of five kinds against each of the five in four arrangements, which makes 100 pairs. No
// table of expected winners is kept: whichever colour is drawn on top names the object.
TEST_F(SeenThings, AreHitWhereTheyLieInFront) {
  using Add = std::function<Ref<SceneObject>(const Color&, float distance, int32_t order)>;
  const std::pair<const char*, Add> kinds[] = {
      {"mesh", [&](auto... what) { return AddMesh(what...); }},
      {"sprite", [&](auto... what) { return AddSprite(what...); }},
      {"canvas in the world", [&](auto... what) { return AddWidget(CanvasMode::World, what...); }},
      {"canvas before the camera", [&](auto... what) { return AddWidget(CanvasMode::BeforeCamera, what...); }},
      {"overlay", [&](auto... what) { return AddWidget(CanvasMode::Overlay, what...); }}};
  for (const auto& [first, addFirst] : kinds) {
    for (const auto& [second, addSecond] : kinds) {
      // Green lies nearer or farther than red, which is at 20. In the first two pairs the orders
      // are equal; in the last two, order and distance contradict each other: nearer but lower,
      // then farther but higher.
      for (const auto& [distance, order] : {std::pair(10.f, 0), {30.f, 0}, {10.f, -1}, {30.f, 1}}) {
        const Ref<SceneObject> red = addFirst({1, 0, 0, 1}, 20, 0), green = addSecond({0, 1, 0, 1}, distance, order);
        const Ref<SceneObject> seen = Seen() == kGreen ? green : red;
        const std::string what = fmt::format("{}, and a {} of order {} at {}", first, second, order, distance);
        EXPECT_EQ(Hit(), seen) << what;
        // A script asks for things that no finger can hit.
        const Ref<Canvas> on = green->GetComponentInParents<Canvas>();
        // Describes green as a hit by hand, with the camera it is seen through: that of its
        // canvas, or the fixture's for a mesh or a sprite.
        const UiHit also{.object = green,
                         .worldPosition = green->GetTransform()->Position(),
                         .camera = on ? on->EventCamera() : camera};
        if (on) green->GetComponent<Image>()->raycastTarget = false;
        else RemoveCollider(green);
        // Green is still drawn but can't be hit, so red answers even where green covers it. Given
        // as an extra hit, green must be sorted as if it had been found.
        EXPECT_EQ(Hit(), red) << what;
        EXPECT_EQ(Hit(&also), seen) << what;
        // The root is destroyed because a widget's canvas would otherwise outlive it.
        for (const Ref<SceneObject>& each : {red, green}) DestroyNow(each->Root());
      }
    }
  }
}

TEST_F(SeenThings, AreHitAsTheirCanvasOrTheirPictureLies) {
  const Ref<SceneObject> widget = AddWidget(CanvasMode::World, {1, 0, 0, 1}, 30), card = AddSprite({0, 1, 0, 1}, 20);
  // Puts the widget at 30 - 20 = 10, nearer than the card at 20, while its canvas stays at 30 and
  // is sorted there.
  widget->GetTransform()->SetLocalPosition({0, 0, -20});
  EXPECT_EQ(Seen(), kGreen) << "a canvas is drawn as a whole";
  EXPECT_EQ(Hit(), card);

  // The toy has a shape but no renderer, and its child has a picture but no shape. The child's
  // order 1 lifts it over the card although it lies at 40, so the toy must be hit by the order of
  // a picture that isn't its own.
  const Ref<SceneObject> toy = SceneObject::Create("Toy");
  toy->AddComponent<BoxCollider>();
  toy->GetTransform()->SetPosition({0, 0, 40});
  toy->GetTransform()->SetLocalScale({20, 20, 1});
  AddSprite({0, 0, 1, 1}, 40, 1)->SetParent(toy);
  RemoveCollider(toy->GetChild(0));
  EXPECT_EQ(Seen(), kBlue);
  EXPECT_EQ(Hit(), toy);
  toy->SetParent(widget->Root());
  EXPECT_EQ(Seen(), kBlue) << "a canvas draws only its widgets";
  EXPECT_EQ(Hit(), toy);
}

// A shape that shows nothing still has a place: it counts with order 0, whether its renderer is
// hidden or missing. It therefore beats the meadow at order -1 and loses to it at order 1, and
// being at 10 or 30 makes no difference.
TEST_F(SeenThings, AreHitByTheirOrderAmongPlacesThatShowNothing) {
  const std::pair<const char*, std::function<void(const Ref<Renderer>&)>> hidings[] = {
      {"switched off", [](const auto& renderer) { renderer->SetEnabled(false); }},
      {"without a shader", [](const auto& renderer) { renderer->SetSharedMaterial(std::make_shared<Material>()); }},
      {"without a renderer", [](const auto& renderer) { DestroyNow(renderer); }}};
  const Ref<SceneObject> meadow = AddSprite({1, 0, 0, 1}, 20, -1);
  for (const auto& [name, hide] : hidings) {
    for (float distance : {10.f, 30.f}) {
      const Ref<SceneObject> area = AddMesh({0, 1, 0, 1}, distance);
      hide(area->GetComponent<Renderer>());
      EXPECT_EQ(Seen(), kRed);
      EXPECT_EQ(Hit(), area) << name << " at " << distance;
      meadow->GetComponent<Renderer>()->sortingOrder = 1;
      EXPECT_EQ(Hit(), meadow) << name << " at " << distance;
      // Back to the order that the next round starts from.
      meadow->GetComponent<Renderer>()->sortingOrder = -1;
      DestroyNow(area);
    }
  }
}

// Both cubes lie at 20, so order alone may decide. Turning green about the line of sight, in 13
// steps from 0 to 84 degrees, must not let a rounded distance win over red's higher order.
TEST_F(SeenThings, AreHitByTheirOrderOnOnePlane) {
  const Ref<SceneObject> red = AddMesh({1, 0, 0, 1}, 20, 1), green = AddMesh({0, 1, 0, 1}, 20);
  for (int32_t angle = 0; angle < 90; angle += 7) {
    green->GetTransform()->SetRotation(Quaternion::Euler(0, 0, static_cast<float>(angle)));
    EXPECT_EQ(Seen(), kRed);
    EXPECT_EQ(Hit(), red) << angle;
  }
}

TEST_F(SeenThings, AreHitAsTheirPartUnderTheFingerLies) {
  const Ref<SceneObject> carpet = AddSprite({1, 0, 0, 1}, 20, 0), fox = SceneObject::Create("Fox");
  fox->AddComponent<BoxCollider2D>()->SetSize({30, 30});
  fox->GetTransform()->SetPosition({0, 0, 20});
  // Under the finger lie a part of order -1 and the body of order 1. The two of order 3 must not
  // count there: one ends beside the finger and the other is switched off.
  Ref<SceneObject> parts[] = {AddSprite({0, 0, 0, 1}, 20, -1), AddSprite({0, 1, 0, 1}, 20, 1),
                              AddSprite({0, 0, 1, 1}, 20, 3), AddSprite({0, 0, 0, 1}, 20, 3)};
  for (const Ref<SceneObject>& part : parts) {
    RemoveCollider(part);
    part->SetParent(fox);
  }
  // The body's scale has no depth, and its pivot lies outside its picture.
  const Ref<SpriteRenderer> body = parts[1]->GetComponent<SpriteRenderer>();
  // With the pivot one and a half widths from the left edge and the body at x = 20, the picture
  // reaches from 20 - 30 = -10 to 10 and so covers the finger, though the body's position lies
  // outside it.
  body->sprite = Sprite::Create(body->sprite->GetTexture(), {0, 0, 4, 4}, {1.5f, 0.5f}, 4);
  body->GetTransform()->SetPosition({20, 0, 20});
  body->GetTransform()->SetLocalScale({20, 20, 0});
  // Turned by 45 degrees, the square's corners reach 14.1 from its centre at 13. An upright box
  // around it would begin at -1.1 and contain the finger; the turned square does not.
  parts[2]->GetTransform()->SetPosition({13, 13, 20});  // its tail, which is turned and ends beside the finger
  parts[2]->GetTransform()->SetEulerAngles({0, 0, 45});
  parts[3]->GetComponent<Renderer>()->SetEnabled(false);
  EXPECT_EQ(Seen(), kGreen);
  EXPECT_EQ(Hit(), fox);
  // Between the body's 1 and the tail's 3: the carpet wins as long as the body decides for the
  // fox.
  carpet->GetComponent<Renderer>()->sortingOrder = 2;
  EXPECT_EQ(Seen(), kRed);
  EXPECT_EQ(Hit(), carpet);
  // With both covering parts gone, the finger touches no visible part. The fox then takes its
  // place from the tail, whose order 3 beats the carpet's 2.
  for (int32_t covered : {0, 1}) Destroy(parts[covered]);
  EXPECT_EQ(Hit(), fox) << "beside its parts, it lies where the first of them does";
}

TEST_F(SeenThings, AreHitWhereOneOfTheirPartsLiesInFront) {
  // The arguments are a pack so that the order can be left out, as for the first part below.
  const auto add = [&](bool isMesh, auto... what) { return isMesh ? AddMesh(what...) : AddSprite(what...); };
  const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
  // The three bits choose mesh or sprite for the near part, the far part and the other thing. With
  // two orders and six places for the other thing that gives 96 cases.
  for (int32_t kinds = 0; kinds < 8; ++kinds) {
    for (int32_t order : {-1, 1}) {
      const Ref<SceneObject> toy = SceneObject::Create("Toy");
      // The box reaches from 16 to 26, before even the nearest place of the other thing at 18.
      // Sorting by where the finger meets the box would let the toy win there wrongly; its parts
      // at 20 and 22 have to decide.
      toy->AddComponent<BoxCollider>()->SetSize({20, 20, 10});  // begins before what is seen
      toy->GetTransform()->SetPosition({0, 0, 21});
      for (const auto& part : {add(kinds & 1, green, 20.f), add(kinds & 2, green, 22.f, order)}) {
        RemoveCollider(part);
        part->SetParent(toy);
      }
      for (const auto& [distance, otherOrder] :
           {std::pair(18.f, -2), {18.f, 0}, {21.f, -2}, {21.f, 0}, {24.f, 0}, {24.f, 2}}) {
        const Ref<SceneObject> other = add(kinds & 4, red, distance, otherOrder);
        EXPECT_EQ(Hit(), Seen() == kRed ? other : toy)
            << fmt::format("kinds {}, order {}, and {} at {}", kinds, order, otherOrder, distance);
        DestroyNow(other);
      }
      DestroyNow(toy);
    }
  }
}

TEST_F(SeenThings, AreHitBehindWhatAnEarlierCameraHasDrawnNearer) {
  // The copy looks from the same place with the same raycaster, but draws only layer 5, after the
  // first camera, which draws the other layers.
  const Ref<Camera> later = camera->Owner()->Copy()->GetComponent<Camera>();
  later->depth = 1;
  later->layers = 1 << 5;
  camera->layers = ~later->layers;
  for (const CameraClear clear : {CameraClear::Nothing, CameraClear::Depth}) {
    later->clear = clear;
    for (const auto& [distance, isRedMesh, isGreenMesh] :
         {std::tuple(10.f, true, true), {10.f, true, false}, {10.f, false, true}, {30.f, true, true}}) {
      const Ref<SceneObject> red = isRedMesh ? AddMesh({1, 0, 0, 1}, distance) : AddSprite({1, 0, 0, 1}, distance),
                             green = isGreenMesh ? AddMesh({0, 1, 0, 1}, 20) : AddSprite({0, 1, 0, 1}, 20);
      green->layer = 5;
      const bool isHidden = Seen() == kRed;
      // Of the eight cases, two hide green: a red mesh at 10 with nothing cleared, before a green
      // mesh or sprite. Sprites leave no depth behind, and clearing the depth lets the later
      // camera draw over anything.
      EXPECT_EQ(isHidden, clear == CameraClear::Nothing && isRedMesh && distance < 20);
      EXPECT_EQ(Hit(), isHidden ? red : green) << distance;
      for (const Ref<SceneObject>& each : {red, green}) DestroyNow(each);
    }
  }
}

TEST_F(SeenThings, AreHitThroughWhateverCameraShowsTheirCanvas) {
  const Ref<SceneObject> widget = AddWidget(CanvasMode::World, {1, 0, 0, 1}, 10);
  widget->AddComponent<Mask>();
  const Ref<SceneObject> child = widget->Copy();
  child->SetParent(widget, false);
  // The widgets get no layer themselves; that of their canvas decides which camera draws them.
  widget->Root()->layer = 5;
  camera->layers = ~(1 << 5);
  const Ref<Camera> second = SceneObject::Create("Second")->AddComponent<Camera>();
  second->CopySettings(camera);
  second->GetTransform()->SetPosition({1000, 0, 0});
  widget->Root()->GetTransform()->SetPosition({1000, 0, 10});
  second->isMain = false;
  second->depth = 1;
  second->layers = 1 << 5;
  second->clear = CameraClear::Depth;
  // The canvas names no camera at first and then one that doesn't draw it. Both times the second
  // camera, far off at x = 1000, shows it, and the hit must come through that one.
  for (const Ref<Camera>& own : {Ref<Camera>(), camera}) {
    widget->Root()->GetComponent<Canvas>()->camera = own;
    EXPECT_EQ(Seen(), kRed);
    EXPECT_EQ(Hit(), child);
  }
}

TEST_F(SeenThings, AreHitAtTheVeryEndOfTheView) {
  camera->farPlane = 100;
  // The canvas lies exactly on the far plane, so rounding puts it inside or outside the view as
  // the camera moves and turns.
  const Ref<SceneObject> widget = AddWidget(CanvasMode::BeforeCamera, {1, 0, 0, 1}, camera->farPlane);
  int32_t seen = 0;  // rounding decides
  for (int32_t i = 0; i < 50; ++i) {
    const auto step = static_cast<float>(i);
    camera->GetTransform()->SetPosition({step * 0.37f, step * 1.13f, step * 0.1f});
    camera->GetTransform()->SetRotation(Quaternion::Euler(step * 1.7f, step * 3.1f, 0));
    if (Seen() != kRed) continue;
    ++seen;
    EXPECT_EQ(Hit(), widget) << i;
  }
  // Without this the test would pass even if each position had been skipped.
  EXPECT_GT(seen, 0);
}

TEST_F(SeenThings, AreHitThroughAnOverlayCameraOfSeveralOthers) {
  struct Settings : PipelineSettings {
    struct Pipeline : BuiltInPipeline {
      // The last camera is drawn twice. The third entry clears the colour and wipes out its first
      // pass, so the button shows thanks to the second pass alone; a hit test that knows one pass
      // per camera would miss it.
      std::vector<DrawnCamera> Order(const std::vector<Ref<Camera>>& cameras) const override {
        return {{cameras[0], CameraClear::Color},
                {cameras[2], CameraClear::Depth},
                {cameras[1], CameraClear::Color},
                {cameras[2], CameraClear::Depth}};
      }
    };
    std::shared_ptr<RenderPipeline> CreatePipeline() override { return std::make_shared<Pipeline>(); }
  };
  const Ref<SceneObject> room = AddSprite({1, 0, 0, 1}, 10), button = AddSprite({0, 1, 0, 1}, 20);
  button->layer = 5;
  for (int32_t depth : {1, 2}) {
    const Ref<Camera> other = camera->Owner()->Copy()->GetComponent<Camera>();
    other->depth = static_cast<float>(depth);
    if (depth == 2) other->layers = 1 << 5;
  }
  PipelineSettings::SetActive(std::make_shared<Settings>());
  EXPECT_EQ(Hit(), button);
  // The active settings are shared by the whole program and would carry over to later tests.
  PipelineSettings::SetActive(nullptr);
}

TEST_F(SeenThings, AreHitOnlyWhileTheirCameraShowsThemOnTheScreen) {
  const Ref<SceneObject> things[] = {AddSprite({1, 0, 0, 1}, 20), AddWidget(CanvasMode::World, {1, 0, 0, 1}, 10)};
  // Neither camera has anything to draw, as nothing is on layer 5. They frame the fixture's camera
  // in drawing order, so that there is one to clear before it and one to clear after it.
  const Ref<Camera> first = SceneObject::Create("First")->AddComponent<Camera>(),
                    last = first->Owner()->Copy()->GetComponent<Camera>();
  first->depth = -1;
  last->depth = 1;
  first->layers = last->layers = 1 << 5;
  first->isMain = last->isMain = false;
  last->clear = CameraClear::Depth;
  // Each entry can hide both things and bring them back, so a case starts from the same scene as
  // the one before. The part of the screen, for instance, ends at 40 of 100 pixels, short of the
  // finger at 50.
  const std::pair<const char*, std::function<void(bool)>> hidings[] = {
      {"the background of a later camera",
       [&](bool hides) { last->clear = hides ? CameraClear::Color : CameraClear::Depth; }},
      {"a texture",
       [&](bool hides) { camera->target = hides ? std::make_shared<RenderTexture>(100, 60, 24) : nullptr; }},
      {"another part of the screen", [&](bool hides) { camera->viewport = {0, 0, hides ? 0.4f : 1, 1}; }},
      {"the end of a camera's view", [&](bool hides) { camera->farPlane = hides ? 5 : 1000; }},
      {"a camera that is off", [&](bool hides) { camera->SetEnabled(!hides); }},
      {"a camera for other layers", [&](bool hides) { camera->layers = hides ? 2 : -1; }}};
  for (const auto& [name, hide] : hidings) {
    EXPECT_EQ(Seen(), kRed) << "before " << name;
    EXPECT_EQ(Hit(), things[1]) << "before " << name;
    hide(true);
    EXPECT_NE(Seen(), kRed) << name;
    EXPECT_EQ(Hit(), nullptr) << name;
    hide(false);
  }
}

}  // namespace
}  // namespace Engine
