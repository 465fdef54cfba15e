/*
 * Keeps the process's single bridge to the native shell and, while none is installed, hands out
 * one that refuses each request, so callers can use what `Current` gives without a check.
 */
#include "host/net/request/native_bridge.h"

namespace Pivra::Impl::Request {

using namespace Engine;
namespace {

class NoShell : public INativeBridge {
 public:
  void Get(ServerRequest request, const Request::Pairs&) override { Refuse(request); }
  void Post(ServerRequest request, const Text&) override { Refuse(request); }
  Request::ProtocolReply OpenProtocol(const Text&, const Value&) override { return {}; }

 private:
  static void Refuse(const ServerRequest& request) { request.onFailed({999, "应用层访问错误！"}); }
};

std::shared_ptr<INativeBridge>& Installed() {
  // Allocated and never deleted, so that static objects can still ask for the bridge in their
  // destructors at exit.
  static auto& bridge = *new std::shared_ptr<INativeBridge>();
  return bridge;
}

}  // namespace

void INativeBridge::Install(std::shared_ptr<INativeBridge> bridge) { Installed() = std::move(bridge); }

std::shared_ptr<INativeBridge> INativeBridge::Current() {
  return Installed() ? Installed() : std::make_shared<NoShell>();
}

}  // namespace Pivra::Impl::Request
