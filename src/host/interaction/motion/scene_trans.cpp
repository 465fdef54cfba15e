/*
 * Closes a mask over the screen and opens it again by driving the scale of the opening in a
 * material. Shrink and Expand fill in the settings of the shared mask and hand over to Begin, and
 * Step then advances the time on each update until Finish runs the callback. After closing, Finish
 * either starts the opening itself or leaves the screen covered for a later Expand; after opening
 * it removes the mask. The mode, the two times and `_begun` are shared by these steps, which is
 * how a callback can start the next transition.
 */
#include "host/interaction/motion/scene_trans.h"

#include <algorithm>

#include "engine/content/built_in.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "host/interaction/motion/eased.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

const int32_t kMaskTex = Shader::PropertyId("_MaskTex");
const int32_t kMaskScale = Shader::PropertyId("_MaskScale");
const int32_t kMaskCenter = Shader::PropertyId("_MaskCenter");

}  // namespace

Ref<SceneTrans> SceneTrans::GetIns() {
  if (!_instance) {
    const auto original = BuiltIn::Load<SceneObject>("SceneTrans/SceneTransPrefab");
    if (!original) throw InvalidOperationException("The app has no template SceneTrans/SceneTransPrefab.");
    original->Copy()->SetName("(SceneTrans)");
  }
  // Nothing here assigns `_instance`: the copy has to have registered itself by now.
  return _instance;
}

bool SceneTrans::IsRuning() { return _instance && _instance->IsRunning(); }

void SceneTrans::Shrink(Action<> onShrinkComplete, bool overwriteAction, float transitionTime, bool autoExpand,
                        std::shared_ptr<Options> options) {
  const Ref<SceneTrans> mask = GetIns();
  if (!overwriteAction && mask->IsRunning()) return;
  // Step asks about this code while the mask rests, and removes the mask once the code has left.
  mask->_game = HotCode::Calling();
  mask->autoExpand = autoExpand;
  mask->onShrinkComplete = std::move(onShrinkComplete);
  // The options have to be in place before Begin, which takes a first step with them at once.
  mask->options = options ? std::move(options) : std::make_shared<Options>();
  mask->onExpandComplete = mask->options->onExpandComplete;
  mask->Dress(mask->options->maskColor, mask->options->maskTex);
  mask->Begin(Mode::Shrinking, transitionTime > 0 ? transitionTime : 0.5f);
}

void SceneTrans::Expand(bool overwriteAction, float transitionTime, Action<> onComplete,
                        std::shared_ptr<ExpandOptions> options) {
  const Ref<SceneTrans> mask = GetIns();
  if (!overwriteAction && mask->IsRunning()) return;
  if (options) {
    mask->Dress(options->maskColor, options->maskTex);
    if (options->expandEase) mask->options->expandEase = options->expandEase;
    if (options->expandScreenPosition) mask->options->expandScreenPosition = options->expandScreenPosition;
  }
  mask->onExpandComplete = std::move(onComplete);
  // Unlike in Shrink, a time of 0 is passed on as it is; the first step then reaches the end
  // within this call.
  mask->Begin(Mode::Expanding, transitionTime);
}

void SceneTrans::Dress(const Color& color, const std::shared_ptr<Texture>& texture) {
  if (texture) maskMat->SetTexture(kMaskTex, texture);
  if (color.a > 0) maskImg->SetColor(color);
}

/// A transition that was running goes on from its present opening.
void SceneTrans::Begin(Mode mode, float transitionTime) {
  const float before = std::exchange(targetTransitTime, transitionTime);
  // Keeps the share of the way that is done, and turns it round if the direction changes. A
  // closing at 0.2 of 0.5 seconds that becomes an opening of 1 second is first scaled to 0.4 and
  // then set to 0.6. With even eases the opening is 0.6 of its full size before and after. At rest
  // the time is 0, so a new transition begins at its start.
  currentTransitTime = before > 0 ? currentTransitTime * transitionTime / before : 0;
  if (IsRunning() && currentTransitMode != mode) currentTransitTime = transitionTime - currentTransitTime;
  currentTransitMode = mode;
  ++_begun;
  maskImg->Owner()->SetActive(true);
  Step();
}

void SceneTrans::Step() {
  UpdateSize(false);
  if (!IsRunning()) {
    if (HotCode::HasLeft(_game)) Kill();
    return;
  }
  currentTransitTime = std::min(currentTransitTime + Time::Delta(), targetTransitTime);
  // Leaving here also keeps a target time of 0 out of the division below.
  if (currentTransitTime >= targetTransitTime) return Finish();
  const float progress = currentTransitTime / targetTransitTime;
  const float opening = currentTransitMode == Mode::Shrinking ? Eased(options->shrinkEase, 1, 0, progress)
                                                              : Eased(options->expandEase, 0, 1, progress);
  maskMat->SetFloat(kMaskScale, opening * options->initialScale);
}

