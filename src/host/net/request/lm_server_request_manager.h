#pragma once

#include "host/net/request/response.h"

namespace Pivra::Impl::Request::Default {

/// A failure that the native shell or the maker's server has told, in their words.
class LMServerRequestException : public Engine::ErrorOf<LMServerRequestException, Engine::Exception> {
  REFLECT()
 public:
  explicit LMServerRequestException(Engine::Text message) : ErrorOf(std::move(message)) {}
};

/// Requests to the maker's servers. It opens no connection: `INativeBridge` carries them, and decides when they have
/// timed out.
///
///     auto entry = co_await manager->PostAsync(url, nullptr, Request::RequestBody::Json(query), nullptr, 10);
///     if (!entry->Exception()) Use(entry->Result());
///
/// Throws `ArgumentNullException` without an address, and `FormatException` for one without a path and for a body that
/// isn't JSON; the asynchronous forms fail their task with it.
class LMServerRequestManager : public Request::ILMServerRequestManager {
  REFLECT()
 public:
  Request::IJsonResponsePtr Post(const Engine::Text& url, const Request::Pairs& queryString,
                                 const Request::RequestBodyPtr& requestBody, const Request::Pairs& header,
                                 float timeout) override;
  Request::IJsonResponsePtr Get(const Engine::Text& url, const Request::Pairs& queryString,
                                const Request::Pairs& header, float timeout) override;
  Engine::Task<Request::IJsonResponsePtr> PostAsync(Engine::Text url, Request::Pairs queryString,
                                                    Request::RequestBodyPtr requestBody, Request::Pairs header,
                                                    float timeout, Engine::CancelToken token = {}) override;
  Engine::Task<Request::IJsonResponsePtr> GetAsync(Engine::Text url, Request::Pairs queryString, Request::Pairs header,
                                                   float timeout, Engine::CancelToken token = {}) override;
};

}  // namespace Pivra::Impl::Request::Default
