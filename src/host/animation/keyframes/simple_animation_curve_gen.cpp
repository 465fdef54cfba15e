/*
 * Turns the handles of neighbouring keyframes into tables of Bezier samples. `QuickGen` does so
 * inside the call, while `Generate` puts the record in the queue of a script component that works
 * it off in its updates. Both ways end in `DoGenerate`, which takes the curves that the record
 * still shares or makes new ones, and hands them to a callback.
 */
#include "host/animation/keyframes/simple_animation_curve_gen.h"

#include <bit>

#include "host/base/global/global_object.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using Engine::Vector2;
using Script = SimpleAnimationCurveGenScript;

// Records come from outside, and keyframes may stand two thousand million frames apart. Beyond these numbers a longer
// way gets no more samples, and the rest of a record goes in straight lines.
constexpr int64_t kMostSamples = 1 << 12;
// Enough for 256 ways of the full 4096 samples.
constexpr int64_t kMostSamplesOfRecord = 1 << 20;

int64_t CountSamples(const SimpleAnimationFrame& a, const SimpleAnimationFrame& b) {
  // Two samples for each frame: from frame 0 to 11 there are 22. The subtraction is done in 64
  // bits because distant frame numbers could overflow 32. The result is zero or negative when `b`
  // doesn't come after `a`.
  return std::min(2 * (int64_t{b.frameIndex} - a.frameIndex), kMostSamples);
}

SimpleAnimationCurvesPtr MakeCurves(const SimpleAnimationData& data) {
  auto curves = std::make_shared<SimpleAnimationCurves>();
  int64_t left = kMostSamplesOfRecord;
  for (const auto& list : data.frames) {
    if (!list) continue;
    auto& ways = (*curves)[list->propName];
    for (size_t i = 1; i < list->Items.size(); ++i) {
      const SimpleAnimationFramePtr &a = list->Items[i - 1], &b = list->Items[i];
      if (!a || !b) continue;
      const int64_t count = CountSamples(*a, *b);
      // A way that doesn't fit gets no entry and uses up nothing, so a shorter one after it may
      // still fit.
      if (count < 1 || count > left) continue;
      left -= count;
      ways.Set(a->frameIndex, SimpleAnimationCurveGen::GeneratePartial(a, b));
    }
  }
  return curves;
}

/// Many objects may play the same record at once, and have one set of curves then.
SimpleAnimationCurvesPtr CurvesOf(SimpleAnimationData& data) {
  // These numbers shape the samples. `rawValue` isn't among them, so changing it keeps the curves,
  // while moving a keyframe makes new ones.
  std::vector<int32_t> from;
  for (const auto& list : data.frames) {
    if (!list) continue;
    from.push_back(static_cast<int32_t>(list->propName));
    for (const auto& frame : list->Items) {
      if (!frame) continue;
      from.push_back(frame->frameIndex);
      const Vector2 &left = frame->curveHandleLeft, &right = frame->curveHandleRight;
      // As bits, even a NaN equals itself and doesn't force new curves each time.
      for (const float part : {left.x, left.y, right.x, right.y}) from.push_back(std::bit_cast<int32_t>(part));
    }
  }
  auto& shared = data.sharedCurves;
  // The record holds its curves weakly: once nobody else keeps them, `lock` gives null and they
  // are made again.
  auto curves = std::static_pointer_cast<SimpleAnimationCurves>(shared.curves.lock());
  if (curves && shared.from == from) return curves;
  curves = MakeCurves(data);
  shared = {std::move(from), curves};
  return curves;
}

}  // namespace

float SimpleAnimationCurveGen::CubicBezier(float a, float b, float c, float d, float t) {
  const float u = 1 - t;
  return u * u * u * a + 3 * u * u * t * b + 3 * u * t * t * c + t * t * t * d;
}

Engine::Vector3 SimpleAnimationCurveGen::CalcBezier(const Vector2& a, const Vector2& b, const Vector2& c,
                                                    const Vector2& d, float t) {
  return {CubicBezier(a.x, b.x, c.x, d.x, t), CubicBezier(a.y, b.y, c.y, d.y, t), 0};
}

