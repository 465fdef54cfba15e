#pragma once

#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

/// Where the app was distributed; an ordinary channel while `Sys` is missing.
inline bool IsOnChannel(bool (Pivra::Sys::IChannelInfo::*question)() const) {
  const auto info = Pivra::Sys::Info();
  const auto channel = info ? info->ChannelInfo() : nullptr;
  return channel && (*channel.*question)();
}

}  // namespace Lumora::Nimbra::Product
