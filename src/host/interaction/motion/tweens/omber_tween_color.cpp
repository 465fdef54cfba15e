/*
 * Carries red, green and blue in the base's three-part values and runs the opacity beside them as
 * a fourth channel with its own difference and curve. `OnCreate` chooses between widget and
 * renderer, `PreStart` can take the target's present colour as the start, and `UpdateTweener`
 * joins the channels and writes them. Reading multiplies by 255 and writing divides by it.
 */
#include "host/interaction/motion/tweens/omber_tween_color.h"

#include "engine/core/console.h"
#include "engine/scene/scene_object.h"

namespace Omber::Tween {

using namespace Engine;

void OmberTweenColor::OnCreate() {
  OmberTweenBase::OnCreate();
  // An image beside the component is looked up even if `rendererTarget` is set, and it then gets
  // the colour unless `useRenderer` is true.
  if (!uiImageTarget) uiImageTarget = Owner()->GetComponent<Image>();
  if (!uiImageTarget) uiImageTarget = Owner()->GetComponent<RawImage>();
  if (!uiImageTarget && !rendererTarget) rendererTarget = Owner()->GetComponent<Renderer>();
  if (!uiImageTarget && !rendererTarget) isTweenerPlaying = autoPlay = false;
  else if (!useUIImage && !useRenderer) (uiImageTarget ? useUIImage : useRenderer) = true;
}

Ref<OmberTweenBase> OmberTweenColor::Init(const Vector4& start, const Vector4& end, float time, float delay,
                                          bool plays) {
  // The opacity goes in first because the base's `Init` may start playing at once.
  alphaFromValue = start.w;
  alphaToValue = end.w;
  alphaDiffValue = end.w - start.w;
  return Init(start.XYZ(), end.XYZ(), time, delay, plays);
}
Ref<OmberTweenBase> OmberTweenColor::InitAutoDestroyGO(const Vector4& start, const Vector4& end, float time,
                                                       float delay, bool plays) {
  Console::Info("Color init is called");
  alphaFromValue = start.w;
  alphaToValue = end.w;
  alphaDiffValue = end.w - start.w;
  return InitAutoDestroyGO(start.XYZ(), end.XYZ(), time, delay, plays);
}

std::shared_ptr<Material> OmberTweenColor::OwnMaterial() const {
  return !useUIImage && rendererTarget ? rendererTarget->GetMaterial() : nullptr;
}

void OmberTweenColor::PreStart() {
  if (!useCurrentValueAsStartingValue) return;
  Color color;
  if (useUIImage && uiImageTarget) color = uiImageTarget->GetColor();
  else if (const auto material = OwnMaterial()) color = material->MainColor();
  else return;
  fromValue = {color.r * 255, color.g * 255, color.b * 255};
  alphaFromValue = color.a * 255;
}

void OmberTweenColor::OnStart() {
  OmberTweenBase::OnStart();
  // Fields filled in by a designer don't pass through `Init`, so the difference is worked out here
  // as well.
  alphaDiffValue = alphaToValue - alphaFromValue;
}

void OmberTweenColor::PostCurrentValueCalculation() {
  alphaCurrentValue = GetValueBasedOnAnimationCurve(animationAlphaCurve, alphaDiffValue, alphaFromValue);
}

void OmberTweenColor::UpdateTweener() {
  currentColorVector = Vector4{currentValue.x, currentValue.y, currentValue.z, alphaCurrentValue} / 255;
  const Color color{currentColorVector.x, currentColorVector.y, currentColorVector.z, currentColorVector.w};
  // `useUIImage` alone decides: if it is true without an image, nothing is written, even if there
  // is a renderer.
  if (useUIImage) {
    if (uiImageTarget) uiImageTarget->SetColor(color);
  } else if (const auto material = OwnMaterial()) {
    if (useShader) material->SetColor(shaderColorKey, color);
    else material->SetMainColor(color);
  }
}

}  // namespace Omber::Tween
