/*
 * Loads a soft body with three bones from scene text, moves it and checks how far each bone lags
 * behind or overshoots. A bone's offset is limited by a threshold and scaled by its height within
 * the mesh bounds, so the foot stays put while the top swings most. `Make` has to run before
 * anything else in a test, since it creates the objects and sets `jelly`. Several tests repeat the
 * same steps in the "Plain" and "Jobs" modes, mostly with equal results.
 */
#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "host/gameplay/soft/jelly_softbody.h"
#include "support/allocations.h"
#include "support/near.h"

namespace Lumora::Nimbra::Softbody {
namespace {

using namespace Engine;

/// A body from -1 to 1 with a bone at its top, one in the middle and one at its foot.
class Jelly : public World, public IAssetSource {
 protected:
  // `settings` is pasted into the component's JSON as further fields, so it must hold at least one
  // field and no outer braces. The doubled braces are literal ones for `fmt::format`. The mesh is
  // handed over after loading, because `Load` below answers every asset request with an empty
  // value.
  void Make(std::string_view settings) {
    StoredDocument(fmt::format(R"({{"objects": [{{"name": "Skin", "components": [{{"type": "SkinnedMeshRenderer"}}]}},
      {{"name": "Jelly", "components": [{{"type": "Lumora.Nimbra.Softbody.JellySoftbody", "_renderer": "#Skin",
        "_bones": ["#Jelly/Top", "#Jelly/Middle", "#Jelly/Foot"], {}}}],
       "children": [{{"name": "Top", "transform": {{"position": [0, 1, 0]}}}}, {{"name": "Middle"}},
                    {{"name": "Foot", "transform": {{"position": [0, -1, 0]}}}}]}}]}})",
                               settings),
                   "jelly.scene")
        .AddTo(scene, *this);
    mesh->SetBounds({{}, {2, 2, 2}});
    SceneObject::Find("Skin")->GetComponent<SkinnedMeshRenderer>()->SetSharedMesh(mesh);
    jelly = SceneObject::Find("Jelly")->GetComponent<JellySoftbody>();
  }
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
  // Takes sideways offsets from the top bone to the foot; the heights 1, 0 and -1 must not change.
  void ExpectAside(float top, float middle, float foot) const {
    ExpectNear(jelly->Bones()[0]->LocalPosition(), {top, 1, 0}, 1e-5f);
    ExpectNear(jelly->Bones()[1]->LocalPosition(), {middle, 0, 0}, 1e-5f);
    ExpectNear(jelly->Bones()[2]->LocalPosition(), {foot, -1, 0}, 1e-5f);
  }
  std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
  Ref<JellySoftbody> jelly;
};

