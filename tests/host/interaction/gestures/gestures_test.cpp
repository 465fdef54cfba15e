/*
 * Touches widgets on a canvas and colliders in the world, then compares what the callbacks logged
 * and where the objects ended up. A test typically attaches an event through GesturesExtension,
 * plays presses, moves and lifts with the Fingers fixture, and reads the log or the object's pose.
 * Both carry over from one gesture to the next within a test, so later coordinates start where the
 * earlier gestures left the object, and the log must be cleared where an expectation should start
 * afresh. PictureFingers repeats this through a widget that shows the camera's picture.
 */
#include "engine/core/enum.h"
#include "host/interaction/gestures/fingers.h"
#include "host/interaction/gestures/gestures_extension.h"
#include "support/near.h"

namespace Engine {
namespace {

using namespace Lumora::Nimbra::Interaction;
using Gestures = GesturesExtension;

TEST_F(Fingers, PressReleaseAndClick) {
  Ref<SceneObject> door = AddWidget({100, 100});
  // An event keeps one callback without arguments and one with the event. Setting the same kind
  // again replaces it, whether through the object or its transform, so "replaced" is never heard
  // and there is only one DownEvent.
  Gestures::OnDown(door, Action<>(Note("replaced")));
  Gestures::OnDown(door->GetTransform(), Action<>(Note("down")));
  Gestures::OnDown(door, Action<Ref<DownEvent>>([this](const Ref<DownEvent>& event) {
                     log.push_back(fmt::format("down at {}", event->PointerEventData->position.x));
                   }));
  Gestures::OnUp(door, Action<>(Note("up")));
  Gestures::OnClick(door, Action<Ref<ClickEvent>>(Note("click")));
  EXPECT_EQ(door->GetComponents<DownEvent>().size(), 1u);
  Drag({{90, 100}});
  EXPECT_THAT(log, ElementsAre("down", "down at 90", "up", "click"));
  log.clear();
  Press({90, 100});
  Press({110, 100}, 1);
  EXPECT_THAT(log, ElementsAre("down", "down at 90", "down", "down at 110")) << "every finger counts";
  log.clear();
  // An empty action clears the callback of its kind, so both kinds have to be cleared before a
  // press is silent.
  Gestures::OnDown(door, Action<>());
  Gestures::OnDown(door, Action<Ref<DownEvent>>());
  Lift(0);
  Lift(1);
  // Drops what the two lifts logged; only the next press matters.
  log.clear();
  Drag({{90, 100}});
  EXPECT_THAT(log, ElementsAre("up", "click"));
}

TEST_F(Fingers, TriggerWhatAListenerOrTheSceneAsksFor) {
  Ref<SceneObject> picture = AddWidget({100, 100});
  const Ref<EventTriggerListener> listener = Gestures::OnEventTrigger(picture);
  listener->OnPointerEnter(Note("enter"))->OnBeginDrag(Note("begin"))->OnEndDrag(Note("end"))->OnMove(Note("move"));
  // Of these bindings only Submit is heard. PointerEnter has a callback on the listener, which
  // runs instead, and the PointerUp binding stays silent although no callback was set for it.
  for (UiEvent event : {UiEvent::PointerEnter, UiEvent::PointerUp, UiEvent::Submit}) {
    auto binding = std::make_shared<UiEventBinding>();
    binding->event = event;
    binding->call->AddListener(Action<>([this, event] { log.push_back(Enum(event).Name().String()); }));
    listener->bindings.push_back(binding);
  }
  Drag({{100, 100}, {115, 100}, {90, 100}});
  // Both keys go down before the same frame, and the log expects Submit ahead of the move.
  Hands::Press(Key::Left);
  Hands::Press(Key::Return);
  Frames();
  EXPECT_THAT(log, ElementsAre("enter", "begin", "end", "Submit", "move"));
}

TEST_F(Fingers, DragWidgets) {
  Ref<SceneObject> card = AddWidget({100, 100});
  const Ref<DragEvent2D> drag = Gestures::OnDrag2D(card, canvas, Note("down"), Note("drag"), Note("end"));
  const auto place = [&] { return card->GetTransform()->Position(); };
  Press({110, 100});
  // The card belongs to the finger that took it first: the second one neither moves it nor ends
  // the drag when it lifts.
  Press({95, 100}, 1);
  Move({300, 300}, 1);
  ExpectNear(place(), {100, 100, 0});
  // The card was gripped 10 pixels right of its middle and keeps that distance: 210 - 10 = 200.
  Move({210, 150});
  ExpectNear(place(), {200, 150, 0});
  Lift(1);
  Lift();
  EXPECT_THAT(log, ElementsAre("down", "drag", "end"));

  // The limit names the axis that is held, so x stays at 200 while y follows the finger to 300.
  drag->SetLimitShaft(LimitShaft::X);
  Drag({{200, 150}, {300, 300}});
  ExpectNear(place(), {200, 300, 0});
  // XY holds neither axis here. The offset already counts on the press: the finger at (200, 300)
  // plus (0, 100) puts the card at (200, 400) before any move.
  drag->SetLimitShaft(LimitShaft::XY)->SetOffset({0, 100});
  Press({200, 300});
  ExpectNear(place(), {200, 400, 0});
  Move({250, 300});
  ExpectNear(place(), {250, 400, 0});
  Lift();

  log.clear();
  // The callbacks still run, but the card stays. The first drag travels 250 pixels and is no
  // click; the second doesn't move, so it logs a click and neither "drag" nor "end".
  drag->SetUpdatePositionState(false)->OnClick(Note("click"));
  Drag({{250, 400}, {500, 400}});
  Drag({{250, 400}});
  EXPECT_THAT(log, ElementsAre("down", "drag", "end", "down", "click"));
  ExpectNear(place(), {250, 400, 0});
}

TEST_F(Fingers, DragWidgetsBeforeACamera) {
  camera->orthographic = false;
  canvas->SetMode(CanvasMode::BeforeCamera);
  canvas->camera = camera;
  // The canvas has to take its place before the camera first, and the card its place on the canvas
  // after that.
  Frames();
  Ref<SceneObject> card = AddWidget({683, 384});
  Frames();
  Gestures::OnDrag2D(card, canvas, nullptr, nullptr, nullptr);
  Drag({{683, 384}, {783, 434}});
  // Compared on the screen, since under a perspective camera the units of the world are no longer
  // pixels. The finger went (100, 50) from the middle, and the depth of 100 must stay.
  ExpectNear(camera->WorldToScreen(card->GetTransform()->Position()), {783, 434, 100}, 0.1f);
}

TEST_F(Fingers, DragTheWorldOverAPlane) {
  Ref<SceneObject> ball = AddBall({300, 300, 0});
  const Ref<DragEvent3D> drag = Gestures::OnDrag3D(ball, camera, nullptr, Note("drag"), nullptr);
  const auto place = [&] { return ball->GetTransform()->Position(); };
  Drag({{310, 300}, {410, 350}});
  // The grip 10 units right of the middle is kept, as for widgets.
  ExpectNear(place(), {400, 350, 0}, 0.01f);
  // Up a slope the ball goes further away, too.
  drag->SetAxisLimit(LimitShaft::Plane, {0, 1, -1});
  Drag({{400, 350}, {400, 450}});
  ExpectNear(place(), {400, 450, 100}, 0.01f);
  // The point is found on the plane first and y is put back afterwards: the finger's 50 up raise z
  // from 100 to 150, while y stays at 450.
  drag->SetLimitShaft(LimitShaft::Y);
  Drag({{400, 450}, {500, 500}});
  ExpectNear(place(), {500, 450, 150}, 0.01f);

  // The plane is further than 5 units along the ray, so the ball stays where it is, yet the drag
  // callback still runs.
  drag->SetRayMaxDistance(5);
  log.clear();
  Drag({{500, 450}, {600, 450}});
  ExpectNear(place(), {500, 450, 150}, 0.01f);
  EXPECT_GT(drag->Distance(), 5);
  EXPECT_THAT(log, ElementsAre("drag"));
}

TEST_F(Fingers, DragWithinLimits) {
  Ref<SceneObject> ball = AddBall({300, 300, 0});
  const Ref<DragEvent3D> drag = Gestures::OnDrag3D(ball, camera, nullptr, nullptr, nullptr);
  // Grips the ball by its middle, so no grip distance blurs the limits, and returns its place on
  // the screen. The third number is the depth before the camera, 500 for a ball at z = 0.
  const auto dragTo = [&](const Vector2& target) {
    const Vector2 from = camera->WorldToScreen(ball->GetTransform()->Position()).XY();
    Drag({from, target});
    return camera->WorldToScreen(ball->GetTransform()->Position());
  };
  // The default limits stop the ball 30 pixels from the left edge but let it up to 760 of 768.
  drag->SetPositionLimit();
  ExpectNear(dragTo({5, 760}), {30, 760, 500}, 0.1f);
  // The second value counts from the right edge, 1366 - 200 = 1166, and the last from the bottom,
  // 60.
  drag->SetPositionLimit(100, 200, 50, 60);
  ExpectNear(dragTo({1360, 10}), {1166, 60, 500}, 0.1f);
  // By default the upper quarter of the screen is kept free: 768 * 3 / 4 = 576.
  drag->SetBannerLimitAreaScale();
  ExpectNear(dragTo({500, 760}), {500, 576, 500}, 0.1f);

  Ref<BoxCollider> box = SceneObject::Create("box")->AddComponent<BoxCollider>();
  box->GetTransform()->SetPosition({600, 400, 100});
  // The scale counts: 100 * 2 wide around 600 gives x from 500 to 700, and y runs from 350 to 450.
  // Depth isn't limited, so the ball stays at z = 0 although the box begins at 50.
  box->GetTransform()->SetLocalScale({2, 1, 1});
  box->SetSize({100, 100, 100});
  drag->SetAreaLimit(box->Owner());
  ExpectNear(dragTo({300, 300}), {500, 350, 500}, 1);
  // The bounds were taken when the limit was set. Until refreshing is switched on, moving the box
  // changes nothing; then its left side counts as 700 - 100 = 600.
  box->GetTransform()->SetPosition({700, 400, 100});
  ExpectNear(dragTo({300, 300}), {500, 350, 500}, 1);
  drag->SetAreaRefresh(true);
  ExpectNear(dragTo({300, 300}), {600, 350, 500}, 1);
  drag->SetAreaLimit(SceneObject::Create("no box"));
  EXPECT_THAT(console.Take(), ElementsAre("Error: 限制拖拽区域的物体没有BoxCollider组件！"));

  ball->GetTransform()->SetPosition({10, 0, 0});
  // Acts at once, without a drag: the ball at 10 is pulled to the rim, 2 + 4 = 6.
  drag->CircleLimit({2, 0, 0}, 4);
  ExpectNear(ball->GetTransform()->Position(), {6, 0, 0});
}

TEST_F(Fingers, EndDragsWhoseReleaseNeverCame) {
  Ref<SceneObject> ball = AddBall({300, 300, 0});
  const Ref<DragEvent3D> drag = Gestures::OnDrag3D(ball, camera, Note("down"), nullptr, Note("end"));
  Press({300, 300});
  // Pausing ends a held drag, as the release may never arrive. A 3D drag reports its end even if
  // it never moved.
  Frame::Pause(true);
  Frame::Pause(false);
  EXPECT_THAT(log, ElementsAre("down", "end")) << "the app was put away";
  Lift();
  log.clear();

  Press({300, 300});
  // Switched off while held, the drag misses the lift, and makes up for the end when it is
  // switched on again.
  drag->SetEnabled(false);
  Lift();
  EXPECT_THAT(log, ElementsAre("down")) << "a closed drag hears nothing";
  drag->SetEnabled(true);
  EXPECT_THAT(log, ElementsAre("down", "end"));
  log.clear();
  Drag({{300, 300}, {400, 300}});
  EXPECT_THAT(log, ElementsAre("down", "end"));
  log.clear();

  drag->OnDragEnd([&](const Ref<DragEvent3D>&) {
    log.push_back("end");
    throw InvalidOperationException("boom");
  });
  const Ref<SceneObject> events = SceneObject::Find("events");
  // Without the event system the lift isn't delivered, but the drag must still end. The second
  // round shows that the exception of the first left no drag stuck; each one lands on the console.
  // The ball is pressed at 400 because the last drag took it there.
  for (int i = 0; i < 2; ++i) {
    Press({400, 300});
    events->SetActive(false);
    Lift();
    events->SetActive(true);
  }
  EXPECT_THAT(log, ElementsAre("down", "end", "down", "end")) << "an error ends nothing but its own call";
  EXPECT_EQ(console.Take().size(), 2u);
}

TEST_F(Fingers, Swipe) {
  using Direction = SlideEvent::Direction;
  Ref<SceneObject> page = AddWidget({683, 384}, 700);
  const Ref<SlideEvent> slide = Gestures::OnSlide(page, Direction::Null, Note("down"), nullptr, Note("complete"));
  std::vector<Direction> steps;
  slide->OnUpdate([&](Direction direction, const PointerEventDataPtr&) { steps.push_back(direction); });
  // Each step goes by its longer side: (0, 100) is upwards, (80, 10) to the right, (1, 30) upwards
  // again. Completion is reported once per drag.
  Drag({{600, 300}, {600, 400}, {680, 410}, {681, 440}});
  EXPECT_THAT(log, ElementsAre("down", "complete"));
  EXPECT_THAT(steps, ElementsAre(Direction::从下到上, Direction::从左到右, Direction::从下到上));
  log.clear();
  slide->SetDirection(Direction::从左到右);
  // Left first, then 200 pixels to the right: the later step can't make up for the first.
  Drag({{600, 300}, {500, 300}, {700, 300}});
  EXPECT_THAT(log, ElementsAre("down")) << "the first swipe counts, and went the wrong way";
  Drag({{600, 300}, {650, 300}, {700, 300}});
  EXPECT_THAT(log, ElementsAre("down", "down", "complete"));
}

TEST_F(Fingers, StrokeInEightDirections) {
  using Type = EightDirectionType;
  std::vector<Type> strokes;
  const Ref<EightDirectionEvent> event = EightDirectionEvent::Ins();
  EXPECT_EQ(event, EightDirectionEvent::Ins());
  event->OnUpdate([&](Type direction) { strokes.push_back(direction); });
  // The first word is the longer side of the stroke, the second the shorter one. A shorter side of
  // zero counts as right or up, so (0, 50) is up and right, and (-50, 0) left and up.
  const std::pair<Vector2, Type> cases[] = {
      {{0, 50}, Type::上右},  {{-10, 50}, Type::上左}, {{50, 0}, Type::右上},  {{50, -9}, Type::右下},
      {{-50, 0}, Type::左上}, {{-50, -9}, Type::左下}, {{0, -50}, Type::下右}, {{-9, -50}, Type::下左}};
  for (const auto& [way, direction] : cases) {
    strokes.clear();
    // The finger goes on to three times the way, yet the stroke is reported only once. Nothing
    // lies under it; the event listens to the whole screen.
    Drag({{600, 300}, Vector2{600, 300} + way * 0.5f, Vector2{600, 300} + way, Vector2{600, 300} + way * 3});
    EXPECT_THAT(strokes, ElementsAre(direction));
  }
  strokes.clear();
  Drag({{600, 300}, {650, 350}});
  EXPECT_THAT(strokes, ElementsAre()) << "diagonal";
  // From now on one touch can make several strokes, each measured from where the last one ended:
  // (50, 0), then (0, 50).
  event->SetContinue();
  Drag({{600, 300}, {650, 300}, {650, 350}});
  EXPECT_THAT(strokes, ElementsAre(Type::右上, Type::上右));
}

TEST_F(Fingers, TurnWheels) {
  Ref<SceneObject> wheel = AddBall({600, 300, 0}, 200);
  std::vector<float> steps;
  const Ref<TurnEvent> turn =
      Gestures::OnTurn(wheel, camera, nullptr, [&](float angle) { steps.push_back(std::round(angle)); }, Note("end"));
  // A point 80 units from the middle of the wheel, inside its radius of 100.
  const auto at = [](float degrees) {
    const float radians = degrees * 0.017453292f;
    return Vector2{600 + 80 * std::cos(radians), 300 + 80 * std::sin(radians)};
  };
  const auto angle = [&] { return wheel->GetTransform()->EulerAngles().z; };
  // The 30 degrees from 60 to 90 are dropped, but the finger's angle is still followed, so the way
  // back counts from 90: 70 - 90 = -20, and 360 - 20 = 340.
  Drag({at(60), at(90), at(70)});
  EXPECT_THAT(steps, ElementsAre(-20)) << "it turns clockwise only";
  EXPECT_NEAR(angle(), 340, 0.1f);
  // With no fixed direction and the sense reversed, 30 degrees forward turn the wheel back, from
  // 340 to 310.
  turn->SetTurnDirection(TurnEvent::TurnDirectionType::无方向)->DirectionRectify();
  Drag({at(60), at(90)});
  EXPECT_NEAR(angle(), 310, 0.1f);
  Drag({{600, 300}, {600, 340}});
  EXPECT_NEAR(angle(), 310, 0.1f) << "in the middle, a finger is at no angle";
  // The wheel now turns on after the lift with shrinking steps. The 60 frames let them run out,
  // after which the angle must not change at all.
  turn->SetContinue();
  steps.clear();
  Drag({at(60), at(80)});
  Frames(60);
  ASSERT_GT(steps.size(), 4u);
  EXPECT_THAT(std::vector(steps.begin(), steps.begin() + 3), ElementsAre(20, 18, 16));
  EXPECT_LE(steps.back(), 1);
  const float still = angle();
  Frames(5);
  EXPECT_EQ(angle(), still);
}

TEST_F(Fingers, SpinGlobes) {
  Ref<SceneObject> globe = AddBall({600, 300, 0}, 200);
  Vector3 turned;
  Gestures::OnRotate360(globe, 6, Rotate360::RotateDirection::左右, [&](const Vector3& turn) { turned += turn; });
  Press({600, 300});
  Move({620, 340});
  // Only the sideways part of (20, 40) counts for this direction: 20 pixels give 6 degrees, 0.3
  // for each.
  ExpectNear(turned, {0, -6, 0});
  ExpectNear(globe->GetTransform()->Forward(), Quaternion::Euler(0, -6, 0) * Vector3{0, 0, 1});
  Move({720, 340});
  Lift();
  const float released = turned.y;
  Frames(5);
  EXPECT_LT(turned.y, released - 50) << "it spins on";
  // Long enough for the spin to run out, so that `slow` is a steady value to compare with.
  Frames(2000);
  const float slow = turned.y;
  Frames(5);
  EXPECT_NEAR(turned.y, slow, 0.01f);

  Press({600, 300});
  // Moves without stepping a frame, so the move arrives together with the lift. Its 100 pixels are
  // worth 30 degrees, and the spin afterwards brings the sum below that.
  Hands::Move(0, {700, 300});
  Lift();
  EXPECT_LT(turned.y, slow - 30) << "the step of the release counts, too";
}

TEST_F(Fingers, LoseWhatIsSwitchedOffWhileTheyTurnIt) {
  Ref<SceneObject> wheel = AddBall({200, 300, 0}, 200);
  Ref<SceneObject> globe = AddBall({600, 300, 0}, 200);
  int steps = 0;
  Gestures::OnTurn(wheel, camera, nullptr, [&](float) { ++steps; }, nullptr);
  Gestures::OnRotate360(globe, 6, Rotate360::RotateDirection::左右, nullptr);
  for (const Ref<SceneObject>& object : {wheel, globe}) {
    // Finger 0 rests on an empty spot, so finger 1 holds the object when it is switched off. If
    // the object still waited for finger 1 afterwards, the drag with finger 0 below would do
    // nothing.
    Press({20, 20}, 0);
    Press({object->GetTransform()->Position().x, 350}, 1);
    object->SetActive(false);
    Lift(1);
    Lift(0);
    object->SetActive(true);
  }
  Drag({{200, 350}, {220, 350}});
  EXPECT_EQ(steps, 1) << "another finger can turn the wheel";
  ExpectNear(globe->GetTransform()->Forward(), {0, 0, 1});
}

TEST_F(Fingers, MoveKnobsAlongArcs) {
  Ref<UiTransform> points[3];
  const Vector2 places[] = {{500, 300}, {400, 400}, {300, 300}};  // the upper half of a circle
  for (size_t i = 0; i < 3; ++i) points[i] = AddWidget(places[i], 1)->GetTransform().As<UiTransform>();
  Ref<SceneObject> knob = AddWidget({500, 300});
  // The three points give a circle around (400, 300) with a radius of 100, and the knob runs from
  // the first point over the second to the third.
  const Ref<ArcEvent> arc = Gestures::OnArc(knob, points[0], points[1], points[2], nullptr);
  float progress = -1;
  arc->OnProgressUpdate([&](float now) { progress = now; })->SetProgress(0);
  const auto place = [&] { return knob->GetTransform()->Position(); };
  // The finger is 50 above the arc; the knob takes the point in the same direction from the
  // centre, halfway along.
  Drag({{500, 300}, {400, 450}});
  ExpectNear(place(), {400, 400, 0}, 0.1f);
  EXPECT_NEAR(progress, 0.5f, 1e-3f);
  // Clockwise only: from the top towards the left is the other way, so the knob stays.
  arc->SetDirection(ArcEvent::Direction::顺时针);
  Drag({{400, 400}, {300, 320}});
  ExpectNear(place(), {400, 400, 0}, 0.1f);
  arc->SetDirection(ArcEvent::Direction::无);
  // The last point lies below the end of the arc, so the knob stops at that end.
  Drag({{400, 400}, {320, 310}, {320, 200}});
  ExpectNear(place(), {300, 300, 0}, 0.1f);
  EXPECT_NEAR(progress, 1, 1e-3f);

  // Three points in a line give no circle. Init logs an error and keeps the former arc, which is
  // why half the way is still (400, 400).
  points[1]->SetAnchoredPosition({400, 300});
  arc->Init(points[0], points[1], points[2], nullptr);
  EXPECT_EQ(console.Take().size(), 1u);
  arc->SetProgress(0.5f);
  ExpectNear(place(), {400, 400, 0}, 0.1f);
}

TEST_F(Fingers, StayOnArcsThatCrossTheRight) {
  Ref<UiTransform> points[3];
  // The arc runs from 350 over 5 to 20 degrees, so its end is a smaller number than its start.
  for (size_t i = 0; const float angle : {350.f, 5.f, 20.f}) {
    points[i++] = AddWidget(ArcEvent::GetCirclePoint({400, 300}, 100, angle))->GetTransform().As<UiTransform>();
  }
  const Ref<ArcEvent> arc = Gestures::OnArc(AddWidget({}), points[0], points[1], points[2], nullptr);
  float now = 0;
  arc->OnAngleUpdate([&](float angle) { now = angle; });
  // Each value is a step from the current angle. From 350, the step 185 - 350 leads to 185, which
  // is 165 from both ends, and the one at 20 takes it. Then 20 - 5 = 15, and 15 - 20 = -5 is
  // reported as 355.
  for (const auto& [angle, expected] : {std::pair(200.f, 350.f), {185.f - 350, 20.f}, {-5.f, 15.f}, {-20.f, 355.f}}) {
    arc->UpdatePosition(angle);
    EXPECT_NEAR(now, expected, 0.01f);
  }
}

/// The world of `Fingers` is drawn into a picture, which a widget shows at half its size.
class PictureFingers : public Fingers {
 protected:
  PictureFingers() {
    camera->target = std::make_shared<RenderTexture>(1366, 768);
    picture->GetTransform().As<UiTransform>()->SetSizeDelta({683, 384});
  }
  Ref<UiTransform> Shown() { return picture->GetTransform().As<UiTransform>(); }
  // Halves a place in the world and adds the picture's lower left corner: 683 - 683 / 2 = 341.5
  // and 384 - 384 / 2 = 192. So (300, 300) is seen at (491.5, 342).
  static Vector2 Seen(const Vector2& world) { return world / 2 + Vector2{341.5f, 192}; }
  Ref<SceneObject> picture = AddWidget({683, 384});
};

TEST_F(PictureFingers, ReachWhatAPictureShows) {
  Ref<SceneObject> ball = AddBall({300, 300, 0});
  Gestures::OnVDown(ball, nullptr, Shown(), camera, Action<>(Note("down")));
  Gestures::OnVClick(ball, nullptr, Shown(), camera, Action<>(Note("click")));
  Drag({{300, 300}});
  EXPECT_THAT(log, ElementsAre()) << "it isn't seen there";
  // Where the finger wanders in between doesn't matter. A click needs the press and the lift on
  // the ball, and 305 is still within its radius of 20.
  Drag({Seen({300, 300}), {900, 500}, Seen({305, 300})});
  EXPECT_THAT(log, ElementsAre("down", "click"));
  Drag({Seen({300, 300}), {900, 500}});
  Drag({{900, 500}, Seen({300, 300})});
  EXPECT_THAT(log, ElementsAre("down", "click", "down"));

  // The same picture between two points, and then one without a size.
  log.clear();
  Ref<Transform> corners[2] = {SceneObject::Create("a")->GetTransform(), SceneObject::Create("b")->GetTransform()};
  corners[0]->SetPosition({0, 0, 0});
  // The points are opposite corners of a picture that now starts at the origin, so the ball at
  // (300, 300) is touched at (150, 150).
  corners[1]->SetPosition({683, 384, 0});
  Gestures::OnVDown(ball, nullptr, corners[0], corners[1], camera, Action<>(Note("down")));
  Drag({{150, 150}});
  EXPECT_THAT(log, ElementsAre("down"));
  // Both corners now have x = 0. A picture without width can't be mapped to the world, so the
  // press must be ignored.
  corners[1]->SetPosition({0, 384, 0});
  Drag({{150, 150}});
  EXPECT_THAT(log, ElementsAre("down"));
}

TEST_F(PictureFingers, NeedNoCameraForWidgets) {
  const auto other = SceneObject::Create("another camera")->AddComponent<Camera>();
  Ref<SceneObject> wheel = AddWidget({1000, 600}, 100);
  // `other` has a view of its own, but widgets on this canvas are placed in pixels, so it must not
  // shift the wheel's middle. A quarter turn clockwise gives 360 - 90 = 270.
  Gestures::OnTurn(wheel, other, nullptr, nullptr, nullptr);
  Drag({{1030, 600}, {1000, 570}});
  EXPECT_NEAR(wheel->GetTransform()->EulerAngles().z, 270, 0.1f);

  Ref<UiTransform> points[3];
  for (size_t i = 0; const Vector2 place : {Vector2{1100, 100}, {1000, 200}, {900, 100}})
    points[i++] = AddWidget(place, 1)->GetTransform().As<UiTransform>();
  Ref<SceneObject> knob = AddWidget({1100, 100});
  Gestures::OnArc(knob, points[0], points[1], points[2], other);
  Drag({{1100, 100}, {1000, 250}});
  ExpectNear(knob->GetTransform()->Position(), {1000, 200, 0}, 0.1f);

  Gestures::OnVDown(AddBall({300, 300, 0}), other, Shown(), camera, Action<>(Note("down")));
  Drag({Seen({300, 300})});
  EXPECT_THAT(log, ElementsAre("down"));
}

TEST_F(Fingers, TurnWhatTheirCameraSeesOfTheWorldBelowACanvas) {
  Frames();  // the canvas takes its place
  Ref<SceneObject> wheel = AddBall({600, 300, 0}, 100);
  wheel->SetParent(canvas->Owner(), true);
  // With the camera 100 further right, the wheel at 600 appears at 500. The drag goes a quarter
  // round that point, which only works out if the wheel is seen through the camera although its
  // parent is a canvas.
  camera->GetTransform()->Move({100, 0, 0});
  Gestures::OnTurn(wheel, camera, nullptr, nullptr, nullptr);
  Drag({{530, 300}, {500, 270}});
  EXPECT_NEAR(wheel->GetTransform()->EulerAngles().z, 270, 0.1f);
}

TEST_F(PictureFingers, DragWhatAPictureShows) {
  Ref<SceneObject> ball = AddBall({300, 300, 0});
  const Ref<VDragEvent> drag =
      Gestures::OnVDrag(ball, nullptr, Shown(), camera, Note("down"), Note("drag"), Note("end"));
  Drag({Seen({310, 300}), Seen({410, 350})});
  ExpectNear(ball->GetTransform()->Position(), {400, 350, 0}, 0.1f);
  EXPECT_THAT(log, ElementsAre("down", "drag", "end"));
  drag->SetAxisLimit(LimitShaft::X);
  Drag({Seen({400, 350}), Seen({500, 400})});
  ExpectNear(ball->GetTransform()->Position(), {400, 400, 0}, 0.1f);

  Ref<BoxCollider> box = SceneObject::Create("box")->AddComponent<BoxCollider>();
  // The box reaches to 400 + 50 = 450 in x and y. Its depth doesn't matter: the ball stays at z =
  // 0.
  box->GetTransform()->SetPosition({400, 400, 300});
  box->SetSize({100, 100, 100});
  drag->SetAxisLimit(LimitShaft::Null)->SetAreaLimit(box);
  Drag({Seen({400, 400}), Seen({700, 700})});
  ExpectNear(ball->GetTransform()->Position(), {450, 450, 0}, 1);

  log.clear();
  Press(Seen({450, 450}));
  Frame::Pause(true);
  Frame::Pause(false);
  EXPECT_THAT(log, ElementsAre("down", "end"));
}

}  // namespace
}  // namespace Engine
