/*
 * Sets the rope and jelly simulations against hand-written loops, and their back ends for many
 * processors against those for one. The benchmarks prepare both sides first and then give
 * `Compare` one lambda for each, which advances its simulation by a step and returns a coordinate
 * or position from it. The two ropes of `RopeOnAllProcessors` share their settings, and the back
 * ends in `Body` also share the bones they move, so the state that must differ is kept apart for
 * each side.
 */
#include <cmath>

#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/soft/jelly_bones.h"
#include "host/gameplay/soft/rope_simulation.h"

/// Ropes and soft bodies beside plain loops of the same arithmetic.
namespace {

using namespace Engine;
using namespace Lumora::Nimbra::Rope;
using namespace Lumora::Nimbra::Softbody;

constexpr float kStep = 0.02f;

/// A hundred ropes with the usual settings, which hang from one place.
void Ropes(benchmark::State& state) {
  constexpr int kRopes = 100, kPoints = 30, kPasses = 50;
  const Ref<SceneObject> hook = SceneObject::Create("hook");
  hook->GetTransform()->SetPosition({3, 0, 0});
  // One attachment serves all the ropes. Its place, (3, 0, 0), is the one to which the plain loop
  // pins its first point.
  const auto attach = std::make_shared<VerletRopeAttach>();
  attach->controlPoint = hook->GetTransform();
  std::vector<Ref<VerletRope>> ropes;
  for (int i = 0; i < kRopes; ++i) {
    ropes.push_back(SceneObject::Create("rope")->AddComponent<VerletRope>());
    ropes.back()->AddAttachPoint(attach);
  }
  struct Point {
    float x, y, z, oldX, oldY, oldZ;
  };
  // All points start as zeros, old places included, and so without speed.
  std::vector<std::array<Point, kPoints>> plain(kRopes);
  const auto ours = [&] {
    for (const Ref<VerletRope>& rope : ropes) rope->Simulate(kStep);
    return ropes[0]->GetPosition(1).y;
  };
  const auto loop = [&] {
    for (auto& points : plain) {
      for (int i = 0; i < kPoints; ++i) {
        Point& p = points[static_cast<size_t>(i)];
        if (i > 0) {
          const float x = p.x - p.oldX, y = p.y - p.oldY, z = p.z - p.oldZ;
          // The speed is the way since the last step, and the place before the move becomes the
          // old one. Gravity is taken off afterwards, so it counts as speed in the next step:
          // without the passes, a point at 0 falls to -0.00392 and then to -0.01176.
          p = {p.x + x, p.y + y, p.z + z, p.x, p.y, p.z};
        }
        p.y -= 9.8f * kStep * kStep;
      }
      for (int pass = 0; pass < kPasses; ++pass) {
        // Pinned anew in each pass, because the first link pulls this point along, too.
        points[0] = {3, 0, 0, points[0].oldX, points[0].oldY, points[0].oldZ};
        for (size_t i = 1; i < kPoints; ++i) {
          Point &a = points[i - 1], &b = points[i];
          const float x = a.x - b.x, y = a.y - b.y, z = a.z - b.z, square = x * x + y * y + z * z;
          // Points closer than 0.01 give no usable direction, and the division by a length of 0 is
          // avoided as well. At exactly 0.12 there is nothing to correct.
          if (square <= 0.0001f || square == 0.12f * 0.12f) continue;
          // Half of the excess, as a share of the length. At 0.24 it is 0.25, so both ends move by
          // 0.06 and 0.12 remain; below 0.12 it is negative and pushes them apart.
          const float length = std::sqrt(square), part = (length - 0.12f) / length * 0.5f;
          a.x -= x * part;
          a.y -= y * part;
          a.z -= z * part;
          b.x += x * part;
          b.y += y * part;
          b.z += z * part;
        }
      }
    }
    return plain[0][kPoints - 1].y;
  };
  Compare(state, ours, loop);
}
BENCHMARK(Ropes)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// One rope, moved by the back end for many processors, beside the one for a single one.
void RopeOnAllProcessors(benchmark::State& state) {
  const Ref<VerletRope> settings = SceneObject::Create("rope")->AddComponent<VerletRope>();
  const auto hook = std::make_shared<VerletRopeAttach>();
  hook->controlPoint = SceneObject::Create("hook")->GetTransform();
  const RopeAttaches attaches(new RopeAttaches::element_type{hook});
  const RopeForces forces = std::make_shared<RopeForces::element_type>();
  VerletRopeSimulationParallel parallel(settings, attaches, forces);
  VerletRopeSimulationSerial serial(settings, attaches, forces);
  const auto step = [&](IVerletRopeSimulation& simulation) {
    simulation.Simulate(kStep);
    return simulation.GetPosition(5);
  };
  // Both ropes take 50 steps, one second of their time, before the measurement, so neither is
  // timed while it starts to fall.
  for (IVerletRopeSimulation* each : std::initializer_list<IVerletRopeSimulation*>{&parallel, &serial}) {
    each->CreateRope(static_cast<int32_t>(state.range(0)), {1, 0, 0});
    for (int i = 0; i < 50; ++i) step(*each);
  }
  Compare(state, [&] { return step(parallel); }, [&] { return step(serial); });
}
BENCHMARK(RopeOnAllProcessors)->Arg(30)->Arg(20'000)->UseManualTime()->Unit(benchmark::kMicrosecond);

// A soft body with both back ends, which are set up with the same bones and `place`. The members
// get their initial values before the constructor's body runs, so it can use the mesh and the
// renderer.
struct Body {
  explicit Body(int64_t count) : bones(static_cast<size_t>(count)) {
    mesh->SetBounds({{}, {2, 2, 2}});
    renderer->SetSharedMesh(mesh);
    for (size_t i = 0; i < bones.Length(); ++i) {
      const Ref<Transform> bone = SceneObject::Create("bone")->GetTransform();
      bone->SetLocalPosition({0, 0.5f, 0});
      bones.Set(i, bone);
    }
    for (ISoftbody* body : {static_cast<ISoftbody*>(&plain), static_cast<ISoftbody*>(&jobs)}) {
      body->OnAwake();
      body->ApplyProperties(place, bones, {}, nullptr);
    }
  }
  /// It is shaken, so that it never comes to rest.
  float Step(ISoftbody& body, float& at) {
    // Switches between 0 and 1. The caller passes a counter of its own for each back end: with a
    // shared one, calls in turn would show each of them the same place again and again.
    at = 1 - at;
    place->SetPosition({at, 0, 0});
    body.OnUpdate(place, bones, renderer);
    return bones[0]->LocalPosition().x;
  }
  Bones bones;
  std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
  Ref<SkinnedMeshRenderer> renderer = SceneObject::Create("skin")->AddComponent<SkinnedMeshRenderer>();
  Ref<Transform> place = SceneObject::Create("body")->GetTransform();
  JellySoftbodyPlain plain;
  JellySoftbodyJobs jobs;
  float plainAt = 0, jobsAt = 0;
};

/// The back end for many processors beside the one for a single one.
void JellyOnAllProcessors(benchmark::State& state) {
  Body body(state.range(0));
  Compare(
      state, [&] { return body.Step(body.jobs, body.jobsAt); }, [&] { return body.Step(body.plain, body.plainAt); });
}
BENCHMARK(JellyOnAllProcessors)->Arg(20)->Arg(20'000)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// A loop with the same arithmetic that moves the same bones.
void Jelly(benchmark::State& state) {
  Body body(50);
  // Rest place, knot and velocity. The knot is kept in the world; it begins at the rest place
  // because the body begins at the origin.
  std::vector<std::array<Vector3, 3>> springs(50, {Vector3{0, 0.5f, 0}, {0, 0.5f, 0}, {}});
  float at = 0;
  const auto loop = [&] {
    at = 1 - at;
    const Matrix4x4 toWorld = Matrix4x4::Translate({at, 0, 0}), toLocal = toWorld.Inverse();
    for (size_t i = 0; i < springs.size(); ++i) {
      auto& [rest, knot, velocity] = springs[i];
      const Vector3 target = toWorld.TransformPoint(rest), force = target - knot;
      // From rest, a move to x = 1 gives a force of 1 and a velocity of 0.75. The knot then lies
      // at 0.75, which is -0.25 from the rest place as the body sees it.
      velocity = (velocity + force) * 0.75f;
      Vector3 place = rest;
      // Below this threshold the knot stays where it is and the bone goes back to its rest place.
      if ((velocity + force * 2).SquaredLength() >= 1e-6f) {
        knot += velocity;
        const Vector3 offset = toLocal.TransformPoint(knot) - rest;
        // The small addition keeps the division below defined when the knot is exactly at the rest
        // place.
        const float length = offset.Length() + 1e-6f;
        // Limits the offset to 0.02 and scales it by height. At a height of 0.5 the factor is
        // 0.75, so the -0.25 from above becomes -0.015.
        place = rest + offset / length * std::min(length, 0.02f) * (1 - (1 - target.y) / 2);
      }
      // Writes to the engine's own bones, so that the cost of setting a transform is in both
      // sides.
      body.bones[i]->SetLocalPosition(place);
    }
    return springs[0][1].x;
  };
  Compare(state, [&] { return body.Step(body.plain, body.plainAt); }, loop);
}
BENCHMARK(Jelly)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
