#pragma once

#include <initializer_list>
#include <memory>
#include <span>

#include "engine/core/delegate.h"
#include "engine/tasks/task.h"

namespace Engine {

/// Tells work that its result isn't wanted any more. The default one never fires.
///
///     CancelSource source;
///     auto task = Load(source.Token());
///     source.Cancel();
class CancelToken {
  REFLECT(struct, name("System.Threading.CancellationToken"))
 public:
  CancelToken() noexcept = default;

  PROPERTY bool IsCancellationRequested() const;
  void ThrowIfCancellationRequested() const;
  PROPERTY bool CanBeCanceled() const noexcept { return _state != nullptr; }  ///< False for the default one.

  /// A callback that waits for the token. Ends with this object, so keep it as long as the callback may run.
  class Registration {
   public:
    Registration() = default;
    Registration(Registration&&) noexcept = default;
    Registration& operator=(Registration&& other) noexcept;
    ~Registration() { Reset(); }
    void Reset();  ///< Returns after a callback that is just running on another thread.

   private:
    friend class CancelToken;
    std::shared_ptr<struct CancelState> _state;
    uint64_t _id = 0;
  };
  /// Calls `callback` once, on the cancelling thread; inside this call when the token has fired already.
  HIDDEN [[nodiscard]] Registration Register(Action<> callback) const;

  friend bool operator==(const CancelToken& a, const CancelToken& b) noexcept { return a._state == b._state; }
  HIDDEN const void* Identity() const noexcept { return _state.get(); }  ///< The same for equal ones.

 private:
  friend class CancelSource;
  std::shared_ptr<struct CancelState> _state;
};

/// Copies share one source. Thread-safe. An empty one (`nullptr`) is legal where a source is optional, and never fires.
class CancelSource {
 public:
  CancelSource();
  CancelSource(std::nullptr_t) noexcept {}
  /// Fires when any of the tokens does, or by itself.
  static CancelSource Linked(std::span<const CancelToken> tokens);
  static CancelSource Linked(std::initializer_list<CancelToken> tokens) {
    return Linked(std::span(tokens.begin(), tokens.size()));
  }

  explicit operator bool() const noexcept { return _state != nullptr; }
  CancelToken Token() const;
  bool IsCancellationRequested() const;  ///< Still answers after `Dispose`.
  /// Runs the callbacks inside this call, the latest first. All of them run; then the first error is thrown.
  void Cancel() const;
  /// Replaces an earlier schedule; below zero means never, zero inside this call.
  void CancelAfter(double seconds) const;
  /// Lets go of linked tokens and timers. Doesn't cancel.
  void Dispose() const;

 private:
  std::shared_ptr<struct CancelState> _state;
};

class OperationCanceledException : public ErrorOf<OperationCanceledException, Exception> {
  REFLECT(name("System.OperationCanceledException"))
 public:
  explicit OperationCanceledException(CancelToken token = {}, Text message = "The operation was canceled.")
      : ErrorOf(std::move(message)), _token(std::move(token)) {}
  HIDDEN const CancelToken& Token() const { return _token; }

 private:
  CancelToken _token;
};

/// Ends with an `OperationCanceledException` as soon as the token fires.
Task<> Delay(double seconds, CancelToken token);

}  // namespace Engine
