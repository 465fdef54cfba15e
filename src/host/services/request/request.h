#pragma once

#include "engine/tasks/cancellation.h"
#include "host/base/json/lm_json_object.h"
#include "host/services/awaitable.h"

namespace Pivra {

/// Sends requests that aren't downloads: to any web server, to the maker's servers through the native shell, and to the
/// native shell itself.
///
///     auto answer = co_await Request::HttpGetAsync(url);
///     if (!answer->Exception()) Show(answer->Result());
///
///     auto entry = Request::LMServerPost("https://…/catalog/entry", nullptr, Request::RequestBody::Json(query));
///     auto [success, data] = Request::OpenProtocol("base/getCountry");
///
/// While the module is missing, the result is none, even in place of a task, so test it before you await it. Any thread
/// may call this.
class Request {
  REFLECT()
 public:
  class IResponse;
  class ITextResponse;
  using ITextResponsePtr = std::shared_ptr<ITextResponse>;
  class IJsonResponse;
  using IJsonResponsePtr = std::shared_ptr<IJsonResponse>;
  class RequestBody;
  using RequestBodyPtr = std::shared_ptr<RequestBody>;
  struct ProtocolReply;
  /// Names with their values, for query strings, headers and forms.
  using Pairs = std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Text>>;

  class IHttpRequestManager;
  class ILMServerRequestManager;
  class IOpenProtocolRequestManager;

  static void SetInstance(std::shared_ptr<IHttpRequestManager> httpReqMan);
  static void SetInstance(std::shared_ptr<ILMServerRequestManager> lmSvrReqMan);
  static void SetInstance(std::shared_ptr<IOpenProtocolRequestManager> openProtoReqMan);

  // `timeout` is in seconds, from the start of the request. With a token, that alone ends it.
  static ITextResponsePtr HttpPost(const Engine::Text& url, const Pairs& queryString = nullptr,
                                   const RequestBodyPtr& requestBody = nullptr, const Pairs& header = nullptr,
                                   float timeout = 10);
  static ITextResponsePtr HttpGet(const Engine::Text& url, const Pairs& queryString = nullptr,
                                  const Pairs& header = nullptr, float timeout = 10);
  static Engine::Task<ITextResponsePtr> HttpPostAsync(
      const Engine::Text& url, const Pairs& queryString = nullptr, const RequestBodyPtr& requestBody = nullptr,
      const Pairs& header = nullptr, float timeout = 10, const Engine::CancelToken& cancellationToken = {});
  static Engine::Task<ITextResponsePtr> HttpGetAsync(const Engine::Text& url, const Pairs& queryString = nullptr,
                                                     const Pairs& header = nullptr, float timeout = 10,
                                                     const Engine::CancelToken& cancellationToken = {});

  static IJsonResponsePtr LMServerPost(const Engine::Text& url, const Pairs& queryString = nullptr,
                                       const RequestBodyPtr& requestBody = nullptr, const Pairs& header = nullptr,
                                       float timeout = 10);
  static IJsonResponsePtr LMServerGet(const Engine::Text& url, const Pairs& queryString = nullptr,
                                      const Pairs& header = nullptr, float timeout = 10);
  static Engine::Task<IJsonResponsePtr> LMServerPostAsync(
      const Engine::Text& url, const Pairs& queryString = nullptr, const RequestBodyPtr& requestBody = nullptr,
      const Pairs& header = nullptr, float timeout = 10, const Engine::CancelToken& cancellationToken = {});
  static Engine::Task<IJsonResponsePtr> LMServerGetAsync(const Engine::Text& url, const Pairs& queryString = nullptr,
                                                         const Pairs& header = nullptr, float timeout = 10,
                                                         const Engine::CancelToken& cancellationToken = {});

