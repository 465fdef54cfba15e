/*
 * Links two cancel sources in a chain: the parent token cancels the operator source, and that
 * cancels the time-out source. The time-out source can also fire alone, which leaves the operator
 * source untouched. Comparing the two tells a time-out from a stop.
 */
#include "host/net/download/download_tokens.h"

#include "host/base/global/global_token.h"
#include "host/base/time/timeout.h"
#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;
using namespace Lumora::Corla;

DownloadTokens::DownloadTokens(const CancelToken& parentToken, int32_t requestTimeout)
    : _requestTimeout(requestTimeout),
      _operatorTokenSrc(GlobalToken::CreateSource({parentToken})),
      _timeoutTokenSrc(CancelSource::Linked({_operatorTokenSrc.Token()})) {}

DownloadTokens::DownloadTokens(const CancelToken& parentToken)
    : DownloadTokens(parentToken, Timeout::ToMilliseconds(Pivra::DL::defaultRequestTimeout)) {}

bool DownloadTokens::IsCancellationRequested() const {
  return _operatorTokenSrc.IsCancellationRequested() || _timeoutTokenSrc.IsCancellationRequested();
}

bool DownloadTokens::IsTimedout() const {
  // A stop fires both sources, so the time-out source alone proves nothing. If a stop follows a
  // time-out, this turns false.
  return _timeoutTokenSrc.IsCancellationRequested() && !_operatorTokenSrc.IsCancellationRequested();
}

void DownloadTokens::ThrowIfCancellationRequested() const {
  if (_disposed || IsCancellationRequested()) throw OperationCanceledException(Token());
}

void DownloadTokens::ResetTimeout(int32_t timeoutMilliseconds) {
  if (IsCancellationRequested()) return;
  // A given time holds for this call. It doesn't change `_requestTimeout`, which the next call
  // without an argument uses again.
  Timeout::CancelAfter(_timeoutTokenSrc, timeoutMilliseconds < 0 ? _requestTimeout : timeoutMilliseconds);
}

void DownloadTokens::Cancel() {
  // After `Dispose` this does nothing, because the source is no longer usable.
  if (!_disposed) _operatorTokenSrc.Cancel();
}

void DownloadTokens::Dispose() {
  if (_disposed.exchange(true)) return;
  _timeoutTokenSrc.Dispose();
  _operatorTokenSrc.Dispose();
}

DownloadTokensPtr DownloadTokens::GetChild() {
  // Uses `OperatorToken`, not `Token`, so that a time-out of these tokens doesn't cancel the
  // child.
  return _disposed ? shared_from_this() : std::make_shared<DownloadTokens>(OperatorToken(), _requestTimeout);
}

}  // namespace Pivra::Impl::DL::Default
