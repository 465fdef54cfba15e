/*
 * Decides by the channel which screens for parents apply, and opens them through requests to the
 * native shell. The results of the requests that show a screen are dropped, so a reply that
 * reports failure goes unnoticed by the caller.
 */
#include "host/product/parent/game_center.h"

#include "host/product/native/open_protocol.h"
#include "host/product/sys/channel.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;
using Pivra::Sys;
using Channel = Sys::IChannelInfo;

namespace {

bool IsOversea() { return IsOnChannel(&Channel::IsForeignChannel) || IsOnChannel(&Channel::IsMainlandChannelOversea); }

}  // namespace

bool GameCenter::CommonNeedShowParentCenter() { return !IsOversea(); }
void GameCenter::ShowParentCenter() {
  Log::Info("家长中心展示");
  OpenProtocol::Invoke("business/showParentCenter", nullptr);
}

void GameCenter::ShowPrivacyAgreement() {
  if (IsOversea()) {
    OpenProtocol::Invoke("account/showOverseaAgreement", nullptr);
    return;
  }
  const auto info = Sys::Info();
  // Missing system information counts as not vertical.
  OpenProtocol::Invoke(
      "account/showPrivacyAgreement", Dictionary<Text, Value>{{"isVertical", info && info->IsPortrait()}});
}

// A failed request, or one without data, counts as not logged in.
bool GameCenter::IsLogin() { return OpenProtocol::Ask("account/isLogin").value_or(false); }
bool GameCenter::CanShowMv() { return IsOnChannel(&Channel::IsMainlandChannel); }
void GameCenter::GoPlayMv() { Pivra::Request::OpenProtocol("video/playMv"); }

}  // namespace Lumora::Nimbra::Product
