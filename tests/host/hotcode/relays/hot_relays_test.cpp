#include <gmock/gmock.h>

#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/ui/pointer_events.h"
#include "host/hotcode/designer_data/s_entity_ref.h"
#include "host/hotcode/domains/interpreter_shells.h"
#include "host/hotcode/domains/s_object_adaptor.h"
#include "support/console_lines.h"
#include "support/no_assets.h"

/// Scene objects as hot code reaches them, which stands on none of them itself.
namespace Brannock {
namespace {

using namespace Engine;
using testing::IsEmpty;

constexpr const char* kGame = R"(
using System;
using System.Linq;
using Brannock;
using Engine;

delegate void Moved(AxisEventData data);

class Lamp : ISObject {
  readonly SceneObject _place;
  public int watts;
  public bool Destroyed { get; private set; }

  public Lamp(SceneObject place) {
    _place = place;
    SECSDataItem data = place.GetComponent<SECSData>().GetData(GetType().FullName, null);
    data.CheckFieldNames(GetType().GetFields().Select(field => field.Name).ToList());
    watts = (int)data.FieldCache["watts"];
    var colors = (Color[])data.FieldCache["colors"];
    var stand = (SceneObject)data.FieldCache["stand"];
    Console.Write(watts + " " + colors[1].g + " " + stand.Name + "; ");

    place.AddComponent<SEntityRef>().__SetInstance__(this);
    place.HandleUpdateEvent(Flicker);
    place.HandleOnDestroyEvent(() => Console.Write("dark; "));
    place.HandleApplicationPauseEvent(paused => Console.Write((bool)paused ? "sleep; " : "wake; "));
    place.HandleUIEvent(new UIEventHandleData(UIEventName.PointerClick, (PointerEventData e) => Switch(e.pointerId)));
    place.HandleUIEvent(new UIEventHandleData(UIEventName.Move, (AxisEventData e) => Console.Write(e.moveDirection + "; ")));
    place.HandleUIEvent(new UIEventHandleData(UIEventName.Move, new Moved(e => Console.Write("moved; "))));
  }
  void Flicker() => Console.Write("flicker; ");
  void Switch(int finger) {
    Console.Write("click " + finger + "; ");
    _place.UnHandleUpdateEvent(Flicker);
  }
  public void Dispose() {
    Destroyed = true;
    Console.Write("disposed; ");
  }
}
class Torch : ISObject {
  public bool Destroyed => false;
  public void Dispose() => Console.Write("torch out; ");
}
static class Game {
  static Lamp lamp;
  static void Start() {
    SceneObject missing = null;
    missing.HandleUpdateEvent(() => {});
    missing.UnHandleUpdateEvent(() => {});
    missing.UnHandleAllMonoEvents();
    Light();
  }
  static void Light() => lamp = new Lamp(HalvObjectRegistry.GetByName(HalvObjectRegistry.GetByID("room"), new[] { "lamp" }));
})";

constexpr std::string_view kRoom = R"({"objects": [
  {"name": "Room", "components": [{"type": "Brannock.RegisterObject", "id": "room"}], "children": [
    {"name": "Ceiling", "children": [{"name": "Lamp 2", "components": [
      {"type": "Brannock.RegisterObject", "name": "lamp"},
      {"type": "Brannock.SECSData", "entries": [{"typeName": "Lamp", "fields": [
        {"fieldName": "watts", "type": "Int", "value": "60"},
        {"fieldName": "colors", "type": "ColorArray", "valueArr": ["", "0,255,0,255"]},
        {"fieldName": "stand", "type": "Object", "objRef": "#Room"}]}]}]}]}]}]})";

TEST(HotRelays, LetAHotClassLiveOnASceneObject) {
  Guest guest(CompileGuest(kGame));
  guest.RegisterAdaptor<ISObjectAdaptor, ISObject>();
  ConsoleLines console;
  const auto printed = [&] { return std::exchange(guest.printed, ""); };
  StoredDocument(kRoom, "room.scene").AddTo(Scene::Active(), NoAssets());

  guest.Call("Game", "Start");
  EXPECT_EQ(printed(), "60 1 Room; ");
  EXPECT_EQ(console.Take().size(), 2) << "the class has no such fields as colors and stand";
  Frame::Step(0.01f);
  EXPECT_EQ(printed(), "flicker; ");
  const Ref<SceneObject> lamp = SceneObject::Find("Lamp 2");
  const auto finger = std::make_shared<PointerEventData>();
  finger->pointerId = 3;
  lamp->GetComponent<IPointerClickReceiver>()->OnPointerClick(finger);
  lamp->GetComponent<IMoveReceiver>()->OnMove(std::make_shared<AxisEventData>());
  Frame::Step(0.01f);
  Frame::Pause(true);
  EXPECT_EQ(printed(), "click 3; None; moved; sleep; ");

  const Ref<SceneObject> copy = lamp->Copy();
  copy->GetComponent<IPointerClickReceiver>()->OnPointerClick(finger);
  Frame::Step(0.01f);
  EXPECT_EQ(printed(), "") << "a copy has relays that nobody listens to";
  Destroy(copy);
  Destroy(lamp);
  Frame::Step(0.01f);
  EXPECT_EQ(printed(), "disposed; dark; ");

  const auto domain = std::make_shared<InterpreterDomainShell>(std::shared_ptr<Hot::Domain>(&guest, [](auto*) {}));
  SceneObject::Create("Torch")->AddComponent<SEntityRef>()->SetTarget(domain->CreateInstance("Torch", {}));
  Destroy(SceneObject::Find("Torch"));
  Frame::Step(0.01f);
  EXPECT_EQ(printed(), "torch out; ") << "the host holds it by its handle";
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST(HotRelays, StayForTheNextGameThatListens) {
  const std::string game = CompileGuest(R"(
using System;
using Brannock;
using Engine;
static class Game {
  static void Listen(SceneObject bell) => bell.HandleUpdateEvent(() => Console.Write("heard; "));
})");
  const Ref<SceneObject> bell = SceneObject::Create("Bell");
  auto first = std::make_unique<Guest>(game);
  Guest second(game);
  first->Call("Game", "Listen", {bell});
  second.Call("Game", "Listen", {bell});
  first.reset();
  Frame::Step(0.01f);
  EXPECT_EQ(second.printed, "heard; ");
}

}  // namespace
}  // namespace Brannock