void SceneTrans::Finish() {
  const bool isCovered = currentTransitMode == Mode::Shrinking;
  maskMat->SetFloat(kMaskScale, isCovered ? 0 : options->initialScale);
  // The mode is reset before the callback, so that a Shrink or Expand in it isn't ignored as a
  // call during a running transition.
  currentTransitMode = Mode::Idle;
  currentTransitTime = 0;

  // The callback may start the next transition, or remove the mask.
  const Ref<SceneTrans> self = this;
  const int32_t begun = _begun;
  // This is a copy, because a Shrink or Expand inside the callback replaces the member while it is
  // being called.
  const Action<> callback = isCovered ? onShrinkComplete : onExpandComplete;
  if (callback && callback.IsAlive()) Guarded(callback);
  // `self` is tested first, since `_begun` can't be read from a mask that is gone. The counter
  // also reveals a transition that was both started and finished inside the callback.
  if (!self || begun != _begun) return;

  if (!isCovered) return Kill();
  if (!autoExpand) return;
  // The time is already 0, so the opening starts from fully closed with the next step. It takes
  // 0.8 of the closing time, for example 0.4 seconds after 0.5.
  currentTransitMode = Mode::Expanding;
  targetTransitTime *= 0.8f;
  if (options->expandScreenPosition) SetCenter(calculatedExpandCenter);
}

void SceneTrans::Kill() {
  if (_instance) Destroy(_instance->Owner());
}

void SceneTrans::SetMaskCenter(const Vector2& screenPosition) {
  if (!IsRuning()) return;
  const bool isShrinking = _instance->currentTransitMode == Mode::Shrinking;
  // Shrink keeps the pointer it is given, so the point is also written into an Options object that
  // the caller still holds.
  auto& options = *_instance->options;
  (isShrinking ? options.shrinkScreenPosition : options.expandScreenPosition) = screenPosition;
  // The size of the canvas need not have changed, so the new centre has to be forced through.
  _instance->UpdateSize(true);
}

void SceneTrans::OnAwake() {
  Owner()->KeepAcrossLoads();
  maskImg = Owner()->GetComponentInChildren<Image>(true);
  maskImg->Owner()->SetActive(false);
  // The mask gets its own copy, so that the scale, centre and texture set later don't alter the
  // material it came with.
  maskMat = std::make_shared<Material>(maskImg->GetMaterial());
  maskImg->SetMaterial(maskMat);
  const Vector2 size = GetTransform().As<UiTransform>()->GetRect().Size();
  const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>();
  const float side = std::max(size.x, size.y) * (canvas ? canvas->ScaleFactor() : 1) + 5;
  maskImg->GetRectangle()->SetSizeDelta({side, side});
}

void SceneTrans::UpdateSize(bool force) {
  const Vector2 size = GetTransform().As<UiTransform>()->GetRect().Size();
  const bool hasChanged = !(size == cachedCanvasSize);
  if (!hasChanged && !force) return;
  if (hasChanged) {
    cachedCanvasSize = size;
    const float side = std::max(size.x, size.y);
    maskImg->GetRectangle()->SetSizeDelta({side, side});
  }
  // Both centres are worked out anew, but only that of the running direction goes to the material.
  // Finish needs the one for opening later.
  const auto update = [&](const std::optional<Vector2>& screen, Vector2& center, Mode mode) {
    if (screen) center = MaskCenterOf(*screen);
    if (currentTransitMode == mode) SetCenter(screen ? center : Vector2{0.5f, 0.5f});
  };
  update(options->shrinkScreenPosition, calculatedShrinkCenter, Mode::Shrinking);
  update(options->expandScreenPosition, calculatedExpandCenter, Mode::Expanding);
}

void SceneTrans::SetCenter(const Vector2& center) { maskMat->SetVector(kMaskCenter, {center.x, center.y, 0, 0}); }

/// Where a point of the screen lies on the mask, from 0 to 1 on both axes.
Vector2 SceneTrans::MaskCenterOf(const Vector2& screen) const {
  const Ref<UiTransform> rectangle = maskImg->GetRectangle();
  const float side = std::max(cachedCanvasSize.x, cachedCanvasSize.y);
  Vector2 local;
  // Written this way round, the test turns away a side that is not a number as well as one of 0.
  if (!(side > 0) || !rectangle->ScreenToLocal(screen, nullptr, local)) return {0.5f, 0.5f};
  // `local` is measured from the pivot. With a side of 1000, a pivot of 0.5 and a local point of
  // (-250, 100), the result is (0.25, 0.6).
  return (local + rectangle->Pivot() * side) / side;
}

}  // namespace Lumora::Nimbra::Interaction
