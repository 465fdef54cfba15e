/*
 * Exercises effects, which are templates loaded by address, through the static EffectManager and
 * through EffectHolder components that load one below themselves. The fixture replaces the bundle
 * and catalog of GameTest, loads the catalog and then hands the "App" manager to EffectManager,
 * which loads through it. Most checks compare one short text that lists the effects below `room`,
 * so a step shows at once what it added, hid or started. Delays are played out by stepping frames
 * by hand.
 */
#include "engine/animator/animator.h"
#include "engine/core/stored_members.h"
#include "host/assets/effects/effect_behaviour.h"
#include "host/assets/effects/effect_manager.h"
#include "host/assets/game.h"

namespace Lumora::Nimbra::Effects {
namespace {

using namespace App::Main;

constexpr const char* kFoam = "foam";

/// A game with two effects. "foam" has particles on its own object and below, "glow" has them only below.
struct EffectsTest : Assets::GameTest {
  // Foam's template is inactive and no particle system plays on enable, so an active or playing
  // effect is the work of the call under test. The key "left" appears twice, the second time
  // without values, which lets a test see that the first entry is used.
  EffectsTest() {
    MakeArchive(folder + "/game.bundle", {{"foam.template", R"({"objects": [{"name": "Foam", "active": false,
            "components": [{"type": "ParticleSystem", "playsOnEnable": false},
              {"type": "Lumora.Nimbra.Effects.EffectIdentity", "address": "foam", "transforms": [
                {"key": "left", "localPosition": [-3, 0, 0], "eulerAngles": [0, 0, 90], "localScale": [2, 2, 2]},
                {"key": "left"}]}],
            "children": [{"name": "Spray", "components": [{"type": "ParticleSystem", "playsOnEnable": false}]}]}]})"},
                                          {"glow.template", R"({"objects": [{"name": "Glow", "components": [
              {"type": "Lumora.Nimbra.Effects.EffectIdentity", "address": "glow"}],
            "children": [{"name": "Spray", "components": [{"type": "ParticleSystem", "playsOnEnable": false}]}]}]})"}});
    Put(folder + "/catalog.json", R"({"id": "island", "bundles": {"game.bundle": {"path": "#island#/game.bundle"}},
        "assets": {"foam": {"bundle": "game.bundle", "types": ["Engine.SceneObject"]},
                   "glow": {"bundle": "game.bundle", "types": ["Engine.SceneObject"]}}})");
    LoadCatalog();
    EffectManager::Init(Res::GetManager("App"));
    // Drops the lines of the start, so that Complaints() in a test holds only what the test
    // caused.
    console.Take();
  }
  // EffectManager lets go of the manager before that manager is disposed.
  ~EffectsTest() override {
    EffectManager::ClearUp();
    Res::DisposeManager(Text("App"));
  }

  Ref<EffectHolder> Holder(const Text& name, const Text& address = kFoam) const {
    const Ref<SceneObject> object = SceneObject::Create(name);
    object->SetParent(room);
    const Ref<EffectHolder> holder = object->AddComponent<EffectHolder>();
    // As a scene would have it: the property loads at once.
    const auto members = StoredMembersOf(TypeOf<EffectHolder>());
    // Writes the stored member directly, since SetAddress would load the effect right here. The
    // result of the search is used unchecked, so the text must match the member's stored name.
    std::ranges::find(members, "_address", &StoredMember::Name)->Set(Ref<Object>(holder.Get()), address);
    return holder;
  }
  /// The effects in the room: their names, "*" for active ones, and how many of their particle systems play.
  std::string Effects() const {
    std::string found;
    // Hidden effects are listed too. "Foam*2 " is an active Foam whose own system and Spray both
    // play; "Glow0 " is a hidden Glow with none playing.
    for (const auto& effect : EffectManager::GetIdentities(room)) {
      int playing = 0;
      for (const auto& system : effect->Owner()->GetComponentsInChildren<ParticleSystem>(true))
        playing += system->IsPlaying();
      found += fmt::format("{}{}{} ", effect->Name(), effect->Owner()->ActiveSelf() ? "*" : "", playing);
    }
    return found;
  }
  static void Pass(double seconds) {
    // The 0.01 absorbs rounding. Ten additions of 0.1 give slightly less than 1, so without it
    // Pass(1) would take eleven steps instead of ten.
    for (double time = 0; time < seconds - 0.01; time += 0.1) Frame::Step(0.1f);
  }

  const Ref<SceneObject> room = SceneObject::Create("room");
};

