/*
 * Puts simulated touches and mouse moves before the UI's event system and checks which widget
 * hears which pointer event, and in which order. Input given through Hands is acted on when a
 * frame is stepped, so the steps between the calls decide what falls into one frame. HeardEvents
 * writes down what reaches it and then runs a hook, through which a test can destroy, detach or
 * switch off things while events are still being sent. Where a whole record is compared, a
 * missing, doubled or late event fails just as a wrong one does.
 */
#include "engine/ui/event_system.h"

#include "engine/ui/controls.h"
#include "engine/ui/ui_event_bindings.h"
#include "engine/ui/ui_fixture.h"

namespace Engine {
namespace {

/// Writes down what it hears of pointers, and then does what a game might do.
class HeardEvents : public UiEventBindings {
 public:
  std::string heard;
  // Runs after the event is written down, so the event is on record even when the hook throws.
  std::function<void(std::string_view event)> then;

  void OnPointerDown(const PointerEventDataPtr& data) override { Hear("down", data); }
  void OnPointerUp(const PointerEventDataPtr& data) override { Hear("up", data); }
  void OnPointerClick(const PointerEventDataPtr& data) override { Hear("click", data); }
  void OnPointerEnter(const PointerEventDataPtr& data) override { Hear("enter", data); }
  void OnPointerExit(const PointerEventDataPtr& data) override { Hear("exit", data); }
  void OnBeginDrag(const PointerEventDataPtr& data) override { Hear("begin", data); }
  void OnEndDrag(const PointerEventDataPtr& data) override { Hear("end", data); }
  // Says yes though no bindings are set, so a finger that moves far enough gives "begin" and "end"
  // here. A plain UiEventBindings with only a click binding leaves the drag to what is around it.
  bool TakesDrags() const override { return true; }

