/*
 * Checks the water: its mesh, the waves of a pond, the limits on its size and the inputs that drop
 * impacts into it. Most tests build a pond, queue impacts with InputImpact, let Step or a frame
 * turn them into waves, and read the heights back from the sensors of its core. One test runs a
 * plain model of the wave rules beside the real pond and compares each vertex after each step.
 * Impacts wait in the pond until its next step, so a height read before that step doesn't show
 * them.
 */
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "host/gameplay/water/water_inputs.h"
#include "support/allocations.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace Lumora::GamePlay {
namespace {

using namespace Engine;

// 100 cells a side need 101 vertices a side, and 100 * 100 * 6 gives the 60,000 indices. Vertex
// 5100 = 50 * 101 + 50 is the middle, and vertex 1 lies one cell along x, so numbers run along x
// first.
TEST(WaterPlane, IsAGridWithTurningDiagonals) {
  PlaneMesh plane(100);
  plane.CreateVertex();
  plane.CreateIndex();
  EXPECT_EQ(plane.Indices().Length(), 60'000u);
  ExpectNear(plane.Vertices()[5100].pos, {}, 1e-6f);
  ExpectNear(plane.Vertices()[1].pos, {-0.49f, 0, -0.5f}, 1e-6f);
  // The two triangles of a cell, whose first corner is vertex column * 101 + row. Where column +
  // row is even, as in cell (0, 0), they share the diagonal 101 to 1; where it is odd, as in cell
  // (0, 1), they share the other one, 1 to 103.
  const auto cell = [&](size_t column, size_t row) {
    const auto from = plane.Indices().Span().subspan((column * 100 + row) * 6, 6);
    return std::vector<int>(from.begin(), from.end());
  };
  EXPECT_THAT(cell(0, 0), ElementsAre(0, 101, 1, 101, 102, 1));
  EXPECT_THAT(cell(0, 1), ElementsAre(1, 103, 2, 1, 102, 103));
  EXPECT_THAT(cell(1, 0), ElementsAre(101, 203, 102, 101, 202, 203));
  EXPECT_THAT(cell(1, 1), ElementsAre(102, 203, 103, 203, 204, 103));
}

class Ponds : public World {
 protected:
  // The object stays inactive while the component is added and set up, so that Size and whatever
  // `prepare` changes are in place by the time the pond is activated.
  template <class Prepare>
  Ref<PWaterSolver> NewPond(int32_t size, Prepare prepare) {
    const Ref<SceneObject> object = SceneObject::Create("pond");
    object->SetActive(false);
    const Ref<PWaterSolver> pond = object->AddComponent<PWaterSolver>();
    pond->Size = size;
    prepare(pond);
    object->SetActive(true);
    return pond;
  }
  Ref<PWaterSolver> NewPond(int32_t size) {
    return NewPond(size, [](auto&) {});
  }
  // One height for each vertex, row by row along z and along x within a row, so vertex (x, z) is
  // at z * (size + 1) + x.
  static std::vector<float> Heights(const Ref<PWaterSolver>& pond) {
    std::vector<float> heights;
    for (const MotionSensor& sensor : pond->_core->Sensors()) heights.push_back(sensor.strength);
    return heights;
  }
  // Compares exactly: the smallest remaining wave counts as not flat, and so does a NaN. An empty
  // list would pass, which is why tests also check the number of heights.
  static bool IsFlat(const Ref<PWaterSolver>& pond) {
    return std::ranges::all_of(Heights(pond), [](float height) { return height == 0; });
  }
};

TEST_F(Ponds, LieStillUntilSomethingFallsIn) {
  const auto pond = NewPond(100);
  for (int i = 0; i < 5; ++i) Frame::Step(0.02f);
  EXPECT_TRUE(IsFlat(pond));
  EXPECT_EQ(Heights(pond).size(), 101u * 101);
  pond->InputImpact({{0.2f, 0, 0}, 0.05f, 0.1f, {4, 0}});
  Frame::Step(0.02f);
  Frame::Step(0.02f);
  EXPECT_FALSE(IsFlat(pond));
  const auto mesh = pond->Owner()->GetComponent<MeshFilter>()->GetMesh();
  // A height in the bounds shows that the waves have reached the mesh and not just the sensors,
  // while the plane keeps its width of about 1.
  EXPECT_GT(mesh->Bounds().size.y, 0);
  EXPECT_GT(mesh->Bounds().size.x, 0.99f);
}

/// 3 × 3 vertices, of which the four beside the middle one get a height of 1. Each then takes an eighth of its neighbours'
/// heights, where a border stands for what lies beyond it and the first column gives nothing, times 63/64.
TEST_F(Ponds, SpreadWaves) {
  // Numbers 0 to 8 run row by row, with the middle at 4 and the raised vertices at 1, 3, 5 and 7.
  // The middle loses number 3, which is in the first column, and sums 3. Corner 8 counts 5 and 7
  // twice, once for themselves and once for what lies beyond the border, and sums 4. Corner 0
  // counts only number 1, twice, and sums 2.
  const auto pond = NewPond(2);
  pond->InputImpact({{}, 0.1f, 1, {}});
  pond->Step(0);
  const std::vector<float> heights = Heights(pond);
  const auto eighths = [](float sum) { return testing::FloatNear(sum / 8 * 63 / 64, 1e-6f); };
  EXPECT_THAT(heights[4], eighths(3));
  EXPECT_THAT(heights[8], eighths(4));
  EXPECT_THAT(heights[0], eighths(2));
  // Vertices are 0.5 apart, so x = 0.125 lies a quarter of the way from vertex 7 to vertex 8.
  // Places outside are drawn to the border: x = 9 reads the last column. A NaN reads the first
  // one.
  EXPECT_FLOAT_EQ(pond->GetHeight({0.125f, 0, 0.5f}), std::lerp(heights[7], heights[8], 0.25f));
  EXPECT_FLOAT_EQ(pond->GetHeight({9, 0, 0.25f}), std::lerp(heights[5], heights[8], 0.5f));
  EXPECT_EQ(pond->GetHeight({std::numeric_limits<float>::quiet_NaN(), 0, -9}), heights[0]);
  // The share of a height that lasts is 1 - 1 / 2^damping, as the 1 - 1/8 for a damping of 3 in
  // the next test shows. A damping of 0 leaves nothing, so one step flattens the pond.
  pond->SetDamping(0);
  pond->Step(0);
  EXPECT_TRUE(IsFlat(pond));
}

/// Beside a plain pond, which knows only the rules: an impact pushes vertices away from it, the less the further they are,
/// and the pushes become their heights; then each vertex takes a part of its neighbours' heights and of its old one.
TEST_F(Ponds, KeepToTheirRules) {
  constexpr int kSide = 9;
  constexpr float kPull = 0.4f, kLasting = 1 - 1 / 8.f;
  struct Vertex {
    Vector3 direction;
    float height = 0, before = 0;
    float shown = 0;  // where the last waves have left it
  };
  std::array<std::array<Vertex, kSide>, kSide> vertices;
  const auto push = [&](const ImpactInfo& impact) {
    for (int z = 0; z < kSide; ++z) {
      for (int x = 0; x < kSide; ++x) {
        Vertex& vertex = vertices[static_cast<size_t>(z)][static_cast<size_t>(x)];
        // The distance includes the height shown after the last step, so running waves change how
        // an impact lands. Two impacts of one step don't see each other's pushes here, because
        // only `spread` updates `shown`.
        const Vector3 place = {static_cast<float>(x) / 8 - 0.5f, vertex.shown, static_cast<float>(z) / 8 - 0.5f};
        const Vector3 way = place - impact.center;
        const float reach = impact.radius + 1.42f / kSide;
        if (way.Length() > reach) continue;
        // Falls from 1 at the centre to 0 at the reach, divided by the weight and capped at 1.
        // With a weight of 2 a push gets at most half the power; with 0.5 it keeps full power
        // until the squared distance passes half the squared reach. A weight of 0 gives infinity,
        // which the cap turns into full power.
        const float part = (1 - way.SquaredLength() / (reach * reach)) / impact.weights.x;
        // Only the level part of the way pushes, but it is divided by the full length, so an
        // impact from above pushes less. The centres used below are never on a vertex's x, which
        // keeps the length above 0.
        const Vector3 force = Vector3{way.x, 0, way.z} / way.Length() * (impact.power * std::min(part, 1.f));
        // Pushes add up as vectors, so opposite ones cancel out. The new height is the length of
        // the sum; near 0 the direction is dropped instead of dividing by almost nothing.
        const Vector3 sum = vertex.direction * vertex.height + force;
        vertex.height = sum.Length();
        vertex.direction = vertex.height > 1e-5f ? sum / vertex.height : Vector3();
      }
    }
  };
  const auto spread = [&] {
    // Sums must come from the heights before this step. Without the copy, vertices visited later
    // would see the new heights of earlier ones.
    const auto old = vertices;
    for (int z = 0; z < kSide; ++z) {
      for (int x = 0; x < kSide; ++x) {
        float sum = 0;
        for (int i = 0; i < 9; ++i) {
          const int column = std::clamp(x + i % 3 - 1, 0, kSide - 1), row = std::clamp(z + i / 3 - 1, 0, kSide - 1);
          // i = 4 is the vertex itself, but beyond a border the clamped place can be the vertex
          // again, and then it does count: at x = 8, i = 5 comes back to x = 8. The first column
          // is left out after clamping, so it gives nothing beyond its border either.
          if (i != 4 && column != 0) sum += old[static_cast<size_t>(row)][static_cast<size_t>(column)].height;
        }
        Vertex& vertex = vertices[static_cast<size_t>(z)][static_cast<size_t>(x)];
        const float height = kLasting * ((1 - 2 * kPull) * vertex.before + sum * kPull / 4);
        // `before` takes the height that includes this step's pushes, and only after the line
        // above has used the older one.
        vertex.before = std::exchange(vertex.height, height);
        vertex.shown = height;
      }
    }
  };

  const auto pond = NewPond(kSide - 1);
  pond->SetEmissivity(kPull);
  pond->SetDamping(3);
  // The second impact lies 0.1 above the water and has a weight below 1, so the vertical part of
  // the distance and the cap both matter.
  const ImpactInfo impacts[] = {{{0.11f, 0, 0.02f}, 0.2f, 0.5f, {2, 0}}, {{-0.3f, 0.1f, -0.27f}, 0.1f, 1, {0.5f, 0}}};
  for (int step = 0; step < 12; ++step) {
    // Impacts fall at steps 0, 4 and 8, the later ones into water that is already moving.
    if (step % 4 == 0) {
      for (const ImpactInfo& impact : impacts) {
        pond->InputImpact(impact);
        push(impact);
      }
    }
    pond->Step(0);
    spread();
    const std::vector<float> heights = Heights(pond);
    for (size_t i = 0; i < heights.size(); ++i)
      ASSERT_NEAR(heights[i], vertices[i / kSide][i % kSide].height, 1e-5f) << "vertex " << i << ", step " << step;
  }
}

TEST_F(Ponds, TakeTheOldestImpacts) {
  const auto pond = NewPond(8);
  std::vector<int32_t> taken;
  pond->RegistUpdateCallBack([&](int32_t count, int32_t) { taken.push_back(count); });
  // Two impacts without power go in first, then one with power. If only two are taken, the pond
  // must stay flat.
  const auto drop = [&](float x, int32_t most) {
    pond->MaxImpactPerFrame = most;
    for (int i = 0; i < 2; ++i) pond->InputImpact({{}, 0.1f, 0, {}});
    pond->InputImpact({{x, 0, 0}, 0.1f, 1, {}});
    pond->Step(0);
  };
  drop(0.3f, 2);
  EXPECT_TRUE(IsFlat(pond));
  // One more step shows that the surplus impact was dropped and doesn't wait for a later step.
  pond->Step(0);
  EXPECT_TRUE(IsFlat(pond)) << "the third one was kept";
  // With a limit of 1 the last impact does make waves, and the callback isn't called for that
  // step: `taken` still holds just the 2 and the 0 of the two steps before.
  drop(0.3f, 1);
  EXPECT_FALSE(IsFlat(pond));
  EXPECT_THAT(taken, ElementsAre(2, 0));
}

TEST_F(Ponds, NeverLoseTheirNumbers) {
  const auto pond = NewPond(8);
  const auto track = pond->Owner()->AddComponent<PWaterGeometryInput>();
  track->TrackType = PWaterGeometryInput::GeometryType::Square;
  // NaN goes into the centre, the radius, the power and the weight in turn, the last one together
  // with a power near the largest float. One NaN that got into a height would spread through
  // neighbour sums to the whole pond.
  const float none = std::numeric_limits<float>::quiet_NaN();
  pond->InputImpact({{none, 0, 0}, 0.1f, 1, {4, 0}});
  pond->InputImpact({{}, none, 1, {4, 0}});
  pond->InputImpact({{}, 0.1f, none, {4, 0}});
  pond->InputImpact({{}, 0.1f, 3e38f, {none, 0}});
  for (int i = 0; i < 10'000; ++i) {
    // An impact centred on a vertex leaves that vertex no direction: its distance of 0 would be a
    // divisor.
    track->Output();  // begins right on a vertex
    track->SquareStep(0.02f);
    pond->Step(0);
  }
  EXPECT_FALSE(IsFlat(pond));
  for (float height : Heights(pond)) ASSERT_LT(std::abs(height), 10);
  for (int i = 0; i < 4000; ++i) pond->Step(0);
  EXPECT_TRUE(IsFlat(pond)) << "at last it lies still again";
}

TEST_F(Ponds, AskForNoMemoryWhileTheyRipple) {
  const auto pond = NewPond(100);
  const auto drop = [&] {
    for (int i = 0; i < 6; ++i) pond->InputImpact({{0.2f, 0, 0}, 0.05f, 0.1f, {4, 0}});
    pond->Step(0);
  };
  // The first rounds may still grow buffers. Counting starts after them, so that it measures the
  // steady state alone.
  drop();
  drop();
  const Allocations allocations;
  for (int i = 0; i < 10; ++i) drop();
  EXPECT_EQ(allocations.Count(), 0u);
}

TEST_F(Ponds, RefuseWrongSizes) {
  // 255 cells a side would need 256 * 256 = 65,536 vertices, over the limit, while 254 need 255 *
  // 255 = 65,025. The refused pond must still take impacts and frames without another message.
  const auto large = NewPond(255);
  EXPECT_THAT(console.Take(), ElementsAre("Error: The length must be less than 65535"));
  large->InputImpact({{}, 0.1f, 1, {}});
  Frame::Step(0.02f);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  EXPECT_EQ(NewPond(254)->_core->Sensors().size(), 65'025u);

  // Vertices that were stored for another size.
  PWaterIdentity core;
  // A width of 4 needs 5 * 5 = 25 vertices, so 24 don't fit. UpdatePosJobs has to cope both with a
  // matrix that couldn't be made and with a width changed after the vertices were stored.
  core.SetWidth(4);
  EXPECT_THROW(core.ApplyData(nullptr, nullptr), ArgumentNullException);
  core.ApplyData(Array<StandardVertexAttributes>(24), nullptr);
  EXPECT_THROW(core.GenerateMatrix(), InvalidOperationException);
  core.UpdatePosJobs();
  core.ApplyData(Array<StandardVertexAttributes>(25), nullptr);
  core.GenerateMatrix();
  core.UpdatePosJobs();
  core.SetWidth(1000);
  core.UpdatePosJobs();
}

TEST_F(Ponds, AreStoredReadyMade) {
  const auto tool = NewPond(4);
  tool->PreCompute();
  EXPECT_TRUE(tool->HasSerialized());
  EXPECT_EQ(tool->Owner()->GetComponent<MeshFilter>()->SharedMesh()->Name(), "4x4");
  // Set before copying, so that the copy starts out with the stored vertices.
  tool->UseSerializabled = true;
  const auto pond = tool->Owner()->Copy()->GetComponent<PWaterSolver>();
  pond->InputImpact({{}, 0.1f, 1, {}});
  pond->Step(0);
  EXPECT_EQ(Heights(pond).size(), 25u);
  EXPECT_FALSE(IsFlat(pond));
}

TEST_F(Ponds, AreTouchedThroughACamera) {
  Screen::SetSize(400, 400);
  const auto pond = NewPond(8);
  pond->GetTransform()->SetLocalScale({4, 1, 4});
  pond->GetTransform()->SetPosition({1, 0, 0});
  const auto hand = pond->Owner()->AddComponent<PWaterDefaultInput>();
  hand->ImpactCamera = SceneObject::Create("camera")->AddComponent<Camera>();
  hand->ImpactCamera->orthographic = true;
  // Half the height of the view is 4 units, so 400 pixels show 8 units, 50 pixels to a unit. Pixel
  // 300 is at x = 2, which is (2 - 1) / 4 = 0.25 on the moved and scaled pond; pixel 50 is at x =
  // -3, which gives -1 and misses it.
  hand->ImpactCamera->orthographicSize = 4;
  hand->ImpactCamera->GetTransform()->SetPosition({0, 5, 0});
  hand->ImpactCamera->GetTransform()->SetRotation(Quaternion::Euler(90, 0, 0));
  Vector3 place;
  EXPECT_TRUE(hand->GetImpactPos({300, 200, 0}, place));  // 2 units to the right
  ExpectNear(place, {0.25f, 0, 0});
  EXPECT_FALSE(hand->GetImpactPos({50, 200, 0}, place));

  hand->MouseTrigger = MouseTriggerType::Down;
  Hands::MoveMouse({300, 200});
  Frame::Step(0.02f);
  EXPECT_TRUE(IsFlat(pond));
  Hands::PressMouse(0);
  Frame::Step(0.02f);
  Frame::Step(0.02f);
  EXPECT_FALSE(IsFlat(pond));
  Hands::ReleaseMouse(0);
  Frame::Step(0.02f);

  for (const int frames : {0, 3}) {
    const auto tapped = NewPond(8);
    // Under the first pond, without keeping its own place in the world, the new pond gets the same
    // position and scale, so the mouse still points at it.
    tapped->Owner()->SetParent(pond->Owner(), false);
    tapped->Owner()->AddComponent<PWaterDefaultInput>()->ImpactCamera = hand->ImpactCamera;
    Hands::PressMouse(0);
    for (int i = 0; i < frames; ++i) Frame::Step(0.02f);
    Hands::ReleaseMouse(0);
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
    EXPECT_EQ(IsFlat(tapped), frames > 0) << "only a quick tap is a click";
  }
}

/// Tells where an input makes its impacts, by the highest vertex of a pond without waves.
TEST_F(Ponds, AreRippledAlongWays) {
  const auto pond = NewPond(8);
  const auto duck = pond->Owner()->AddComponent<PWaterCurveInput>();
  const auto reed = SceneObject::Create("reed")->GetTransform(), shore = SceneObject::Create("shore")->GetTransform();
  reed->SetPosition({-0.4f, 0, 0});
  shore->SetPosition({0.4f, 0, 0});
  duck->ControlPoints = {reed, nullptr, shore};
  // Starts from a fresh pond, makes one impact and weighs each height by its column, from -4 on
  // the left to 4 on the right. A negative sum means that the impact was on the left.
  const auto side = [&] {
    pond->_core->GenerateMatrix();
    duck->OutPut();
    pond->Step(0);
    float sum = 0;
    const std::vector<float> heights = Heights(pond);
    for (size_t i = 0; i < heights.size(); ++i) sum += heights[i] * (static_cast<float>(i % 9) - 4);
    return sum;
  };
  EXPECT_LT(side(), 0);
  duck->Looper = LoopMode::Back;
  duck->Step(0.9f);
  EXPECT_GT(side(), 0);
  duck->Step(0.3f);  // to the end, and back to 0.8
  EXPECT_GT(side(), 0);
  // From 0.8 and still on the way back, this ends near 0.1, close to the reed. The checks of the
  // precomputed modes below rely on that place.
  duck->Step(0.7f);
  EXPECT_LT(side(), 0);

  duck->Precompute();
  EXPECT_EQ(duck->CurPrecomputeCount(), 100);
  ExpectNear(duck->PrecomputePoints()[99], {0.4f, 0, 0});
  for (const RunningMode mode : {RunningMode::Precomputation, RunningMode::Mixed}) {
    duck->Mode = mode;
    EXPECT_LT(side(), 0);
  }
  duck->ReleasePrecompute();
  // Without precomputed points the input falls back to working out its place anew and changes its
  // own mode.
  duck->OutPut();
  EXPECT_EQ(duck->Mode, RunningMode::RealTime);
}

TEST_F(Ponds, AreThereForGames) { RunChecks("tests/host/gameplay/water/Water.cs"); }

}  // namespace
}  // namespace Lumora::GamePlay
