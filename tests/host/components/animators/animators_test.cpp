/*
 * Tries the animator helpers and the event listener on a small game made on the spot. The fixture
 * writes a bundle and a catalogue, loads them, then adds a scene for which it is the asset source
 * itself. The tests add events to the fox's clips or play effect strings on it, and look at the
 * clips, the child objects and the console.
 */
#include "engine/content/stored_document.h"
#include "host/assets/effects/effect_manager.h"
#include "host/assets/game.h"
#include "host/components/animators/animator_extension.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace App::Main {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
namespace Extension = AnimatorExtension;

/// A game with an effect, and a scene with a fox.
struct Animators : Lumora::Nimbra::Assets::GameTest, IAssetSource {
  Animators() {
    MakeArchive(folder + "/game.bundle", {{"dust.template", R"({"objects": [{"name": "Dust", "components": [
        {"type": "Lumora.Nimbra.Effects.EffectIdentity", "address": "dust",
         "transforms": [{"key": "left", "localPosition": [-3, 0, 0], "eulerAngles": [0, 0, 90], "localScale": [2, 2, 2]}]}]}]})"}});
    Put(folder + "/catalog.json", R"({"id": "island", "bundles": {"game.bundle": {"path": "#island#/game.bundle"}},
        "assets": {"dust": {"bundle": "game.bundle", "types": ["Engine.SceneObject"]}}})");
    LoadCatalog();
    Lumora::Nimbra::Effects::EffectManager::Init(Res::GetManager("App"));
    StoredDocument(R"({"objects": [{"name": "Fox", "components": [{"type": "Animator", "controller": "body"}],
                                    "children": [{"name": "Foot"}]}]})",
                   "fox.scene")
        .AddTo(Engine::Scene::Active(), *this);
    fox = SceneObject::Find("Fox")->GetComponent<Animator>();
    // Drops what the set-up has written, so that a test finds only its own lines.
    console.Take();
  }

  // Gives a controller for "body" and an empty clip, named after the key, for anything else. The
  // controller is made with this same source, so its "stand" and "jump" are loaded through here as
  // well.
  Value Load(std::string_view key, const TypeInfo& type, std::string_view) const override {
    if (key != "body") {
      const auto clip = std::make_shared<AnimationClip>();
      clip->SetName(key);
      return clip;
    }
    return StoredDocument(R"({"type": "AnimatorController", "layers": [{
        "name": "Body", "behaviours": [{"type": "Hotfix.AnimatorStateMachineBehaviour"}],
        "states": [{"name": "Stand", "clip": "stand"}, {"name": "Jump", "clip": "jump"}]}]})",
                          "body.asset")
        .MakeObject(type, *this);
  }

  Ref<Animator> fox;
};

TEST_F(Animators, ServeGames) {
  RunChecks("tests/host/components/animators/ClipCalls.cs");
  Frame::Step(0);
  // Events are kept in the clip, so any that the C# checks left behind would still be there for
  // its next user.
  for (const auto& clip : fox->Controller()->Clips()) EXPECT_THAT(clip->events, IsEmpty()) << clip->Name().View();
}

TEST_F(Animators, AnEventShowsAnEffect) {
  const Ref<AnimationEventListener> listener = fox->Owner()->AddComponent<AnimationEventListener>();
  // path is the address in the catalogue, node the child to hang the effect on, and pos the key of
  // one of the placements stored in the effect.
  listener->Play("path=dust&node=Foot&pos=left");
  const Ref<SceneObject> foot = fox->Owner()->GetChild(0);
  ASSERT_EQ(foot->ChildCount(), 1);
  const Ref<Transform> dust = foot->GetChild(0)->GetTransform();
  ExpectNear(dust->LocalPosition(), {-3, 0, 0});
  ExpectNear(dust->LocalEulerAngles(), {0, 0, 90});
  ExpectNear(dust->LocalScale(), {2, 2, 2});
  listener->Play("path=dust&node=Hand&pos=right");
  EXPECT_EQ(fox->Owner()->ChildCount(), 2) << "without such a child it goes below the listener itself";

  console.Take();
  listener->Play(" ");
  EXPECT_THAT(console.Take(), Contains(testing::HasSubstr("参数列表为空")));
  listener->Play("node=Foot");
  EXPECT_THAT(console.Take(), Contains("Error: 特效的内容目录地址无效"));
}

TEST_F(Animators, ArgumentsArePairs) {
  std::vector<std::string> pairs;
  // Pairs without a key, a value or an equals sign are dropped. The first equals sign divides, so
  // "d==3" gives "=3", and the later "a=4" replaces "a=1".
  for (const auto& [key, value] : AnimationEventListener::ParseArgs("a=1&&b=&=2&c&d==3&a=4")) {
    pairs.push_back(key + ":" + value);
  }
  EXPECT_THAT(pairs, ElementsAre("a:4", "d:=3"));
}

TEST_F(Animators, AListenerTakesItsEventsAlongWithItsObject) {
  Extension::AddAnimationStartEvent(fox, "jump", [] {});
  const auto clip = Extension::GetClip(fox, "jump");
  EXPECT_EQ(clip->events.size(), 1u);
  Extension::AddAnimationEvent(fox, "fly", "Land");
  EXPECT_THAT(console.Take(), Contains("Error: 找不到该动画：fly"));
  // The test's own pointer keeps the clip alive beyond the fox, so it can see that the event went
  // with the object.
  DestroyNow(fox->Owner());
  EXPECT_THAT(clip->events, IsEmpty());
}

}  // namespace
}  // namespace App::Main