TEST_F(EffectsTest, AnEffectIsPlacedAndActivated) {
  const Ref<Transform> foam = EffectManager::Load(kFoam, room->GetTransform());
  EXPECT_EQ(foam->Owner()->Parent(), room);
  EXPECT_EQ(Effects(), "Foam*0 ");
  // LoadIdentity leaves the effect as its template has it, inactive, whereas Load above activated
  // it. It has no parent, so it doesn't appear in the room's list.
  EXPECT_FALSE(EffectManager::LoadIdentity(kFoam, nullptr)->ActiveSelf());
  EXPECT_TRUE(Await(EffectManager::LoadAsync("glow", room->GetTransform())));
  // Preloading puts nothing into the room: the next list still has one Foam and one Glow.
  EXPECT_TRUE(EffectManager::PreloadIdentity(kFoam) && Await(EffectManager::PreloadIdentityAsync(kFoam)));

  // A blank address stands for all effects below the room.
  EffectManager::PlayIdentities(" ", room);
  EXPECT_EQ(Effects(), "Foam*2 Glow*0 ") << "one without particles of its own doesn't play";
  EffectManager::StopIdentities(kFoam, room);
  EXPECT_EQ(Effects(), "Foam*0 Glow*0 ");
  EffectManager::HideIdentities("glow", room);
  EXPECT_EQ(Effects(), "Foam*0 Glow0 ");
  EXPECT_THAT(Complaints(), IsEmpty());
  EffectManager::ShowIdentities("", room);
  // Only the empty address given to ShowIdentities is logged; the check before it shows that the
  // blank one given to PlayIdentities was not.
  EXPECT_EQ(Complaints().size(), 1u);
  EffectManager::DestoryIdentities("", room);
  EXPECT_EQ(Effects(), "");
}

TEST_F(EffectsTest, AFailedLoadIsLoggedAndGivesNone) {
  const auto at = room->GetTransform();
  EXPECT_FALSE(EffectManager::Load("  ", at));
  EXPECT_EQ(Complaints().size(), 1u);
  EXPECT_FALSE(EffectManager::Load("storm", at));
  // The message says that loading the effect failed and ends with the address. Preloading has its
  // own wording below.
  EXPECT_THAT(Complaints(), Contains("Error: EffectManager: 加载特效失败：storm"));
  EXPECT_FALSE(Await(EffectManager::PreloadIdentityAsync("storm")));
  EXPECT_THAT(Complaints(), Contains("Error: EffectManager: 预加载特效资源失败：storm"));

  CancelSource source;
  // Neither load has seen a frame when its ground is removed: one is cancelled, the other loses
  // its parent. Both must give null, log the ordinary failure and leave no Foam in the scene.
  const auto cancelled = EffectManager::LoadAsync(kFoam, at, source.Token());
  const auto orphan = EffectManager::LoadAsync(kFoam, SceneObject::Create("gone")->GetTransform());
  source.Cancel();
  Destroy(SceneObject::Find("gone"));
  // The first gives null, so || goes on to await the second as well.
  EXPECT_FALSE(Await(cancelled) || Await(orphan));
  EXPECT_FALSE(SceneObject::Find("Foam"));
  EXPECT_THAT(Complaints(),
              ElementsAre("Error: EffectManager: 加载特效失败：foam", "Error: EffectManager: 加载特效失败：foam"));

  // Without a manager a load still returns null, with a message that the resource manager hasn't
  // been initialised.
  EffectManager::ClearUp();
  EXPECT_FALSE(EffectManager::Load(kFoam, at));
  EXPECT_THAT(Complaints(),
              ElementsAre("Error: EffectManager: 资源管理器Pivra.Res.IResourceManager未被初始化，加载失败：foam"));
}

