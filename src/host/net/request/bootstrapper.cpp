/*
 * Creates one instance of each of the three request managers and hands it to Request::SetInstance;
 * Execute keeps none of them itself.
 */
#include "host/net/request/bootstrapper.h"

#include "host/net/request/http_request_manager.h"
#include "host/net/request/lm_server_request_manager.h"
#include "host/net/request/open_protocol_request_manager.h"

namespace Pivra::Impl::Request {

void Bootstrapper::Execute() {
  Request::SetInstance(std::make_shared<Default::HttpRequestManager>());
  Request::SetInstance(std::make_shared<Default::LMServerRequestManager>());
  Request::SetInstance(std::make_shared<Default::OpenProtocolRequestManager>());
}

}  // namespace Pivra::Impl::Request