EasingSamples SimpleAnimationCurveGen::GeneratePartial(const SimpleAnimationFramePtr& a,
                                                       const SimpleAnimationFramePtr& b) {
  const int64_t count = CountSamples(*a, *b);
  if (count < 1) return nullptr;
  EasingSamples samples(static_cast<size_t>(count));
  const Vector2 end{1, 1};
  for (size_t i = 0; i < samples.Length(); ++i) {
    // Starts at 1/count, so the point (0, 0) isn't stored, and the last sample has t = 1, the end
    // of the way.
    const float t = std::clamp(static_cast<float>(i + 1) / static_cast<float>(count), 0.f, 1.f);
    // The default handles give the points (0, 0), (0.5, 0), (0.5, 1) and (1, 1). At t = 0.25 that
    // makes x about 0.297 and y about 0.156: a slow start.
    samples[i] = CalcBezier({}, a->curveHandleRight, end + b->curveHandleLeft, end, t).XY();
  }
  return samples;
}

void SimpleAnimationCurveGen::DoGenerate(const SimpleAnimationDataPtr& data,
                                         const Engine::Action<SimpleAnimationCurvesPtr>& onComplete) {
  if (!onComplete) return;
  try {
    // The callback runs inside the `try` as well, so an exception from it is logged and doesn't
    // stop the queue in `OnUpdate`.
    onComplete(CurvesOf(*data));
  } catch (...) {
    Pivra::Log::Exception();
  }
}
SimpleAnimationCurvesPtr SimpleAnimationCurveGen::QuickGen(const SimpleAnimationDataPtr& data) {
  if (Script::HasInstance()) {
    auto& queue = Script::Ins()->queue;
    const auto queued = std::ranges::find(queue, data, &QueueItem::data);
    if (queued != queue.end()) queue.erase(queued);
  }
  SimpleAnimationCurvesPtr curves;
  // `DoGenerate` calls back before it returns, so the reference to the local is still valid. After
  // an exception `curves` stays null.
  DoGenerate(data, [&curves](const SimpleAnimationCurvesPtr& made) { curves = made; });
  return curves;
}

void SimpleAnimationCurveGen::Generate(const SimpleAnimationDataPtr& data,
                                       Engine::Action<SimpleAnimationCurvesPtr> onComplete) {
  auto item = std::make_shared<QueueItem>();
  item->data = data;
  item->onCompete = std::move(onComplete);
  Script::Ins()->queue.push_back(std::move(item));
}

bool SimpleAnimationCurveGen::IsQueued(const SimpleAnimationDataPtr& data) {
  if (!Script::HasInstance()) return false;
  const auto& queue = Script::Ins()->queue;
  return std::ranges::find(queue, data, &QueueItem::data) != queue.end();
}

void SimpleAnimationCurveGen::ClearCache() {
  if (Script::HasInstance()) Script::Ins()->queue.clear();
}

Engine::Ref<Script> Script::Ins() {
  if (!_instance) Corla::GlobalObject::Ins()->AddComponent<Script>();
  return _instance;
}

void Script::OnUpdate() {
  // Counted before the loop, so records that callbacks append wait for a later frame, even without
  // a limit.
  size_t count = queue.size();
  const int32_t most = SimpleAnimationCurveGen::MaxConcurrentGens;
  if (most > 0) count = std::min(count, static_cast<size_t>(most));
  for (; count > 0 && !queue.empty(); --count) {
    const auto item = queue.front();
    // Removed before the callback runs, because the callback may itself change the queue.
    queue.erase(queue.begin());
    SimpleAnimationCurveGen::DoGenerate(item->data, item->onCompete);
  }
  // Looked at after the callbacks, so a record that they have queued keeps the script going.
  if (queue.empty()) Engine::Destroy(this);
}

}  // namespace Lumora::Nimbra::SimpleAnim
