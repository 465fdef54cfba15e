#pragma once

#include "engine/core/delegate.h"
#include "host/base/json/lm_json_object.h"
#include "host/services/log/log.h"

namespace Vantor {

using RpcParameters = std::shared_ptr<Lumora::Corla::LMJsonList>;
/// Gets the request's "params", or none when there are none, and gives the reply's "result".
using RpcMethod = Engine::Delegate<Engine::Value(const RpcParameters&)>;

/// Answers requests of JSON-RPC.
///
///     RPCParser parser(logger);
///     parser.AddRpcMethod("Negate", [](const RpcParameters& params) { return -params->at(0)->AsInt(); });
///     parser.HandleMessage(R"({"method": "Negate", "params": [5], "id": 1})");  // {"jsonrpc":"2.0","id":1,"result":-5}
class RPCParser {
 public:
  explicit RPCParser(std::shared_ptr<Pivra::Log::ILogger> logger = nullptr) : _logger(std::move(logger)) {}

  void AddRpcMethod(const Engine::Text& name, RpcMethod method);  ///< Replaces an earlier one of this name.
  /// Gives the reply. There is none for a message without a method, and for one that is no request at all.
  Engine::Text HandleMessage(const Engine::Text& json) const;

  // These write in pure ASCII.
  static Engine::Text FormatRequest(const Engine::Text& method, const Engine::Value& id, const Engine::Value& params);
  static Engine::Text FormatResponse(const Engine::Value& id, const Engine::Value& result);
  /// `data` may be none. The message is the error's full text.
  static Engine::Text FormatResponseError(const Engine::Value& id, const Engine::Value& data,
                                          const Engine::ErrorPtr& error);

 private:
  Engine::Text Answer(const Engine::Text& json) const;

  Engine::Dictionary<Engine::Text, RpcMethod> _methods;
  std::shared_ptr<Pivra::Log::ILogger> _logger;
};

}  // namespace Vantor