TEST_F(EffectsTest, HoldersAreFoundByTheirNames) {
  // Two holders share the name "tap", so that a call by name meets both.
  const Ref<EffectHolder> tap = Holder("tap"), drain = Holder("drain"), own = Holder("tap");
  own->autoLoad = true;
  tap->positionKey = "left";
  EffectManager::ShowHolders("tap", room);
  EXPECT_EQ(Effects(), "Foam*0 ") << "the third loads by itself";
  const Ref<Transform> foam = tap->GetTransform()->GetChild(0);
  // These are the values of the first "left" entry in the template.
  EXPECT_EQ(foam->LocalPosition(), Vector3(-3, 0, 0));
  EXPECT_EQ(foam->LocalScale(), Vector3(2, 2, 2));

  // Play on a holder that has nothing yet loads its effect first.
  drain->Play();
  EXPECT_EQ(Effects(), "Foam*0 Foam*2 ");
  // An empty name means all holders. Only the second "tap" has no effect yet, so it alone gets
  // one, which stays inactive.
  EffectManager::PreloadHolders("", room);
  EXPECT_EQ(Effects(), "Foam*0 Foam*2 Foam0 ");
  // Adds another effect although "drain" already has one.
  EffectManager::NewIdentityFromHolder("drain", room);
  EXPECT_EQ(Effects(), "Foam*0 Foam*2 Foam*0 Foam0 ");
  EXPECT_EQ(EffectManager::GetIdentities("drain", room).Length(), 2u);
  EffectManager::HideHolders("drain", room);
  // By holder name, GetIdentities counts active effects only; hidden ones come from
  // GetIdentitiesInactive. An unknown name gives an empty list without a complaint.
  EXPECT_EQ(EffectManager::GetIdentities("drain", room).Length(), 0u);
  EXPECT_EQ(EffectManager::GetIdentitiesInactive("drain", room).Length(), 2u);
  EXPECT_EQ(EffectManager::GetIdentities("bath", room).Length(), 0u);
  // A null room doesn't limit the search. The effects of both "tap" holders stay.
  EffectManager::DestoryHolders("drain", nullptr);
  EXPECT_EQ(Effects(), "Foam*0 Foam0 ");
  EXPECT_THAT(Complaints(), IsEmpty());
}

TEST_F(EffectsTest, AHolderLoadsByItself) {
  // Four ways to load without a call: after a delay, in the first frame, asynchronously, and
  // asynchronously with an owner that is destroyed meanwhile.
  const Ref<EffectHolder> late = Holder("late"), atOnce = Holder("at once"), async = Holder("async"),
                          dead = Holder("dead");
  for (const auto& holder : {late, atOnce, async, dead}) {
    holder->autoLoad = true;
    holder->positionKey = "left";
    holder->delayTime = -1;
  }
  late->delayTime = 1;
  async->SetIsLoadAsync(true);
  dead->SetIsLoadAsync(true);
  Frame::Step(0.1f);
  EXPECT_EQ(atOnce->Owner()->ChildCount(), 1);
  // The immediate load stays at the origin despite its key, while the late one below ends up at
  // the place of "left".
  EXPECT_EQ(atOnce->GetTransform()->GetChild(0)->LocalPosition(), Vector3());
  Destroy(dead->Owner());
  // Asks for the effect while the delayed load is still waiting. Both must end in a single child,
  // not one each.
  const Task<> again = late->LoadEffectAsync();
  EXPECT_EQ(late->Owner()->ChildCount(), 0);
  Pass(1.2);
  Await(again);
  ASSERT_EQ(late->Owner()->ChildCount(), 1);
  EXPECT_EQ(late->GetTransform()->GetChild(0)->LocalPosition(), Vector3(-3, 0, 0));
  EXPECT_TRUE(RunUntil([&] { return async->Owner()->ChildCount() == 1; }));
  // The effects of late, atOnce and async. A fourth would mean that the load of the destroyed
  // holder had left one behind.
  EXPECT_EQ(EffectManager::GetIdentities(Ref<SceneObject>()).size(), 3u);
}

