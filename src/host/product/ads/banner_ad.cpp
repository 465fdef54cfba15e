/*
 * Shows and hides the shell's banner, along with a placeholder strip in debug and release-debug
 * builds. The public ways to show lead to `Show(position, changeFlag)`, which waits for a spare
 * moment, records what is wanted, and calls the shell only if the banner isn't suppressed.
 * `_pendingShow` ties the calls together: a later show or hide terminates it, and the waiting one
 * gives up. Ending the suppression replays the recorded wish.
 */
#include "host/product/ads/banner_ad.h"

#include "engine/core/console.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "host/base/global/global_token.h"
#include "host/base/jobs/background_jobs.h"
#include "host/product/native/legacy_functions.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using namespace Corla;

namespace {

constexpr float kLongestWait = 1.5f;

bool ShowsPlaceholders() {
  const auto info = Pivra::Sys::Info();
  return info && (info->IsDebugBuild() || info->IsReleaseDebug());
}

}  // namespace

void BannerAD::Show(ADPosition position) { Forget(Show(position, true)); }
Task<> BannerAD::ShowAsync(ADPosition position) { return Show(position, true); }
void BannerAD::ShowCallback(const Action<bool>& onShown, ADPosition position) {
  Forget(ShowThenTell(onShown, position));
}
// `onShown` is taken by value, because the caller's reference may be gone when the wait ends.
Task<> BannerAD::ShowThenTell(Action<bool> onShown, ADPosition position) {
  co_await Show(position, true);
  // A cancelled show returns normally too, so this gives the current wish, not proof that the
  // banner is visible. While suppressed, for example, the callback gets true.
  if (onShown) onShown(IsShown);
}

Task<> BannerAD::Show(ADPosition position, bool changeFlag) {
  Console::Info("[BannerAD]:Show Start");
  Terminate(_pendingShow);
  _pendingShow = GlobalToken::CreateSource();
  try {
    co_await BackgroundJobs::Wait(kLongestWait, 0, _pendingShow.Token())->Task();
  } catch (const OperationCanceledException&) {
    Console::Info("[BannerAD]:Show Canceled");
    co_return;
  }
  // Recorded before the check for suppression, because `SuppressADFromShowing(false)` later shows
  // the banner from these values.
  lastPosition = position;
  if (changeFlag) IsShown = true;
  if (IsSuppressed) {
    Console::Info("[BannerAD]:Show Suppressed");
    co_return;
  }
  ShowPlacholder();
  LegacyFunctions::ShowAdView(static_cast<int32_t>(position));
  Console::Info("[BannerAD]:Show Success");
}

void BannerAD::Hide(bool changeFlag) {
  // Without this, a show that still waits would bring the banner up after it was hidden.
  Terminate(_pendingShow);
  HidePlacholder();
  LegacyFunctions::HideAdView();
  Console::Info("[BannerAD]:Hidden");
  if (changeFlag) IsShown = false;
}

void BannerAD::SuppressADFromShowing(bool enable) {
  IsSuppressed = enable;
  if (enable) return;
  Console::Info("[BannerAD]:Releasing suppress");
  // Both calls pass false, since they carry out the wish in `IsShown` and don't make a new one.
  // The show waits for a spare moment again.
  if (IsShown) Forget(Show(lastPosition, false));
  else Hide(false);
}

void BannerAD::ShowPlacholder() {
  if (!ShowsPlaceholders()) return;
  if (!_canvas) InitCanvas();
  _canvas->SetActive(true);
}
void BannerAD::HidePlacholder() {
  if (_canvas && ShowsPlaceholders()) _canvas->SetActive(false);
}
void BannerAD::InitCanvas() {
  if (!ShowsPlaceholders()) return;
  _canvas = SceneObject::Create("__Bannder_AD_Placholder__");
  _canvas->KeepAcrossLoads();
  _canvas->AddComponent<Canvas>()->sortingOrder = 960;
  const auto scaler = _canvas->AddComponent<CanvasScaler>();
  scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
  scaler->referenceResolution = {1920, 1080};
  scaler->match = 1;

  const Ref<SceneObject> strip = SceneObject::Create("Image");
  const Ref<UiTransform> place = strip->AddComponent<Image>()->GetRectangle();
  strip->SetParent(_canvas, false);
  // Anchors and pivot all lie in the middle of the top edge, so the zero position puts the strip
  // flush against the top of the screen.
  place->SetAnchors({0.5f, 1}, {0.5f, 1});
  place->SetPivot({0.5f, 1});
  place->SetAnchoredPosition({});
  place->SetSizeDelta({800, 125});

  const Ref<SceneObject> words = SceneObject::Create("Text");
  const auto label = words->AddComponent<Label>();
  words->SetParent(strip, false);
  // The anchors span the whole strip, so a zero size delta makes the label exactly as large as its
  // parent.
  label->GetRectangle()->SetAnchors({0, 0}, {1, 1});
  label->GetRectangle()->SetSizeDelta({});
  label->SetText("【假  广  告】【假  广  告】");
  label->SetStyle(FontStyle::Bold);
  label->SetAlignment(TextAnchor::MiddleCenter);
  label->SetFontSize(40);
  label->SetColor({0, 0, 0, 1});
  label->SetHorizontalOverflow(HorizontalOverflow::Overflow);
  label->SetVerticalOverflow(VerticalOverflow::Overflow);
}

}  // namespace Lumora::Nimbra::Product