/// After a move by 1 the springs are at 0.75, and then at 1.5: first behind the body, then before it.
TEST_F(Jelly, WobblesTheMoreTheHigher) {
  for (const std::string_view mode : {"Plain", "Jobs"}) {
    SCOPED_TRACE(mode);
    Make(fmt::format(R"("_updateMode": "Custom", "_codeMode": "{}")", mode));
    jelly->UpdateSoftbody();
    ExpectAside(0, 0, 0);
    jelly->GetTransform()->SetPosition({1, 0, 0});
    jelly->UpdateSoftbody();
    // The spring at 0.75 is 0.25 behind the body, which the threshold cuts to 0.02. Heights 1, 0.5
    // and 0 then give 0.02, 0.01 and nothing. At 1.5 the spring is ahead, so the signs turn round.
    ExpectAside(-0.02f, -0.01f, 0);
    jelly->UpdateSoftbody();
    ExpectAside(0.02f, 0.01f, 0);
    jelly->StopSimulation();
    jelly->UpdateSoftbody();
    // A stopped body keeps its last shape; it takes `ResumeOriginal` to put the bones back.
    ExpectAside(0.02f, 0.01f, 0);
    jelly->ResumeOriginal();
    ExpectAside(0, 0, 0);
    jelly->StartSimulation();
    for (int i = 0; i < 10'000; ++i) jelly->UpdateSoftbody();
    ExpectAside(0, 0, 0);
    // Both objects must be gone at once, or `Find` in the next round's `Make` could return the old
    // ones.
    DestroyNow(jelly->Owner());
    DestroyNow(SceneObject::Find("Skin"));
  }
}

TEST_F(Jelly, AsksForNoMemoryWhileItWobbles) {
  for (const std::string_view mode : {"Plain", "Jobs"}) {
    Make(fmt::format(R"("_updateMode": "Custom", "_codeMode": "{}")", mode));
    jelly->UpdateSoftbody();  // the mesh works its bounds out once
    const Allocations allocations;
    for (int i = 0; i < 10; ++i) {
      // Jumping between 0 and 1 keeps the springs busy, so the count covers real movement and not
      // a body at rest.
      jelly->GetTransform()->SetPosition({static_cast<float>(i % 2), 0, 0});
      jelly->UpdateSoftbody();
    }
    EXPECT_EQ(allocations.Count(), 0u) << mode;
    DestroyNow(jelly->Owner());
    DestroyNow(SceneObject::Find("Skin"));
  }
}

TEST_F(Jelly, HasBonesWithSettingsOfTheirOwn) {
  // The modes differ once the intensity is not 1. With intensity 3 and threshold 0.02 the top
  // moves by 0.02 in "Plain", where the limit has the last word, but by 3 * 0.02 = 0.06 in "Jobs".
  for (const auto& [mode, top] :
       std::initializer_list<std::pair<std::string_view, float>>{{"Plain", -0.02f}, {"Jobs", -0.06f}}) {
    SCOPED_TRACE(mode);
    Make(fmt::format(R"("_updateMode": "Custom", "_codeMode": "{}",
                        "_customs": [{{"index": 1, "intensity": 1, "stiffness": 1, "damping": 0.75, "threshold": 0.1}},
                                     {{"index": 1, "threshold": 0.5}},
                                     {{"index": 0, "intensity": 3, "stiffness": 1, "damping": 0.75, "threshold": 0.02}}])",
                     mode));
    jelly->GetTransform()->SetPosition({1, 0, 0});
    jelly->UpdateSoftbody();
    // Bone 1 has two entries and the first one counts: 0.1 at half height gives 0.05.
    ExpectAside(top, -0.05f, 0);
    DestroyNow(jelly->Owner());
    DestroyNow(SceneObject::Find("Skin"));
  }
}

TEST_F(Jelly, MayHaveManyBones) {
  Make(R"("_updateMode": "Custom", "_codeMode": "Jobs")");
  std::vector<Ref<Transform>> bones(5000);
  for (Ref<Transform>& bone : bones) {
    bone = SceneObject::Create("bone")->GetTransform();
    bone->SetLocalPosition({0, 1, 0});
  }
  jelly->SetBones(Array<Ref<Transform>>(bones));
  // The new bones are taken over while the body is still at the origin; the move that follows is
  // what makes them lag. They share the top bone's height and so its offset of 0.02.
  jelly->ApplyProperties();
  jelly->GetTransform()->SetPosition({1, 0, 0});
  jelly->UpdateSoftbody();
  for (const Ref<Transform>& bone : bones) ExpectNear(bone->LocalPosition(), {-0.02f, 1, 0}, 1e-5f);
}

TEST_F(Jelly, StaysWhereItIsWithoutAHeightOrWithWildSettings) {
  // A stiffness of 50 without any damping makes each swing larger than the last, until floats
  // overflow. The limit must still hold, and a comparison with NaN would fail here too.
  Make(R"("_global": {"stiffness": 50, "damping": 1, "intensity": 1, "threshold": 0.02})");
  jelly->GetTransform()->SetPosition({1, 0, 0});
  for (int i = 0; i < 1000; ++i) Frame::Step(0.02f);
  EXPECT_LE(std::fabs(jelly->Bones()[0]->LocalPosition().x), 0.021f) << "and it is a number";
  // A flat mesh has no height to divide by, so its bones must stay at rest.
  mesh->SetBounds({{}, {2, 0, 2}});
  jelly->UpdateSoftbody();
  ExpectAside(0, 0, 0);
}

TEST_F(Jelly, RestsWhereItsBonesAreWhenItIsShown) {
  Make(R"("_updateMode": "AfterUpdate")");
  jelly->SetEnabled(false);
  jelly->Bones()[0]->SetLocalPosition({0.5f, 1, 0});
  // Enabling takes the bones' present places as their rest. Without that, the top would be pulled
  // back from 0.5 to 0.
  jelly->SetEnabled(true);
  Frame::Step(0.02f);
  ExpectAside(0.5f, 0, 0);
  jelly->SetRenderer(nullptr);
  jelly->FillBones();
  EXPECT_THAT(console.Take(), ElementsAre("Error: 请先设置Skinned Mesh Renderer对象"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Softbody
