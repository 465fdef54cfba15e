#include "host/product/sys/basic_channel_info.h"

#include "host/product/native/open_protocol.h"
#include "host/product/sys/application_metadata.h"

namespace Pivra::Impl::Sys::Info {

using namespace Engine;
using Lumora::Nimbra::Product::OpenProtocol;

namespace {

std::optional<bool> IsPublishedOversea() { return OpenProtocol::Ask("business/isDomesticChannelInternationalApp"); }

bool SpeaksChinese() {
  const auto info = ::Pivra::Sys::Info();
  return info && info->Language() == "zh";
}

}  // namespace

bool BasicChannelInfo::IsMainlandChannel() const {
  if (IsForeignChannel()) return false;
  const auto isOversea = IsPublishedOversea();
  return isOversea ? !*isOversea : SpeaksChinese();
}

bool BasicChannelInfo::IsMainlandChannelOversea() const {
  if (IsForeignChannel()) return false;
  const auto isOversea = IsPublishedOversea();
  return isOversea ? *isOversea : !SpeaksChinese();
}

bool BasicChannelInfo::IsForeignChannel() const {
  if (IsAndroidFirstInternationalApp) {
    const auto isInternational = OpenProtocol::Ask("base/isInternationalApp");
    IsAndroidInternationalApp =
        isInternational ? *isInternational : ApplicationMetadata::GetBoolean("IS_GOOGLE", false);
    IsAndroidFirstInternationalApp = false;
  }
  return IsAndroidInternationalApp;
}

}  // namespace Pivra::Impl::Sys::Info
