#include "host/product/ads/banner_ad.h"

#include "engine/core/console.h"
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
Task<> BannerAD::ShowThenTell(Action<bool> onShown, ADPosition position) {
  co_await Show(position, true);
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
  if (IsShown) Forget(Show(lastPosition, false));
  else Hide(false);
}

void BannerAD::ShowPlacholder() {
  if (!ShowsPlaceholders()) return;
  if (!_canvas) InitCanvas();
  if (_canvas) _canvas->SetActive(true);
}
void BannerAD::HidePlacholder() {
  if (_canvas && ShowsPlaceholders()) _canvas->SetActive(false);
}
void BannerAD::InitCanvas() {
  if (ShowsPlaceholders() && MakeCanvas) _canvas = MakeCanvas();
}

}  // namespace Lumora::Nimbra::Product
