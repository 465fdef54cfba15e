#pragma once

#include "engine/web/http_client.h"
#include "host/net/request/response.h"

namespace Pivra::Impl::Request::Default {

/// Plain HTTP with a text for an answer.
///
///     auto page = co_await manager->GetAsync(url, nullptr, nullptr, 10);
///     if (page->Exception()) Log::Warning(page->Code());
///
/// `Get` and `Post` give their response at once and complete it on a worker, without the main loop. The asynchronous
/// forms give it when it is finished, on the main thread if they were called there.
///
/// The code is the HTTP status; for one that is no success, the body is the error's message. A header or an address
/// that can't be sent is thrown, or fails the task; a body that can't is a response with `kGivenUp`.
class HttpRequestManager : public Request::IHttpRequestManager {
  REFLECT()
 public:
  Engine::Task<Request::ITextResponsePtr> PostAsync(Engine::Text url, Request::Pairs queryString,
                                                    Request::RequestBodyPtr requestBody, Request::Pairs header,
                                                    float timeout, Engine::CancelToken token = {}) override;
  Engine::Task<Request::ITextResponsePtr> GetAsync(Engine::Text url, Request::Pairs queryString, Request::Pairs header,
                                                   float timeout, Engine::CancelToken token = {}) override;
  Request::ITextResponsePtr Post(const Engine::Text& url, const Request::Pairs& queryString,
                                 const Request::RequestBodyPtr& requestBody, const Request::Pairs& header,
                                 float timeout) override;
  Request::ITextResponsePtr Get(const Engine::Text& url, const Request::Pairs& queryString,
                                const Request::Pairs& header, float timeout) override;

 private:
  HIDDEN Engine::HttpClientFactory _httpFactory;
};

}  // namespace Pivra::Impl::Request::Default
