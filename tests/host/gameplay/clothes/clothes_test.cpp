/*
 * Loads a small room with a fox and three pieces of clothing, dresses and undresses the fox, and
 * looks at which renderers show and which bones they hang on. A piece is copied on to the fox, its
 * renderer is bound to bones of the same names there, and bones which the fox lacks come along.
 * What the fox wore before is hidden and returns when the piece is taken off. Leftovers of a copy
 * go away with the next frame, hence the steps of zero seconds before some checks. Messages are
 * part of the result and are compared too.
 */
#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "host/gameplay/clothes/change_clothes_role.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace Lumora::Nimbra::ChangeCloth {
namespace {

using namespace Engine;

// Dress and Crown share the name "Princess" but belong to different parts of the body, so a name
// alone means a whole set. The pieces differ in what they bring: Dress has a root bone and lists
// its bones from the tip backwards, with two below the spine that the fox lacks; Crown has neither
// a root bone nor any bone in common with the fox; Coat has no root bone, but its pelvis is known
// to the fox.
constexpr std::string_view kRoom = R"({"objects": [
  {"name": "Fox", "layer": 7,
   "components": [
     {"type": "Animator", "controller": "body"},
     {"type": "Lumora.Nimbra.ChangeCloth.ChangeClothesRole", "_rootBone": "#Fox/pelvis",
      "_curClothInfos": [{"_bodyPart": "身体", "_clothDecorations": ["#Fox/Fur"]}],
      "_partClothes": ["#Dress", "#Crown", "#Coat"]}],
   "children": [
     {"name": "Fur", "components": [{"type": "SkinnedMeshRenderer"}]},
     {"name": "pelvis", "children": [{"name": "spine", "transform": {"position": [0, 1, 0]}}]}]},
  {"name": "Dress", "active": false,
   "components": [{"type": "Lumora.Nimbra.ChangeCloth.PartCloth", "_clothName": "Princess",
                   "_clothInfo": {"_bodyPart": "身体", "_clothDecorations": ["#Dress/Skirt"]}}],
   "children": [
     {"name": "Skirt", "components": [{"type": "SkinnedMeshRenderer", "rootBone": "#Dress/pelvis/spine",
        "_bones": ["#Dress/pelvis/spine/ribbon/end", "#Dress/pelvis/spine", "#Dress/pelvis"]}]},
     {"name": "pelvis", "children": [{"name": "spine", "children": [
       {"name": "ribbon", "transform": {"position": [0, 0, 2]}, "children": [
         {"name": "end", "transform": {"position": [0, 0, 1]}}]}]}]}]},
  {"name": "Crown",
   "components": [{"type": "Lumora.Nimbra.ChangeCloth.PartCloth", "_clothName": "Princess",
                   "_clothInfo": {"_isCustom": true, "_bodyKey": "hat", "_clothDecorations": ["#Crown/Gold"]}}],
   "children": [
     {"name": "Gold", "components": [{"type": "SkinnedMeshRenderer", "_bones": ["#Crown/band/gem"]}]},
     {"name": "band", "children": [{"name": "gem"}]}]},
  {"name": "Coat",
   "components": [{"type": "Lumora.Nimbra.ChangeCloth.PartCloth", "_clothName": "Winter",
                   "_clothInfo": {"_bodyPart": "身体", "_clothDecorations": ["#Coat/Wool"]}}],
   "children": [
     {"name": "Wool", "components": [{"type": "SkinnedMeshRenderer", "_bones": ["#Coat/pelvis"]}]},
     {"name": "pelvis"}]}]})";

