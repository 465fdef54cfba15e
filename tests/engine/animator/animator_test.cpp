/*
 * Tests the animator with a small controller and two clips, all read from JSON texts. Stage puts
 * them on a shelf and makes a fox with an arm, a lamp and a listener. The tests play states, move
 * time on with Frame::Step or Advance, and compare positions, fields, notes and console lines.
 * Times such as 0.25 and 0.5 are exact in a float, so results can be compared without a tolerance.
 */
#include "engine/animator/animator.h"

#include "engine/animator/acrobats.h"
#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/scene/designer_event.h"
#include "engine/scene/world.h"

namespace Engine {
namespace {

using namespace Acrobats;
using testing::HasSubstr;

/// Assets by their keys.
struct Shelf : IAssetSource {
  Value Load(std::string_view key, const TypeInfo&, std::string_view) const override {
    return assets.at(std::string(key));
  }
  template <class T>
  std::shared_ptr<T> Add(const std::string& key, std::string_view document) {
    // The document gets this shelf as its source, so it can name assets that were added before.
    return (assets[key] = StoredDocument(document, key).MakeObject(TypeOf<T>(), *this))
        .template As<std::shared_ptr<T>>();
  }
  std::map<std::string, Value> assets;
};

// Stays at x = 2 and sends one Step in each run, at 0.5 s.
constexpr std::string_view kStand = R"({"type": "AnimationClip", "name": "stand", "length": 1, "loop": true,
  "events": [{"functionName": "Step", "time": 0.5, "intParameter": 1}],
  "curves": [{"component": "Transform", "property": "localPosition.x", "curve": {"keys": [[0, 2]]}}]})";

