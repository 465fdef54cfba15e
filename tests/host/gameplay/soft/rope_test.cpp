/*
 * Checks ropes made of points that fall, keep a set distance from their neighbours and are held by
 * attached objects. A serial and a parallel simulation are compared with numbers worked out by
 * hand, with a plain reference loop and with each other. Other tests let whole ropes hang, sag,
 * fall or float and look at where they come to rest. The last part has drawers turn the points
 * into a line or a tube, whose rings, texture coordinates and faces are checked. `CreateRope` sets
 * the number of points, and a manual rope then moves only when `Simulate` is called.
 */
#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "host/gameplay/soft/rope_drawers.h"
#include "host/gameplay/soft/rope_simulation.h"
#include "support/allocations.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace Lumora::Nimbra::Rope {
namespace {

using namespace Engine;

class Ropes : public World, public IAssetSource {
 protected:
  /// A rope as a scene stores it, beside a hook in the middle of the world.
  Ref<VerletRope> Load(std::string_view settings, std::string_view more = "") const {
    // `settings` fills in the rope component's fields and must not be empty; `more` is for further
    // components and has to begin with a comma.
    StoredDocument(fmt::format(R"({{"objects": [{{"name": "Hook"}}, {{"name": "Rope", "components": [
                       {{"type": "Lumora.Nimbra.Rope.VerletRope", {}}}{}]}}]}})",
                               settings, more),
                   "rope.scene")
        .AddTo(scene, *this);
    return SceneObject::Find("Rope")->GetComponent<VerletRope>();
  }
  // The asset source's own `Load`, told apart from the one above by its three parameters. These
  // scenes need no assets, so it gives back an empty value.
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

// "#Hook" refers to the object that `Load` puts beside the rope. No attach mode is given, and the
// default holds the start of the rope.
constexpr std::string_view kPinned = R"("_verletRopeAttaches": [{"controlPoint": "#Hook"}])";

template <class T>
void ExpectHeights(T& rope, std::initializer_list<float> heights) {
  int32_t i = 0;
  for (const float height : heights) ExpectNear(rope.GetPosition(i++), {0, height, 0}, 1e-5f);
}

/// Two steps of a rope of three points, worked out by hand: the hook is at 0, gravity moves each point by 0.1, and then
/// each pair is brought to a distance of 1.
TEST_F(Ropes, MoveByTheSameRulesOnOneThreadAndOnMany) {
  const Ref<VerletRope> rope = Load(R"("_updateMode": "Manual", "segmentLength": 3, "ropeSegLen": 1,
                                       "solverIterations": 1, "worldForces": [0, -10, 0])");
  const auto hook = std::make_shared<VerletRopeAttach>();
  hook->controlPoint = SceneObject::Find("Hook")->GetTransform();
  // An empty entry and one without a control point come before the real hook: both must be skipped
  // without keeping the hook from working.
  const RopeAttaches attaches(new RopeAttaches::element_type{nullptr, std::make_shared<VerletRopeAttach>(), hook});
  const RopeForces forces = std::make_shared<RopeForces::element_type>();
  VerletRopeSimulationSerial serial(rope, attaches, forces);
  VerletRopeSimulationParallel parallel(rope, attaches, forces);
  for (IVerletRopeSimulation* simulation : std::initializer_list<IVerletRopeSimulation*>{&serial, &parallel}) {
    // Simulating before `CreateRope` must do no harm, and a position asked for then is zero.
    simulation->Simulate(0.1f);
    EXPECT_EQ(simulation->GetPosition(0), Vector3()) << "it has no points yet";
    simulation->CreateRope(3, {});
    simulation->Simulate(0.1f);
    // Gravity takes the points to -0.1 and the hook puts the first back at 0. Points 0 and -0.1
    // are 0.9 too close, so each moves by 0.45, to 0.45 and -0.55. Then -0.55 and -0.1 are pushed
    // apart by 0.275 each, to -0.825 and 0.175. The first point ends away from the hook because it
    // is pinned before the pairs are treated, not after.
    ExpectHeights(*simulation, {0.45f, -0.825f, 0.175f});
    simulation->Simulate(0.1f);
    // The second point keeps its speed of -0.825 and reaches -1.75, the third reaches 0.25, and
    // the first is pinned at 0 again. Closing 1.75 to 1 gives -0.375 and -1.375; closing the
    // remaining 1.625 to 1 gives -1.0625 and -0.0625.
    ExpectHeights(*simulation, {-0.375f, -1.0625f, -0.0625f});
    simulation->OnDispose();
  }
  EXPECT_EQ(parallel.GetPosition(1), Vector3());
}

