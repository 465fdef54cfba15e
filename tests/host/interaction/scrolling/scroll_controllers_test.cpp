/*
 * Plays fingers on scroll panels and checks how far the content moves, where it comes to rest and
 * which item gets selected. A test opens a panel with a chosen set of controllers, feeds it
 * presses, moves and lifts, and lets frames pass between them. Dragging, gliding, springing back
 * and page turning are separate controllers that act on the same scroll value, and several tests
 * check that a controller leaves the panel's manager when its work is done. The last tests cover
 * selection by tap, by sideways pull and by a selector of the game's own.
 */
#include "host/interaction/scrolling/scroll_controllers.h"

#include "host/interaction/scrolling/scroll_fixture.h"

namespace Lumora::Nimbra::Interaction {
namespace {

constexpr const char* kDrag = R"({"type": "Lumora.Nimbra.Interaction.ScrollPanelMouseController"})";
constexpr const char* kAll = R"({"type": "Lumora.Nimbra.Interaction.ScrollPanelMouseController"},
  {"type": "Lumora.Nimbra.Interaction.ScrollPanelGlideController"}, {"type": "Lumora.Nimbra.Interaction.ScrollPanelElasticBackController"})";

/// An item that hears of its presses, so that the panel doesn't.
class Row : public Component, public IPointerDownReceiver, public IPointerUpReceiver, public IPointerClickReceiver {
 public:
  // Shared by all rows and never set back, so the one test that uses it counts on from 0 through
  // its rounds.
  inline static int clicks = 0;
  void OnPointerDown(const PointerEventDataPtr&) override {}
  void OnPointerUp(const PointerEventDataPtr&) override {}
  void OnPointerClick(const PointerEventDataPtr&) override { ++clicks; }
};

/// The panel lies from (100, 100) to (200, 100 + its size), or the other way round when it is horizontal.
class ScrollControllers : public ScrollFixture {
 protected:
  // Hides Engine::Value inside the tests, which is why they spell that one out in full.
  float Value() const { return panel->CurrentScrollVal(); }
  // The finger goes twice the given way, but the first step just settles the direction and moves
  // nothing. DragTo(0, 40) so ends with the finger 80 further and the content at 40.
  void DragTo(float x, float y) { Drag({{150, 150}, {150 + x, 150 + y}, {150 + x * 2, 150 + y * 2}}); }
};

TEST_F(ScrollControllers, ContentFollowsAFingerAlongItsWay) {
  struct Case {
    const char* mode;
    float x, y, expected;
  };
  // A drag has to go more along the panel than across it. An even diagonal such as {20, 20} moves
  // nothing in either mode.
  for (const Case& of :
       {Case{"Vertical", 10, 40, 40},
        {"Vertical", 40, 10, 0},
        {"Vertical", 20, 20, 0},
        {"Horizontal", -40, 10, -40},
        {"Horizontal", 10, 40, 0},
        {"Horizontal", -20, 20, 0}}) {
    SCOPED_TRACE(fmt::format("{} {} {}", of.mode, of.x, of.y));
    Open(500, fmt::format(R"("scrollMode": "{}")", of.mode), kDrag);
    DragTo(of.x, of.y);
    EXPECT_FLOAT_EQ(Value(), of.expected);
    Lift();
    EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 0);
    // The next round opens its panel in the same place, so this one must be gone before then.
    DestroyNow(panel->Owner());
  }
}

TEST_F(ScrollControllers, ADragAcrossAListMovesTheOneAroundIt) {
  const Ref<ScrollPanel> shop = Open(500, R"("scrollMode": "Vertical")", kAll);
  shop->Owner()->SetName("Shop");
  const Ref<ScrollPanel> shelf = Open(500, R"("scrollMode": "Horizontal")", kAll);
  shelf->Owner()->SetParent(shop->Owner());
  const auto values = [&] { return std::pair(shop->CurrentScrollVal(), shelf->CurrentScrollVal()); };
  // The finger lies on the shelf, which has no use for a vertical drag and leaves it to the shop
  // around it.
  DragTo(0, 40);
  EXPECT_EQ(values(), std::pair(40.f, 0.f));
  Lift();
  Wait(0.3f);
  EXPECT_GT(shop->CurrentScrollVal(), 45) << "and it glides on";
  Drag({{150, 150}});
  const float held = shop->CurrentScrollVal();
  Wait(0.3f);
  EXPECT_EQ(shop->CurrentScrollVal(), held) << "a finger on the inner list holds it";
  Lift();
  // Lets the glide run out, so that the shop is at rest when its value is noted for the comparison
  // below.
  Wait(3);
  const float before = shop->CurrentScrollVal();
  DragTo(-40, 0);
  EXPECT_EQ(values(), std::pair(before, -40.f));
}

