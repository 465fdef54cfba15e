#include "host/product/server/shell_bridge.h"

#include "host/product/native/open_protocol.h"
#include "host/product/server/lm_server_data_request.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

void ShellBridge::Get(ServerRequest request, const Pivra::Request::Pairs& queryString) {
  LMServerDataRequest::Get(request.baseUrl, request.apiUrl, request.onSuccess, request.onFailed, request.headers,
                           queryString, request.timeout, request.token);
}
void ShellBridge::Post(ServerRequest request, const Text& json) {
  LMServerDataRequest::Post(request.baseUrl, request.apiUrl, json, request.onSuccess, request.onFailed, request.headers,
                            request.timeout, request.token);
}
Pivra::Request::ProtocolReply ShellBridge::OpenProtocol(const Text& path, const Value& keyValueObject) {
  return Product::OpenProtocol::Invoke(path, keyValueObject);
}

}  // namespace Lumora::Nimbra::Product
