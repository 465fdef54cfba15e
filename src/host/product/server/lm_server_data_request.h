#pragma once

#include "host/net/request/native_bridge.h"

namespace Lumora::Nimbra::Product {

using LMServerRequestFailInfo = Pivra::Impl::Request::LMServerRequestFailInfo;

/// A request to one of the maker's servers. The native shell sends it, with its own headers and signature, and gives the
/// answer back in a message, under the key that the request was handed over with.
///
///     auto request = LMServerDataRequest::Get(base, "catalog/entry", onSuccess, onFailed, nullptr, 10, token);
///
/// One of the two callbacks is called once, unless `Abort` is called before that. The token is only checked when the
/// answer comes. The time limit, in seconds, is checked every three seconds. Any thread may send requests and
/// abort them.
class LMServerDataRequest {
  REFLECT()
 public:
  using Ptr = std::shared_ptr<LMServerDataRequest>;
  using Pairs = Pivra::Request::Pairs;
  using OnSuccess = Engine::Action<Corla::LMJsonObjectPtr>;
  using OnFailed = Engine::Action<LMServerRequestFailInfo>;

  static constexpr const char* SERVER_URL_INDEX_KEY = "serverUrlIndex";
  static constexpr const char* POST = "post";
  static constexpr const char* GET = "get";
  static constexpr const char* CALLBACK_NAME = "SERVER_DATA_EXCHANGE_CALLBACK";

  static Ptr Post(const Engine::Text& baseUrl, const Engine::Text& apiUrl, const Engine::Text& json,
                  const OnSuccess& onSuccess, const OnFailed& onFailed, const Pairs& headers, float timeout,
                  const Engine::CancelToken& token);
  static Ptr Post(const Engine::Text& baseUrl, const Engine::Text& apiUrl, const Pairs& formData,
                  const OnSuccess& onSuccess, const OnFailed& onFailed, const Pairs& headers, float timeout,
                  const Engine::CancelToken& token);
  static Ptr Get(const Engine::Text& baseUrl, const Engine::Text& apiUrl, const OnSuccess& onSuccess,
                 const OnFailed& onFailed, const Pairs& headers, float timeout, const Engine::CancelToken& token);
  static Ptr Get(const Engine::Text& baseUrl, const Engine::Text& apiUrl, const OnSuccess& onSuccess,
                 const OnFailed& onFailed, const Pairs& headers, const Pairs& queryString, float timeout,
                 const Engine::CancelToken& token);

  PROPERTY bool IsDone() const { return _isDone; }  ///< Whether the request was answered or refused.
  void Abort();                                     ///< Ends the request. No callback is called after this.

  /// The message with the answers: {key: answer, ...}
  MARK(HandleNativeMessage("SERVER_DATA_EXCHANGE_CALLBACK"))
  static void HandleMessageCallback(const Engine::Text& str);

  /// Joins two parts of a URL with exactly one "/" between them.
  static Engine::Text CombineUrl(const Engine::Text& a, const Engine::Text& b);

  /// The number of the group of servers that the app uses, from 0 to 2. It is kept for the next run.
  PROPERTY static int32_t ServerMode();
  static void SetServerMode(int32_t value);

  // The addresses stand in the configuration: `server_domain`, `app_server` and `app_server_beta`.
  static Engine::Text GetFernholdBaseUrl(const Engine::Text& subDomain, int32_t mode, bool endWithSlash);
  static Engine::Text GetFernholdBaseUrl(const Engine::Text& subDomain, bool isDebug, bool endWithSlash);
  static Engine::Text GetFernholdBaseUrl(const Engine::Text& subDomain);
  static Engine::Text GetPhpServerBaseUrl(bool beta);

 private:
  struct Outcome;
  class Pending;

  HIDDEN static Ptr Send(const char* method, const Engine::Text& baseUrl, const Engine::Text& apiUrl,
                         const Engine::Text& parameters, const OnSuccess& onSuccess, const OnFailed& onFailed,
                         const Pairs& headers, float timeout, const Engine::CancelToken& token);
  HIDDEN static void HandOver(const Ptr& request, const Engine::Text& path, const Engine::Value& payload,
                              const Engine::Text& body);
  HIDDEN void Finish(const Corla::LMJsonObjectPtr& answer);
  HIDDEN void OnFail(int32_t status, const Engine::Text& info);
  HIDDEN static void FailOverdue();

  HIDDEN double _timeOut = 0;  // by `Clock`
  Engine::Text _url;
  Engine::Text _requestKey;
  bool _isDone = false;
  HIDDEN OnSuccess _onSuccess;
  HIDDEN OnFailed _onFail;
  HIDDEN Engine::CancelToken _token;
};

}  // namespace Lumora::Nimbra::Product
