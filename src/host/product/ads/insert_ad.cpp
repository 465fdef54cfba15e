/*
 * Shows the full-screen ad over one of two routes. On Android in the foreign channel,
 * `InsertAD::Show` sends the shell a protocol message with the loading flag; otherwise it falls
 * back to `ShowOld`, whose native call takes no flag. `ShowAsync` waits first and then takes the
 * same path through the shared instance.
 */
#include "host/product/ads/insert_ad.h"

#include "host/base/jobs/background_jobs.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/native/open_protocol.h"
#include "host/product/sys/channel.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;
using Pivra::Sys;

namespace {

Task<> ShowLater(bool withLoading, CancelToken token, float waitTime) {
  // If the token fires during the wait, this throws and the ad isn't shown.
  co_await Corla::BackgroundJobs::Wait(waitTime, 0, token)->Task();
  InsertAD::Instance()->Show(withLoading);
}

}  // namespace

const std::shared_ptr<InsertAD>& InsertAD::Instance() {
  static const auto instance = std::make_shared<InsertAD>();
  return instance;
}
const std::shared_ptr<NativeAD>& NativeAD::Instance() {
  static const auto instance = std::make_shared<NativeAD>();
  return instance;
}

// Having no answer counts as having no ad.
bool InsertAD::IsAbleToShow() const { return OpenProtocol::Ask("ad/isInterstitialLoad").value_or(false); }

void InsertAD::Show(bool withLoading) {
  const auto info = Sys::Info();
  if (!info || !info->IsAndroidPlatform() || !IsOnChannel(&Sys::IChannelInfo::IsForeignChannel)) return ShowOld();
  OpenProtocol::Invoke("ad/showInterstitial", Dictionary<Text, Value>{{"isLoading", withLoading}});
  Log::Info("InsertAD.ShowWithLoading");
}
void InsertAD::ShowOld() {
  LegacyFunctions::ShowOlderAgeNative();
  Log::Info("InsertAD.Show");
}
void InsertAD::ShowAsync(bool withLoading, CancelToken token, float waitTime) {
  // A negative time becomes 0, which means no limit, not an immediate show.
  Forget(ShowLater(withLoading, std::move(token), std::max(0.f, waitTime)));
}

}  // namespace Lumora::Nimbra::Product