/// Beside a loop that does one pass after another.
TEST_F(Ropes, AreTightenedPassByPass) {
  const Ref<VerletRope> rope = Load(R"("_updateMode": "Manual", "solverIterations": 7)");
  const auto hold = [&](const Vector3& place, VerletRopeAttach::AttachMode mode) {
    const auto attach = std::make_shared<VerletRopeAttach>();
    attach->controlPoint = SceneObject::Create("hand")->GetTransform();
    attach->controlPoint->SetPosition(place);
    attach->attachMode = mode;
    rope->AddAttachPoint(attach);
  };
  const Vector3 left = {-0.3f, 1, 0}, right = {0.4f, 2, 0.5f};
  hold(left, VerletRopeAttach::AttachMode::AttachStart);
  hold(right, VerletRopeAttach::AttachMode::AttachEnd);
  // Two to four points give fewer pairs than the seven passes, while 12 and 40 give more, so an
  // implementation that overlaps its passes meets both cases.
  for (const size_t count : {2, 3, 4, 12, 40}) {
    SCOPED_TRACE(count);
    std::vector<RopeSegment> points(count, RopeSegment({0.1f, 0.2f, 0.3f}));
    rope->CreateRope(static_cast<int32_t>(count), {0.1f, 0.2f, 0.3f});
    for (int step = 0; step < 10; ++step) {
      rope->Simulate(0.02f);
      for (size_t i = 0; i < count; ++i) {
        auto& [now, old] = points[i];
        // The first point never carries speed on; it gets gravity alone before the passes pull it
        // into place. The references from the structured binding write straight into `points`.
        const Vector3 speed = i == 0 ? Vector3() : now - old;
        if (i > 0) old = now;
        now += speed + rope->worldForces * (0.02f * 0.02f);
      }
      for (int pass = 0; pass < 7; ++pass) {
        // The ends are pinned at the start of every pass, and the pairs may then move them again.
        // Pinning after the pairs would give other results.
        points.front().posNow = left;
        points.back().posNow = right;
        for (size_t i = 1; i < count; ++i) {
          Vector3 &a = points[i - 1].posNow, &b = points[i].posNow;
          const float distance = Vector3::Distance(a, b);
          // Points this close are left alone. A new rope has all its points in one place, where
          // dividing by the distance would give NaN.
          if (distance <= 0.01f) continue;
          // Half of the difference from the rest length 0.12, along the line between the points.
          // At distance 0.2 each end moves by 0.04 towards the other; when they are too close the
          // sign turns and they are pushed apart.
          const Vector3 half = (a - b) * ((distance - 0.12f) / distance / 2);
          a -= half;
          b += half;
        }
      }
    }
    for (size_t i = 0; i < count; ++i) ExpectNear(rope->GetPositionByIndex(static_cast<int32_t>(i)), points[i].posNow);
  }
}

TEST_F(Ropes, AskForNoMemoryWhileTheySwing) {
  const Ref<VerletRope> rope = Load(kPinned);
  // One step before counting, so that memory taken once at the start is not charged to the
  // swinging.
  rope->Simulate(0.02f);
  const Allocations allocations;
  for (int i = 0; i < 10; ++i) rope->Simulate(0.02f);
  EXPECT_EQ(allocations.Count(), 0u);
}

