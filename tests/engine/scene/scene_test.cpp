/*
 * Checks how scene objects are found, unloaded and destroyed, and how a frame moves the clocks.
 * Lookups go by class, interface, type information, name or path, and differ in whether they see
 * inactive objects. Destruction shows at once in all references, while the callbacks of unloaded
 * components run in the next `Frame::Step`. That same call also drives delays, the date and the
 * scaled and unscaled deltas.
 */
#include "engine/scene/parts.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "engine/tasks/task.h"

namespace Engine {
namespace {

struct IListener {
  virtual ~IListener() = default;
};
class Listener : public Component, public IListener {};

TEST_F(World, ComponentsAreFoundByClassAndInterface) {
  auto parent = SceneObject::Create("parent"), child = SceneObject::Create("child"),
       hidden = SceneObject::Create("hidden");
  child->SetParent(parent);
  hidden->SetParent(child);
  hidden->SetActive(false);
  auto onParent = parent->AddComponent<Listener>();
  auto onChild = child->AddComponent<Listener>(), second = child->AddComponent<Listener>();
  auto onHidden = hidden->AddComponent<Listener>();
  child->AddComponent<Component>();

  EXPECT_EQ(child->GetComponent<IListener>(), onChild.As<IListener>());
  // The other three are the two listeners and the plain component, since a base class finds what
  // derives from it.
  EXPECT_EQ(child->GetComponents<Component>().size(), 4u) << "its transform is one";
  EXPECT_FALSE(parent->GetComponent<Recorder>());
  EXPECT_THAT(parent->GetComponentsInChildren<Listener>(), ElementsAre(onParent, onChild, second));
  EXPECT_THAT(parent->GetComponentsInChildren<Listener>(true), ElementsAre(onParent, onChild, second, onHidden));
  // Four listeners exist, but the one on the inactive object is left out unless the caller asks
  // for inactive ones.
  EXPECT_EQ(Scene::FindComponents<IListener>().size(), 3u);
  Destroy(onChild);
  // The search begins on the object itself: with the first listener gone, the second on the same
  // child is found. Only when that is destroyed too does it go up to the parent.
  EXPECT_EQ(child->GetComponentInParents<Listener>(), second);
  Destroy(second);
  EXPECT_EQ(child->GetComponentInParents<Listener>(), onParent);

  const TypeInfo& type = TypeOf<Parts::Door>();
  const Ref<Component> door = parent->AddComponent(type), hiddenDoor = hidden->AddComponent(type);
  ASSERT_TRUE(door);
  EXPECT_EQ(parent->GetComponent(type), door);
  // The object's own component is found although the object is inactive.
  EXPECT_EQ(hidden->GetComponentInParents(type), hiddenDoor);
  EXPECT_EQ(child->GetComponentInParents(type), door);
  EXPECT_THAT(parent->GetComponentsInChildren(type), ElementsAre(door));
  EXPECT_THAT(Scene::FindComponents(type, true), ElementsAre(door, hiddenDoor));
  // A type that is no component gives none and doesn't throw.
  EXPECT_FALSE(parent->GetComponent(TypeOf<SceneObject>()));
}

TEST_F(World, ObjectsAreFoundByNameAndPath) {
  auto player = SceneObject::Create("Player"), camera = SceneObject::Create("Camera");
  camera->SetParent(player);
  EXPECT_EQ(SceneObject::Find("Camera"), camera);
  EXPECT_EQ(player->FindChild("Camera"), camera);
  EXPECT_FALSE(player->FindChild("Camera/Lens"));
  auto lens = SceneObject::Create("Lens");
  lens->SetParent(camera);
  EXPECT_EQ(player->FindChild("Camera/Lens"), lens);
  auto other = SceneObject::Create("Camera");
  // The new camera now comes first among the objects at the top, so a search that stopped at the
  // first match for "Camera" would miss the lens. The twin below does the same among the player's
  // children.
  other->SetSiblingIndex(0);
  EXPECT_EQ(SceneObject::Find("Camera/Lens"), lens) << "the other camera has none";
  auto twin = SceneObject::Create("Camera");
  twin->SetParent(player);
  twin->SetSiblingIndex(0);
  EXPECT_EQ(player->FindChild("Camera/Lens"), lens);
  EXPECT_FALSE(SceneObject::Find("Camera/Film"));
  other->SetActive(false);
  player->SetActive(false);
  // `Find` skips inactive objects and those below an inactive parent, so none of the three cameras
  // is left. `FindChild` still sees them.
  EXPECT_FALSE(SceneObject::Find("Camera"));
  EXPECT_TRUE(player->FindChild("Camera"));
}

TEST_F(World, UnloadingLeavesWhatIsKept) {
  auto kept = AddRecorder(log, "kept "), lost = AddRecorder(log, "lost ");
  kept->Owner()->SetActive(true);
  lost->Owner()->SetActive(true);
  kept->Owner()->KeepAcrossLoads();
  // Keeping an object twice must do no harm.
  kept->Owner()->KeepAcrossLoads();
  log.clear();

  auto next = Scene::Create("next");
  std::vector<Text> active;
  Action<Ref<Scene>, Ref<Scene>> listener = [&](Ref<Scene>, Ref<Scene> now) {
    // The active scene has already changed when listeners hear of it.
    EXPECT_EQ(Scene::Active(), now);
    active.push_back(now->Name());
  };
  Scene::ActiveChanged() += listener;
  Scene::Unload(scene);
  // The first call has turned `scene` into none. Unloading it again must neither throw nor report
  // another change, so `active` holds one name.
  Scene::Unload(scene);
  // The event outlives this test, while the listener refers to the local `active`.
  Scene::ActiveChanged() -= listener;
  EXPECT_THAT(active, ElementsAre("next"));
  EXPECT_FALSE(scene || lost);
  EXPECT_TRUE(kept);
  Frame::Step(0);
  // `start` waits for the first frame. The lost recorder gets no update, only its last two
  // callbacks, and they come after the kept one's frame.
  EXPECT_THAT(log, ElementsAre("kept start", "kept update", "kept late", "kept gui", "lost disable", "lost destroy"));
  EXPECT_THROW(Scene::Unload(kept->Owner()->GetScene()), ArgumentException);

  // Moving into an ordinary scene ends the keeping: the object goes with that scene.
  kept->Owner()->MoveToScene(next);
  Scene::Unload(next);
  EXPECT_FALSE(kept);
  Frame::Step(0);
}

TEST_F(World, WhatIsDestroyedReadsAsNoneAtOnce) {
  auto parent = SceneObject::Create("parent"), child = SceneObject::Create("child");
  child->SetParent(parent);
  auto component = child->AddComponent<Component>();
  Value value = component;
  // Destroying the parent reaches its child, the child's component and even a `Value` that holds
  // the component. Using such a reference throws, but destroying it again is allowed.
  Destroy(parent);
  EXPECT_FALSE(parent || child || component || value);
  EXPECT_THROW(child->SetActive(false), NullReferenceException);
  Destroy(component);
  Destroy(child);
  Frame::Step(0);
  EXPECT_FALSE(component);
}

TEST_F(World, AFrameMovesAllTimesTogether) {
  ManualClock clock(DateTime(2024, 3, 5));
  std::vector<float> ended;
  // The list and the seconds are parameters, not captures, so they stay valid in the coroutine's
  // frame after the call.
  auto await = [](std::vector<float>& done, float seconds) -> Task<> {
    co_await Delay(seconds);
    done.push_back(seconds);
  };
  for (float seconds : {0.7f, 0.1f, 5.1f}) Forget(await(ended, seconds));
  Frame::Step(0.1f);
  EXPECT_THAT(ended, ElementsAre(0.1f));
  // Both remaining delays fall due in this one frame. They end by due time, not in the order they
  // were started: 0.7, then 5.1, the sum of the two steps.
  Frame::Step(5);
  EXPECT_THAT(ended, ElementsAre(0.1f, 0.7f, 5.1f));
  EXPECT_EQ(DateTime::Now(), DateTime(2024, 3, 5) + TimeSpan::FromSeconds(5.1));
}

TEST_F(World, TheClockTellsDeltasScaledUnscaledAndSmoothed) {
  std::vector<std::pair<float, float>> fixed;
  Frame::At(Frame::Physics) += [&] { fixed.push_back({Time::Delta(), Time::UnscaledDelta()}); };
  Time::SetScale(0.5f);
  Frame::Step(0.06f);
  // The frame is 0.06 real seconds, or 0.03 scaled, which has room for one fixed step of 0.02.
  // During that step the deltas describe the step, and 0.02 at half speed is 0.04 unscaled. After
  // the frame they describe the frame again.
  EXPECT_THAT(fixed, ElementsAre(std::pair(0.02f, 0.04f)));
  EXPECT_FLOAT_EQ(Time::Delta(), 0.03f);
  EXPECT_FLOAT_EQ(Time::UnscaledDelta(), 0.06f);
  EXPECT_FLOAT_EQ(Time::SmoothDelta(), 0.03f);
  // A capture rate of 25 makes each frame 1/25 = 0.04 seconds, whatever `Step` is given; at half
  // speed that is 0.02.
  Time::SetCaptureRate(25);
  Frame::Step(7);
  EXPECT_FLOAT_EQ(Time::Delta(), 0.02f);
  // The smoothed delta moves a fifth of the way to the new one: 0.03 * 0.8 + 0.02 * 0.2 = 0.028.
  EXPECT_FLOAT_EQ(Time::SmoothDelta(), 0.028f);
  Time::SetScale(0);
  Frame::Step(7);
  EXPECT_FLOAT_EQ(Time::UnscaledDelta(), 0.04f);
  // Zero turns the fixed rate off, so the time given to `Step` counts again.
  Time::SetCaptureRate(0);
  Frame::Step(7);
  EXPECT_EQ(Time::UnscaledDelta(), 7);
}

}  // namespace
}  // namespace Engine
