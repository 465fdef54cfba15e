/*
 * Writes the current value of a tween into a renderer's material as an alpha, a named number or a
 * texture scale. OnCreate finds the renderer or material, PreStart may set the values to start
 * from, and UpdateTweener writes what the base class has worked out for the frame. Where no
 * material is found, nothing is written.
 */
#include "host/interaction/motion/tweens/material_tweens.h"

#include "engine/scene/scene_object.h"

namespace Omber::Tween {

using namespace Engine;

namespace {

/// A renderer's own copy of its material, or none.
std::shared_ptr<Material> MaterialOf(const Ref<Renderer>& renderer) {
  return renderer ? renderer->GetMaterial() : nullptr;
}

}  // namespace

void OmberTweenMaterialColorAlpha::OnCreate() {
  OmberTweenBase::OnCreate();
  meshRenderer = Owner()->GetComponent<MeshRenderer>();
  // The colour is read once, and UpdateTweener writes it back whole with a new alpha. Changes that
  // others make to red, green or blue in the meantime are overwritten.
  if (const auto material = MaterialOf(meshRenderer)) materialColor = material->GetColor("_Color");
}
void OmberTweenMaterialColorAlpha::PreStart() {
  // The base calls this before it works out the difference, so the two alphas win over an x given
  // to Init.
  fromValue.x = alphaFromValue;
  toValue.x = alphaToValue;
}
void OmberTweenMaterialColorAlpha::UpdateTweener() {
  materialColor.a = currentValue.x;
  if (const auto material = MaterialOf(meshRenderer)) material->SetColor("_Color", materialColor);
}

void OmberTweenMaterialFloat::OnCreate() {
  OmberTweenBase::OnCreate();
  // The base's OnCreate must have run, as it fills in a `targetTransform` that isn't set.
  if (!rendererTarget) rendererTarget = targetTransform->Owner()->GetComponent<Renderer>();
}
Ref<OmberTweenBase> OmberTweenMaterialFloat::Init(const Vector3& start, const Vector3& end, float time, float delay,
                                                  const Text& floatKey, bool plays) {
  shaderFloatKey = floatKey;
  // The bool in fifth place selects the base's overload, not this one again.
  return Init(start, end, time, delay, plays);
}
Ref<OmberTweenBase> OmberTweenMaterialFloat::InitAutoDestroyGO(const Vector3& start, const Vector3& end, float time,
                                                               float delay, const Text& floatKey, bool plays) {
  shaderFloatKey = floatKey;
  return InitAutoDestroyGO(start, end, time, delay, plays);
}
Ref<OmberTweenBase> OmberTweenMaterialFloat::InitAutoDestroyComponent(
    const Vector3& start, const Vector3& end, float time, float delay, const Text& floatKey, bool plays) {
  shaderFloatKey = floatKey;
  return InitAutoDestroyComponent(start, end, time, delay, plays);
}
void OmberTweenMaterialFloat::UpdateTweener() {
  if (const auto material = MaterialOf(rendererTarget)) material->SetFloat(shaderFloatKey, currentValue.x);
}

void OmberTweenUV::OnCreate() {
  OmberTweenBase::OnCreate();
  material = MaterialOf(targetTransform->Owner()->GetComponent<Renderer>());
}
void OmberTweenUV::PreStart() {
  if (!material || !useCurrentValueAsStartingValue) return;
  // The z of `fromValue` is left alone, since a texture scale has only two parts.
  const Vector2 scale = material->GetTextureScale("_MainTex");
  fromValue.x = scale.x;
  fromValue.y = scale.y;
}
void OmberTweenUV::UpdateTweener() {
  if (!material) return;
  const Vector2 scale{currentValue.x, useSameXValueToWidthAndHeight ? currentValue.x : currentValue.y};
  material->SetTextureScale("_MainTex", scale);
  // Keeps the middle of the texture in place. A scale of 2 gives an offset of -0.5, and the centre
  // 0.5 maps to 0.5 * 2 - 0.5 = 0.5.
  material->SetTextureOffset("_MainTex", (Vector2{1, 1} - scale) / 2);
}

}  // namespace Omber::Tween
