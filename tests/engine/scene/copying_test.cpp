/*
 * Checks what a copied object takes along, what it starts anew and whom it refers to, and the
 * neighbouring rules for single components and for objects that outlive their scene. Copies are
 * compared with their originals field by field, without running a frame.
 */
#include "engine/scene/parts.h"
#include "engine/scene/world.h"

namespace Engine {
namespace {

using Parts::Battery;
using Parts::Lamp;

TEST_F(World, ACopyHasTheStoredFieldsAndItsOwnRelations) {
  Ref<SceneObject> outside = SceneObject::Create("Outside"), original = SceneObject::Create("Street lamp");
  Ref<SceneObject> bulb = SceneObject::Create("Bulb");
  bulb->SetParent(original);
  Ref<Lamp> lamp = original->AddComponent<Lamp>();
  lamp->brightness = 3;
  lamp->SetSecret(42);
  lamp->lights = {bulb, outside};
  lamp->note->text = "dim";
  lamp->note->about = bulb;
  lamp->battery = original->GetComponent<Battery>();
  ASSERT_TRUE(lamp->battery) << "the lamp requires one";
  lamp->battery->charge = 9;
  original->GetTransform()->SetPosition({1, 2, 3});

  Ref<SceneObject> copy = original->Copy();
  Ref<Lamp> twin = copy->GetComponent<Lamp>();
  EXPECT_EQ(copy->Name(), "Street lamp");
  EXPECT_EQ(copy->GetTransform()->Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(twin->brightness, 3);
  EXPECT_EQ(twin->Secret(), 42);
  EXPECT_EQ(twin->uses, 1) << "what isn't stored starts fresh";
  // The bulb lies within what is copied, so the twin refers to the copy's own bulb. The object
  // outside has no copy, and both lamps share it.
  EXPECT_EQ(twin->lights, (std::vector{copy->FindChild("Bulb"), outside}));
  EXPECT_EQ(twin->battery, copy->GetComponent<Battery>());
  EXPECT_EQ(twin->battery->charge, 9);
  // The lamp brings a battery along and the original's is copied too, but they must not become
  // two.
  EXPECT_EQ(copy->GetComponents<Battery>().size(), 1u);
  EXPECT_EQ(twin->note->about, copy->FindChild("Bulb"));
  twin->note->text = "bright";
  EXPECT_EQ(lamp->note->text, "dim") << "records are copied deeply";
}

TEST_F(World, ATemplateSleepsUntilItIsCopied) {
  // Made without SceneObject::Create, the object is never active, so its lamp doesn't count a use
  // until a copy wakes.
  auto stored = std::make_shared<SceneObject>("Template");
  auto lamp = std::make_shared<Lamp>();
  stored->Attach(lamp);
  EXPECT_FALSE(stored->ActiveInHierarchy());
  EXPECT_EQ(lamp->uses, 0);
  Ref<SceneObject> parent = SceneObject::Create("Parent");
  parent->GetTransform()->SetPosition({5, 0, 0});
  Ref<SceneObject> copy = stored->CopyTo({1, 0, 0}, {}, parent);
  EXPECT_EQ(copy->GetComponent<Lamp>()->uses, 1);
  EXPECT_EQ(copy->Parent(), parent);
  // The place given is in the world: 1 less the parent's 5 is -4.
  EXPECT_EQ(copy->GetTransform()->LocalPosition(), (Vector3{-4, 0, 0}));
  copy->SetActive(false);
  EXPECT_FALSE(copy->Copy()->ActiveSelf());
}

TEST_F(World, ASingleComponentStaysSingle) {
  Ref<SceneObject> object = SceneObject::Create("Radio");
  object->AddComponent<Battery>();
  EXPECT_THROW(object->AddComponent<Battery>(), InvalidOperationException);
  object->AddComponent<Lamp>();
  // The battery that was there already meets the lamp's need, so adding the lamp doesn't throw.
  EXPECT_EQ(object->GetComponents<Battery>().size(), 1u);
}

TEST_F(World, AHiddenRootOutlivesItsScene) {
  Ref<Scene> scene = Scene::Create("Room");
  Scene::SetActive(scene);
  Ref<SceneObject> hidden = SceneObject::Create("Timers"), plain = SceneObject::Create("Chair");
  hidden->hideFlags = Object::kHideAndDontSave;
  Text unloaded;
  // The scene must still have its name when this is called. The action is kept in a variable so
  // that the same one can be removed.
  const Action<Ref<Scene>> note = [&](Ref<Scene> going) { unloaded = going->Name(); };
  Scene::WillUnload() += note;
  Scene::Unload(scene);
  Scene::WillUnload() -= note;
  EXPECT_EQ(unloaded, "Room");
  EXPECT_TRUE(hidden);
  EXPECT_FALSE(plain);
}

}  // namespace
}  // namespace Engine
