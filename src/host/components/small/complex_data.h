#pragma once

#include "engine/content/data_asset.h"
#include "engine/math/animation_curve.h"
#include "engine/math/color.h"

namespace App::Main {

/// Colours and curves with names, in a file that ends in `.asset`:
///
///     {"type": "App.Main.ComplexData", "colors": [{"key": "sky", "value": "#88CCFF"}],
///      "curves": [{"key": "jump", "value": {"keys": [[0, 0], [1, 2]]}}]}
class ComplexData : public Engine::DataAsset {
  REFLECT()
 public:
  struct ColorItem {
    REFLECT()
    Engine::Text key;
    Engine::Color value;
  };
  struct CurveItem {
    REFLECT()
    Engine::Text key;
    std::shared_ptr<Engine::AnimationCurve> value;
  };

  // A key that isn't there is logged. The first one gives black then, the second one a new curve that stays at 1.
  Engine::Color GetColor(const Engine::Text& key) const;
  std::shared_ptr<Engine::AnimationCurve> GetCurve(const Engine::Text& key) const;

 private:
  MARK(Stored) std::vector<std::shared_ptr<ColorItem>> _colors;
  MARK(Stored) std::vector<std::shared_ptr<CurveItem>> _curves;
};

}  // namespace App::Main
