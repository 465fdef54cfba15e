/*
 * Times engine frames in which animation moves a thousand objects, against a plain loop that
 * evaluates one curve and writes a thousand positions. Both benchmarks build an Objects, attach
 * their kind of animation to `moved`, and hand RunFrame and Objects::Write to Compare, which runs
 * the two in turns. The plain objects sit in the scene as well, so the measured frames include
 * whatever the engine does for them.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/scene/frame.h"
#include "host/animation/keyframes/simple_animation.h"
#include "host/animation/snapshots/snapshots.h"
#include "host/animation/tracks/snapshot_tracks.h"

/// What artists animate, beside plain loops that write the same places.
namespace Lumora::Nimbra {
namespace {

using namespace Engine;

constexpr int32_t kCount = 1000;
constexpr float kFrame = 1 / 60.f;

// Compare stores the result of each side and hands it to DoNotOptimize, so a frame has to return
// something.
auto RunFrame = [] {
  Frame::Step(kFrame);
  return Frame::Count();
};

/// A thousand objects, each with another one that the plain loop moves.
struct Objects {
  Objects() {
    for (int32_t i = 0; i < kCount; ++i) {
      moved.push_back(SceneObject::Create("moved"));
      plain.push_back(SceneObject::Create("plain")->GetTransform());
      for (const auto& object : {moved.back(), plain.back()->Owner()}) object->SetParent(root);
    }
  }
  ~Objects() { DestroyNow(root); }
  size_t Write() {
    // Steps of 1/60,000 keep the value changing from call to call: the curve's end at 1 is 60,000
    // calls away.
    time += kFrame / 1000;
    for (const Ref<Transform>& transform : plain) {
      transform->SetLocalPosition(Vector3{1, 2, 3} * curve.Evaluate(time));
    }
    return plain.size();
  }

  Ref<SceneObject> root = SceneObject::Create("all");
  std::vector<Ref<SceneObject>> moved;
  std::vector<Ref<Transform>> plain;
  AnimationCurve curve = AnimationCurve::EaseInOut(0, 0, 1, 1);
  float time = 0;
};

void KeyframeAnimators(benchmark::State& state) {
  using namespace SimpleAnim;
  Objects objects;
  const auto data = std::make_shared<SimpleAnimationData>();
  const auto list = std::make_shared<SimpleAnimationFrameList>();
  for (const auto& [frame, value] : {std::pair(0, "0|0|0"), {12, "1|2|3"}, {23, "4|5|6"}}) {
    list->Items.push_back(std::make_shared<SimpleAnimationFrame>());
    list->Items.back()->frameIndex = frame;
    list->Items.back()->rawValue = value;
  }
  data->frames.push_back(list);
  for (const Ref<SceneObject>& object : objects.moved) {
    const Ref<SimpleAnimation> animator = object->AddComponent<SimpleAnimation>();
    animator->loop = true;
    animator->Play(data);
    // Animators started after such a pause are 1/600 of a second behind those before it.
    if (animator->InstanceId() % 10 == 0) Frame::Step(kFrame / 10);  // they don't all step in the same frames
  }
  Compare(state, RunFrame, [&] { return objects.Write(); });
}
BENCHMARK(KeyframeAnimators)->UseManualTime();

void TimelineTracks(benchmark::State& state) {
  Objects objects;
  const Ref<Director> director = objects.root->AddComponent<Director>();
  director->asset = std::make_shared<TimelineAsset>();
  for (const Ref<SceneObject>& object : objects.moved) {
    const auto track = std::make_shared<Timeline::LocalPositionInfoTrack>();
    const TimelineClipPtr clip = track->MakeClip();
    // Long enough that the measurement doesn't reach the clip's end.
    clip->duration = 1e9;
    // A reference is enough here, because `clip->asset` keeps the object alive after the cast's
    // temporary pointer is gone.
    const auto& tween = std::dynamic_pointer_cast<Timeline::LocalPositionInfoClip>(clip->asset)->templateBehaviour;
    // Both ends share one object, so a change to one would change the other.
    tween->startValue = tween->endValue = std::make_shared<InformationSave::LocalPosition::Information>();
    director->asset->tracks.push_back(track);
    director->SetBinding(track, object);
  }
  director->Play();
  Compare(state, RunFrame, [&] { return objects.Write(); });
}
BENCHMARK(TimelineTracks)->UseManualTime();

}  // namespace
}  // namespace Lumora::Nimbra
