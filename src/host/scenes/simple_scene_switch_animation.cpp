/*
 * Covers the screen with a white image that fades in before the loading scene and out after the
 * target is ready. Both phases share the overlay and its image, so the end phase has nothing to do
 * unless the first one has built them.
 */
#include "host/scenes/simple_scene_switch_animation.h"

#include "engine/scene/frame.h"
#include "engine/ui/graphic.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;

namespace {

/// Real time, since a paused game stops the other one. The object may go at any moment.
Task<> Fade(Ref<Image> image, float seconds, float from, float to) {
  float timeLeft = seconds;
  do {
    co_await Delay(0.001);
    timeLeft -= Time::UnscaledDelta();
    if (!image) co_return;
    Color color = image->GetColor();
    // Linear in the time left: from 0 to 1 in 0.25 s, with 0.1 s left, gives 1 - 0.4 = 0.6.
    color.a = to + (from - to) * timeLeft / seconds;
    image->SetColor(color);
  } while (timeLeft > 0);
}

Task<> FadeOut(Ref<SceneObject> overlay, Ref<Image> image) {
  // Starts from the present alpha, as a disposed switch can end before the image is fully white.
  co_await Fade(image, 0.15f, image->GetColor().a, 0);
  Destroy(overlay);
}

}  // namespace

Task<> SimpleSceneSwitchAnimation::CurrentToLoadingPhase() {
  _overlayGo = SceneObject::Create("SceneSwitchOverlay");
  // Otherwise loading the next scene in `Single` mode would destroy the overlay.
  _overlayGo->KeepAcrossLoads();
  const Ref<Canvas> canvas = _overlayGo->AddComponent<Canvas>();
  canvas->SetMode(CanvasMode::Overlay);
  canvas->sortingOrder = 900;

  _image = SceneObject::Create("Image")->AddComponent<Image>();
  _image->SetColor({1, 1, 1, 0});
  const Ref<UiTransform> rectangle = _image->GetRectangle();
  rectangle->SetAnchors({0, 0}, {1, 1});
  rectangle->SetAnchoredPosition({0, 0});
  rectangle->SetSizeDelta({0, 0});
  _image->Owner()->SetParent(_overlayGo, false);
  return Fade(_image, 0.25f, 0, 1);
}

Task<> SimpleSceneSwitchAnimation::TargetPhaseComplete() {
  return _overlayGo && _image ? FadeOut(_overlayGo, _image) : Task<>::Completed();
}

}  // namespace Pivra::Impl::Scene::Nimbra
