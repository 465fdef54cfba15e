/*
 * Times whole frames with particles or tweens against plain loops, and then how the cost of
 * beginning or ending effects grows with the number of objects. RunFrame steps everything that is
 * alive, so the first two benchmarks destroy what they made before they return. The other three
 * get their objects from MakeObjects, which clears away those of the call before.
 */
#include <benchmark/benchmark.h>

#include "engine/application/app.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tweens/tween.h"
#include "growth.h"
#include "host/base/timer/unsafe_global_timer.h"

/// What moves by itself, beside plain loops that write the same values.
namespace Engine {
namespace {

constexpr float kFrame = 1 / 60.f;

// Returns the count so that Compare gets a value, as it does from the plain loops.
auto RunFrame = [] {
  Frame::Step(kFrame);
  return Frame::Count();
};

void Particles(benchmark::State& state) {
  constexpr int32_t kCount = 50'000;
  const Ref<ParticleSystem> system = SceneObject::Create("snow")->AddComponent<ParticleSystem>();
  // All 50,000 are due at once and none follow. A lifetime of a million seconds keeps them from
  // dying, so each measured frame moves the same number.
  system->maxParticles = system->burst = kCount;
  system->rate = 0;
  system->lifetime = {1e6f, 1e6f};
  system->spin = {10, 90};
  system->gravity = 0.1f;
  // The first frame, with the burst, stays out of the measurement.
  Frame::Step(kFrame);

  struct Flake {
    Vector3 position, velocity;
    float age, lifetime, size, rotation, spin;
  };
  std::vector<Flake> flakes(kCount, {{}, {0, 1, 0}, 0, 1e6f, 1, 0, 30});
  Compare(state, RunFrame, [&] {
    // Matches the gravity of 0.1 above: 0.1 times 9.81 is 0.981, which adds about 0.016 to the
    // falling speed in a frame of 1/60 s.
    const Vector3 fall{0, -0.981f * kFrame, 0};
    for (Flake& flake : flakes) {
      flake.age += kFrame;
      flake.velocity += fall;
      flake.position += flake.velocity * kFrame;
      flake.rotation += flake.spin * kFrame;
    }
    // Makes the compiler store the flakes, although nothing reads their values afterwards.
    benchmark::ClobberMemory();
    return flakes.size();
  });
  DestroyNow(system->Owner());
}
BENCHMARK(Particles)->UseManualTime();

void TweensOfObjects(benchmark::State& state) {
  constexpr int32_t kCount = 10'000;
  const Ref<SceneObject> root = SceneObject::Create("all");
  std::vector<Ref<Transform>> plain;
  for (int32_t i = 0; i < kCount; ++i) {
    // Each tweened object has a twin without a tween under the same parent, for the loop to move.
    const Ref<SceneObject> moved = SceneObject::Create("moved"), other = SceneObject::Create("plain");
    for (const auto& object : {moved, other}) object->SetParent(root);
    Tweens::MoveLocal(moved->GetTransform(), {1, 2, 3}, 1e6f);
    plain.push_back(other->GetTransform());
  }
  Frame::Step(kFrame);
  float time = 0;
  Compare(state, RunFrame, [&] {
    time += kFrame;
    for (const Ref<Transform>& transform : plain) {
      // Goes from zero to {1, 2, 3} over the same million seconds as the tween. The easing is
      // worked out anew for each object, as it would be for separate tweens.
      transform->SetLocalPosition(Vector3{1, 2, 3} * EaseValue(kDefaultEase, 0, 1, time / 1e6f));
    }
    return plain.size();
  });
  Tweens::KillAll();
  DestroyNow(root);
}
BENCHMARK(TweensOfObjects)->UseManualTime();

/// Objects that shake, or that end what belongs to them, don't walk through what all others have.
std::vector<Ref<Transform>> MakeObjects(int count, const std::function<void(const Ref<Transform>&)>& start) {
  // Shared by the three benchmarks that call Grow. The objects stay until the next call, which
  // destroys them, ends all tweens and steps a frame before it builds new ones, so that old tweens
  // don't run beside the new.
  static Ref<SceneObject> root;
  if (root) DestroyNow(root);
  Tweens::KillAll();
  Frame::Step(kFrame);
  root = SceneObject::Create("all");
  std::vector<Ref<Transform>> objects;
  for (int i = 0; i < count; ++i) {
    const Ref<SceneObject> object = SceneObject::Create("one");
    object->SetParent(root);
    objects.push_back(object->GetTransform());
    start(objects.back());
  }
  return objects;
}

void ShakesThatBegin(benchmark::State& state) {
  const auto shake = [](const Ref<Transform>& target) { Tweens::ShakeScale(target, 1, {1, 1, 0}); };
  // The shakes are added while the objects are made, so the work is a frame that has all of them
  // to run.
  Grow(state, [&](int count) { return MakeObjects(count, shake); }, [](const auto&) { Frame::Step(kFrame); });
}
BENCHMARK(ShakesThatBegin)->UseManualTime();

void TweensThatEnd(benchmark::State& state) {
  const auto move = [](const Ref<Transform>& target) { Tweens::MoveLocal(target, {1, 2, 3}, 9); };
  Grow(
      state, [&](int count) { return MakeObjects(count, move); },
      [](const auto& objects) {
        // Asks and ends object by object. If each call searched all tweens, twice the objects
        // would take four times as long.
        for (const Ref<Transform>& target : objects) {
          if (Tweens::IsTweening(target)) Tweens::KillAll(target);
        }
      });
}
BENCHMARK(TweensThatEnd)->UseManualTime();

void TimersThatEnd(benchmark::State& state) {
  using Lumora::Corla::UnsafeGlobalTimer;
  App::Configure({});
  const auto wait = [](const Ref<Transform>& owner) { UnsafeGlobalTimer::AddIntervalOf(owner, [] {}, 9); };
  Grow(
      state, [&](int count) { return MakeObjects(count, wait); },
      [](const auto& objects) {
        // One removal for each owner, so here too a walk through all timers at each call would
        // make the time grow with the square of the count.
        for (const Ref<Transform>& owner : objects) UnsafeGlobalTimer::RemoveAllOf(owner);
      });
}
BENCHMARK(TimersThatEnd)->UseManualTime();

}  // namespace
}  // namespace Engine
