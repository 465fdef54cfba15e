#pragma once

#include "engine/timeline/director.h"
#include "host/animation/tracks/tween_math.h"

namespace Lumora::Nimbra::Timeline {

enum class TweenLoopType { Repeat, Reverse, PingPong };

/// How a value goes from its start to its end.
class TweenCurve {
  REFLECT()
 public:
  float Evaluate(float progress) const { return TweenMathProxy::GetCurve(_animationCurve, _curveType, progress, 0, 1); }

 private:
  MARK(Stored) int32_t _curveType = 0;  // of `TweenMathProxy::EasingCurve`
  MARK(Stored)
  std::shared_ptr<Engine::AnimationCurve> _animationCurve =
      std::make_shared<Engine::AnimationCurve>(Engine::AnimationCurve::EaseInOut(0, 0, 1, 1));
};

/// A clip that changes a value from a start to an end, once or several times. Each play has a copy of what the clip
/// stores; what that refers to belongs to all of them.
class TweenBehaviour : public Engine::TimelineBehaviour {
  REFLECT()
 public:
  PROPERTY float LoopDuration() const { return _loopDuration; }
  PROPERTY TweenLoopType LoopType() const { return _loopType; }
  PROPERTY const std::shared_ptr<TweenCurve>& Curve() const { return _curve; }
  PROPERTY double TimeRate = 0;   ///< The number of loops in a second.
  PROPERTY float LastWeight = 0;  ///< The clip's weight in the frame before.

  void OnGraphStart(const Engine::TimelineNodePtr& node) override;
  virtual void OnCurrentGraphStart(const Engine::TimelineNodePtr&) {}
  /// The progress after so many loops. The end of a loop shows its end, not the next one's beginning.
  float Evaluate(double normalizedTime) const;

 private:
  MARK(Stored) float _loopDuration = 0;  // in seconds; the clip's own with 0
  MARK(Stored) TweenLoopType _loopType = TweenLoopType::Repeat;
  MARK(Stored) std::shared_ptr<TweenCurve> _curve = std::make_shared<TweenCurve>();
  bool _isInstant = false;  // a clip without any length, which only has an end
};

}  // namespace Lumora::Nimbra::Timeline
