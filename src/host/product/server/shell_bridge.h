#pragma once

#include "host/net/request/native_bridge.h"

namespace Lumora::Nimbra::Product {

/// Has the native shell carry the requests of the `Request` service.
class ShellBridge : public Pivra::Impl::Request::INativeBridge {
 public:
  void Get(ServerRequest request, const Pivra::Request::Pairs& queryString) override;
  void Post(ServerRequest request, const Engine::Text& json) override;
  Pivra::Request::ProtocolReply OpenProtocol(const Engine::Text& path, const Engine::Value& keyValueObject) override;
};

}  // namespace Lumora::Nimbra::Product
