/*
 * Checks that classes from C# code compiled at run time receive pointer events like native
 * components. The script is loaded into a Guest, its Play class hangs a Balloon on a picture, and
 * touches on the picture add words to a static string. Tests fetch that string through Play.Heard,
 * which also empties it, so each call returns only what came since the last.
 */
#include "engine/hot/guest.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"
#include "support/console_lines.h"

namespace Engine {
namespace {

// Balloon fulfils its interfaces in several ways, and all must be found: the click is inherited
// from Toy, "down" is implemented explicitly, "up" and "drag" are public methods. It writes "? "
// in place of "up " if the pressed object isn't its owner.
constexpr std::string_view kBalloon = R"(
using Engine;

class Toy : Component, IPointerClickReceiver {
  public static string heard = "";
  public virtual void OnPointerClick(PointerEventData data) => heard += "click ";
}
class Balloon : Toy, IPointerDownReceiver, IPointerUpReceiver, IDragReceiver {
  void IPointerDownReceiver.OnPointerDown(PointerEventData data) => heard += $"down {data.position.x} ";
  public void OnPointerUp(PointerEventData data) => heard += data.pointerPress == Owner ? "up " : "? ";
  public void OnDrag(PointerEventData data) => heard += "drag ";
  protected override void OnDestroy() => heard += $"pop {Name} {Owner.ChildCount} {this == null} ";
}
static class Play {
  static void Hang(SceneObject target) => target.AddComponent<Balloon>();
  static string Heard() {
    string heard = Toy.heard;
    Toy.heard = "";
    return heard.Trim();
  }
  static bool IsOneObject(SceneObject target) {
    var down = target.GetComponent<IPointerDownReceiver>();
    return down is Balloon && ReferenceEquals(down, target.GetComponent<Balloon>()) &&
           ReferenceEquals(down, target.GetComponents<IPointerClickReceiver>()[0]) &&
           target.GetComponent<IDropReceiver>() == null;
  }
}
)";

/// A picture that hears of touches through a component whose class is hot code.
class HotReceivers : public World {
 protected:
  HotReceivers() {
    Screen::SetSize(100, 60);
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    const Ref<SceneObject> canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>()->Owner();
    picture->SetParent(canvas, false);
    picture->AddComponent<Image>();
    // The guest and the picture are members with initializers, so both are ready before this body
    // runs.
    guest.Call("Play", "Hang", {picture});
  }
  Text Tap() {
    Hands::Touch(0, {50, 30});
    Hands::Lift(0);
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
    // After Dispose the guest can't be asked, so the answer is an empty text.
    return guest.IsDisposed() ? Text() : guest.Call("Play", "Heard").As<Text>();
  }

  Guest guest{CompileGuest(kBalloon)};
  Ref<SceneObject> picture = SceneObject::Create("Picture");
};

TEST_F(HotReceivers, HearOfTouches) {
  EXPECT_EQ(Tap(), "down 50 up click");
  Hands::Touch(0, {50, 30});
  Frame::Step(0.02f);
  // A move of 30 pixels makes this a drag, so no click follows the "up".
  Hands::Move(0, {80, 30});
  Frame::Step(0.02f);
  Hands::Lift(0);
  Frame::Step(0.02f);
  EXPECT_EQ(guest.Call("Play", "Heard").As<Text>(), "down 50 drag up");
}

// Script and native code must both get the very same object, whichever interface they ask for. An
// interface that Balloon lacks gives null, or an empty list.
TEST_F(HotReceivers, AreOneObjectWithTheComponent) {
  EXPECT_EQ(guest.Call("Play", "IsOneObject", {picture}), Value(true));
  const Ref<IPointerUpReceiver> receiver = picture->GetComponent<IPointerUpReceiver>();
  ASSERT_TRUE(receiver);
  EXPECT_EQ(receiver.As<Component>()->Owner(), picture);
  EXPECT_EQ(receiver.As<IDragReceiver>(), picture->GetComponent<IDragReceiver>());
  EXPECT_FALSE(receiver.As<IDropReceiver>());
  EXPECT_TRUE(picture->GetComponents<IScrollReceiver>().empty());
  EXPECT_EQ(receiver.As<Component>()->ToString(), "Picture (Balloon)");
}

TEST_F(HotReceivers, AreGoneWithTheComponentOrTheirDomain) {
  const Ref<IPointerUpReceiver> receiver = picture->GetComponent<IPointerUpReceiver>();
  // In OnDestroy `this == null` is already true, while Name and Owner still answer.
  DestroyNow(receiver.As<Component>());
  EXPECT_FALSE(receiver);
  EXPECT_EQ(Tap(), "pop Picture 0 True") << "its members work to the end";

  // This time the component is still on the picture when its domain goes. The console is caught
  // only afterwards, so a line in it would come from the tap.
  guest.Call("Play", "Hang", {picture});
  guest.Dispose();
  ConsoleLines console;
  Tap();
  EXPECT_EQ(console.Take(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