 private:
  void Hear(std::string_view event, const PointerEventDataPtr& data) {
    // Finger 1 going down adds "down1 ", and the space behind it belongs in the expected texts
    // too. The mouse has the id -1.
    heard += fmt::format("{}{} ", event, data->pointerId);
    if (then) then(event);
  }
};

class Fingers : public Ui {
 protected:
  // The listener sits on the same object as the new widget, so the widget's rectangle is what a
  // finger has to hit.
  Ref<HeardEvents> AddHearing(const Rect& place, Ref<SceneObject> parent = nullptr) {
    return Add(place, parent)->Owner()->AddComponent<HeardEvents>();
  }
  static void Steps(int count) {
    for (int i = 0; i < count; ++i) Frame::Step(0.02f);
  }
};

// Finger 0 presses the bubble, and the bubble's hook upsets the scene in the middle of one event.
// Finger 1 presses a button that has no part in it and must still hear its whole sequence, whether
// the bubble is destroyed, detached or hidden, or its hook throws.
TEST_F(Fingers, LoseNothingByWhatHappensToOthers) {
  struct Case {
    std::string_view at;
    std::function<void(const Ref<SceneObject>&)> happens;
  };
  const Case cases[] = {
      {"enter", [](const auto& object) { Destroy(object); }},
      {"enter", [](const auto& object) { DestroyNow(object); }},
      {"enter", [](const auto& object) { object->SetParent(nullptr); }},
      {"enter", [](const auto&) { throw InvalidOperationException("burst"); }},
      {"down", [](const auto& object) { Destroy(object->Parent()); }},
      {"exit", [](const auto& object) { Destroy(object); }},
      {"up", [](const auto& object) { DestroyNow(object->Parent()); }},
      {"click", [](const auto& object) { object->Parent()->SetActive(false); }}};
  for (const auto& [at, happens] : cases) {
    const Ref<HeardEvents> panel = AddHearing({0, 0, 30, 60}), bubble = AddHearing({0, 0, 20, 20}, panel->Owner());
    const Ref<HeardEvents> button = AddHearing({50, 0, 20, 20});
    // The object is captured by value while the bubble is still there, because the hook may end
    // the bubble itself. A Ref to something destroyed counts as false, which keeps `happens` from
    // running on it.
    bubble->then = [&, object = bubble->Owner()](std::string_view event) {
      if (event == at && object) happens(object);
    };
    Hands::Touch(0, {10, 10});
    Hands::Touch(1, {60, 10});
    Steps(1);
    Hands::Lift(0);
    Hands::Lift(1);
    Steps(3);
    EXPECT_EQ(button->heard, "enter1 down1 up1 click1 exit1 ") << at;
    // The panel and the bubble are destroyed one by one, since a bubble that was detached no
    // longer goes with its panel. What a case has already destroyed is skipped.
    for (const Ref<HeardEvents>& each : {panel, bubble, button}) {
      if (each) Destroy(each->Owner());
    }
    Steps(1);
  }
}

// The panel hears "enter" only as the parent of the bubble that was hit. With the bubble gone, the
// event system can't find the panel through it any more, yet the panel must still hear "exit".
TEST_F(Fingers, LeaveWhatWasAboveADestroyedObject) {
  const Ref<HeardEvents> panel = AddHearing({0, 0, 30, 60}), bubble = AddHearing({0, 0, 20, 20}, panel->Owner());
  Hands::Touch(0, {10, 10});
  Steps(1);
  Destroy(bubble->Owner());
  Hands::Move(0, {80, 50});
  Steps(1);
  EXPECT_EQ(panel->heard, "enter0 exit0 ");
}

// A tap must not leave a mouse pointer over the button: the first record has no "enter-1". Later a
// touch elsewhere makes the mouse leave, although the mouse itself hasn't moved. Each
// std::exchange empties the record, so the next check sees new events only.
TEST_F(Fingers, LeaveNoMouseBehind) {
  const Ref<HeardEvents> button = AddHearing({0, 0, 20, 20});
  Tap({10, 10});
  EXPECT_EQ(std::exchange(button->heard, ""), "enter0 down0 up0 click0 exit0 ");
  Hands::MoveMouse({11, 10});
  Steps(1);
  EXPECT_EQ(std::exchange(button->heard, ""), "enter-1 ");
  Hands::Touch(0, {80, 50});
  Steps(1);
  EXPECT_EQ(button->heard, "exit-1 ");
}

TEST_F(Fingers, AreOverTheUiOrNot) {
  const auto isOver = [] { return EventSystem::Current()->IsPointerOverUi(); };
  std::string seen;
  // Each round gives three signs. At 10 the finger hits the button: "##." for the press, the
  // release and the frame after. At 80 it misses: "...". Together that is "##." "..." "..." "##.".
  for (const float x : {10, 80, 80, 10}) {
    const Ref<HeardEvents> button = AddHearing({0, 0, 20, 20});
    button->then = [&](std::string_view event) {
      if (event == "click") DestroyNow(button->Owner());
    };
    // Touch and lift come before any step, and still the press and the release are seen in two
    // frames.
    Hands::Touch(0, {x, 10});
    Hands::Lift(0);
    for (int i = 0; i < 3; ++i) {
      Steps(1);
      seen += isOver() ? '#' : '.';
    }
  }
  EXPECT_EQ(seen, "##.......##.") << "at the press and at the release, though that ends the button";
}

// Switching off has to finish a press and a drag at once: no frame is stepped before the first
// check. The list hears "up", "end" and "exit" but no click, as the finger was never lifted.
TEST_F(Fingers, EndWhatTheyDidWhenEventsAreSwitchedOff) {
  const Ref<HeardEvents> list = AddHearing({0, 0, 100, 60});
  const Ref<EventSystem> events = EventSystem::Current();
  Hands::Touch(0, {10, 10});
  Steps(1);
  Hands::Move(0, {60, 10});
  Steps(1);
  events->SetEnabled(false);
  EXPECT_EQ(std::exchange(list->heard, ""), "enter0 down0 begin0 up0 end0 exit0 ");
  Steps(1);
  events->SetEnabled(true);
  // These 50 pixels would be enough for a drag if the finger still counted as pressing.
  Hands::Move(0, {10, 10});
  Steps(1);
  Hands::Lift(0);
  Steps(1);
  EXPECT_EQ(list->heard, "enter0 exit0 ") << "without a press there is no drag and no click";
}

TEST_F(Fingers, FollowTheNextEventSystemOnceTheFirstIsDestroyed) {
  const Ref<EventSystem> next = SceneObject::Create("Next")->AddComponent<EventSystem>();
  Destroy(EventSystem::Current());
  EXPECT_EQ(EventSystem::Current(), next);
}

// An image that is itself the click receiver. Its method stays empty, because only being a
// receiver matters for the warning.
class Clicked : public Image, public IPointerClickReceiver {
 public:
  void OnPointerClick(const PointerEventDataPtr&) override {}
};

// The warning needs two things together: no EventSystem at all, and a touch that lands on a
// receiver. A disabled system keeps it quiet, and so does a touch at 60, which hits nothing.
TEST_F(Fingers, AreToldWhyNothingHearsThem) {
  Add<Clicked>({0, 0, 20, 20});
  const Ref<EventSystem> events = EventSystem::Current();
  events->SetEnabled(false);
  Tap({10, 10});
  EXPECT_THAT(console.Take(), testing::IsEmpty()) << "a game may switch the events off";
  DestroyNow(events->Owner());
  Tap({60, 10});
  EXPECT_THAT(console.Take(), testing::IsEmpty()) << "a game may look for touches by itself";
  Tap({10, 10});
  EXPECT_THAT(console.Take(),
              ElementsAre("Warning: 'Widget' doesn't hear that it is touched, because there is no EventSystem."));
}

// Switching off sends "up", and the hook switches on again while the first call is still at work.
// The tap afterwards must give one full sequence, with nothing left over from the broken press.
TEST_F(Fingers, GoOnWhenTheEndOfAPressSwitchesEventsOnAgain) {
  const Ref<HeardEvents> button = AddHearing({0, 0, 20, 20});
  const Ref<EventSystem> events = EventSystem::Current();
  button->then = [&](std::string_view event) {
    if (event == "up") events->SetEnabled(true);
  };
  Hands::Touch(0, {10, 10});
  Steps(1);
  events->SetEnabled(false);
  Hands::Lift(0);
  Steps(2);
  button->heard.clear();
  Tap({10, 10});
  EXPECT_EQ(button->heard, "enter0 down0 up0 click0 exit0 ");
}

// Both fingers are lifted in one frame, and the first click switches the events off. The second
// finger's press is then ended without a click, and switching on again must not bring that click
// later.
TEST_F(Fingers, PressNothingMoreOnceOneHasSwitchedEventsOff) {
  const Ref<HeardEvents> first = AddHearing({0, 0, 20, 20}), second = AddHearing({50, 0, 20, 20});
  const Ref<EventSystem> events = EventSystem::Current();
  first->then = [&](std::string_view event) {
    if (event == "click") events->SetEnabled(false);
  };
  for (const int finger : {0, 1}) Hands::Touch(finger, {finger * 50.f + 10, 10});
  Steps(1);
  for (const int finger : {0, 1}) Hands::Lift(finger);
  Steps(1);
  events->SetEnabled(true);  // in the same frame
  Steps(1);
  EXPECT_EQ(first->heard, "enter0 down0 up0 click0 exit0 ");
  EXPECT_EQ(second->heard, "enter1 down1 up1 exit1 ");
}

/// Hears only of the ends of a press.
class Star : public Component, public IPointerUpReceiver, public IPointerClickReceiver {
 public:
  std::string heard;
  void OnPointerUp(const PointerEventDataPtr&) override { heard += "up "; }
  void OnPointerClick(const PointerEventDataPtr&) override { heard += "click "; }
};

// The star has no receiver for "down", so the page around it hears that. Both hear "up", but the
// click goes to the star alone.
TEST_F(Fingers, ClickWhatLiesOnAPageThatHearsOfPresses) {
  const Ref<HeardEvents> page = AddHearing({0, 0, 100, 60});
  const Ref<Star> star = Add({0, 0, 20, 20}, page->Owner())->Owner()->AddComponent<Star>();
  Tap({10, 10});
  EXPECT_EQ(star->heard, "up click ");
  EXPECT_EQ(page->heard, "enter0 down0 up0 exit0 ");
}

TEST_F(Fingers, DragAListByRowsThatOnlyWaitForTaps) {
  const Ref<HeardEvents> list = AddHearing({0, 0, 100, 60});
  const Ref<UiEventBindings> row = Add({0, 0, 100, 20}, list->Owner())->Owner()->AddComponent<UiEventBindings>();
  std::string heard;
  // The bindings add up: the row has only a click in the first round, and a click and a drag in
  // the second. So the list gets the drag first and loses it to the row afterwards.
  for (const UiEvent event : {UiEvent::PointerClick, UiEvent::Drag}) {
    const auto binding = std::make_shared<UiEventBinding>();
    binding->event = event;
    row->bindings.push_back(binding);
    Hands::Touch(0, {10, 10});
    Steps(1);
    Hands::Move(0, {60, 10});
    Steps(1);
    Hands::Lift(0);
    Steps(1);
    heard += std::exchange(list->heard, "") + "| ";
  }
  EXPECT_EQ(heard, "enter0 begin0 end0 exit0 | enter0 exit0 | ");
}

/// Follows the finger.
class Card : public Component, public IDragReceiver, public IDropReceiver {
 public:
  int drops = 0;
  void OnDrag(const PointerEventDataPtr& data) override {
    const Ref<UiTransform> place = GetTransform().As<UiTransform>();
    place->SetAnchoredPosition(place->AnchoredPosition() + data->delta);
  }
  void OnDrop(const PointerEventDataPtr&) override { ++drops; }
};

// The card follows the finger and ends up covering the other one, so it is itself under the finger
// at the release. Although it receives drops too, it must not be dropped on itself.
TEST_F(Fingers, DropACardOnWhatLiesBelowIt) {
  const Ref<Card> other = Add({60, 0, 20, 20})->Owner()->AddComponent<Card>();
  const Ref<Card> card = Add({0, 0, 20, 20})->Owner()->AddComponent<Card>();
  Hands::Touch(0, {10, 10});
  Steps(1);
  Hands::Move(0, {70, 10});
  Steps(1);
  Hands::Lift(0);
  Steps(1);
  EXPECT_EQ(std::pair(card->drops, other->drops), std::pair(0, 1));
}

TEST_F(Fingers, MayWobbleMoreOnLargeScreens) {
  const Ref<HeardEvents> list = AddHearing({0, 0, 2000, 1000});
  // Tells whether a finger that moves `way` pixels begins a drag. It lifts the finger and empties
  // the record at the end, so calls don't affect each other. The limit lies between 14 and 16 at a
  // width of 1366, and between 28 and 32 at twice that width.
  const auto begins = [&](int32_t width, float way) {
    Screen::SetSize(width, width / 2);
    Hands::Touch(0, {10, 10});
    Steps(1);
    Hands::Move(0, {10 + way, 10});
    Steps(1);
    Hands::Lift(0);
    Steps(2);
    return std::exchange(list->heard, "").find("begin") != std::string::npos;
  };
  EXPECT_FALSE(begins(1366, 14));
  EXPECT_TRUE(begins(1366, 16));
  EXPECT_FALSE(begins(2732, 28));
  EXPECT_TRUE(begins(2732, 32));
}

}  // namespace
}  // namespace Engine
