#pragma once

#include "engine/core/event.h"
#include "engine/ui/canvas.h"

namespace Lumora::Nimbra::Interaction {

/// Keeps its rectangle within the part of the screen that no notch and no round corner hides. Where the device tells of
/// none, unusually long screens get a margin at both sides.
///
/// It stands on a canvas whose scaler follows the screen's width or height, and adapts in the frame in which the screen
/// changes.
class SafeAreaContainer : public Engine::Component {
  REFLECT(Requires(Engine.UiTransform))
 public:
  static constexpr int32_t DISTANCE_TO_EDGE = 66;  ///< That margin, in units of a screen of 1366 × 768.
  enum class FitMode { All, Width, Height };

  FitMode fitMode = FitMode::All;    ///< Which of the area's sides count: all, those at the sides, or top and bottom.
  Engine::Event<> OnSafeAreaChange;  ///< Raised when the rectangle has been placed.

  void MakeSafeArea();
  Engine::Rect GetSafeAreaCustom() const;  ///< The area with the margins, in pixels.

 protected:
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Engine::Ref<Engine::CanvasScaler> _scaler;
  bool _hasStarted = false;
};

}  // namespace Lumora::Nimbra::Interaction
