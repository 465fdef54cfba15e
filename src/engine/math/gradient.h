#pragma once

#include <vector>

#include "engine/math/color.h"

namespace Engine {

struct GradientColorKey {
  REFLECT(struct)
  Color color;
  float time = 0;
};
struct GradientAlphaKey {
  REFLECT(struct)
  float alpha = 1;
  float time = 0;
};

/// Colours over time, and their opacity by itself. White without keys.
class Gradient {
  REFLECT()
 public:
  PROPERTY const std::vector<GradientColorKey>& ColorKeys() const { return _colorKeys; }
  void SetColorKeys(std::vector<GradientColorKey> keys);  ///< In any order, at any time.
  PROPERTY const std::vector<GradientAlphaKey>& AlphaKeys() const { return _alphaKeys; }
  void SetAlphaKeys(std::vector<GradientAlphaKey> keys);
  Color Evaluate(float time) const;

 private:
  MARK(Stored) std::vector<GradientColorKey> _colorKeys;
  MARK(Stored) std::vector<GradientAlphaKey> _alphaKeys;
};

}  // namespace Engine
