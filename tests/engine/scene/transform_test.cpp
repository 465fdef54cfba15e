/*
 * Checks positions, turns and scales along a parent and its child, and the order of children. Most
 * cases set values on one transform and read what follows on another, so they fail if a change
 * above isn't passed down. Results are compared with a tolerance because they go through
 * rotations.
 */
#include <gtest/gtest.h>

#include "engine/scene/scene_object.h"
#include "support/near.h"

namespace Engine {
namespace {

// A parent that is moved, turned and scaled, so that leaving out any of the three shows. The
// child's local (0, 0, 1) is doubled to (0, 0, 2), turned by 90 degrees about y to (2, 0, 0) and
// moved to (12, 0, 0).
struct Family {
  Ref<SceneObject> parent = SceneObject::Create("Parent");
  Ref<SceneObject> child = SceneObject::Create("Child");
  Family() {
    parent->GetTransform()->SetPosition({10, 0, 0});
    parent->GetTransform()->SetEulerAngles({0, 90, 0});
    parent->GetTransform()->SetLocalScale({2, 2, 2});
    // With `false` the child keeps its local values, not its place in the world.
    child->SetParent(parent, false);
    child->GetTransform()->SetLocalPosition({0, 0, 1});
  }
};

TEST(Transform, FollowsWhatIsAbove) {
  Family family;
  Ref<Transform> child = family.child->GetTransform();
  ExpectNear(child->Position(), {12, 0, 0});
  family.parent->GetTransform()->Move({0, 5, 0});
  ExpectNear(child->Position(), {12, 5, 0});
  ExpectNear(child->Forward(), {1, 0, 0});
  ExpectNear(child->WorldScale(), {2, 2, 2});
  ExpectNear(child->PointToLocal(child->PointToWorld({1, 2, 3})), {1, 2, 3});
  // A direction is only turned and keeps its length; a vector is scaled too, hence the 2 below.
  ExpectNear(child->DirectionToWorld({0, 0, 1}), {1, 0, 0});
  ExpectNear(child->VectorToWorld({0, 0, 1}), {2, 0, 0});
  child->SetPosition({0, 0, 0});
  ExpectNear(child->Position(), {0, 0, 0});
}

TEST(Transform, KeepsItsPlaceInTheWorldOrBelowItsParent) {
  Family family;
  const Vector3 place = family.child->GetTransform()->Position();
  // By default the place in the world stays, so the local scale and angles take over what the
  // parent had added.
  family.child->SetParent(nullptr);
  ExpectNear(family.child->GetTransform()->Position(), place);
  ExpectNear(family.child->GetTransform()->LocalScale(), {2, 2, 2});
  ExpectNear(family.child->GetTransform()->EulerAngles(), {0, 90, 0});
  family.child->GetTransform()->SetLocalPosition({1, 1, 1});
  family.child->SetParent(family.parent, false);
  ExpectNear(family.child->GetTransform()->LocalPosition(), {1, 1, 1});
}

TEST(Transform, TurnsAndLooks) {
  Ref<Transform> transform = SceneObject::Create("Lamp")->GetTransform();
  transform->Turn({0, 90, 0});
  transform->Turn({90, 0, 0});  // about its own x axis
  // The first turn points forward along +x. Turning about the world's x axis would leave it there;
  // about its own axis it tips straight down.
  ExpectNear(transform->Forward(), {0, -1, 0});
  transform->LookAt({0, 0, -5});
  ExpectNear(transform->Forward(), {0, 0, -1});
  // The same 90 degrees about the world's y axis take -z to -x, whatever way the lamp is facing.
  transform->Turn({0, 1, 0}, 90, Space::World);
  ExpectNear(transform->Forward(), {-1, 0, 0});
}

TEST(SceneObject, KeepsAnOrderAmongItsChildren) {
  Ref<SceneObject> parent = SceneObject::Create("Shelf");
  for (const char* name : {"a", "b", "c"}) SceneObject::Create(name)->SetParent(parent);
  auto order = [&] {
    std::string names;
    for (int32_t i = 0; i < parent->ChildCount(); ++i) names += parent->GetChild(i)->Name().View();
    return names;
  };
  parent->FindChild("c")->SetSiblingIndex(0);
  EXPECT_EQ(order(), "cab");
  // A negative index means the last place, and one past the end, like 99 below, is brought down to
  // it. `GetChild` is strict and throws for 3 with three children.
  parent->FindChild("c")->SetSiblingIndex(-1);
  EXPECT_EQ(order(), "abc");
  parent->FindChild("a")->SetSiblingIndex(99);
  EXPECT_EQ(order(), "bca");
  EXPECT_EQ(parent->FindChild("c")->SiblingIndex(), 1);
  EXPECT_THROW(parent->GetChild(3), ArgumentOutOfRangeException);
  EXPECT_TRUE(parent->GetChild(0)->IsBelow(parent));
  EXPECT_EQ(parent->GetChild(0)->Root(), parent);
}

}  // namespace
}  // namespace Engine