TEST_F(ScrollControllers, ContentStaysUnderTheFingerOnAScaledCanvas) {
  SceneObject::Find("Canvas")->GetComponent<Canvas>()->SetScaleFactor(2);
  Open(500, R"("scrollMode": "Vertical")", kDrag);
  // The step that counts is 480 - 420 = 60 pixels, which are 30 units at a scale of 2.
  Drag({{250, 400}, {250, 420}, {250, 480}});
  EXPECT_FLOAT_EQ(Value(), 30);
}

TEST_F(ScrollControllers, OnlyTheFirstFingerDrags) {
  Open(500, R"("scrollMode": "Vertical")", kAll);
  DragTo(0, 40);
  Drag({{150, 500}, {150, 520}, {150, 400}}, 1);
  EXPECT_FLOAT_EQ(Value(), 40);
  Lift(1);
  // The first finger was left at 230. Its 20 more pixels still count after the other finger has
  // come and gone: 40 + 20 = 60.
  Hands::Move(0, {150, 250});
  Frame::Step(0.02f);
  EXPECT_FLOAT_EQ(Value(), 60);
}

TEST_F(ScrollControllers, TheEndsResistAndStop) {
  Open(500, R"("scrollMode": "Vertical")", kDrag);
  Drag({{150, 550}, {150, 530}, {150, 480}});
  EXPECT_FLOAT_EQ(Value(), -50);
  // Resistance depends on where the content is before the step. The 50 above started at the bound
  // and went through in full; from -50 a step of 10 yields just 10 * (1 - 0.7071) = 2.93.
  Hands::Move(0, {150, 470});
  Frame::Step(0.02f);
  EXPECT_NEAR(Value(), -50 - 10 * (1 - std::sqrt(0.5f)), 1e-3f) << "at half of the elastic range";
  Hands::Move(0, {150, 110});
  Frame::Step(0.02f);
  Hands::Move(0, {150, 0});
  Frame::Step(0.02f);
  EXPECT_FLOAT_EQ(Value(), -100);
}

TEST_F(ScrollControllers, AFastStepGoesItsWholeWay) {
  Open(500, R"("scrollMode": "Vertical")", kDrag, 20);
  MoveTo(750);
  // 230 - 530 = -300 in a single frame, and 750 - 300 = 450: a long step isn't cut short.
  Drag({{150, 550}, {150, 530}, {150, 230}});
  EXPECT_FLOAT_EQ(Value(), 450);
  // With no elastic range the bound is hard: 100 - 230 would be -130, and the content stops at 0.
  panel->SetElasticRange(0);
  MoveTo(100);
  Hands::Move(0, {150, 0});
  Frame::Step(0.02f);
  EXPECT_FLOAT_EQ(Value(), 0);
}

TEST_F(ScrollControllers, WhatWasPulledTooFarComesBack) {
  Open(500, R"("scrollMode": "Vertical")", R"({"type": "Lumora.Nimbra.Interaction.ScrollPanelElasticBackController"})");
  // The bound is at 500, so the content is 50 too far: it goes back by 10 in the first frame and
  // by 40 / 5 = 8 in the next. Such steps alone never arrive, so the controller ends once it is
  // close enough.
  MoveTo(550);
  EXPECT_FLOAT_EQ(Value(), 540) << "a fifth of it in every frame";
  Frame::Step(0.02f);
  EXPECT_FLOAT_EQ(Value(), 532);
  Wait(2);
  EXPECT_NEAR(Value(), 500, 0.011f);
  EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 0);
}

TEST_F(ScrollControllers, AFlingGlidesToAnItem) {
  Open(500, R"("scrollMode": "Vertical", "doSnapPosition": true)", kAll, 100);
  Drag({{150, 150}, {150, 170}, {150, 200}, {150, 230}, {150, 260}});
  const float atRelease = Value();
  Lift();
  Wait(0.2f);
  EXPECT_GT(Value(), atRelease);
  EXPECT_NE(std::fmod(Value(), 100), 0);
  const float held = Value();
  Hands::Touch(0, {150, 300});
  Frame::Step(0.02f);
  const float atPress = Value();
  Wait(0.5f);
  EXPECT_EQ(Value(), atPress) << "a finger holds it";
  EXPECT_NEAR(atPress, held, 20);
  // The finger didn't move, so it adds no speed of its own. The glide it had stopped goes on to
  // the next resting place, a multiple of 100.
  Lift();
  Wait(3);
  EXPECT_GT(Value(), atPress);
  EXPECT_EQ(std::fmod(Value(), 100), 0);
  EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 0);
}

