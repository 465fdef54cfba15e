/*
 * Checks curves, polar coordinates and tracks against values worked out by hand. The curve samples
 * form a table that one test walks through, covering too few points, times outside the curve and
 * the shape's settings. The tracks take their points from scene objects and are therefore tested
 * within a `World`, while the plain calculations need none.
 */
#include <numbers>

#include "engine/scene/world.h"
#include "host/gameplay/basics/polar.h"
#include "host/gameplay/basics/track.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace Lumora::GamePlay {
namespace {

using namespace Engine;

// Comparisons with this value are false, so it slips through simple range checks. The sample
// "nowhere" expects it to end at the last point.
constexpr float kNone = std::numeric_limits<float>::quiet_NaN();

struct Sample {
  const char* what;
  std::vector<Vector3> points;
  // Runs from 0 to 1 over the whole curve, whatever the number of points. With three points there
  // are two stretches, so 0.25 is the middle of the first.
  float t;
  // The first two values are the velocities at the start and at the end. The samples "tension" and
  // "bias" set the third and the fifth value, and "a corner" sets the fourth.
  CurveShape shape;
  // The velocity is measured per stretch, not per whole curve. For "bias", the middle point has
  // the velocity (4, 4, 0) of the way there. Halfway, the place is half of (4, 4, 0) less an
  // eighth of it, which is 1.5, and the velocity is 1.5 times it less a quarter, which is 5.
  Vector3 place, velocity;
};

/// The expected places are worked out by hand from Hermite's formula.
const Sample kSamples[] = {
    {"no points", {}, 0.5f, {{1, 1, 1}}, {}, {}},
    {"one point", {{1, 2, 3}}, 0.7f, {{4, 5, 6}}, {1, 2, 3}, {4, 5, 6}},
    {"two points", {{}, {1, 0, 0}}, 0.5f, {}, {0.5f, 0, 0}, {1.5f, 0, 0}},
    {"two points, bent", {{}, {1, 0, 0}}, 0.5f, {{0, 8, 0}, {0, -8, 0}}, {0.5f, 2, 0}, {1.5f, 0, 0}},
    {"the middle point", {{}, {1, 1, 0}, {2, 0, 0}}, 0.5f, {}, {1, 1, 0}, {1, 0, 0}},
    {"before the start", {{}, {1, 1, 0}, {2, 0, 0}}, -1, {{3, 0, 0}}, {}, {3, 0, 0}},
    {"after the end", {{}, {1, 1, 0}, {2, 0, 0}}, 2, {{}, {0, 7, 0}}, {2, 0, 0}, {0, 7, 0}},
    {"nowhere", {{}, {1, 1, 0}, {2, 0, 0}}, kNone, {{}, {0, 7, 0}}, {2, 0, 0}, {0, 7, 0}},
    // Halfway to the middle point, whose velocity the bias turns towards the way that led there.
    {"bias", {{}, {4, 4, 0}, {8, 0, 0}}, 0.25f, {{}, {}, 0, 0, 1}, {1.5f, 1.5f, 0}, {5, 5, 0}},
    {"tension", {{}, {4, 4, 0}, {8, 0, 0}}, 0.25f, {{}, {}, 1}, {2, 2, 0}, {6, 6, 0}},
    // The velocity before the corner is 1.5 of the way there and 0.5 of the way on, halved.
    {"a corner", {{}, {4, 4, 0}, {8, 0, 0}}, 0.25f, {{}, {}, 0, 0.5f}, {1.5f, 1.75f, 0}, {5, 5.5f, 0}},
};

TEST(Curves, GoThroughTheirPoints) {
  for (const Sample& sample : kSamples) {
    SCOPED_TRACE(sample.what);
    // Starts with values that no sample expects, so that a result left unwritten is noticed, even
    // where zeros are due.
    Vector3 place{9, 9, 9}, velocity{9, 9, 9};
    CurveUtils::SampleCurve(sample.t, sample.points, place, velocity, sample.shape);
    ExpectNear(place, sample.place, 1e-5f);
    ExpectNear(velocity, sample.velocity, 1e-5f);
  }
}

TEST(Polar, GoesThereAndBack) {
  constexpr float kPi = std::numbers::pi_v<float>;
  EXPECT_EQ(SPolar::FromDecare({}), Vector3());
  // The result holds the distance, the angle from x towards z, and the angle up towards y.
  ExpectNear(SPolar::FromDecare({0, 2, 0}), {2, 0, kPi / 2}, 1e-6f);
  ExpectNear(SPolar::FromDecare({0, 0, 3}), {3, kPi / 2, 0}, 1e-6f);
  ExpectNear(SPolar::ToDecare({1, kPi / 2, 0}), {0, 0, 1}, 1e-6f);
  // The last point lies straight below the origin, where the first angle has no meaning; the way
  // back must still find it.
  for (const Vector3 point : {Vector3{1, 2, 3}, {-4, 0.5f, -1}, {0, -1, 0}})
    ExpectNear(SPolar::ToDecare(SPolar::FromDecare(point)), point, 1e-5f);
  Vector3 turned = {-2, 4, 1};
  SPolar::Normalize(turned);
  ExpectNear(turned, {1, 4 - 2 * kPi, -1}, 1e-5f);
}

class Tracks : public World {};

TEST_F(Tracks, FollowTheirPoints) {
  const auto bird = SceneObject::Create("bird")->AddComponent<Track>();
  // A track without points throws instead of giving a default place.
  EXPECT_THROW(bird->Get(0), IndexOutOfRangeException);
  const auto gate = SceneObject::Create("gate"), tree = SceneObject::Create("tree");
  bird->Path = {gate->GetTransform(), tree->GetTransform()};
  tree->GetTransform()->SetPosition({0, 0, 4});
  ExpectNear(bird->Get(0.5f), {0, 0, 2});
  // The track keeps the transforms and not their positions, so a moved tree changes the result
  // without further calls.
  tree->GetTransform()->SetPosition({0, 8, 0});
  ExpectNear(bird->Get(0.5f), {0, 4, 0});

  const auto corner = SceneObject::Create("corner")->AddComponent<Track2D>();
  const auto point = SceneObject::Create("point")->AddComponent<UiTransform>();
  // A `Track2D` reads the anchored position of UI nodes. With a single point it gives that point
  // and `V0`, whatever the time.
  point->SetAnchoredPosition3D({3, 4, 5});
  corner->Path = {point};
  corner->V0 = {1, 0, 0};
  Vector3 velocity;
  ExpectNear(corner->Get(0.3f, velocity), {3, 4, 5});
  ExpectNear(velocity, {1, 0, 0});
}

class GameplayBasics : public World {};

TEST_F(GameplayBasics, AreThereForGames) { RunChecks("tests/host/gameplay/basics/Basics.cs"); }

}  // namespace
}  // namespace Lumora::GamePlay
