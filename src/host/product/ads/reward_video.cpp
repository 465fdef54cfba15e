/*
 * Asks the shell for reward videos and passes its answers to the app. `ShowVideoAD` stores two
 * callbacks and sends the request; the answers arrive in the static message handlers, which hand
 * them to `NativeCallback` on the shared `Ads::RewardVideo()` object. Without a shell, queries
 * give false and requests do nothing.
 */
#include "host/product/ads/reward_video.h"

#include "engine/core/console.h"
#include "engine/native/native.h"
#include "host/product/ads/ads.h"
#include "host/product/native/open_protocol.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

namespace {

// Stands for "closed" among the answers to `NativeCallback`; any other text is taken as the
// verdict on the reward.
constexpr const char* kClosed = "callback";

void Tell(const char* path, const Value& payload = nullptr) {
  if (Native::HasShell()) OpenProtocol::Invoke(path, payload);
}

}  // namespace

bool RewardVideo::IsEnabled() const {
  return Native::HasShell() && OpenProtocol::Ask("business/isInspireOpen").value_or(false);
}
bool RewardVideo::IsVideoADLoaded(const Text& sceneId) const {
  const Text id = sceneId == nullptr ? "" : sceneId;
  return Native::HasShell() &&
         OpenProtocol::Ask("business/isPlayInspireVideo", Dictionary<Text, Value>{{"sceneid", id}}).value_or(false);
}

void RewardVideo::ShowVideoAD(const Text&, const Action<bool>& rewardCallback, const Action<>& onCloseCallback,
                              bool openNetworkValidation, bool openTrafficValidation) {
  if (!Native::HasShell()) return;
  // Both are stored before the request goes out, so that an answer that comes at once finds them.
  _rewardCallback = rewardCallback;
  _closeCallback = onCloseCallback;
  Tell("business/showInspireVideo", Dictionary<Text, Value>{{"isOpenNetworkValidation", openNetworkValidation},
                                                            {"isOpenTrafficValidation", openTrafficValidation}});
}
void RewardVideo::ReportAdAllow(const Text&) { Tell("business/allowInspireVideo"); }
void RewardVideo::ReportAdRejected(const Text&) { Tell("business/rejectedInspireVideo"); }

void RewardVideo::NativeCallback(const Text& answer) {
  Console::Info("激励视频回调：" + answer);
  // A callback may ask for the next video, so each is forgotten first.
  if (answer == kClosed) {
    if (const auto callback = std::exchange(_closeCallback, nullptr)) callback();
  } else {
    // Only "1" grants the reward; any other answer gives false. The close callback stays stored,
    // because closing is reported by a message of its own.
    if (const auto callback = std::exchange(_rewardCallback, nullptr)) callback(answer == "1");
  }
}
void RewardVideo::REWARD_INCENTIVE_VIDEO_BACK(const Text& answer) { Ads::RewardVideo()->NativeCallback(answer); }
void RewardVideo::REWARD_CALLBACK_CLOSE_NAME(const Text&) { Ads::RewardVideo()->NativeCallback(kClosed); }

}  // namespace Lumora::Nimbra::Product
