#pragma once

#include <memory>

#include "engine/math/animation_curve.h"

namespace Lumora::Corla {

/// Gives the values between two others along a curve. `t` runs from 0 to 1, and may be outside of that range.
class IEaseEvaluator {
  REFLECT()
 public:
  virtual ~IEaseEvaluator() = default;
  virtual float Evaluate(float from, float to, float t) const = 0;
};
using IEaseEvaluatorPtr = std::shared_ptr<const IEaseEvaluator>;

class BasicEaseEvaluator : public IEaseEvaluator {
  REFLECT()
 public:
  HIDDEN explicit BasicEaseEvaluator(float (*fn)(float)) : _fn(fn) {}
  float Evaluate(float from, float to, float t) const override { return (to - from) * _fn(t) + from; }

 private:
  float (*_fn)(float);
};

class AnimationCurveEvaluator : public IEaseEvaluator {
  REFLECT()
 public:
  explicit AnimationCurveEvaluator(Engine::AnimationCurve curve) : _curve(std::move(curve)) {}
  float Evaluate(float from, float to, float t) const override { return (to - from) * _curve.Evaluate(t) + from; }

 private:
  Engine::AnimationCurve _curve;
};

}  // namespace Lumora::Corla
