/*
 * Draws lines of sauce, first through DrawLineController with points given by hand, then through
 * DragToDrawLine with a finger that drags a bottle. Draw extends the current line in even steps,
 * and Tick, called after every frame, moves its points on from the mouth and ends the line after a
 * pause. Finished lines are turned into meshes, one by one or all together.
 */
#include "host/components/lines/drag_to_draw_line.h"
#include "host/interaction/gestures/fingers.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace App::Main {
namespace {

using namespace Engine;

class Lines : public World {
 protected:
  // The members below are initialised before this body runs, so Setup already gets a sauce and a
  // mouth.
  Lines() { Use(0.5f); }
  // Everything but the distance between points is fixed, so a test can change that alone.
  void Use(float drawStep) { controller.Setup(sauce, mouth, 0.2f, drawStep, 0, 4, 0.5f, 0.25f); }
  void Frames(int count) {
    for (int i = 0; i < count; ++i) {
      Frame::Step(0.1f);
      controller.Tick();
    }
  }
  std::vector<float> Widths() const {
    std::vector<float> widths;
    for (const Keyframe& key : controller.CurLineRenderer->widthCurve->Keys()) widths.push_back(key.value);
    return widths;
  }

  std::shared_ptr<SceneObject> sauce = [] {
    auto line = std::make_shared<SceneObject>("sauce");
    line->AddComponent<LineRenderer>()->widthCurve = std::make_shared<AnimationCurve>(std::vector<Keyframe>{{0, 0}});
    return line;
  }();
  Ref<Transform> mouth = SceneObject::Create("mouth")->GetTransform();
  DrawLineController controller;
};

TEST_F(Lines, GrowPointByPoint) {
  mouth->SetPosition({0, 3, 0});
  controller.Draw({9, 0, 0}, 0.2f);
  // Only 0.4 from the first point, less than the step of 0.5, so no point is added.
  controller.Draw({9.4f, 0, 0}, 0.2f);
  Frames(1);
  ASSERT_EQ(controller.CurLineRenderer->PointCount(), 1);
  ExpectNear(controller.CurLineRenderer->GetPoint(0), {0, 3, 0});
  // 1.7 from the first point holds three whole steps, which adds points at 9.5, 10 and 10.5 and
  // makes four.
  controller.Draw({10.7f, 0, 0}, 0.2f);
  Frames(1);
  ASSERT_EQ(controller.CurLineRenderer->PointCount(), 4);
  // The first point started at the mouth and is now halfway between (0, 3, 0) and (9, 0, 0).
  ExpectNear(controller.CurLineRenderer->GetPoint(0), {4.5f, 1.5f, 0});
  Frames(2);
  ExpectNear(controller.CurLineRenderer->GetPoint(3), {5.25f, 1.5f, 0});  // the last place before its end
  EXPECT_EQ(controller.CurLineRenderer->widthMultiplier, 0.2f);
}

/// Worked out by hand: each point adds 0.125 to the last five widths, which rise from 0.5 along the line.
TEST_F(Lines, BecomeWider) {
  controller.Draw({});
  controller.Draw({0.5f, 0, 0});
  EXPECT_THAT(Widths(), ElementsAre(0.5f, 0.625f));
  controller.Draw({1, 0, 0});
  EXPECT_THAT(Widths(), ElementsAre(0.5f, 0.625f, 0.625f));
  // With three points the first key lies at 1/3, not at 0.
  EXPECT_NEAR(controller.CurLineRenderer->widthCurve->Keys()[0].time, 1.f / 3, 1e-6f);
  controller.Draw({10, 0, 0});
  // From 1 to 10 there are 18 steps of 0.5, added to the three points before.
  EXPECT_EQ(Widths().size(), 21u);
  EXPECT_EQ(Widths()[10], 1);
  // The template's curve still has its single key, so the lines must not share it.
  EXPECT_EQ(sauce->GetComponent<LineRenderer>()->widthCurve->Length(), 1);
}

TEST_F(Lines, BreakAfterAPause) {
  controller.Draw({});
  Frames(4);
  EXPECT_FALSE(controller.IsBreak()) << "a single point waits for the next";
  controller.Draw({1, 0, 0});
  Frames(4);
  EXPECT_TRUE(controller.IsBreak());
  // The line has ended, so this point begins a new one.
  controller.Draw({2, 0, 0});
  controller.Draw({3, 0, 0});
  Frames(1);
  ASSERT_EQ(controller.TotalLines->size(), 2u);
  EXPECT_EQ(controller.CurLineRenderer->sortingOrder, 1);
  // The first line keeps its points at 0, 0.5 and 1; the later ones don't reach it.
  EXPECT_EQ((*controller.TotalLines)[0]->GetComponent<LineRenderer>()->PointCount(), 3);
}

TEST_F(Lines, AreBaked) {
  for (float height : {0.f, 4.f}) {
    controller.Draw({0, height, 0});
    controller.Draw({2, height, 0});
    Frames(6);
    // Ends the line so that the second height starts its own instead of being joined to the first.
    controller.EndDrawLine();
  }
  const auto all = controller.GetTotalMesh();
  const Bounds bounds = all->Bounds();
  EXPECT_GT(bounds.size.y, 3);
  EXPECT_GT(bounds.size.x, 1);
  // Both lines have the same shape, so the whole mesh has twice the vertices of either.
  EXPECT_EQ(all->VertexCount(), 2 * controller.GetMesh(1)->VertexCount());
  EXPECT_EQ(all->Triangles().Length(), 2 * controller.GetMesh(0)->Triangles().Length());
  // An index past the end gives an empty mesh, while a negative one throws.
  EXPECT_EQ(controller.GetMesh(5)->VertexCount(), 0);
  EXPECT_THROW(controller.GetMesh(-1), ArgumentOutOfRangeException);
  controller.Clear();
  EXPECT_EQ(controller.GetTotalMesh()->VertexCount(), 0);
}

TEST_F(Lines, RefuseStepsThatAreTooSmall) {
  controller.Draw({});
  // Steps of 0 or -1 would never reach the new point, and 1e-9 would need a billion points for one
  // unit. Setup accepts them; the error comes from Draw.
  for (float step : {0.f, -1.f, 1e-9f}) {
    Use(step);
    EXPECT_THROW(controller.Draw({1, 0, 0}), InvalidOperationException);
  }
}

TEST_F(Lines, AreDrawnByGames) { RunChecks("tests/host/components/lines/Lines.cs"); }

class Bottle : public Fingers {
 protected:
  static void AddBox(const char* name, const Vector3& position, const Vector3& size) {
    const Ref<BoxCollider> box = SceneObject::Create(name)->AddComponent<BoxCollider>();
    box->GetTransform()->SetPosition(position);
    box->SetSize(size);
  }
};

TEST_F(Bottle, DrawsOnPlates) {
  const Ref<SceneObject> bottle = AddBall({300, 300, 0});
  const Ref<SceneObject> mouth = SceneObject::Create("瓶口");
  mouth->SetParent(bottle, false);
  mouth->GetTransform()->SetLocalPosition({0, 30, 0});
  AddBox("table", {900, 300, 100}, {600, 600, 10});
  AddBox("pz1", {900, 0, 0}, {600, 10, 300});

  const Ref<SceneObject> owner = SceneObject::Create("drawing");
  // Kept inactive until its fields are filled in, so that the component doesn't start without
  // them.
  owner->SetActive(false);
  const Ref<DragToDrawLine> drawing = owner->AddComponent<DragToDrawLine>();
  drawing->_maincamera = camera;
  drawing->Saladbottle = bottle;
  drawing->Area = SceneObject::Find("table");
  drawing->LineTemplate = std::make_shared<SceneObject>("sauce");
  drawing->LineTemplate->AddComponent<LineRenderer>();
  drawing->lineWidth = 8;
  drawing->drawStepDis = 10;
  drawing->BakeMeshContainer = owner->AddComponent<MeshFilter>();
  owner->SetActive(true);
  const auto baked = [&] {
    drawing->BakeMesh();
    return drawing->BakeMeshContainer->SharedMesh();
  };

  Frames(2);
  Press({300, 300});
  Move({400, 300});
  // The table spans x from 600 to 1200, so at 400 the bottle follows the finger but stays upright.
  Frames(12);
  EXPECT_NEAR(bottle->GetTransform()->EulerAngles().z, 0, 0.1f);
  Move({800, 300});
  EXPECT_EQ(baked()->VertexCount(), 0) << "it tilts first";
  Frames(12);
  // Over the table it has turned by 150 degrees, which brings the mouth, 30 above its middle, to
  // below it.
  EXPECT_NEAR(bottle->GetTransform()->EulerAngles().z, 150, 0.1f);
  for (float x = 810; x <= 900; x += 10) Move({x, 300});
  Frames(15);
  const Bounds line = baked()->Bounds();
  EXPECT_GT(line.size.x, 50);
  // The plate's top is at 5 and the finger at 300, so a low centre means that the sauce has
  // landed.
  EXPECT_LT(line.center.y, 50);

  Lift();
  Frames(12);
  // Letting go brings the bottle back to where it was picked up, upright and in its own size.
  ExpectNear(bottle->GetTransform()->Position(), {300, 300, 0});
  ExpectNear(bottle->GetTransform()->LocalScale(), {1, 1, 1});
  EXPECT_NEAR(bottle->GetTransform()->Up().y, 1, 1e-3f);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace App::Main
