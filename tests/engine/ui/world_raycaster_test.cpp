/*
 * Checks that world objects with colliders receive pointer events through a camera's
 * WorldRaycaster, sorted together with widgets. The fixture sets the camera so that world x and y
 * equal screen pixels, and NamesAt joins the names of the hits, front to back, into one string to
 * compare. Clicks and drags go through simulated touches and stepped frames to a component that
 * logs them.
 */
#include "engine/ui/world_raycaster.h"

#include "engine/drawing/renderer.h"
#include "engine/input/touch_input.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"
#include "engine/ui/pointer_events.h"
#include "support/pixels.h"

namespace Engine {
namespace {

class Pressed : public Component, public IPointerClickReceiver, public IDragReceiver {
 public:
  // Has to be set before the first event, since the receivers use it unchecked.
  Log* log = nullptr;
  void OnPointerClick(const PointerEventDataPtr& data) override {
    log->push_back(fmt::format("click through {}", data->pressCamera->Owner()->Name()));
  }
  void OnDrag(const PointerEventDataPtr&) override {
    // Drag events in a row are logged once, so the log doesn't depend on how many frames the drag
    // took.
    if (log->empty() || log->back() != "drag") log->push_back("drag");
  }
};

class WorldPointers : public World {
 protected:
  WorldPointers() {
    Screen::SetSize(100, 60);
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    camera->orthographic = true;
    camera->orthographicSize = 30;  // a unit is a pixel
    // The middle of the view is at (50, 30) and a unit is a pixel, so the lower left corner of the
    // screen is the world's origin. Being at z = -10, the camera is 10 units farther from things
    // than their z tells.
    camera->GetTransform()->SetPosition({50, 30, -10});
  }
  template <class T>
  static Ref<T> Add(Text name, const Vector3& position, float size) {
    Ref<SceneObject> object = SceneObject::Create(std::move(name));
    object->GetTransform()->SetPosition(position);
    object->GetTransform()->SetLocalScale({size, size, size});
    return object->AddComponent<T>();
  }
  static std::string NamesAt(const Vector2& screen) {
    auto data = std::make_shared<PointerEventData>();
    data->position = screen;
    std::string names;
    // Names end in a space, which keeps them apart in the joined string.
    for (const UiHit& hit : EventSystem::Current()->RaycastAll(data)) names += hit.object->Name().View();
    return names;
  }

  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
};

TEST_F(WorldPointers, HitWhatStandsInFront) {
  Add<BoxCollider>("box ", {50, 30, 20}, 10);
  Add<CircleCollider2D>("circle ", {50, 30, 10}, 10);
  Ref<BoxCollider2D> card = Add<BoxCollider2D>("card ", {50, 30, 30}, 10);
  EXPECT_EQ(NamesAt({50, 30}), "") << "only where a camera asks for it";
  Ref<WorldRaycaster> raycaster = camera->Owner()->AddComponent<WorldRaycaster>();
  EXPECT_EQ(NamesAt({50, 30}), "circle box card ");
  // This point is 4.5 from the centre both ways: inside the squares, which reach 5, but 6.4 away
  // and so outside the circle of radius 5.
  EXPECT_EQ(NamesAt({54.5f, 34.5f}), "box card ");
  EXPECT_EQ(NamesAt({70, 30}), "");
  card->Owner()->AddComponent<SpriteRenderer>()->sortingOrder = 1;
  EXPECT_EQ(NamesAt({50, 30}), "card circle box ") << "as it is drawn";
  card->Owner()->layer = 2;
  EXPECT_EQ(NamesAt({50, 30}), "circle box ");

  // Measured from the camera at -10, the planes lie at z = 5, before the circle at 10, and at z =
  // 40, behind the box at 20.
  for (const auto& [name, distance] : {std::pair("near ", 15.f), std::pair("far ", 50.f)}) {
    Ref<Canvas> canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    canvas->SetMode(CanvasMode::BeforeCamera);
    canvas->camera = camera;
    canvas->planeDistance = distance;
    Ref<SceneObject> widget = SceneObject::Create(name);
    widget->SetParent(canvas->Owner(), false);
    widget->AddComponent<Image>();
  }
  Frame::Step(0.02f);
  EXPECT_EQ(NamesAt({50, 30}), "near circle box far ");
  // The view now ends at z = 10, while the box begins at 15.
  camera->farPlane = 20;
  EXPECT_EQ(NamesAt({50, 30}).find("box"), std::string::npos);
  raycaster->SetEnabled(false);
  EXPECT_EQ(NamesAt({50, 30}).find("circle"), std::string::npos);
}

TEST_F(WorldPointers, HitTheSpriteThatIsSeenInFrontOfOthersAtItsDistance) {
  camera->Owner()->AddComponent<WorldRaycaster>();
  const Ref<BoxCollider2D> first = Add<BoxCollider2D>("first ", {50, 30, 0}, 10);
  const Ref<BoxCollider2D> second = Add<BoxCollider2D>("second ", {50, 30, 0}, 10);
  for (const auto& [card, color] : {std::pair(first, Color{1, 0, 0, 1}), std::pair(second, Color{0, 1, 0, 1})}) {
    // Both have the same distance and order, so neither explains which is in front; the pixel read
    // below settles it.
    const Ref<SpriteRenderer> sprite = card->Owner()->AddComponent<SpriteRenderer>();
    sprite->sprite = Sprite::Create(PictureOf({1, 1, 1, 1}), {0, 0, 4, 4}, {0.5f, 0.5f}, 4);
    sprite->color = color;
  }
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 50, 30), kGreen);
  EXPECT_EQ(NamesAt({50, 30}), "second first ");
  // Switching the collider off and on could change its turn among the physics shapes, but the
  // answer must follow the picture.
  first->SetEnabled(false);
  first->SetEnabled(true);
  EXPECT_EQ(NamesAt({50, 30}), "second first ") << "whatever happens to their shapes";
}

TEST_F(WorldPointers, ClickAndDragWhatTheyHit) {
  camera->Owner()->AddComponent<WorldRaycaster>();
  // The click has to name the camera that was hit through, even when that isn't the main one.
  camera->isMain = false;
  Add<SphereCollider>("ball", {20, 30, 0}, 10)->Owner()->AddComponent<Pressed>()->log = &log;
  Hands::Touch(0, {21, 31});
  Hands::Lift(0);
  for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
  EXPECT_THAT(log, ElementsAre("click through Camera"));
  // The ball was hit, but it belongs to the world and doesn't count as UI.
  EXPECT_FALSE(EventSystem::Current()->IsPointerOverUi());
  Hands::Touch(0, {21, 31});
  Frame::Step(0.02f);
  // The finger goes from 21 to 56 in steps of 5 and is off the ball, which ends near 25, from the
  // second one on. The ball goes on receiving the drag, and lifting the finger elsewhere brings no
  // second click.
  for (float x = 21; x < 60; x += 5) {
    Hands::Move(0, {x, 31});
    Frame::Step(0.02f);
  }
  Hands::Lift(0);
  Frame::Step(0.02f);
  EXPECT_THAT(log, ElementsAre("click through Camera", "drag"));
}

}  // namespace
}  // namespace Engine