TEST_F(Ropes, MayBeVeryLong) {
  const Ref<VerletRope> rope = Load(R"("_updateMode": "Manual", "solverIterations": 50)");
  const RopeAttaches attaches = std::make_shared<RopeAttaches::element_type>();
  for (const auto mode : {VerletRopeAttach::AttachMode::AttachStart, VerletRopeAttach::AttachMode::AttachEnd}) {
    attaches->push_back(std::make_shared<VerletRopeAttach>());
    attaches->back()->attachMode = mode;
    attaches->back()->controlPoint = SceneObject::Create("Kite")->GetTransform();
  }
  attaches->back()->controlPoint->SetPosition({200, 100, 0});
  const RopeForces forces = std::make_shared<RopeForces::element_type>();
  VerletRopeSimulationSerial serial(rope, attaches, forces);
  VerletRopeSimulationParallel parallel(rope, attaches, forces);
  // A very long rope for one step, then a shorter one for several. Using the same simulations
  // again also shows that `CreateRope` replaces the earlier points.
  for (const auto& [points, steps] : {std::pair(100'000, 1), {5000, 6}}) {
    serial.CreateRope(points, {1, 2, 3});
    parallel.CreateRope(points, {1, 2, 3});
    for (int i = 0; i < steps; ++i) {
      serial.Simulate(0.02f);
      parallel.Simulate(0.02f);
    }
    // Compared without tolerance: the parallel simulation must do its float arithmetic in an order
    // that gives exactly the serial result.
    for (int32_t i = 0; i < points; ++i) ASSERT_EQ(serial.GetPosition(i), parallel.GetPosition(i)) << i;
  }
  EXPECT_THROW(serial.CreateRope(2'000'000'000, {}), ArgumentOutOfRangeException);
}

TEST_F(Ropes, HangFromTheirHooks) {
  const Ref<VerletRope> rope = Load(kPinned);
  for (const Vector3 hook : {Vector3{}, {1, 5, 0}, {40, 0, 0}}) {
    SCOPED_TRACE(hook.x);
    SceneObject::Find("Hook")->GetTransform()->SetPosition(hook);
    // Created at the hook, so the rope starts with all its points there and has to unfold by
    // itself.
    rope->CreateRope(30, hook);
    for (int i = 0; i < 1500; ++i) rope->Simulate(0.02f);
    ExpectNear(rope->GetPosition(0), hook, 0.1f);
    for (int32_t i = 1; i < 30; ++i) {
      const Vector3 way = rope->GetPositionByIndex(i) - rope->GetPositionByIndex(i - 1);
      // The tolerance leaves room for links that are stretched by the weight below them.
      EXPECT_NEAR(way.Length(), 0.12f, 0.03f) << i;
    }
    // 30 points have 29 links of 0.12, which makes 3.48, so a rope hanging straight ends more than
    // 3 below its hook.
    EXPECT_LT(rope->GetPosition(1).y, hook.y - 3);
  }
}

TEST_F(Ropes, AreHeldAtBothEndsAndCanBeLetGo) {
  const Ref<VerletRope> rope = Load(kPinned);
  const auto hand = std::make_shared<VerletRopeAttach>();
  hand->controlPoint = SceneObject::Create("Hand")->GetTransform();
  hand->controlPoint->SetPosition({2, 0, 0});
  hand->attachMode = VerletRopeAttach::AttachMode::AttachEnd;
  rope->AddAttachPoint(hand);
  for (int i = 0; i < 500; ++i) Frame::Step(0.02f);
  ExpectNear(rope->GetPosition(1), {2, 0, 0}, 0.1f);
  // The ends are 2 apart and the rope is about 3.5 long, so its middle must hang well below them.
  EXPECT_LT(rope->GetPosition(0.5f).y, -0.5f) << "it sags";
  // The hook loaded with the scene has index 0, so the added hand is number 1 and there is no
  // number 2.
  EXPECT_EQ(rope->GetAttachPoint(1), hand->controlPoint);
  EXPECT_THROW(rope->GetAttachPoint(2), ArgumentOutOfRangeException);
  EXPECT_THROW(rope->RemoveAttachPoint(-1), ArgumentOutOfRangeException);
  rope->RemoveAttachPoint(hand);
  // Covers both ways to remove, by object and by index. Still hooked, the rope could not reach
  // much below -3.5, so an end below -10 shows that nothing holds it.
  rope->RemoveAttachPoint(0);
  for (int i = 0; i < 100; ++i) Frame::Step(0.02f);
  EXPECT_LT(rope->GetPosition(1).y, -10);
}

TEST_F(Ropes, AnswerForEveryPlace) {
  const Ref<VerletRope> rope = Load(R"("_updateMode": "Manual")");
  // The place is multiplied by the 30 points, cut to a whole number and kept within 0 to 29. So
  // 0.999 gives 29.97 and thus 29, while 1 gives 30 and is brought back to 29. NaN counts as the
  // start.
  for (const auto& [percent, index] : std::initializer_list<std::pair<float, int32_t>>{
           {0.5f, 15}, {1, 29}, {7, 29}, {-0.1f, 0}, {std::nanf(""), 0}, {0.999f, 29}})
    EXPECT_EQ(rope->GetIndex(percent), index) << percent;
  rope->CreateRope(10, {1, 2, 3});
  // In manual mode a frame leaves the rope alone, so the last point is still exactly where it was
  // created.
  Frame::Step(0.1f);
  EXPECT_EQ(rope->segmentLength, 10);
  EXPECT_EQ(rope->GetPositionByIndex(9), (Vector3{1, 2, 3}));
  EXPECT_EQ(rope->GetPositionByIndex(10), Vector3());
  EXPECT_EQ(rope->GetPositionByIndex(-1), Vector3());
  EXPECT_THROW(rope->CreateRope(-1), ArgumentOutOfRangeException);
  for (const int32_t length : {1'000'000, -5, 0}) {  // which only `CreateRope` may change
    // A simulation that trusted this public field would read past its points at a million, or fail
    // at zero and below.
    rope->segmentLength = length;
    rope->Simulate(0.02f);
  }
}

TEST_F(Ropes, FloatOnWater) {
  const Ref<VerletRope> rope =
      Load(kPinned, R"(, {"type": "Lumora.Nimbra.Rope.UnderwaterDampingForce", "waterSurface": -1})");
  const Ref<UnderwaterDampingForce> water = rope->Owner()->GetComponent<UnderwaterDampingForce>();
  // Above the surface at -1 the force passes through unchanged. Half a unit below it, a point at
  // rest is pushed up by 5 instead of being pulled down by 10.
  EXPECT_EQ(water->GetForce(RopeSegment({0, 0, 0}), {0, -10, 0}), (Vector3{0, -10, 0}));
  EXPECT_EQ(water->GetForce(RopeSegment({0, -1.5f, 0}), {0, -10, 0}), (Vector3{0, 5, 0}));
  rope->solverIterations = 10;
  for (int i = 0; i < 10'000; ++i) rope->Simulate(0.02f);
  EXPECT_GT(rope->GetPosition(1).y, -2.5f) << "without water it would hang at -3.5";
  Destroy(water);
  // The destruction takes effect with this frame; after it the rope has to do without the water's
  // force and sinks again.
  Frame::Step(0);
  for (int i = 0; i < 2000; ++i) rope->Simulate(0.02f);
  EXPECT_LT(rope->GetPosition(1).y, -3);
}

TEST_F(Ropes, AreShownAsLines) {
  const Ref<VerletRope> rope = Load(R"("_updateMode": "Manual", "segmentLength": 1)");
  const Ref<VerletRopeLineDrawer> drawer = SceneObject::Create("drawer")->AddComponent<VerletRopeLineDrawer>();
  const Ref<SceneObject> holder = SceneObject::Create("line");
  holder->GetTransform()->SetPosition({1, 1, 1});
  // A drawer without a rope and a holder must get through a frame.
  Frame::Step(0);
  drawer->rope = rope;
  drawer->holder = holder;
  Frame::Step(0);
  EXPECT_EQ(holder->GetTransform()->Position(), (Vector3{1, 1, 1})) << "a single point is no rope";
  rope->CreateRope(4, {3, 0, 0});
  Frame::Step(0);
  // The rope's points are world positions, so the holder is moved to the origin; left at 1, 1, 1
  // it would shift the line.
  EXPECT_EQ(holder->GetTransform()->Position(), Vector3());
  const Ref<LineRenderer> line = holder->GetComponent<LineRenderer>();
  ASSERT_EQ(line->PointCount(), 4);
  EXPECT_EQ(line->GetPoint(3), (Vector3{3, 0, 0}));
}

struct Tubes : Ropes {
  // The members below are initialised in their written order before this body runs, so the drawer
  // is complete when it gets its rope.
  Tubes() {
    drawer->rope = rope;
    drawer->holder = holder;
    drawer->radius = 0.5f;
  }
  // A frame of no length lets the drawer rebuild the mesh without moving the rope.
  std::shared_ptr<Mesh> Draw() const {
    Frame::Step(0);
    return holder->GetComponent<MeshFilter>()->SharedMesh();
  }
  Ref<VerletRope> rope = Load(R"("_updateMode": "Manual")");
  Ref<SceneObject> holder = SceneObject::Create("tube");
  Ref<VerletRopeMeshDrawer> drawer = SceneObject::Create("drawer")->AddComponent<VerletRopeMeshDrawer>();
};

TEST_F(Tubes, HaveRingsAlongTheRope) {
  // Without a direction between its points the rope must still give rings of finite numbers.
  // Vertex 48 is the last one of the last ring.
  EXPECT_EQ(Draw()->Vertices()[48], (Vector3{0.5f, 0, 0})) << "a new rope lies in one place";
  const auto hook = std::make_shared<VerletRopeAttach>();
  hook->controlPoint = SceneObject::Find("Hook")->GetTransform();
  rope->AddAttachPoint(hook);
  for (int i = 0; i < 3000; ++i) rope->Simulate(0.02f);
  const std::shared_ptr<Mesh> mesh = Draw();
  // Seven rings of seven vertices: six corners, with the first repeated so that the texture can
  // end at 1 where it began at 0.
  ASSERT_EQ(mesh->VertexCount(), 49);
  // Six gaps between rings, with six sides of two triangles each, make 72. Each six-cornered end
  // takes four triangles, which makes 8 in the second submesh.
  EXPECT_EQ(mesh->GetIndices(0).Length(), 3 * 72);
  EXPECT_EQ(mesh->GetIndices(1).Length(), 3 * 8);
  const Array<Vector3> vertices = mesh->Vertices();
  const Array<Vector2> uv = mesh->Uv();
  size_t at = 0;
  // Rings stand at every sixth point and at the last one, which has two rings. Vertices `at` and
  // `at + 3` lie opposite each other, so their middle is the point itself.
  for (const int32_t point : {0, 6, 12, 18, 24, 29, 29}) {
    const Vector3 centre = rope->GetPositionByIndex(point);
    ExpectNear((vertices[at] + vertices[at + 3]) / 2, centre);
    ExpectNear(vertices[at] - centre, {0.5f, 0, 0}, 0.01f);
    ExpectNear(vertices[at + 6], vertices[at]);
    EXPECT_FLOAT_EQ(uv[at + 3].x, 0.5f);
    EXPECT_FLOAT_EQ(uv[at + 6].x, 1);
    at += 7;
  }
  // The third ring is at point 12 of 30, so its texture height is 12 / 30 = 0.4; the last ring is
  // set to 1.
  EXPECT_NEAR(uv[14].y, 0.4f, 1e-6f);
  ExpectNear(mesh->Normals()[14], {1, 0, 0}, 0.01f);
  mesh->RecalculateNormals();
  // Recalculated normals follow the order of the corners, so faces turned inwards would give a
  // negative x. A side next to this corner is turned 30 degrees from it, so x may be about 0.87
  // and not 1.
  EXPECT_GT(mesh->Normals()[14].x, 0.7f) << "its faces are seen from outside";
  EXPECT_EQ(uv[48].y, 1);
  drawer->reverseFill = true;
  drawer->UVFill = 2;
  // Reversed, the texture runs from the fill value at the start down to 0 at the end.
  EXPECT_EQ(Draw()->Uv()[0].y, 2);
  EXPECT_EQ(Draw()->Uv()[48].y, 0);
}

/// Each edge belongs to two faces, which go along it in opposite directions: so all of them look to the same side.
TEST_F(Tubes, AreClosed) {
  drawer->segFaces = 4;
  const std::shared_ptr<Mesh> mesh = Draw();
  std::map<std::pair<int32_t, int32_t>, int> edges;
  // With four sides a ring has five vertices, and index 4 lies where index 0 does. Without joining
  // them, the seam would look like an open edge.
  const auto place = [](int32_t index) { return index % 5 == 4 ? index - 4 : index; };  // a ring's last is its first
  const Array<int32_t> indices = mesh->Triangles();
  for (size_t i = 0; i < indices.Length(); i += 3) {
    // Counts directed edges: a triangle a, b, c adds a to b, b to c and c to a. A count of 2 would
    // mean two neighbours facing opposite ways, and a missing reverse would mean a hole.
    for (size_t k = 0; k < 3; ++k) ++edges[{place(indices[i + k]), place(indices[i + (k + 1) % 3])}];
  }
  for (const auto& [edge, count] : edges) {
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(edges.contains({edge.second, edge.first})) << edge.first << " " << edge.second;
  }
}

TEST_F(Tubes, MayBeEmptyAndRefuseWrongNumbers) {
  EXPECT_EQ(Draw()->VertexCount(), 49);
  // Below 1 there is nothing to draw, and the result is an empty mesh, not an error.
  for (const float resolution : {0.5f, 0.f, -3.f}) {
    drawer->resolution = resolution;
    EXPECT_EQ(Draw()->VertexCount(), 0);
  }
  drawer->resolution = 1e9f;
  Frame::Step(0);
  drawer->segFaces = 0;
  Frame::Step(0);
  // Exceptions from the drawer end up in the console and do not leave `Frame::Step`. The
  // resolution is still far too large in the second frame, yet the complaint is then about the
  // number of sides.
  EXPECT_THAT(console.Take(),
              ElementsAre("Exception: The rope has too many faces.", "Exception: A rope needs at least 3 faces."));
}

TEST_F(Ropes, AreThereForGames) { RunChecks("tests/host/gameplay/soft/Soft.cs"); }

}  // namespace
}  // namespace Lumora::Nimbra::Rope
