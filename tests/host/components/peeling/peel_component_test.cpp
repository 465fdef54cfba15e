/*
 * Drives a PeelComponent across a flat plate of known area and checks what it cuts, how the strip
 * rolls up and when it detaches. Start makes a new component for the plate in `filter`, and Go
 * feeds it one centre after another through the shared `config` and `payload`. Detachments are
 * gathered in `detached`, while strips are found by name in the scene. Plate and component keep
 * their state between calls, so a test that starts over sets a fresh plate first.
 */
#include "host/components/peeling/peel_component.h"

#include <cmath>

#include "areas.h"
#include "engine/scene/world.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace App::Main::TinyModule::Peel {
namespace {

using namespace Engine;

/// A plate from -1 to 1 that looks along -z. Its texture coordinates are its places, so a strip tells where it was.
std::shared_ptr<Mesh> Plate() {
  // Cells are 0.1 wide: i = 21 is column 1 of row 1 and spans -0.9 to -0.8 on both axes. Two
  // triangles for each of 400 cells make 2400 corners.
  constexpr int kCells = 20;
  std::vector<Vector3> corners;
  for (int i = 0; i < kCells * kCells; ++i) {
    const auto at = [&](int x, int y) {
      return Vector3{
          static_cast<float>(i % kCells + x) * 2 / kCells - 1, static_cast<float>(i / kCells + y) * 2 / kCells - 1, 0};
    };
    // This order of corners makes the cross product of the edges point along -z, the side the
    // plate looks to.
    corners.insert(corners.end(), {at(0, 0), at(0, 1), at(1, 1), at(0, 0), at(1, 1), at(1, 0)});
  }
  auto plate = MeshOf(corners);
  Array<Vector2> places(corners.size());
  std::ranges::transform(corners, places.begin(), &Vector3::XY);
  plate->SetUv(places);
  return plate;
}

class Peeling : public World {
 protected:
  Peeling() { filter->SetSharedMesh(Plate()); }
  PeelComponent& Start(float minSubArea = 0) {
    peel = std::make_shared<PeelComponent>(filter->Owner(), 2, minSubArea);
    peel->OnDetach = [this](const Ref<MeshFilter>& strip) { detached += strip ? "strip " : "none "; };
    return *peel;
  }
  void Go(std::initializer_list<Vector3> path) {
    for (const Vector3& place : path) {
      // Paths are given in the plate's own space, so the same path meets the same skin when the
      // object is scaled.
      config.Center = filter->GetTransform()->PointToWorld(place);
      peel->Cull(config, payload);
    }
  }
  static Ref<SceneObject> Strip() { return SceneObject::Find("Sub Peel"); }