TEST_F(ScrollControllers, AFlingCountsTheStepOfItsRelease) {
  Open(600, R"("scrollMode": "Vertical")", kAll, 100);
  Drag({{150, 150}, {150, 170}, {150, 200}, {150, 230}});
  // No frame passes between this move and the lift, and yet the step must count: 260 - 170 = 90
  // dragged, before the glide adds its 305.
  Hands::Move(0, {150, 260});
  Lift();
  Wait(2);
  EXPECT_NEAR(Value(), 90 + 305, 1);
}

TEST_F(ScrollControllers, WhoStopsAGlideClicksNoItem) {
  Open(500, R"("scrollMode": "Vertical")", kAll, 100);
  Ask("Listen", {panel});
  const auto glider = panel->Owner()->GetComponent<ScrollPanelGlideController>();
  // Presses reach the panel itself in the first round and the rows in the second. Stopping a glide
  // has to suppress the click in both.
  for (const bool itemsHear : {false, true}) {
    SCOPED_TRACE(itemsHear);
    for (size_t i = 0; itemsHear && i < 6; ++i) ItemAt(i)->Owner()->AddComponent<Row>();
    // A press during the long glide just stops it. With 20 units the content hardly moves any
    // more, so the press counts as a click. In both cases the rest of the glide follows after the
    // lift.
    for (const float way : {1000.f, 20.f}) {  // the second glide has nearly ended
      glider->Glide(ScrollPanel::CoordType::UI, way, 2);
      Wait(0.1f);
      Drag({{150, 300}});
      const float held = Value();
      Wait(0.3f);
      EXPECT_EQ(Value(), held);
      Lift();
      Wait(2);
      EXPECT_GT(Value(), held);
      const bool isClicked = way < 100;
      if (itemsHear) EXPECT_EQ(Row::clicks, isClicked);
      else EXPECT_EQ(Ask("Selected") != Engine::Value(""), isClicked);
    }
  }
}

TEST_F(ScrollControllers, AFlingOfFullSpeedGoesItsWay) {
  Open(600, R"("scrollMode": "Vertical")", kAll, 100);
  const auto glider = panel->Owner()->GetComponent<ScrollPanelGlideController>();
  glider->Glide(1, 1);
  Wait(2.45f);
  EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 1) << "it takes 2.52 seconds";
  Wait(0.2f);
  EXPECT_NEAR(Value(), 800, 1e-2f);
  EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 0);
  // The goal lies beyond the start of the content, so the elastic controller has to finish the way
  // back to 0.
  glider->GlideTo(ScrollPanel::CoordType::UI, -500, 1);
  Wait(2);
  EXPECT_NEAR(Value(), 0, 0.011f) << "it ends at the bound, and the content comes back";
  glider->GlideTo(ScrollPanel::CoordType::UI, 500, 0);
  Frame::Step(0.02f);
  EXPECT_EQ(Value(), 500) << "it takes no time";
}

TEST_F(ScrollControllers, PagesTurn) {
  Open(
      600, R"("scrollMode": "Vertical")", R"({"type": "Lumora.Nimbra.Interaction.ScrollPanelPageFlipController"})", 20);
  const auto pages = panel->Owner()->GetComponent<ScrollPanelPageFlipController>();
  pages->Move(1);
  Wait(1.1f);
  EXPECT_NEAR(Value(), 600, 1e-2f);
  pages->Move(0);
  // The call with 0 before this one turns nothing. This one goes back by 200 and not by a page of
  // 600, which leads from 600 to 400.
  pages->Move(-1, 2, 9);
  Wait(1.1f);
  EXPECT_NEAR(Value(), 400, 1e-2f);
  // Runs 1000 forward, to 1400, and then returns to where it started.
  pages->ShowOffDefault();
  Wait(0.6f);
  EXPECT_NEAR(Value(), 1400, 1e-2f);
  Wait(1.6f);
  EXPECT_NEAR(Value(), 400, 1e-2f);
}