TEST_F(EffectsTest, ANewAddressReplacesEverythingBelow) {
  const Ref<EffectHolder> holder = Holder("holder", "");
  // A child that is no effect at all. The count of 1 after SetAddress shows that it was cleared
  // away too.
  SceneObject::Create("toy")->SetParent(holder->Owner());
  holder->SetAddress(kFoam);
  EXPECT_EQ(holder->Owner()->ChildCount(), 1);
  const Ref<SceneObject> foam = holder->Owner()->GetChild(0);
  // Setting the same address again must not reload: the reference to the first Foam stays valid.
  holder->SetAddress(kFoam);
  EXPECT_TRUE(foam);
  holder->ReplaceAddress("glow");
  EXPECT_FALSE(foam);
  Frame::Step(0.1f);
  ASSERT_EQ(holder->Owner()->ChildCount(), 1);
  EXPECT_EQ(holder->Owner()->GetChild(0)->Name(), "Glow");
}

TEST_F(EffectsTest, AnEffectEndsAfterItsDelay) {
  std::string told;
  const auto effect = [&](const char* name) {
    const Ref<EffectIdentity> made = SceneObject::Create(name)->AddComponent<EffectIdentity>();
    // Handlers run after this lambda has returned. They hold `told` by reference and copy the
    // pointer `what`, which refers to a literal.
    const auto listen = [&told](Event<Ref<SceneObject>>& event, const char* what) {
      event += [&told, what](const Ref<SceneObject>& object) { told += fmt::format("{} {};", object->Name(), what); };
    };
    listen(made->OnWillDisable, "disables");
    listen(made->OnDisableOver, "is disabled");
    listen(made->OnWillDestroy, "ends");
    listen(made->OnDestroyOver, "has ended");
    return made;
  };
  const Ref<EffectIdentity> both = effect("both"), never = effect("never");
  // With both flags set destruction wins, and the disable events stay silent. A delay of -1 means
  // that the effect doesn't end by itself.
  both->autoDestroy = both->autoDisable = never->autoDestroy = true;
  never->delayTime = -1;
  Pass(0.3);
  EXPECT_EQ(std::exchange(told, ""), "both ends;both has ended;");
  EXPECT_TRUE(never && !both);

  const Ref<EffectIdentity> shown = effect("shown");
  // Switched off before it is set up, so that the countdown begins with an activation in the loop.
  shown->Owner()->SetActive(false);
  shown->autoDisableActive = true;
  shown->delayTimeActive = 2;
  // Added after the recording listener. Its exception must not stop the effect from being
  // disabled, nor the later event from being told.
  shown->OnWillDisable += [](const auto&) { throw InvalidOperationException("a listener's own mistake"); };
  // Two rounds of one second make two active seconds in all, as much as the delay, yet nothing is
  // told: each activation starts the count anew. The single stretch of 2.3 seconds below then
  // passes it.
  for (int again = 0; again < 2; ++again) {
    shown->Owner()->SetActive(true);
    Pass(1);
    shown->Owner()->SetActive(false);
    Pass(1.5);
  }
  EXPECT_EQ(told, "");
  shown->Owner()->SetActive(true);
  Pass(2.3);
  EXPECT_EQ(told, "shown disables;shown is disabled;");
  EXPECT_FALSE(shown->Owner()->ActiveSelf());
}

TEST_F(EffectsTest, AStateTellsOfItsPlayEvents) {
  auto clip = std::make_shared<AnimationClip>();
  clip->SetName("splash");
  // Two Play events, one at the very start of the clip and one halfway.
  for (const float time : {0.0f, 0.5f}) {
    clip->events.push_back(std::make_shared<ClipEvent>());
    clip->events.back()->functionName = "Play";
    clip->events.back()->time = time;
  }
  auto state = std::make_shared<AnimatorState>();
  state->name = "Splash";
  state->clip = clip;
  state->behaviours = {std::make_shared<EffectBehaviour>()};
  auto layer = std::make_shared<AnimatorLayer>();
  layer->states = {state};
  auto controller = std::make_shared<AnimatorController>();
  controller->layers = {layer};
  room->AddComponent<Animator>()->SetController(controller);
  // Four quarter seconds carry the state past 0.5. The event at 0 is told on entering, the other
  // from an update, both with the clip's name "splash" and not the state's "Splash".
  for (int i = 0; i < 4; ++i) Frame::Step(0.25f);
  const auto lines = console.Take();
  EXPECT_THAT(lines, Contains("Info: OnStateEnter: splash 0"));
  EXPECT_THAT(lines, Contains("Info: OnStateUpdate: splash 0.5"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Effects
