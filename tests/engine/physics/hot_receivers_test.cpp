/*
 * Checks that code compiled at run time can cast rays and hear of contacts. The script in kRoom is
 * compiled for each test and called by class and method name, with engine objects as arguments.
 * Room.Listen puts an Ear on an object, the test runs the physics, and Room.Heard returns what was
 * noted. The Ear destroys an object in the middle of a contact, so the tests also show that
 * physics copes with that.
 */
#include "engine/hot/guest.h"
#include "engine/physics/contacts.h"
#include "engine/physics/contacts_2d.h"
#include "engine/scene/world.h"

namespace Engine {
namespace {

// The text that gathers the notes is static, so it can still be read after the object with the Ear
// is gone. Each note ends with a space, and Heard trims the last one.
constexpr std::string_view kRoom = R"(
using Engine;

class Ear : Component, ICollisionReceiver, ITriggerReceiver2D {
  public static string heard = "";
  public void OnCollisionEnter(Collision collision) {
    heard += $"bump {collision.collider.Name} {collision.contacts.Count > 0} {collision.relativeVelocity.y > 0} ";
    collision.sceneObject.DestroyNow();
  }
  public void OnCollisionStay(Collision collision) => heard += "rest ";
  public void OnCollisionExit(Collision collision) => heard += "part ";
  public void OnTriggerEnter2D(Collider2D other) {
    heard += $"enter {other.Name} ";
    Owner.Destroy();
  }
  public void OnTriggerStay2D(Collider2D other) => heard += "stay ";
  public void OnTriggerExit2D(Collider2D other) => heard += "exit ";
}
static class Room {
  static void Listen(SceneObject target) => target.AddComponent<Ear>();
  static string Heard() => Ear.heard.Trim();
  static string Look(Vector3 from) {
    RayHit hit;
    if (!Physics.Raycast(new Ray(from, new Vector3(0, -1, 0)), out hit)) return "nothing";
    bool isSame = hit.Transform == hit.collider.Transform && Physics.RaycastAll(new Ray(from, -Vector3.Up)).Length == 1;
    return $"{hit.collider.Name} {hit.distance} {isSame}";
  }
}
)";

class HotPhysics : public World {
 protected:
  // Takes shape and body as parameters, so that it serves flat and solid physics alike.
  template <class Shape, class Body>
  static Ref<SceneObject> Add(Text name, float height) {
    Ref<SceneObject> object = SceneObject::Create(std::move(name));
    object->GetTransform()->SetPosition({0, height, 0});
    object->AddComponent<Shape>();
    object->AddComponent<Body>();
    return object;
  }

  Guest guest{CompileGuest(kRoom)};
};

TEST_F(HotPhysics, CodeCastsRays) {
  SceneObject::Create("table")->AddComponent<BoxCollider>();
  // The box is one unit high around 0, so its top at 0.5 is 2.5 below the start of the ray. True
  // says that both ways to the transform agree and that RaycastAll finds the same single hit.
  EXPECT_EQ(guest.Call("Room", "Look", {Vector3{0, 3, 0}}).As<Text>(), "table 2.5 True");
  EXPECT_EQ(guest.Call("Room", "Look", {Vector3{9, 3, 0}}).As<Text>(), "nothing");
}

TEST_F(HotPhysics, ComponentsHearOfContactsAndMayEndThem) {
  Ref<SceneObject> low = Add<SphereCollider, Rigidbody>("low", 0), high = Add<SphereCollider, Rigidbody>("high", 2);
  // Stays where it is while the other falls on it.
  low->GetComponent<Rigidbody>()->SetIsKinematic(true);
  guest.Call("Room", "Listen", {high});
  for (int i = 0; i < 60; ++i) Frame::Step(0.02f);
  // The receiver destroys the lower object as soon as they touch, so no "rest" or "part" may
  // follow.
  EXPECT_EQ(guest.Call("Room", "Heard").As<Text>(), "bump low True True");
  EXPECT_FALSE(low);
  EXPECT_TRUE(high);
}

TEST_F(HotPhysics, ComponentsHearOfFlatTriggersAndMayEndThemselves) {
  Ref<SceneObject> low = Add<CircleCollider2D, Rigidbody2D>("low", 0),
                   high = Add<CircleCollider2D, Rigidbody2D>("high", 2);
  low->GetComponent<Rigidbody2D>()->SetIsKinematic(true);
  low->GetComponent<Collider2D>()->SetIsTrigger(true);
  // This time the Ear sits on the trigger itself and destroys its own object when something
  // enters, which must end its notes after one entry.
  guest.Call("Room", "Listen", {low});
  for (int i = 0; i < 60; ++i) Frame::Step(0.02f);
  EXPECT_EQ(guest.Call("Room", "Heard").As<Text>(), "enter high");
  EXPECT_FALSE(low);
  EXPECT_TRUE(high);
  // Nothing may complain about the object that vanished during the step.
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
