#pragma once

#include <vector>

#include "engine/math/color.h"

namespace Engine {

struct GradientColorKey {
  REFLECT(struct)
  Color color;
  float time = 0;

  friend bool operator==(const GradientColorKey&, const GradientColorKey&) = default;
};
struct GradientAlphaKey {
  REFLECT(struct)
  float alpha = 1;
  float time = 0;

  friend bool operator==(const GradientAlphaKey&, const GradientAlphaKey&) = default;
};

/// Colours over time. The opacity has keys of its own. A gradient without keys is white.
class Gradient {
  REFLECT()
 public:
  PROPERTY const std::vector<GradientColorKey>& ColorKeys() const { return _colorKeys; }
  /// Replaces the colour keys. They may be given in any order, and their times may be any numbers.
  void SetColorKeys(std::vector<GradientColorKey> keys);
  PROPERTY const std::vector<GradientAlphaKey>& AlphaKeys() const { return _alphaKeys; }
  void SetAlphaKeys(std::vector<GradientAlphaKey> keys);
  Color Evaluate(float time) const;

 private:
  MARK(Stored) std::vector<GradientColorKey> _colorKeys;
  MARK(Stored) std::vector<GradientAlphaKey> _alphaKeys;
};

}  // namespace Engine