class Fox : public World, public IAssetSource {
 protected:
  Fox() {
    // Loading may call `Load` of this half-built object. That works because the bases are complete
    // by now and `Load` uses none of the fields set below.
    StoredDocument(kRoom, "room.scene").AddTo(scene, *this);
    fox = SceneObject::Find("Fox");
    role = fox->GetComponent<ChangeClothesRole>();
    spine = fox->FindChild("pelvis/spine");
  }
  Value Load(std::string_view key, const TypeInfo& type, std::string_view) const override {
    // The controller names the clips "stand" and "jump", which come back to this method as keys of
    // their own and get an empty clip.
    if (key != "body") return Value(std::make_shared<AnimationClip>());
    return StoredDocument(R"({"type": "AnimatorController", "layers": [{"name": "Body", "states": [
                              {"name": "Stand", "clip": "stand"}, {"name": "Jump", "clip": "jump"}]}]})",
                          "body.asset")
        .MakeObject(type, *this);
  }
  /// What is seen of the fox.
  std::string Seen() const {
    std::string seen;
    // Inactive children are left out, so a piece that is merely hidden doesn't appear in the list.
    for (const auto& renderer : fox->GetComponentsInChildren<SkinnedMeshRenderer>())
      seen += std::string(renderer->Name().View()) + " ";
    return seen;
  }

  Ref<SceneObject> fox, spine;
  Ref<ChangeClothesRole> role;
};

TEST_F(Fox, WearsClothesOnItsOwnBones) {
  EXPECT_EQ(Seen(), "Fur ");
  role->ChangeCloth("Princess", BodyPart::身体, nullptr);
  Frame::Step(0);
  EXPECT_EQ(Seen(), "Skirt ");
  // The three are the hidden Fur, the pelvis and the new Skirt; the skeleton copied with the Skirt
  // must not stay as a fourth.
  EXPECT_EQ(fox->ChildCount(), 3) << "the rest of the copy has gone";
  const auto skirt = fox->FindChild("Skirt")->GetComponent<SkinnedMeshRenderer>();
  EXPECT_EQ(skirt->Owner()->layer, 7);
  EXPECT_EQ(skirt->rootBone, spine->GetTransform());
  const Array<Ref<Transform>> bones = skirt->Bones();
  EXPECT_EQ(bones[0]->Owner(), spine->FindChild("ribbon/end")) << "a bone that the fox lacked";
  EXPECT_EQ(bones[1], spine->GetTransform());
  EXPECT_EQ(bones[2], role->RootBone());
  // The spine is at (0, 1, 0), the ribbon 2 and its end 1 further along z. After a quarter turn of
  // the spine these 3 units point along x, which shows that the added bones really hang on the
  // fox's spine.
  ExpectNear(bones[0]->Position(), {0, 1, 3});
  spine->GetTransform()->SetLocalEulerAngles({0, 90, 0});
  ExpectNear(bones[0]->Position(), {3, 1, 0});
  EXPECT_TRUE(SceneObject::Find("Crown"));
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Fox, ChangesAndKeepsItsClothes) {
  role->ChangeCloth("Princess", "身体", nullptr);
  // With `false` the piece at hand is returned; with `true`, as further below, a different object
  // comes back.
  const auto skirt = role->GetCurClothObjects("Princess", BodyPart::身体, false);
  role->ChangeCloth("Winter", BodyPart::身体, nullptr);
  Frame::Step(0);
  EXPECT_EQ(Seen(), "Wool ");
  role->ChangeCloth("Princess", BodyPart::身体, nullptr);
  EXPECT_EQ(Seen(), "Skirt ");
  EXPECT_EQ(role->GetCurClothObjects("Princess", "身体", false), skirt) << "the same one as before";
  EXPECT_NE(role->GetCurClothObjects("Princess", "身体", true), skirt);
  // Nothing is worn on this part, so clearing it must leave the rest alone.
  role->ClearCloth("hat");
  EXPECT_EQ(Seen(), "Skirt ");
  role->ClearCloth(BodyPart::身体);
  EXPECT_EQ(Seen(), "Fur ");
  role->ChangeCloth("Winter", BodyPart::身体, nullptr);
  role->ClearClothByName("Winter");
  EXPECT_EQ(Seen(), "Fur ");
  EXPECT_EQ(role->GetCurClothObjects("Winter", "hat", false), nullptr);

  // Removing goes further than clearing: the set is forgotten, its hat included, and asking for it
  // is an error. As this is the sole message, the null result for Winter's hat above came
  // silently.
  role->RemoveClothByName("Princess");
  role->ChangeCloth("Princess", "hat", nullptr);
  EXPECT_THAT(console.Take(), ElementsAre("Error: 换装：指定服装: [Princess] 不存在部位: [hat]"));
}

