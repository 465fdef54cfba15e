/*
 * Sends requests over HTTP and turns the way they end into a finished TextResponse. The public
 * methods pack their arguments into a Call, Start builds and sends the request, and Receive waits
 * for its end and reads the outcome on a worker. Send returns the response at once and leaves the
 * rest to a detached task, while SendAsync returns it when it is finished. Refusals by the server,
 * cancellations and failed transfers become codes in the response.
 */
#include "host/net/request/http_request_manager.h"

#include "engine/tasks/workers.h"
#include "engine/web/url.h"
#include "host/base/json/lm_json.h"
#include "host/base/time/timeout.h"
#include "host/net/request/query_string.h"

namespace Pivra::Impl::Request::Default {

using namespace Engine;
using namespace Lumora::Corla;
using Pairs = Request::Pairs;
using Outcome = TextResponse::Outcome;

namespace {

/// What a caller has asked for.
struct Call {
  HttpMethod method;
  Text url;
  Pairs query;
  Request::RequestBodyPtr body;
  Pairs header;
};

// Start calls this outside its try block, so a bad address or header reaches the caller as an
// exception, unlike a bad body.
HttpRequest HeadOf(const Call& call) {
  HttpRequest request(call.method, WithQuery(call.url, call.query));
  if (call.header) {
    for (const auto& [name, value] : *call.header) request.AddHeader(name, value);
  }
  if (Url::HostOf(request.url) == nullptr) throw FormatException(fmt::format("Not a URL: {}", call.url));
  return request;
}

// A missing value and one of the wrong type fail alike, before anything is sent.
template <class T>
T Required(const Value& content) {
  if (!content || !content.Is<T>()) throw ArgumentNullException("content");
  return content.As<T>();
}

HttpContent ContentOf(const Request::RequestBody& body) {
  using enum Request::RequestBody::BodyType;
  const Value& content = body.Content();
  switch (body.Type()) {
    case Json:
      // A text is taken for finished JSON and sent unchanged, as serializing it again would wrap
      // it in quotes. Other values are serialized here.
      return HttpContent::OfText(
          content.Is<Text>() ? content.As<Text>() : LMJson::Serialize(content), "application/json");
    case FormUrlEncode: return HttpContent::OfForm(*Required<Pairs>(content));
    case Raw: return HttpContent::OfText(Required<Text>(content), "text/plain");
    case Binary: return {.bytes = Required<Bytes>(content)};
  }
  throw InvalidOperationException("The kind of the request's body is unknown.");
}

Outcome Failure(int32_t code, Text message) {
  return {.code = code, .error = HttpRequestException(std::move(message)).Share()};
}

// Expects a task that has ended. Result() throws the error of a failed one, so success and failure
// are both sorted here and none escapes to the caller.
Outcome OutcomeOf(const Task<HttpResponsePtr>& sent) {
  try {
    HttpResponse& reply = *sent.Result();
    // A 404 with the body "no such page" gives the code 404 and that text as the error's message;
    // with a 200, the same text would be the result.
    if (!reply.Head().IsSuccess()) return Failure(reply.Head().status, reply.ReadText());
    return {.code = reply.Head().status, .result = reply.ReadText()};
  } catch (const OperationCanceledException& error) {
    return Failure(kTransferCancelled, error.Message());
  } catch (...) {
    return Failure(kTransferFailed, CurrentError()->Message());
  }
}

/// Gives no task when the body is unusable: nothing is sent then, and the response is finished.
Task<HttpResponsePtr> Start(HttpClientFactory& clients, const Call& call, const CancelToken& token,
                            TextResponse& response) {
  HttpRequest request = HeadOf(call);
  try {
    if (call.body) request.content = ContentOf(*call.body);
  } catch (...) {
    response.Finish({.code = kGivenUp, .error = CurrentError()});
    return nullptr;
  }
  return clients.For(request.url)->Send(request, HttpClient::Completion::WholeBody, token);
}

/// Waits without occupying a worker, and then finishes on one. A transfer ends on the network's thread or on that of
/// the timers, and there decoding or a listener would hold up the whole app.
Task<Outcome> Receive(Task<HttpResponsePtr> sending) {
  // Awaiting the task itself would throw its error at this point, past the handlers in OutcomeOf.
  co_await WhenAny({sending}).OnAnyThread();  // without its error
  co_await Workers::Enter{};
  co_return OutcomeOf(sending);
}

// Takes both pointers by value, because Send has usually returned, and its caller may have dropped
// the response, before this ends.
Task<> FinishOnWorker(std::shared_ptr<TextResponse> response, Task<HttpResponsePtr> sending) {
  co_await Workers::Enter{};  // also when the request has ended already
  response->Finish(co_await Receive(std::move(sending)));
}

Request::ITextResponsePtr Send(HttpClientFactory& clients, const Call& call, float timeout) {
  const CancelToken token = Timeout::Start(timeout).Token();
  auto response = std::make_shared<TextResponse>();
  // No task means that Start has already finished the response with kGivenUp, so it is returned as
  // it is.
  if (auto sending = Start(clients, call, token, *response)) Forget(FinishOnWorker(response, sending));
  return response;
}

// The callers pass a temporary for the call; taken by value, it belongs to the coroutine and lasts
// across the waits.
Task<Request::ITextResponsePtr> SendAsync(HttpClientFactory& clients, Call call, float timeout, CancelToken token) {
  // From here on one token stands for the caller's wish and the timeout, and the request and the
  // response both get it.
  token = Timeout::TokenOr(token, timeout);
  auto response = std::make_shared<TextResponse>(token);
  if (auto sending = Start(clients, call, token, *response)) response->Finish(co_await Receive(sending));
  co_return response;
}

}  // namespace

Task<Request::ITextResponsePtr> HttpRequestManager::PostAsync(
    Text url, Pairs queryString, Request::RequestBodyPtr requestBody, Pairs header, float timeout, CancelToken token) {
  return SendAsync(_httpFactory, {HttpMethod::Post, url, queryString, requestBody, header}, timeout, token);
}

Task<Request::ITextResponsePtr> HttpRequestManager::GetAsync(Text url, Pairs queryString, Pairs header, float timeout,
                                                             CancelToken token) {
  // Without a body Start skips ContentOf, so a Get can't end with kGivenUp there.
  return SendAsync(_httpFactory, {HttpMethod::Get, url, queryString, nullptr, header}, timeout, token);
}

Request::ITextResponsePtr HttpRequestManager::Post(const Text& url, const Pairs& queryString,
                                                   const Request::RequestBodyPtr& requestBody, const Pairs& header,
                                                   float timeout) {
  return Send(_httpFactory, {HttpMethod::Post, url, queryString, requestBody, header}, timeout);
}

Request::ITextResponsePtr HttpRequestManager::Get(const Text& url, const Pairs& queryString, const Pairs& header,
                                                  float timeout) {
  return Send(_httpFactory, {HttpMethod::Get, url, queryString, nullptr, header}, timeout);
}

}  // namespace Pivra::Impl::Request::Default
