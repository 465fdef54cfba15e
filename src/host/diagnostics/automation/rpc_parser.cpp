/*
 * Turns the text of a JSON-RPC request into a call of a registered method and its outcome into the
 * text of a reply. `HandleMessage` wraps `Answer`, which sorts errors into two kinds: a malformed
 * message is logged and gets no reply, while a failure to find or run the method is sent back
 * under the request's id. The `Format` methods build the JSON objects for both directions.
 */
#include "host/diagnostics/automation/rpc_parser.h"

#include "engine/files/io_exception.h"
#include "host/base/json/lm_json.h"

namespace Vantor {

using namespace Engine;
using namespace Lumora::Corla;

namespace {

using Members = Dictionary<Text, Value>;

Value ObjectOf(Members members) { return std::make_shared<Members>(std::move(members)); }

}  // namespace

void RPCParser::AddRpcMethod(const Text& name, RpcMethod method) { _methods.Set(name, std::move(method)); }

Text RPCParser::HandleMessage(const Text& json) const {
  try {
    return Answer(json);
  } catch (...) {
    if (_logger) _logger->Exception(CurrentError());
    return nullptr;
  }
}

Text RPCParser::Answer(const Text& json) const {
  const LMJsonObjectPtr message = LMJson::Deserialize(json);
  const auto members = message ? message->AsDictionary() : nullptr;
  if (!members) throw InvalidDataException("The message is no JSON object.");
  const LMJsonObjectPtr method = members->Get("method"), params = members->Get("params"), id = members->Get("id");
  // This comes before the check of the params, so a message without a method is passed over
  // quietly, whatever else it holds.
  if (!method) {
    if (_logger) _logger->Info("[Vantor] Ignore message without method");
    return nullptr;
  }
  const RpcParameters list = params ? params->AsList() : nullptr;
  if (params && !list) throw InvalidDataException("The message's params are no array.");
  // From here on the id is known, so an error can be answered. Those thrown above go to
  // `HandleMessage`.
  try {
    const RpcMethod* known = _methods.Find(method->AsString());
    if (!known) throw KeyNotFoundException(fmt::format("There is no method '{}'.", method->AsString()));
    return FormatResponse(id, (*known)(list));
  } catch (...) {
    const ErrorPtr error = CurrentError();
    if (_logger) _logger->Info(error);
    return FormatResponseError(id, nullptr, error);
  }
}

Text RPCParser::FormatRequest(const Text& method, const Value& id, const Value& params) {
  return LMJson::Serialize(ObjectOf({{"jsonrpc", "2.0"}, {"method", method}, {"id", id}, {"params", params}}));
}

Text RPCParser::FormatResponse(const Value& id, const Value& result) {
  return LMJson::Serialize(ObjectOf({{"jsonrpc", "2.0"}, {"id", id}, {"result", result}}));
}

Text RPCParser::FormatResponseError(const Value& id, const Value& data, const ErrorPtr& error) {
  // The code is 1 for every error; only the message tells them apart.
  Members details{{"code", 1}, {"message", error->ToText()}};
  if (data) details.Set("data", data);
  return LMJson::Serialize(ObjectOf({{"jsonrpc", "2.0"}, {"id", id}, {"error", ObjectOf(std::move(details))}}));
}

}  // namespace Vantor