// The height climbs by 2 a second to 2, then falls back to 0 at 2 s: y is 1 at 0.5 s and 1.5 at
// 0.75 s. The events are listed against their order in time, and "bulbs.2" lies past the end of an
// array of two.
constexpr std::string_view kJump = R"({"type": "AnimationClip", "name": "jump", "length": 2,
  "events": [{"functionName": "Land", "time": 2}, {"functionName": "Say", "time": 0, "stringParameter": "hop"}],
  "curves": [
    {"component": "Transform", "property": "localPosition.y",
     "curve": {"keys": [[0, 0, 0, 2], [1, 2, 2, -2], [2, 0, -2, 0]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "color.a", "curve": {"keys": [[0, 0.5]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "watts", "curve": {"keys": [[0, 60]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "height", "curve": {"keys": [[0, 3]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "warmth", "curve": {"keys": [[0, 4]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "dimmers.2", "curve": {"keys": [[0, 7]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "bulbs.1", "curve": {"keys": [[0, 8]]}},
    {"path": "Arm/Lamp", "component": "Acrobats.Lamp", "property": "bulbs.2", "curve": {"keys": [[0, 9]]}},
    {"path": "Arm", "property": "active", "curve": {"keys": [[0, 1]]}}]})";

// Stand goes over to Tricks within a second once Idle is false. Jump's transition has no
// parameter, so it comes at the end of the clip, and without a blend. The Diary belongs to the
// layer and hears of the states and the machine in it.
constexpr std::string_view kBody = R"({"type": "AnimatorController", "parameters": {"Idle": true}, "layers": [{
  "name": "Body", "behaviours": [{"type": "Acrobats.Diary", "name": "all"}],
  "states": [
    {"name": "Stand", "clip": "stand",
     "transitions": [{"to": "Tricks", "parameter": "Idle", "value": false, "duration": 1}]}],
  "machines": [{"name": "Tricks", "states": [
    {"name": "Jump", "clip": "jump", "transitions": [{"to": "Stand", "duration": 0}]}]}]}]})";

// Each test gets a new Stage with its own clips, so it may change a clip that the controller uses
// too.
class Stage : public World {
 protected:
  Stage() {
    // The clips come first, since the controller's document names them by key.
    shelf.Add<AnimationClip>("stand", kStand);
    jump = shelf.Add<AnimationClip>("jump", kJump);
    body = shelf.Add<AnimatorController>("body", kBody);
    fox = Make("Fox");
  }

  Ref<Animator> Make(const Text& name) const {
    const Ref<SceneObject> object = SceneObject::Create(name);
    const Ref<SceneObject> arm = SceneObject::Create("Arm"), hand = SceneObject::Create("Lamp");
    arm->SetParent(object);
    arm->SetActive(false);
    hand->SetParent(arm);
    hand->AddComponent<Lamp>();
    object->AddComponent<Listener>();
    const Ref<Animator> animator = object->AddComponent<Animator>();
    animator->SetController(body);
    return animator;
  }

  Vector3 At() const { return fox->GetTransform()->LocalPosition(); }
  // Empties the notes, so each call gives what has come since the last.
  std::string Heard() const { return std::exchange(fox->Owner()->GetComponent<Listener>()->heard, {}); }

  Shelf shelf;
  std::shared_ptr<AnimationClip> jump;
  std::shared_ptr<AnimatorController> body;
  Ref<Animator> fox;
};

TEST_F(Stage, ClipsMoveWhatLiesBelowTheAnimator) {
  const Ref<SceneObject> arm = fox->Owner()->FindChild("Arm");
  const Ref<Lamp> lamp = arm->FindChild("Lamp")->GetComponent<Lamp>();
  fox->GetTransform()->SetLocalPosition({0, 0, 5});
  fox->Play("Jump");
  Frame::Step(0.5f);
  EXPECT_EQ(At(), (Vector3{0, 1, 5}));
  EXPECT_TRUE(arm->ActiveSelf());
  EXPECT_EQ(lamp->color, (Color{1, 1, 1, 0.5f}));
  EXPECT_EQ(lamp->watts, 60);
  EXPECT_EQ(lamp->Height(), 3);
  EXPECT_EQ(lamp->Warmth(), 4);
  // The empty vector grows to reach index 2, with zeros before it, while the array keeps its two
  // places and the curve for a third has no effect.
  EXPECT_THAT(lamp->dimmers, ElementsAre(0, 0, 7));
  EXPECT_THAT(lamp->bulbs.Span(), ElementsAre(1, 8));
  fox->GetTransform()->SetLocalPosition({9, 0, 5});
  Frame::Step(0.5f);
  EXPECT_EQ(At(), (Vector3{9, 2, 5})) << "what no curve moves is left alone";

  fox->Play("Stand");
  Frame::Step(0.1f);
  EXPECT_EQ(At(), (Vector3{2, 0, 5})) << "what the new state doesn't move goes back";
  EXPECT_EQ(lamp->watts, 10);
  EXPECT_FALSE(arm->ActiveSelf());
  // The height was put back just once, so one that is set by hand now stays.
  fox->GetTransform()->SetLocalPosition({0, 4, 5});
  Frame::Step(0.1f);
  EXPECT_EQ(At(), (Vector3{2, 4, 5}));
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Stage, StatesFollowTheirParameters) {
  const auto recorder = fox->GetBehaviour<Diary>();
  Frame::Step(0.25f);
  EXPECT_EQ(fox->CurrentState().fullPathHash, Animator::Hash("Body.Stand"));
  EXPECT_EQ(fox->CurrentState().normalizedTime, 0.25f);
  EXPECT_TRUE(fox->CurrentState().loop);
  fox->SetBool("Idle", false);
  // Stand reaches 0.5 s in this step, and the blend starts at its end, with Jump still at 0.
  Frame::Step(0.25f);
  EXPECT_TRUE(fox->IsInTransition());
  EXPECT_EQ(fox->NextState().fullPathHash, Animator::Hash("Body.Tricks.Jump"));
  Frame::Step(0.5f);
  ASSERT_EQ(fox->CurrentClips().size(), 2u);
  EXPECT_EQ(fox->CurrentClips()[1].clip, jump);
  EXPECT_EQ(fox->CurrentClips()[1].weight, 0.5f);
  // Stand gives x = 2 and Jump, at 0.5 s, gives y = 1; each counts half.
  EXPECT_EQ(At(), (Vector3{1, 0.5f, 0})) << "halfway between the two";
  Frame::Step(0.5f);
  EXPECT_FALSE(fox->IsInTransition());
  EXPECT_EQ(fox->CurrentState().normalizedTime, 0.5f);
  fox->SetBool("Idle", true);
  Frame::Step(1);
  EXPECT_EQ(fox->CurrentState().fullPathHash, Animator::Hash("Body.Stand")) << "at the end of the clip";
  // The next state is entered when the blend starts, and the old one is left when it ends. Without
  // a blend the order is the same, and the machine is left last.
  EXPECT_EQ(recorder->log,
            "enter Body.Stand at 0;enter Body.Tricks;enter Body.Tricks.Jump at 0;exit Body.Stand;enter Body.Stand at "
            "0;exit Body.Tricks.Jump;exit Body.Tricks;");
  // The second "step 1" comes from Stand at 1.5 s, while the blend is finishing.
  EXPECT_EQ(Heard(), "step 1;say hop;step 1;land;") << "the last one came with the end of its state";
  // Both animators share the controller, but each has a Diary of its own.
  EXPECT_NE(Make("Other")->GetBehaviour<Diary>(), recorder);
}

TEST_F(Stage, PlaysFromAnyTimeAndStands) {
  fox->speed = 0;
  // A normalized time of 0.5 is 1 s into the clip, the top of the jump.
  fox->Play(Animator::Hash("Tricks.Jump"), -1, 0.5f);
  EXPECT_EQ(fox->CurrentState().length, 0) << "it shows from the next step on";
  Frame::Step(1);
  EXPECT_EQ(fox->CurrentState().normalizedTime, 0.5f);
  EXPECT_EQ(At().y, 2);
  fox->speed = -1;
  Frame::Step(0.5f);
  EXPECT_EQ(At().y, 1);
  fox->speed = 1;
  fox->SetEnabled(false);
  Frame::Step(0.5f);
  fox->SetEnabled(true);
  // The step while disabled didn't count, so this one goes from 0.5 s to 0.75 s.
  Frame::Step(0.25f);
  EXPECT_EQ(At().y, 1.5f) << "it goes on where it stood";
  // Switching the object off puts back what the clip has moved, and switching it on starts again
  // with Stand.
  fox->Owner()->SetActive(false);
  EXPECT_EQ(At().y, 0);
  fox->Owner()->SetActive(true);
  Frame::Step(0);
  EXPECT_EQ(fox->CurrentState().fullPathHash, Animator::Hash("Body.Stand"));
  fox->Play("Swim");
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("The animator of Fox has no state Swim.")));
}

TEST_F(Stage, EventsComeOnceForEachRun) {
  Frame::Step(0.5f);
  EXPECT_EQ(Heard(), "step 1;");
  Frame::Step(0.25f);
  EXPECT_EQ(Heard(), "");
  // Goes from 0.75 s to 2.75 s, past 1.5 s and 2.5 s, so a single step brings two events.
  Frame::Step(2);
  EXPECT_EQ(Heard(), "step 1;step 1;");

  // Clips are shared, so an event that is added later comes for everybody.
  const Ref<Animator> wolf = Make("Wolf");
  auto event = std::make_shared<ClipEvent>();
  event->functionName = "Land";
  jump->events = {event};
  for (const auto& animator : {fox, wolf}) animator->Play("Jump");
  Frame::Step(0);
  Frame::Step(0.5f);
  EXPECT_EQ(Heard(), "land;");
  EXPECT_EQ(wolf->Owner()->GetComponent<Listener>()->heard, "land;");
}

TEST_F(Stage, RebindFindsWhatWasAddedLater) {
  Destroy(fox->Owner()->FindChild("Arm"));
  Frame::Step(0);
  fox->Play("Jump");
  Frame::Step(0.5f);
  // Eight of the nine curves start at Arm; the other one moves the fox itself.
  EXPECT_THAT(console.Take().size(), 8u) << "one line for each curve that leads nowhere";
  const Ref<SceneObject> arm = SceneObject::Create("Arm");
  arm->SetParent(fox->Owner());
  const Ref<SceneObject> lamp = SceneObject::Create("Lamp");
  lamp->SetParent(arm);
  lamp->AddComponent<Lamp>();
  // Kept for after Rebind: 0.5 s of 2 s is a normalized time of 0.25, where y is 1.
  const AnimatorStateInfo state = fox->CurrentState();
  fox->Rebind();
  fox->Play(state.fullPathHash, 0, state.normalizedTime);
  Frame::Step(0);
  EXPECT_EQ(At().y, 1);
  EXPECT_EQ(lamp->GetComponent<Lamp>()->watts, 60);
}

TEST_F(Stage, CallbacksMayEndTheAnimator) {
  // The first state is entered in the first step, so the function can still be set here. It then
  // ends the animator in the middle of that step.
  fox->GetBehaviour<Diary>()->whenEntered = [this] { DestroyNow(fox); };
  Frame::Step(0.1f);
  EXPECT_FALSE(fox);
  const Ref<Animator> wolf = Make("Wolf");
  wolf->GetBehaviour<Diary>()->whenEntered = [&] { wolf->SetController(nullptr); };
  Frame::Step(0.1f);
  EXPECT_EQ(wolf->LayerCount(), 0);
  wolf->Sample(jump, 1, 0.5f);
  EXPECT_EQ(wolf->GetTransform()->LocalPosition().y, 1) << "a clip can be shown without a controller";
}

TEST_F(Stage, CSharpPlaysAndAddsEvents) {
  Guest guest(CompileGuest(R"(
using Engine;
public class Runner : Component {
  public int steps;
  public string said;
  void Step(int foot) { steps += foot; }
  void Say(string words) { said = words; }
}
static class Show {
  static int Open(Animator fox) {
    AnimationClip jump = fox.Controller.Clips.Find(clip => clip.Name == "jump");
    jump.events.Clear();
    jump.events.Add(new ClipEvent { functionName = "Step", time = jump.length / 2, intParameter = 5 });
    jump.events.Add(new ClipEvent { functionName = "Say", time = 1, stringParameter = "hop" });
    var runner = fox.Owner.AddComponent<Runner>();
    fox.SetBool("Idle", false);
    fox.Play("Jump", normalizedTime: 0.25f);
    fox.Advance(0.5f);
    return fox.CurrentClips()[0].clip == jump && runner.said == "hop" ? runner.steps : -1;
  }
})"));
  // Play starts at 0.5 s and Advance ends at 1 s, where both new events lie. They reach the Runner
  // in C# as well as the Listener in C++.
  EXPECT_EQ(guest.Call("Show", "Open", {fox}), Value(5));
  EXPECT_EQ(Heard(), "step 5;say hop;");
  const Value twice = 2;
  EXPECT_EQ(CallByName(fox->Owner(), "Step", &twice), 2) << "also what scenes bind to events";
}

// Passes when each call returns. For a clip of 1e-30 s, an Advance of 1e6 s is 1e36 runs, too many
// to go through one by one.
TEST_F(Stage, OddClipsHarmNobody) {
  for (const float length : {0.f, -1.f, 1e-30f, HUGE_VALF, NAN}) {
    jump->length = length;
    for (const bool loop : {false, true}) {
      jump->loop = loop;
      fox->Play("Jump");
      Frame::Step(0.1f);
      fox->Advance(1e6f);
    }
  }
}

}  // namespace
}  // namespace Engine
