/*
 * Carries a request's outcome from whichever thread completes it to its readers and listeners.
 * `Cancel`, both forms of `SetResult` and `Finish` lead to `Complete`, which replaces the outcome
 * under the lock and then calls the listeners without it. A token given to the constructor calls
 * `Cancel` until `Finish` drops the registration.
 */
#include "host/net/request/response.h"

#include "host/services/log/log.h"

namespace Pivra::Impl::Request::Default {

using namespace Engine;

template <class T, std::derived_from<Request::IResponse> Contract>
Response<T, Contract>::Response(const CancelToken& token)
    : _cancellation(token.Register([this] { Response::Cancel(); })) {}

template <class T, std::derived_from<Request::IResponse> Contract>
void Response<T, Contract>::Cancel() {
  SetResult(OperationCanceledException().Share(), kGivenUp);
}

template <class T, std::derived_from<Request::IResponse> Contract>
void Response<T, Contract>::SetResult(T value, int32_t code) {
  Complete({.code = code, .result = std::move(value)});
}

template <class T, std::derived_from<Request::IResponse> Contract>
void Response<T, Contract>::SetResult(ErrorPtr error, int32_t code) {
  Complete({.code = code, .error = std::move(error)});
}

template <class T, std::derived_from<Request::IResponse> Contract>
void Response<T, Contract>::Finish(Outcome outcome) {
  // Goes first, so that a token that fires afterwards can't replace the request's own outcome with
  // 999.
  _cancellation.Reset();
  Complete(std::move(outcome));
}

template <class T, std::derived_from<Request::IResponse> Contract>
auto Response<T, Contract>::Latest() const -> Outcome {
  std::lock_guard lock(_mutex);
  return _outcome;
}

template <class T, std::derived_from<Request::IResponse> Contract>
void Response<T, Contract>::Complete(Outcome outcome) {
  {
    std::lock_guard lock(_mutex);
    // The old outcome moves into the parameter, so it is destroyed after the lock is released.
    std::swap(_outcome, outcome);
    _isDone = true;
  }
  // The lock must be free by now: listeners read `Code` or `Result`, which take the same
  // non-recursive mutex.
  const auto listeners = _complete.Snapshot();
  if (!listeners) return;
  for (const Action<>& listener : *listeners) {
    try {
      if (listener.IsAlive()) listener();
    } catch (...) {
      Log::Exception();
    }
  }
}

// The member bodies are in this file alone, so the instances that the header declares extern have
// to be made here.
template class Response<Text, Request::ITextResponse>;
template class Response<Lumora::Corla::LMJsonObjectPtr, Request::IJsonResponse>;

}  // namespace Pivra::Impl::Request::Default
