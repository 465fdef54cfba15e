/*
 * Checks calls that are chosen by a method's name at run time, made directly or through an event's
 * stored calls and listeners. `Parts::Door` writes down what reached it, so its `calls` string
 * shows which overload ran, in what order and with what argument.
 */
#include "engine/scene/designer_event.h"

#include "engine/scene/parts.h"
#include "engine/scene/world.h"

namespace Engine {
namespace {

TEST_F(World, AMethodIsCalledByNameWithOrWithoutItsArgument) {
  Ref<SceneObject> object = SceneObject::Create("Door");
  Ref<Parts::Door> door = object->AddComponent<Parts::Door>();
  const Value slowly = "slowly";
  EXPECT_EQ(CallByName(object, "Open"), 1);
  // The argument picks the overload. `Close` has none that takes one and is called without it,
  // while `Paint`, which needs one, gets null when none is given. The result counts the methods
  // called, so an unknown name gives 0.
  EXPECT_EQ(CallByName(object, "Open", &slowly), 1);
  EXPECT_EQ(CallByName(object, "Close", &slowly), 1);
  EXPECT_EQ(CallByName(object, "Paint"), 1);
  EXPECT_EQ(CallByName(object, "Burn"), 0);
  EXPECT_EQ(door->calls, "open;open slowly;close;paint none;");
}

TEST_F(World, ADesignersEventCallsWhatItsSceneSaysAndWhatCodeAdds) {
  Ref<Parts::Door> door = SceneObject::Create("Door")->AddComponent<Parts::Door>();
  DesignerEvent opened;
  auto call = std::make_shared<DesignerCall>();
  call->target = door;
  call->method = "Open";
  opened.calls = {call};
  int heard = 0;
  const Action<> listener = [&] { ++heard; };
  opened.AddListener(listener);
  opened.Invoke();
  opened.Invoke("wide");
  opened.RemoveAllListeners();
  // The stored call survives `RemoveAllListeners`, and its own argument wins over the invoked one:
  // "wide" becomes "always".
  call->argument = "always";
  opened.Invoke("wide");
  EXPECT_EQ(heard, 2);
  call->target = door->Owner();
  opened.Invoke();
  EXPECT_EQ(door->calls, "open;open wide;open always;open always;") << "a file names the object";
  // A destroyed target is passed over without an exception.
  Destroy(door);
  opened.Invoke();
}

TEST_F(World, AListenerMayReplaceOrBreakTheEventThatCallsIt) {
  std::string heard;
  auto clicked = std::make_shared<DesignerEvent>();
  clicked->AddListener([&] {
    // This drops the last outside reference to the event that is still calling, so `Invoke` has to
    // keep its listeners alive itself. The new listener waits for the next `Invoke`.
    clicked = std::make_shared<DesignerEvent>();
    clicked->AddListener([&] { heard += "next step;"; });
    throw Exception("broken");
  });
  clicked->AddListener([&] { heard += "second;"; });
  clicked->AddListener([&](const Value&) { heard += "third;"; });
  clicked->Invoke("value");
  EXPECT_EQ(heard, "second;third;") << "those that were there are called";
  clicked->Invoke();
  EXPECT_EQ(heard, "second;third;next step;");
}

}  // namespace
}  // namespace Engine
