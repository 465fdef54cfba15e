#pragma once

#include "host/services/request/request.h"

namespace Pivra::Impl::Request {

struct LMServerRequestFailInfo {
  REFLECT(struct, name("Lumora.Nimbra.Product.LMServerRequestFailInfo"))
  /// The server's own code; 400 when that can't be read; 990 after the deadline; 991 for an answer after the token has
  /// fired; 999 when the shell refuses the request, or answers without a status.
  int32_t status = 0;
  Engine::Text info;
};

/// What requests need of the native shell, which reaches the maker's servers with its own headers and signatures. The
/// product layer installs it; until then everything is refused. It is called on any thread.
///
///     INativeBridge::Install(std::make_shared<ShellBridge>());
class INativeBridge {
 public:
  struct ServerRequest {
    Engine::Text baseUrl;  ///< Ends with "/". The address is this and the path, joined as they are.
    Engine::Text apiUrl;
    ::Pivra::Request::Pairs headers;  ///< May be none.
    float timeout = 0;                ///< In seconds from now.
    /// It doesn't end the request. It is looked at when the answer arrives: if it has fired by then, that is a failure.
    Engine::CancelToken token;
    // One of these is called once, on the main thread. When the shell refuses the request, that happens inside the call
    // that starts it.
    Engine::Action<Lumora::Corla::LMJsonObjectPtr> onSuccess;  ///< With the answer's "data".
    Engine::Action<LMServerRequestFailInfo> onFailed;
  };

  static void Install(std::shared_ptr<INativeBridge> bridge);  ///< None takes it away again.
  static std::shared_ptr<INativeBridge> Current();             ///< Never none.

  virtual ~INativeBridge() = default;
  virtual void Get(ServerRequest request, const ::Pivra::Request::Pairs& queryString) = 0;
  virtual void Post(ServerRequest request, const Engine::Text& json) = 0;
  virtual ::Pivra::Request::ProtocolReply OpenProtocol(const Engine::Text& path,
                                                       const Engine::Value& keyValueObject) = 0;
};

}  // namespace Pivra::Impl::Request
