#pragma once

#include "engine/core/array.h"
#include "engine/core/dictionary.h"
#include "host/animation/keyframes/simple_animation_data.h"
#include "host/base/global/mono_singleton.h"

namespace Lumora::Nimbra::SimpleAnim {

/// Points of the curve that leads from one keyframe to the next, from (0, 0) to (1, 1): x is the share of the frames, y
/// that of the way.
using EasingSamples = Engine::Array<Engine::Vector2>;
/// The samples of a whole record, by the property and by the frame of the first of two keyframes.
using SimpleAnimationCurves = Engine::Dictionary<SimpleAnimationProps, Engine::Dictionary<int32_t, EasingSamples>>;
using SimpleAnimationCurvesPtr = std::shared_ptr<SimpleAnimationCurves>;

/// Works out the curves between keyframes ahead of time, now or spread over the next frames.
class SimpleAnimationCurveGen {
  REFLECT()
 public:
  /// How many queued records are worked on in one frame. 0 or less sets no limit.
  static inline int32_t MaxConcurrentGens = -1;

  struct QueueItem {
    REFLECT()
    SimpleAnimationDataPtr data;
    Engine::Action<SimpleAnimationCurvesPtr> onCompete;
  };

  /// The record's curves, now. If the record waits in the queue, it is taken out, and that callback isn't called.
  static SimpleAnimationCurvesPtr QuickGen(const SimpleAnimationDataPtr& data);
  /// Queues the record. `onComplete` gets its curves in a later frame.
  static void Generate(const SimpleAnimationDataPtr& data, Engine::Action<SimpleAnimationCurvesPtr> onComplete);
  static void DoGenerate(const SimpleAnimationDataPtr& data,
                         const Engine::Action<SimpleAnimationCurvesPtr>& onComplete);
  HIDDEN static bool IsQueued(const SimpleAnimationDataPtr& data);
  static void ClearCache();  ///< Forgets all that is queued.

  /// None when `b` doesn't come after `a`.
  static EasingSamples GeneratePartial(const SimpleAnimationFramePtr& a, const SimpleAnimationFramePtr& b);
  static Engine::Vector3 CalcBezier(const Engine::Vector2& a, const Engine::Vector2& b, const Engine::Vector2& c,
                                    const Engine::Vector2& d, float t);
  static float CubicBezier(float a, float b, float c, float d, float t);
};

/// Works the queue off, frame by frame, and goes when nothing is left.
class SimpleAnimationCurveGenScript : public Corla::LegitSingletonBase<SimpleAnimationCurveGenScript> {
  REFLECT()
 public:
  PROPERTY static Engine::Ref<SimpleAnimationCurveGenScript> Ins();  ///< Made when there is none.
  PROPERTY static bool HasInstance() { return static_cast<bool>(_instance); }

  std::vector<std::shared_ptr<SimpleAnimationCurveGen::QueueItem>> queue;

 protected:
  void OnUpdate() override;
};

}  // namespace Lumora::Nimbra::SimpleAnim
