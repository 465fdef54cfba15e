#pragma once

#include <atomic>

#include "engine/tasks/cancellation.h"

namespace Pivra::Impl::DL::Default {

/// Cancels a download in two cases: when somebody stops it, or when no data has arrived for too long.
///
///     try { co_await Transfer(tokens); }                     // which calls `ResetTimeout` whenever data arrives
///     catch (const OperationCanceledException&) { Error(tokens->IsTimedout() ? Timeout : Cancelled, ...); }
///
/// The time-out only runs from the first `ResetTimeout` on. Times are in milliseconds. Thread-safe.
class DownloadTokens : public std::enable_shared_from_this<DownloadTokens> {
 public:
  static constexpr int32_t kNoHurry = 2147483647;

  DownloadTokens(const Engine::CancelToken& parentToken, int32_t requestTimeout);  ///< With -1 it never times out.
  explicit DownloadTokens(int32_t requestTimeout) : DownloadTokens({}, requestTimeout) {}
  explicit DownloadTokens(const Engine::CancelToken& parentToken = {});  ///< With `DL::defaultRequestTimeout`.

  Engine::CancelToken Token() const { return _timeoutTokenSrc.Token(); }  ///< Fires in both ways.
  Engine::CancelToken TimeoutToken() const { return Token(); }
  /// This token fires when the download is stopped, but not when it times out.
  Engine::CancelToken OperatorToken() const { return _operatorTokenSrc.Token(); }
  bool IsCancellationRequested() const;
  bool IsTimedout() const;
  void ThrowIfCancellationRequested() const;  ///< Throws as well when the tokens were disposed.

  void ResetTimeout(int32_t timeoutMilliseconds = -1);  ///< Below zero: the time they were made with.
  void Cancel();
  void Dispose();  ///< Doesn't cancel.

  /// Is cancelled with these, and times out on its own. Disposed tokens give themselves.
  std::shared_ptr<DownloadTokens> GetChild();

 private:
  int32_t _requestTimeout;
  Engine::CancelSource _operatorTokenSrc;
  Engine::CancelSource _timeoutTokenSrc;
  std::atomic<bool> _disposed = false;
};
using DownloadTokensPtr = std::shared_ptr<DownloadTokens>;

}  // namespace Pivra::Impl::DL::Default