TEST_F(Fox, WearsWhatHasNoSkeletonOnItsRootBone) {
  fox->SetActive(false);
  role->ChangeCloth("Princess", "hat", nullptr);
  const auto gold = fox->FindChild("Gold")->GetComponent<SkinnedMeshRenderer>();
  EXPECT_EQ(gold->rootBone, role->RootBone());
  // In spite of the messages below, the piece is worn: its unknown bones are put under the fox's
  // root bone.
  EXPECT_EQ(gold->Bones()[0]->Owner(), fox->FindChild("pelvis/band/gem"));
  EXPECT_THAT(console.Take(), ElementsAre("Warning: 换装：未找到当前服装的骨骼根节点！！！",
                                          "Error: 换装：无法绑定指定骨骼: [band] 到当前角色骨骼上。"));
}

struct CountedOption : IChangeClothesOption {
  void UpdateOption() override { ++count; }
  int count = 0;
};

TEST_F(Fox, GoesOnWithItsMovement) {
  const auto animator = fox->GetComponent<Animator>();
  animator->Play("Jump");
  Frame::Step(0.25f);
  // The steps that follow take no time, so the animation has to be found at this very point after
  // the change.
  const AnimatorStateInfo before = animator->CurrentState();
  const auto option = std::make_shared<ChangeClothesOption>();
  option->Ani = animator;
  role->ChangeCloth("Princess", option);
  Frame::Step(0);
  EXPECT_EQ(Seen(), "Skirt Gold ");
  EXPECT_EQ(animator->CurrentState().fullPathHash, Animator::Hash("Body.Jump"));
  EXPECT_NEAR(animator->CurrentState().normalizedTime, before.normalizedTime, 1e-5f);
  // Without the replay, the animator is left at its first state, Stand.
  option->IsReplay = false;
  role->ChangeCloth("Winter", option);
  Frame::Step(0);
  EXPECT_EQ(animator->CurrentState().fullPathHash, Animator::Hash("Body.Stand"));

  const auto counted = std::make_shared<CountedOption>();
  option->Option = counted;
  role->ChangeCloth("Princess", option);
  // The set has two pieces, so an option called for each of them would count 2.
  EXPECT_EQ(counted->count, 1) << "once, after all pieces";
  role->ClearAllCloth();
  EXPECT_EQ(Seen(), "Fur ");
}

TEST_F(Fox, MayBeginDressed) {
  // The copy is made while inactive, so that its settings are in place before it begins.
  fox->SetActive(false);
  const Ref<SceneObject> twin = fox->Copy();
  const auto dressed = twin->GetComponent<ChangeClothesRole>();
  dressed->IsInitClothByIndex = true;
  // The index counts from zero in `_partClothes`: 2 is the Coat.
  dressed->ClothIndex = 2;
  dressed->DefaultClothesOption->Ani = twin->GetComponent<Animator>();
  twin->SetActive(true);
  EXPECT_THAT(console.Take(), testing::IsEmpty()) << "its animator hasn't begun yet";
  EXPECT_TRUE(twin->FindChild("Wool"));
  EXPECT_FALSE(twin->FindChild("Fur")->ActiveSelf());
  EXPECT_TRUE(fox->FindChild("Fur")->ActiveSelf()) << "each has a fur of its own";
}

TEST_F(Fox, IsDressedByGames) { RunChecks("tests/host/gameplay/clothes/Wardrobe.cs", {Value(fox)}); }

}  // namespace
}  // namespace Lumora::Nimbra::ChangeCloth
