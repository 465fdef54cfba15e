#pragma once

#include "engine/tweens/tween.h"
#include "engine/ui/canvas.h"

namespace Lumora::Nimbra::Interaction {

/// Shows a child where to press: it darkens the screen but for a spot, waits for presses there, and then removes itself.
///
///     GuideMask.Ins.SetTimes(2).OnSpreadComplete(StartGame).Focus(button.position, () => Cheer());
///
/// Settings that are made in the same frame as the call of `Focus` still count. The mask moves while the game is paused,
/// too, and its spot keeps its part of the screen when that is turned. A callback, or whoever comes before the mask has
/// gone, may call `Focus` again, which leads to the next spot.
class GuideMask : public Engine::Component {
  REFLECT()
 public:
  static constexpr float MASK_AREA_MAX = 40;  ///< The scale at which the whole screen is open.

  PROPERTY static Engine::Ref<GuideMask> Ins();  ///< The mask, which is made when there is none.

  /// Closes in on a point of the screen, in pixels. `clickComplete` is called when the spot was pressed often enough.
  Engine::Ref<GuideMask> Focus(const Engine::Vector2& screenPosition, Engine::Action<> clickComplete = nullptr);
  void Spread();  ///< Opens the mask and removes it.

  // These return the mask.
  Engine::Ref<GuideMask> SetGuideAreaScale(float scale);  ///< How large the spot is; 3.5 at first.
  Engine::Ref<GuideMask> SetClickAreaScale(float scale);  ///< How large the part is that takes presses; 3.5 at first.
  Engine::Ref<GuideMask> SetTimes(int32_t times);         ///< How many presses it takes; 1 at first.
  Engine::Ref<GuideMask> SetFocusDuration(float duration);
  Engine::Ref<GuideMask> SetSpreadDuration(float duration);
  Engine::Ref<GuideMask> OnFocusComplete(Engine::Action<> complete);
  Engine::Ref<GuideMask> OnSpreadComplete(Engine::Action<> complete);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  HIDDEN void Place();
  HIDDEN void FindParts();
  HIDDEN static Engine::Routine FocusLater(Engine::Ref<GuideMask> mask, Engine::Vector2 screen,
                                           Engine::Action<> clickComplete);
  HIDDEN void FocusNow(const Engine::Vector2& screen, Engine::Action<> clickComplete);
  HIDDEN void ScaleGuideArea(float scale, float duration, Engine::Action<> onComplete);
  HIDDEN void OnPress();

  inline static Engine::Ref<GuideMask> _ins;
  HIDDEN Engine::Ref<Engine::Canvas> _canvas;
  HIDDEN Engine::Ref<Engine::Transform> _guideArea;
  HIDDEN Engine::Ref<Engine::Transform> _clickArea;
  // As a part of the screen's width and height, so that a corner stays one.
  HIDDEN std::optional<Engine::Vector2> _spot;
  HIDDEN Engine::Action<> _focusComplete;
  HIDDEN Engine::Action<> _clickComplete;
  HIDDEN Engine::Action<> _spreadComplete;
  HIDDEN int32_t _times = 1;
  HIDDEN float _guidAreaScale = 3.5f;
  HIDDEN float _clickAreaScale = 3.5f;
  HIDDEN float _focusDuration = 0.35f;
  HIDDEN float _spreadDuration = 0.35f;
  HIDDEN Engine::RoutinePtr _focusing;
  HIDDEN Engine::TweenPtr _scaling;
};

}  // namespace Lumora::Nimbra::Interaction
