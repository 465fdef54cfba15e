#pragma once

#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"
#include "host/interaction/motion/tweens/omber_tween_base.h"

/// Tweens of widgets. Those of one number use the x of each value.
namespace Omber::Tween {

class OmberTweenUIAnchoredPosition : public OmberTweenBase {
  REFLECT(Requires(Engine.UiTransform))
 public:
  void UpdateTweener() override;

 protected:
  void PreStart() override;

 private:
  HIDDEN Engine::Ref<Engine::UiTransform> uiTargetTransform;
};

/// Fills an image, from 0 to 1.
class OmberTweenUIImageFilledRate : public OmberTweenBase {
  REFLECT(Requires(Engine.UiTransform))
 public:
  void UpdateTweener() override;

 protected:
  void PreStart() override;

 private:
  HIDDEN Engine::Ref<Engine::Image> targetImage;
};

/// Fades all that lies below an `OpacityGroup`, from 0 to 1.
class OmberTweenUICanvasGroup : public OmberTweenBase {
  REFLECT()
 public:
  Engine::Ref<Engine::OpacityGroup> target;  ///< The component's own if it isn't set.
  Engine::Action<> callBack;                 ///< Nothing calls it. Listen to `tweenEndEvent`.
  void UpdateTweener() override;

 protected:
  void PreStart() override;
};

/// Changes how much room a widget asks for.
class OmberTweenLayoutElement : public OmberTweenBase {
  REFLECT()
 public:
  enum class LayoutElementTweenTarget {
    MinWidth,
    MinHeight,
    PreferredWidth,
    PreferredHeight,
    FlexibleWidth,
    FlexibleHeight
  };
  Engine::Ref<Engine::LayoutElement> target;  ///< The component's own if it isn't set.
  LayoutElementTweenTarget layoutTweenTarget = LayoutElementTweenTarget::MinWidth;
  void UpdateTweener() override;

 protected:
  void PreStart() override;
  bool KnowsFrameBursts() const override { return true; }

 private:
  HIDDEN float* Size() const;  // null when there is none
};

}  // namespace Omber::Tween
