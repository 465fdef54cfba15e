#pragma once

#include <mutex>

#include "host/services/request/request.h"

namespace Pivra::Impl::Request::Default {

/// Codes of failures that don't come from a server.
inline constexpr int32_t kTransferCancelled = 997;  ///< Or timed out.
inline constexpr int32_t kTransferFailed = 998;
inline constexpr int32_t kGivenUp = 999;  ///< By `Cancel`, or before anything was sent.

/// The result of one request. Any thread may complete, read and listen to it.
///
///     auto response = std::make_shared<TextResponse>();
///     response->Cancel();               // 999, and `Complete`
///     response->Finish({200, "late"});  // 200, and `Complete` again
///
/// Each completion replaces the one before, and raises `Complete` on its own thread. A listener's error is logged, and
/// changes nothing for the response or the other listeners. Listeners stay until they are removed, so one that holds
/// the response keeps it alive; awaiting and `AddCompleteCallback` leave nothing behind that does.
template <class T, std::derived_from<Request::IResponse> Contract>
class Response : public Contract {
 public:
  struct Outcome {
    int32_t code = 0;
    T result;
    Engine::ErrorPtr error;
  };

  Response() = default;
  /// Until `Finish`, the token cancels the response. The listeners then run on the thread that cancels, and after a
  /// time-out that is the thread of all timers. So don't give the response to others before it is finished.
  explicit Response(const Engine::CancelToken& token);

  int32_t Code() const override { return Latest().code; }
  T Result() const override { return Latest().result; }
  Engine::ErrorPtr Exception() const override { return Latest().error; }
  void Cancel() final;  ///< Doesn't stop the transfer, whose outcome follows.

  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  void SetResult(T value, int32_t code);
  void SetResult(Engine::ErrorPtr error, int32_t code);
  /// Completes the response with the request's own outcome. After that the token doesn't cancel it any more.
  HIDDEN void Finish(Outcome outcome);

 private:
  Outcome Latest() const;
  void Complete(Outcome outcome);

  Engine::Event<> _complete;
  std::atomic<bool> _isDone = false;
  mutable std::mutex _mutex;
  Outcome _outcome;
  Engine::CancelToken::Registration _cancellation;  // last: its callback uses all the others
};

extern template class Response<Engine::Text, Request::ITextResponse>;
extern template class Response<Lumora::Corla::LMJsonObjectPtr, Request::IJsonResponse>;

class TextResponse : public Response<Engine::Text, Request::ITextResponse> {
  REFLECT()
 public:
  using Response::Response;
};

class JsonResponse : public Response<Lumora::Corla::LMJsonObjectPtr, Request::IJsonResponse> {
  REFLECT()
};

}  // namespace Pivra::Impl::Request::Default