  MARK(Former)
  static ProtocolReply OpenProtocol(const Engine::Text& protocol, const Engine::Value& keyValueObject = nullptr);
};

/// The response to a request. It is done once it has a code.
class Request::IResponse : public IYieldableAndAwaitable {
  REFLECT()
 public:
  /// The HTTP status or, from the maker's servers, their own code, which is 0 after a success. It is 999 after
  /// `Cancel`.
  PROPERTY virtual int32_t Code() const = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  virtual void Cancel() = 0;
};
class Request::ITextResponse : public IResponse {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text Result() const = 0;  ///< The answer's text, or none after a failure.
};
class Request::IJsonResponse : public IResponse {
  REFLECT()
 public:
  PROPERTY virtual Lumora::Corla::LMJsonObjectPtr Result() const = 0;  ///< The answer's data, or none after a failure.
};

struct Request::ProtocolReply {
  REFLECT(struct)
  bool success = false;
  Lumora::Corla::LMJsonObjectPtr data;
};

/// The body of a POST request.
class Request::RequestBody {
  REFLECT()
 public:
  enum class BodyType { Json, FormUrlEncode, Raw, Binary };

  static RequestBodyPtr JsonString(const Engine::Text& json);
  /// Makes a body of JSON from the present content of `data`.
  static RequestBodyPtr Json(const Engine::Value& data, const Lumora::Corla::LMJsonOptionsPtr& options = nullptr);
  // These share what they are given: changes before the request is sent are sent, too.
  static RequestBodyPtr FormUrlEncode(const Pairs& data);
  static RequestBodyPtr Binary(const Engine::Bytes& data);
  static RequestBodyPtr Raw(const Engine::Text& data);

  PROPERTY BodyType Type() const { return _type; }
  PROPERTY const Engine::Value& Content() const { return _content; }

 private:
  RequestBody(BodyType type, Engine::Value content) : _type(type), _content(std::move(content)) {}

  BodyType _type;
  Engine::Value _content;
};

class Request::IHttpRequestManager {
  REFLECT()
 public:
  virtual ~IHttpRequestManager() = default;
  virtual Engine::Task<ITextResponsePtr> PostAsync(Engine::Text url, Pairs queryString, RequestBodyPtr requestBody,
                                                   Pairs header, float timeout, Engine::CancelToken token = {}) = 0;
  virtual Engine::Task<ITextResponsePtr> GetAsync(Engine::Text url, Pairs queryString, Pairs header, float timeout,
                                                  Engine::CancelToken token = {}) = 0;
  virtual ITextResponsePtr Post(const Engine::Text& url, const Pairs& queryString, const RequestBodyPtr& requestBody,
                                const Pairs& header, float timeout) = 0;
  virtual ITextResponsePtr Get(const Engine::Text& url, const Pairs& queryString, const Pairs& header,
                               float timeout) = 0;
};

/// Sends requests to the maker's servers. Their bodies must be JSON.
class Request::ILMServerRequestManager {
  REFLECT()
 public:
  virtual ~ILMServerRequestManager() = default;
  virtual IJsonResponsePtr Post(const Engine::Text& url, const Pairs& queryString, const RequestBodyPtr& requestBody,
                                const Pairs& header, float timeout) = 0;
  virtual IJsonResponsePtr Get(const Engine::Text& url, const Pairs& queryString, const Pairs& header,
                               float timeout) = 0;
  virtual Engine::Task<IJsonResponsePtr> PostAsync(Engine::Text url, Pairs queryString, RequestBodyPtr requestBody,
                                                   Pairs header, float timeout, Engine::CancelToken token = {}) = 0;
  virtual Engine::Task<IJsonResponsePtr> GetAsync(Engine::Text url, Pairs queryString, Pairs header, float timeout,
                                                  Engine::CancelToken token = {}) = 0;
};

class Request::IOpenProtocolRequestManager {
  REFLECT()
 public:
  virtual ~IOpenProtocolRequestManager() = default;
  virtual ProtocolReply Invoke(const Engine::Text& protocol, const Engine::Value& keyValueObject) = 0;
};

}  // namespace Pivra

/// Within this namespace, too, `Request` means the facade, and not the namespace itself.
namespace Pivra::Impl::Request {
using ::Pivra::Request;
}
