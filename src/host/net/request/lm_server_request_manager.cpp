/*
 * Passes JSON requests to the native bridge and turns its callbacks into responses. Describe
 * splits the address, AttachResponse ties a new response to the request's callbacks, and StartGet
 * and StartPost hand the request to the bridge. The plain methods return the response while it may
 * still be open, and the asynchronous ones wait for it. Unusable arguments throw before the bridge
 * gets the request, whereas a failure that the bridge tells ends up in the response.
 */
#include "host/net/request/lm_server_request_manager.h"

#include "host/base/time/timeout.h"
#include "host/net/request/native_bridge.h"
#include "host/net/request/query_string.h"

namespace Pivra::Impl::Request::Default {

using namespace Engine;
using namespace Lumora::Corla;
using Pairs = Request::Pairs;
using ServerRequest = INativeBridge::ServerRequest;

namespace {

ServerRequest Describe(const Text& url, const Pairs& queryInUrl, const Pairs& header, float timeout,
                       const CancelToken& token) {
  if (url.IsEmpty()) throw ArgumentNullException("url");
  ServerRequest request{.headers = header, .timeout = timeout, .token = Timeout::TokenOr(token, timeout)};
  const Text address = WithQuery(url, queryInUrl);
  // Splits behind the last slash, which stays with the base: "host/api/user" gives "host/api/" and
  // "user". A query added by WithQuery is part of the address by now.
  const size_t slash = address.View().rfind('/');
  // Both halves are needed: "user" has no slash, and "/user" has nothing in front of its only one.
  if (slash == 0 || slash == std::string_view::npos) throw FormatException("url格式不正确");
  request.baseUrl = address.View().substr(0, slash + 1);
  request.apiUrl = address.View().substr(slash + 1);
  return request;
}

// No body becomes an empty text. The content is read as a text and not serialized here, in
// contrast to HttpRequestManager.
Text JsonOf(const Request::RequestBodyPtr& body) {
  if (!body) return "";
  if (body->Type() != Request::RequestBody::BodyType::Json) throw FormatException("RequestBody必须为Json内容");
  return body->Content().As<Text>();
}

/// The response that the request's callbacks finish.
Request::IJsonResponsePtr AttachResponse(ServerRequest& request) {
  // Both callbacks hold the response, so it lives until the bridge lets go of them, even if the
  // caller has dropped it.
  auto response = std::make_shared<JsonResponse>();
  request.onSuccess = [response](const LMJsonObjectPtr& data) {
    response->Finish({.result = std::make_shared<LMJsonObject>(Value(data))});
  };
  request.onFailed = [response](const LMServerRequestFailInfo& failure) {
    response->Finish({.code = failure.status, .error = LMServerRequestException(failure.info).Share()});
  };
  return response;
}

Request::IJsonResponsePtr StartGet(const Text& url, const Pairs& query, const Pairs& header, float timeout,
                                   const CancelToken& token) {
  // The query goes to the bridge as an argument of its own, so Describe gets none; otherwise it
  // would be sent twice.
  ServerRequest request = Describe(url, nullptr, header, timeout, token);
  // Has to happen before the request is moved away, since the callbacks travel inside it.
  auto response = AttachResponse(request);
  INativeBridge::Current()->Get(std::move(request), query);
  return response;
}

Request::IJsonResponsePtr StartPost(const Text& url, const Pairs& query, const Request::RequestBodyPtr& body,
                                    const Pairs& header, float timeout, const CancelToken& token) {
  // Here the query becomes part of the address, because the bridge's Post takes the body as its
  // second argument.
  ServerRequest request = Describe(url, query, header, timeout, token);
  auto response = AttachResponse(request);
  INativeBridge::Current()->Post(std::move(request), JsonOf(body));
  return response;
}

}  // namespace

Request::IJsonResponsePtr LMServerRequestManager::Post(const Text& url, const Pairs& queryString,
                                                       const Request::RequestBodyPtr& requestBody, const Pairs& header,
                                                       float timeout) {
  // The empty token means that the caller can't cancel this form; the timeout still applies.
  return StartPost(url, queryString, requestBody, header, timeout, {});
}

Request::IJsonResponsePtr LMServerRequestManager::Get(const Text& url, const Pairs& queryString, const Pairs& header,
                                                      float timeout) {
  return StartGet(url, queryString, header, timeout, {});
}

Task<Request::IJsonResponsePtr> LMServerRequestManager::PostAsync(
    Text url, Pairs queryString, Request::RequestBodyPtr requestBody, Pairs header, float timeout, CancelToken token) {
  // Runs inside the coroutine, so what it throws fails the task instead of leaving the call
  // itself.
  auto response = StartPost(url, queryString, requestBody, header, timeout, token);
  // Goes on when one of the callbacks has finished the response. A failure is read from the
  // response afterwards.
  co_await response;
  co_return response;
}

Task<Request::IJsonResponsePtr> LMServerRequestManager::GetAsync(Text url, Pairs queryString, Pairs header,
                                                                 float timeout, CancelToken token) {
  auto response = StartGet(url, queryString, header, timeout, token);
  co_await response;
  co_return response;
}

}  // namespace Pivra::Impl::Request::Default
