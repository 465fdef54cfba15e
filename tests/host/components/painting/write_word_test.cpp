/*
 * Checks that a word finds its strokes, gives them separate papers and lets a pen draw there. The
 * fixture hangs bare quads under the word's object; InitBase turns them into strokes in writing
 * order, Init gives them paper, and Write and CompleteWrite then ink it. The remaining tests check
 * the curve between points and run the C# checks.
 */
#include "host/components/painting/write_word.h"

#include "engine/physics/collider.h"
#include "host/gameplay/painting/easel.h"
#include "support/csharp_checks.h"

namespace ChineseCharacters {
namespace {

using namespace Engine;

class Writing : public Lumora::Nimbra::Easel {
 protected:
  Ref<SceneObject> AddStroke(const char* name) {
    const auto stroke = SceneObject::Create(name);
    stroke->SetParent(word->Owner());
    stroke->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Quad());
    stroke->AddComponent<MeshRenderer>();
    return stroke;
  }
  static std::shared_ptr<Material> Ink(const char* shader) { return std::make_shared<Material>(Shader::Find(shader)); }
  static std::shared_ptr<RenderTexture> Paper(const Ref<WordMesh>& stroke) {
    return std::dynamic_pointer_cast<RenderTexture>(stroke->WordMeshRender->SharedMaterial()->MainTexture());
  }

  Ref<WriteWord> word = SceneObject::Create("word")->AddComponent<WriteWord>();
};

TEST_F(Writing, PutsTheStrokesInOrder) {
  const auto a = AddStroke("a"), other = AddStroke("other"), c = AddStroke("c"), b = AddStroke("b");
  // This first pass adds the WordMesh that the loop below fetches from each piece, since AddStroke
  // doesn't add one.
  word->InitBase();
  const auto muti = SceneObject::Create("whole")->AddComponent<WordMeshMuti>();
  muti->Owner()->SetParent(word->Owner());
  for (const auto& piece : {a, b, c}) muti->SubStrokes.push_back(piece->GetComponent<WordMesh>());
  word->InitBase();
  std::string names;
  for (const Ref<WordMesh>& stroke : word->Strokes) names += std::string(stroke->Name()) + " ";
  // "other" was added second but isn't in SubStrokes, so it follows the listed strokes.
  EXPECT_EQ(names, "a b c other ");
  EXPECT_EQ(b->GetComponent<MeshCollider>()->SharedMesh(), b->GetComponent<MeshFilter>()->SharedMesh());
  EXPECT_EQ(a->GetComponents<WordMesh>().size(), 1u);
  muti->SubStrokes.clear();
  EXPECT_THROW(word->InitBase(), ArgumentOutOfRangeException);
}

TEST_F(Writing, InksTheStrokes) {
  AddStroke("a");
  AddStroke("b");
  word->InitBase();
  word->Init(Ink("Unlit"), {});
  const Ref<WordMesh> stroke = word->Strokes[0];
  const auto paper = Paper(stroke);
  ASSERT_TRUE(paper);
  EXPECT_EQ(PixelOf(paper, 5, 5), kWhite);
  const auto pen = Ink("Custom/Painting");
  pen->SetMainTexture(PictureOf({0, 0, 1, 1}, 64, 64));
  stroke->Write({{0, 0}, {0.5f, 0.5f}}, pen);
  // The two points land on pixels (0, 0) and (64, 64). Ink at 11 pixels on both axes but none at
  // 14 on one shows a square dab.
  EXPECT_EQ(PixelOf(paper, 11, 11), kBlue);
  EXPECT_EQ(PixelOf(paper, 14, 5), kWhite);
  EXPECT_EQ(PixelOf(paper, 64 - 11, 64 + 11), kBlue);
  EXPECT_EQ(PixelOf(paper, 64 - 14, 64), kWhite);
  EXPECT_EQ(PixelOf(Paper(word->Strokes[1]), 5, 5), kWhite) << "another stroke";
  stroke->CompleteWrite({1, 0, 0, 1});
  EXPECT_EQ(PixelOf(paper, 100, 100), kRed);
  // `paper` was fetched before this call, so the stroke must keep its texture and have it
  // refilled.
  word->Init(0, nullptr, {0, 1, 0, 1});
  EXPECT_EQ(PixelOf(paper, 100, 100), kGreen);
}

TEST_F(Writing, FollowsASmoothWay) {
  const Vector3 p[] = {{0, 0, 0}, {1, 2, 0}, {3, 2, 1}, {4, 0, 0}};
  const auto at = [&](float t) { return WriteUtility::CatmullRomPoint(p[0], p[1], p[2], p[3], t); };
  EXPECT_EQ(at(0), p[1]);
  EXPECT_EQ(at(1), p[2]);
  // Halfway the weights are -1, 9, 9 and -1 sixteenths: y is (18 + 18) / 16 = 2.25 and z is 9 / 16
  // = 0.5625.
  EXPECT_EQ(at(0.5f), Vector3(2, 2.25f, 0.5625f));
}

TEST_F(Writing, IsThereForGames) { RunChecks("tests/host/components/painting/Writing.cs"); }

}  // namespace
}  // namespace ChineseCharacters
