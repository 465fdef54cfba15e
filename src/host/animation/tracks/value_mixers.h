#pragma once

#include "engine/math/color.h"
#include "host/animation/tracks/tween_math.h"

/// Sums of values by their weights. What the weights leave of 1 goes to the present value:
///
///     mixer.SetupFrame();
///     mixer.Blend(0, 10, 0.5f, 0.25f);        // for each clip
///     light->range = mixer.ApplyFrame(light->range);
namespace Lumora::Nimbra::Timeline {

template <class V>
class ValueMixer {
 public:
  void SetupFrame() {
    _blendedValue = {};
    _totalWeight = 0;
  }
  /// Adds the value that lies at `progress` between the two. Beyond 0 and 1 it lies beyond them.
  void Blend(const V& start, const V& end, float progress, float weight) {
    AddWeighted(start + (end - start) * progress, weight);
  }
  /// Without any weight this is `current` itself.
  V ApplyFrame(const V& current) {
    if (_totalWeight == 0) return current;
    return _blendedValue = _blendedValue + current * (1 - _totalWeight);
  }
  MARK(name("ApplyFrame")) void ApplyFrameTo(V& current) { current = ApplyFrame(current); }

 protected:
  void AddWeighted(const V& value, float weight) {
    _totalWeight += weight;
    _blendedValue = _blendedValue + value * weight;
  }

 private:
  V _blendedValue = {};
  float _totalWeight = 0;
};

/// Adds the way along a bend.
template <class V>
class VectorMixer : public ValueMixer<V> {
 public:
  void BlendBezier(const V& start, const V& mid, const V& end, float progress, float weight) {
    this->AddWeighted(TweenMathProxy::BezierCurve(start, mid, end, progress), weight);
  }
};

class FloatMixer : public ValueMixer<float> {
  REFLECT()
};
class ColorMixer : public ValueMixer<Engine::Color> {
  REFLECT()
};
class Vector2Mixer : public VectorMixer<Engine::Vector2> {
  REFLECT()
};
class Vector3Mixer : public VectorMixer<Engine::Vector3> {
  REFLECT()
};
class Vector4Mixer : public ValueMixer<Engine::Vector4> {
  REFLECT()
};

/// Blends as floats do, and rounds down at the end.
class IntMixer {
  REFLECT()
 public:
  void SetupFrame() { _mixer.SetupFrame(); }
  void Blend(int32_t start, int32_t end, float progress, float weight) {
    _mixer.Blend(static_cast<float>(start), static_cast<float>(end), progress, weight);
  }
  int32_t ApplyFrame(int32_t current);
  MARK(name("ApplyFrame")) void ApplyFrameTo(int32_t& current) { current = ApplyFrame(current); }

 private:
  FloatMixer _mixer;
};

class QuaternionMixer {
  REFLECT()
 public:
  void SetupFrame();
  /// Angles in degrees. The way between two rotations is the shorter one, whatever the angles are.
  void Blend(const Engine::Vector3& start, const Engine::Vector3& end, float progress, float weight);
  void Blend(const Engine::Quaternion& start, const Engine::Quaternion& end, float progress, float weight);
  Engine::Quaternion ApplyFrame(const Engine::Quaternion& current);
  MARK(name("ApplyFrame")) void ApplyFrameTo(Engine::Quaternion& current) { current = ApplyFrame(current); }

 private:
  Engine::Quaternion _blendedValue = TweenMathProxy::QuaternionZero();
  float _totalWeight = 0;
};

}  // namespace Lumora::Nimbra::Timeline