  const Ref<MeshFilter> filter = SceneObject::Create("Plate")->AddComponent<MeshFilter>();
  std::shared_ptr<PeelComponent> peel;
  PeelComponent::Config config;
  PeelComponent::Payload payload;
  std::string detached;
};

TEST_F(Peeling, RollsTheSkinUp) {
  const auto shared = filter->SharedMesh();
  Start();
  Go({{-0.5f, 0, 0}});
  // A single place gives no direction yet, so nothing is cut and no strip is made.
  EXPECT_FALSE(payload.Valid);
  EXPECT_EQ(peel->Precent(), 0);
  EXPECT_FALSE(Strip());

  const Vector3 center = {-0.4f, 0.1f, 0};
  Go({center});
  // `side` is forward × up of the strip, with up at (0, 0, -1); the strip's x is measured along
  // it.
  const Vector3 forward = Vector3{1, 1, 0}.Normalized(), side = Vector3{-1, 1, 0}.Normalized();
  ExpectNear(payload.Forward, forward);
  ASSERT_TRUE(Strip());
  ExpectNear(Strip()->GetTransform()->Forward(), forward);
  ExpectNear(Strip()->GetTransform()->Up(), {0, 0, -1});

  const auto strip = Strip()->GetComponent<MeshFilter>()->SharedMesh();
  const Array<Vector3> shown = strip->Vertices();
  const Array<Vector2> places = strip->Uv();
  for (size_t i = 0; i < shown.Length(); ++i) {
    const Vector3 way = Vector3{places[i].x, places[i].y, 0} - center;
    // The strip winds into a spiral: skin at the newest cut lies a full Radius below the axis, and
    // the distance shrinks evenly to 0 at MaxTotalCullLength. The texture coordinates give back
    // the place on the plate, from which the rolled position is worked out.
    const float behind = -Vector3::Dot(way, forward),
                distance = config.Radius * (1 - behind / config.MaxTotalCullLength);
    const float angle = behind / config.Radius;
    ExpectNear(shown[i], {Vector3::Dot(way, side), -distance * std::cos(angle), -distance * std::sin(angle)});
  }

  // What has come off and what is left make the whole plate.
  const double off = Area(places.Length(), [&](size_t i) { return Vector3{places[i].x, places[i].y, 0}; });
  const Array<Vector3> left = filter->SharedMesh()->Vertices();
  // The upper bound is the area of a disc of radius 0.2, about 0.126. The whole plate is 2 by 2,
  // hence the 4 below.
  EXPECT_GT(off, 0.08);
  EXPECT_LT(off, 3.1416 * 0.2 * 0.2);
  EXPECT_NEAR(off + Area(left.Length(), [&](size_t i) { return left[i]; }), 4, 1e-4);
  EXPECT_NEAR(peel->Precent(), off / 4, 1e-4);
  EXPECT_EQ(shared->VertexCount(), 2400) << "others who show that mesh keep it whole";
}

TEST_F(Peeling, WaitsForAWay) {
  Start();
  Go({{-0.5f, 0, 0}, {-0.4f, 0, 0}});
  const float before = peel->Precent();
  Go({{-0.5f, 0, 0}});  // a short way back
  ExpectNear(payload.Forward, {-1, 0, 0});
  Go({{-0.3995f, 0, 0}});
  // Compared after both steps: neither the 0.1 back nor the place 0.0005 from the last cut may
  // remove skin, though the first did turn payload.Forward.
  EXPECT_EQ(peel->Precent(), before);
  Go({{-0.7f, 0, 0}});  // a longer one
  EXPECT_GT(peel->Precent(), before);
}

TEST_F(Peeling, LetsStripsComeOff) {
  // The first path bends by about 27 degrees and keeps its strip; the second bends by about 124
  // degrees and loses it. In the fourth, the strip comes off at the first centre that cuts
  // nothing, and the next such centre reports an empty one.
  const struct {
    float maxLength, minArea;
    std::initializer_list<Vector3> path;
    const char* expected;
  } cases[] = {
      {5, 0, {{-0.5f, 0, 0}, {-0.3f, 0, 0}, {-0.1f, 0.1f, 0}}, ""},
      {5, 0, {{-0.5f, 0, 0}, {-0.3f, 0, 0}, {-0.5f, 0.3f, 0}}, "strip "},                // a sharp turn
      {0.3f, 0, {{-0.5f, 0, 0}, {-0.3f, 0, 0}, {-0.1f, 0, 0}, {0.1f, 0, 0}}, "strip "},  // too long
      {5, 0, {{0.8f, 0, 0}, {0.9f, 0, 0}, {1.5f, 0, 0}, {1.8f, 0, 0}}, "strip none "},   // beyond the plate
      {5, 100, {{0.8f, 0, 0}, {0.9f, 0, 0}, {1.5f, 0, 0}}, "none "},                     // too small
  };
  for (const auto& [maxLength, minArea, path, expected] : cases) {
    filter->SetSharedMesh(Plate());
    detached.clear();
    config.MaxTotalCullLength = maxLength;
    Start(minArea);
    Go(path);
    EXPECT_EQ(detached, expected);
    // A strip below the minimum area isn't left in the scene. The others are destroyed after each
    // case, or Strip() would find them in the next.
    EXPECT_EQ(!Strip(), minArea > 0);
    while (Strip()) DestroyNow(Strip());
  }
}

TEST_F(Peeling, GoesOnWhateverItsListenerDoes) {
  Start().OnDetach = [](const Ref<MeshFilter>&) { throw InvalidOperationException("It broke."); };
  // The last step turns sharply, so the throwing listener is called in the middle of Cull.
  Go({{-0.5f, 0, 0}, {-0.3f, 0, 0}, {-0.5f, 0.3f, 0}});
  EXPECT_THAT(console.Take(), testing::Contains(testing::HasSubstr("It broke.")));
  int32_t shown = 0;
  while (Strip()) {
    // Destroying each strip lets the next search find another. Two with vertices show that the cut
    // at the turn still went into a new strip after the exception.
    shown += Strip()->GetComponent<MeshFilter>()->SharedMesh()->VertexCount() > 0;
    DestroyNow(Strip());
  }
  EXPECT_EQ(shown, 2);

  peel->OnDetach = [this](const Ref<MeshFilter>&) {
    // The handler is replaced while it runs and `this` is still read from it afterwards, so the
    // component must keep the running callable alive until it returns, and must bear being
    // disposed inside Cull.
    peel->OnDetach = nullptr;
    peel->Dispose();
  };
  Go({{0.1f, 0.3f, 0}});
  EXPECT_TRUE(peel->IsDisposed());
}

TEST_F(Peeling, FollowsTheScaleOfTheObject) {
  Start();
  Go({{-0.5f, 0, 0}, {-0.3f, 0, 0}});
  const float expected = peel->Precent();
  filter->SetSharedMesh(Plate());
  filter->GetTransform()->SetLocalScale({2, 2, 2});
  // World distances double with the scale, so the radius has to double too for the same share of
  // the skin to come off.
  config.Radius *= 2;
  Start();
  Go({{-0.5f, 0, 0}, {-0.3f, 0, 0}});
  EXPECT_NEAR(peel->Precent(), expected, 1e-4f);
}

TEST_F(Peeling, TellsOfMistakes) {
  EXPECT_THROW(PeelComponent(SceneObject::Create("bare"), 2, 0), NullReferenceException);
  EXPECT_THROW(PeelComponent(nullptr, 2, 0), NullReferenceException);
  Start();
  Go({{0, 0, 0}});
  peel->Dispose();
  peel->Dispose();
  EXPECT_TRUE(peel->IsDisposed());
  EXPECT_THROW(Go({{0.1f, 0, 0}}), NullReferenceException);
}

TEST_F(Peeling, IsThereForGames) { RunChecks("tests/host/components/peeling/Fruit.cs"); }

}  // namespace
}  // namespace App::Main::TinyModule::Peel
