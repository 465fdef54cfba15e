#pragma once

#include "host/services/sys/sys.h"

namespace Pivra::Impl::Sys::Info {

/// Where the app was distributed, as the native shell says.
class BasicChannelInfo : public ::Pivra::Sys::IChannelInfo {
  REFLECT()
 public:
  explicit BasicChannelInfo(Engine::Text ch) : _ch(std::move(ch)) {}

  // The shell is asked each time, and the language decides when it doesn't know.
  bool IsMainlandChannel() const override;
  bool IsMainlandChannelOversea() const override;
  bool IsForeignChannel() const override;  ///< Whether the app is published abroad. The shell is asked only once.
  bool IsPureMainlandChannel() const override { return IsMainlandChannel(); }

 private:
  mutable bool IsAndroidFirstInternationalApp = true;  // until the shell has been asked
  mutable bool IsAndroidInternationalApp = false;
  Engine::Text _ch;
};

}  // namespace Pivra::Impl::Sys::Info