TEST_F(ScrollControllers, ADragEndsWithItsController) {
  Open(500, R"("scrollMode": "Vertical")", kAll);
  DragTo(0, 40);
  // The panel goes away under the finger and must drop the drag at once, as the lift comes while
  // it is off. The next drag then adds its 40 to the 40 that were kept.
  panel->Owner()->SetActive(false);
  EXPECT_EQ(panel->ScrollManager->CurrentControllerCount(), 0);
  Lift();
  panel->Owner()->SetActive(true);
  DragTo(0, 40);
  EXPECT_FLOAT_EQ(Value(), 80);
}

TEST_F(ScrollControllers, ADragEndsWhenEventsAreSwitchedOff) {
  Open(500, R"("scrollMode": "Vertical")", kAll);
  DragTo(0, 40);
  const Ref<EventSystem> events = EventSystem::Current();
  events->SetEnabled(false);
  // A finger that is down holds a glide, as shown above. Reaching 200 proves that the drag ended
  // with the events, although the finger wasn't lifted yet.
  panel->Owner()->GetComponent<ScrollPanelGlideController>()->GlideTo(ScrollPanel::CoordType::UI, 200, 0);
  Wait(0.1f);
  EXPECT_FLOAT_EQ(Value(), 200);
  events->SetEnabled(true);
  Lift();
  // Just the last step counts: 465 - 480 = -15, and 200 - 15 = 185. Measured from the first
  // finger's last place at 230 it would have been far more.
  Drag({{150, 500}, {150, 480}, {150, 465}});
  EXPECT_FLOAT_EQ(Value(), 185) << "the way from the first finger to this one doesn't count";
}

TEST_F(ScrollControllers, ATapSelectsAnItem) {
  Open(500, R"("scrollMode": "Vertical")", kDrag);
  Ask("Listen", {panel});
  Drag({{150, 450}});  // the title of the second item
  Lift();
  // 6 pixels are one too many for a tap, so the selection stays as it was.
  Drag({{150, 350}, {156, 350}});
  Lift();
  EXPECT_EQ(Ask("Selected"), Engine::Value("1")) << "5 pixels are allowed";
  // Both the item and its child change layers, since a ray could otherwise still hit the child.
  ItemAt(2)->Owner()->layer = ItemAt(2)->GetChild(0)->Owner()->layer = 2;
  Drag({{150, 350}});
  Lift();
  EXPECT_EQ(Ask("Selected"), Engine::Value("1")) << "ray casts pass over that layer";
  // Both fingers are down before either lifts, so the pressed item has to be remembered for each
  // finger by itself.
  Drag({{150, 450}}, 0);
  Drag({{150, 250}}, 1);
  Lift(0);
  Lift(1);
  EXPECT_EQ(Ask("Selected"), Engine::Value("1 1 3")) << "each finger taps its own item";
}

TEST_F(ScrollControllers, PullingSidewaysSelectsAnItem) {
  Open(500, R"("scrollMode": "Vertical", "itemSelectionMode": "Drag")", kDrag);
  Ask("Listen", {panel});
  // The pull of {3, 40} runs along the list and selects nothing; the other two select the item
  // under the finger. An even diagonal counts as sideways here.
  for (const Vector2 way : {Vector2{40, 3}, {3, 40}, {20, 20}}) {
    Drag({{150, 350}, Vector2{150, 350} + way});
    Lift();
  }
  EXPECT_EQ(Ask("Selected"), Engine::Value("2 2"));
  // A press without a pull selects nothing in this mode, but it does find an item. The next press
  // hits none, and its pull must not fall back on that item.
  Drag({{150, 350}});
  Lift();
  ItemAt(2)->Owner()->layer = ItemAt(2)->GetChild(0)->Owner()->layer = 2;
  Drag({{150, 350}, {190, 350}});
  Lift();
  EXPECT_EQ(Ask("Selected"), Engine::Value("2 2")) << "the item of an earlier press is forgotten";
}

TEST_F(ScrollControllers, AGameBringsItsOwn) {
  Open(500, R"("scrollMode": "Vertical")", R"({"type": "Lumora.Nimbra.Interaction.CustomControllerBase"})");
  Ask("Listen", {panel});
  // Replaces the panel's selector while the panel is open; the mode reads as Custom from then on.
  Ask("UseOwnSelector", {panel});
  EXPECT_EQ(panel->ItemSelectionModeValue(), ScrollPanel::ItemSelectionMode::Custom);
  Drag({{150, 450}});
  Lift();
  EXPECT_EQ(Ask("Selected"), Engine::Value("1")) << "once, since the other selector is gone";
  Ask("PushOn", {panel});
  Wait(0.02f);
  EXPECT_EQ(Value(), 5);
}

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
