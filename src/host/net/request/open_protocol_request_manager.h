#pragma once

#include "host/net/request/native_bridge.h"

namespace Pivra::Impl::Request::Default {

/// Asks the native shell itself, and has its answer at once.
///
///     auto [success, country] = manager->Invoke("base/getCountry", nullptr);
class OpenProtocolRequestManager : public ::Pivra::Request::IOpenProtocolRequestManager {
  REFLECT()
 public:
  ::Pivra::Request::ProtocolReply Invoke(const Engine::Text& protocol, const Engine::Value& keyValueObject) override {
    return INativeBridge::Current()->OpenProtocol(protocol, keyValueObject);
  }
};

}  // namespace Pivra::Impl::Request::Default
