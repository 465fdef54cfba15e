#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

/// A video that the user may watch for a reward inside the app.
///
///     Ads::RewardVideo()->ShowVideoAD("painter", [](bool granted) { ... }, &GoOn, true, true);
///
/// Each callback is called at most once. Showing another video replaces both callbacks.
class RewardVideo {
  REFLECT()
 public:
  bool IsEnabled() const;
  bool IsVideoADLoaded(const Engine::Text& sceneId) const;
  void ShowVideoAD(const Engine::Text& sceneId, const Engine::Action<bool>& rewardCallback,
                   const Engine::Action<>& onCloseCallback, bool openNetworkValidation, bool openTrafficValidation);
  void ReportAdAllow(const Engine::Text& sceneId);
  void ReportAdRejected(const Engine::Text& sceneId);

  void NativeCallback(const Engine::Text& answer);
  MARK(HandleNativeMessage("REWARD_INCENTIVE_VIDEO_BACK"))
  static void REWARD_INCENTIVE_VIDEO_BACK(const Engine::Text& answer);
  MARK(HandleNativeMessage("REWARD_CALLBACK_CLOSE_NAME"))
  static void REWARD_CALLBACK_CLOSE_NAME(const Engine::Text& data);

 private:
  Engine::Action<bool> _rewardCallback;
  Engine::Action<> _closeCallback;
};

}  // namespace Lumora::Nimbra::Product
