/*
 * Forwards the static calls of `Request` to whichever managers are installed, and builds the
 * bodies that POST requests carry. A call fetches its manager through `Use`, which first gives the
 * module its chance to start, then passes the arguments on unchanged. Without a manager it gives
 * an empty result instead of failing. The three managers sit in one `RequestModule` and are
 * independent of each other, so one kind of request can work while another has no manager.
 */
#include "host/services/request/request.h"

#include "host/base/json/lm_json.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonOptionsPtr;

namespace {

// `ModuleOf` makes the single instance at the first use. `CheckFields` only reports empty slots
// and has no result, so a missing manager doesn't keep the other two from being used.
struct RequestModule : Module {
  RequestModule() : Module("Request") {}
  Replaceable<Request::IHttpRequestManager> http;
  Replaceable<Request::ILMServerRequestManager> lmServer;
  Replaceable<Request::IOpenProtocolRequestManager> openProtocol;
  void CheckFields() const override {
    CheckNull(http, "_httpReqMan");
    CheckNull(lmServer, "_lmSvrReqMan");
    CheckNull(openProtocol, "_openProtoReqMan");
  }
};

// Null has two causes that callers don't tell apart: the module couldn't start, or the slot is
// empty. The returned pointer shares ownership, so replacing the manager meanwhile doesn't destroy
// it during a call.
auto Http() { return Use(&RequestModule::http); }
auto LMServer() { return Use(&RequestModule::lmServer); }

}  // namespace

// `Install` touches the module before it fills the slot. If this is the first use, the
// bootstrapper therefore runs first, and the instance given here comes after the bootstrapper's
// own. A call from within the bootstrapper doesn't start it again.
void Request::SetInstance(std::shared_ptr<IHttpRequestManager> httpReqMan) {
  Install(&RequestModule::http, std::move(httpReqMan));
}
void Request::SetInstance(std::shared_ptr<ILMServerRequestManager> lmSvrReqMan) {
  Install(&RequestModule::lmServer, std::move(lmSvrReqMan));
}
void Request::SetInstance(std::shared_ptr<IOpenProtocolRequestManager> openProtoReqMan) {
  Install(&RequestModule::openProtocol, std::move(openProtoReqMan));
}

Request::ITextResponsePtr Request::HttpPost(const Text& url, const Pairs& queryString,
                                            const RequestBodyPtr& requestBody, const Pairs& header, float timeout) {
  auto manager = Http();
  // Null `queryString`, `requestBody` and `header` are the defaults and get here untouched, so an
  // implementation has to cope with them.
  return manager ? manager->Post(url, queryString, requestBody, header, timeout) : nullptr;
}
Request::ITextResponsePtr Request::HttpGet(const Text& url, const Pairs& queryString, const Pairs& header,
                                           float timeout) {
  auto manager = Http();
  return manager ? manager->Get(url, queryString, header, timeout) : nullptr;
}
Task<Request::ITextResponsePtr> Request::HttpPostAsync(const Text& url, const Pairs& queryString,
                                                       const RequestBodyPtr& requestBody, const Pairs& header,
                                                       float timeout, const CancelToken& cancellationToken) {
  auto manager = Http();
  // The manager takes its arguments by value, so the task doesn't depend on the caller's
  // references. `Pairs` and the body are shared pointers, though: what they point to is still
  // shared with the caller.
  return manager ? manager->PostAsync(url, queryString, requestBody, header, timeout, cancellationToken) : nullptr;
}
Task<Request::ITextResponsePtr> Request::HttpGetAsync(const Text& url, const Pairs& queryString, const Pairs& header,
                                                      float timeout, const CancelToken& cancellationToken) {
  auto manager = Http();
  return manager ? manager->GetAsync(url, queryString, header, timeout, cancellationToken) : nullptr;
}

Request::IJsonResponsePtr Request::LMServerPost(const Text& url, const Pairs& queryString,
                                                const RequestBodyPtr& requestBody, const Pairs& header, float timeout) {
  auto manager = LMServer();
  // The body goes on whatever its `BodyType` is; keeping to JSON is left to the caller and the
  // manager.
  return manager ? manager->Post(url, queryString, requestBody, header, timeout) : nullptr;
}
Request::IJsonResponsePtr Request::LMServerGet(const Text& url, const Pairs& queryString, const Pairs& header,
                                               float timeout) {
  auto manager = LMServer();
  return manager ? manager->Get(url, queryString, header, timeout) : nullptr;
}
Task<Request::IJsonResponsePtr> Request::LMServerPostAsync(const Text& url, const Pairs& queryString,
                                                           const RequestBodyPtr& requestBody, const Pairs& header,
                                                           float timeout, const CancelToken& cancellationToken) {
  auto manager = LMServer();
  return manager ? manager->PostAsync(url, queryString, requestBody, header, timeout, cancellationToken) : nullptr;
}
Task<Request::IJsonResponsePtr> Request::LMServerGetAsync(const Text& url, const Pairs& queryString,
                                                          const Pairs& header, float timeout,
                                                          const CancelToken& cancellationToken) {
  auto manager = LMServer();
  return manager ? manager->GetAsync(url, queryString, header, timeout, cancellationToken) : nullptr;
}

Request::ProtocolReply Request::OpenProtocol(const Text& protocol, const Value& keyValueObject) {
  auto manager = Use(&RequestModule::openProtocol);
  // The empty reply has `success` false and `data` null, so a caller that tests `success` needs no
  // extra test for a missing manager.
  return manager ? manager->Invoke(protocol, keyValueObject) : ProtocolReply();
}

Request::RequestBodyPtr Request::RequestBody::JsonString(const Text& json) {
  // The constructor is private, which rules out `std::make_shared`; the same goes for the other
  // bodies.
  return RequestBodyPtr(new RequestBody(BodyType::Json, json));
}
Request::RequestBodyPtr Request::RequestBody::Json(const Value& data, const LMJsonOptionsPtr& options) {
  // Serializing here means that a `Json` body holds text however it was made, so a manager can
  // treat both kinds alike.
  return JsonString(LMJson::Serialize(data, options));
}
Request::RequestBodyPtr Request::RequestBody::FormUrlEncode(const Pairs& data) {
  // Holds the pairs themselves, not encoded text: the encoding is left to the manager that sends
  // them.
  return RequestBodyPtr(new RequestBody(BodyType::FormUrlEncode, data));
}
Request::RequestBodyPtr Request::RequestBody::Binary(const Bytes& data) {
  return RequestBodyPtr(new RequestBody(BodyType::Binary, data));
}
Request::RequestBodyPtr Request::RequestBody::Raw(const Text& data) {
  return RequestBodyPtr(new RequestBody(BodyType::Raw, data));
}

}  // namespace Pivra
