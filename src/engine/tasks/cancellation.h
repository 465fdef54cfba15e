#pragma once

#include <initializer_list>
#include <memory>
#include <span>

#include "engine/core/delegate.h"
#include "engine/tasks/task.h"

namespace Engine {

/// Tells running work that its result isn't wanted any more. A default token never fires.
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
  /// False for a default token, which never fires.
  PROPERTY bool CanBeCanceled() const noexcept { return _state != nullptr; }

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
  /// Calls `callback` once, on the thread that cancels. When the token has fired already, `callback` is called inside
  /// this call.
  HIDDEN [[nodiscard]] Registration Register(Action<> callback) const;

  friend bool operator==(const CancelToken& a, const CancelToken& b) noexcept { return a._state == b._state; }
  HIDDEN const void* Identity() const noexcept { return _state.get(); }  ///< The same for equal ones.

 private:
  friend class CancelSource;
  std::shared_ptr<struct CancelState> _state;
};

/// Makes tokens and fires them. All copies stand for the same source, and any thread may use it. An empty source
/// (`nullptr`) never fires; it may be passed where a source is optional.
class CancelSource {
 public:
  CancelSource();
  CancelSource(std::nullptr_t) noexcept {}
  /// Makes a source that fires when any of the tokens fires, or when it is cancelled itself.
  static CancelSource Linked(std::span<const CancelToken> tokens);
  static CancelSource Linked(std::initializer_list<CancelToken> tokens) {
    return Linked(std::span(tokens.begin(), tokens.size()));
  }

  explicit operator bool() const noexcept { return _state != nullptr; }
  CancelToken Token() const;
  bool IsCancellationRequested() const;  ///< Whether the source has fired. It can be asked even after `Dispose`.
  /// Fires the source. The callbacks run inside this call, the one that was registered last first. If some of them
  /// throw, the others still run, and then the first error is thrown.
  void Cancel() const;
  /// Fires the source after this time, which replaces an earlier one. Below zero means never, and zero fires inside
  /// this call.
  void CancelAfter(double seconds) const;
  /// Releases linked tokens and timers, without firing the source.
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

/// Waits for this time. When the token fires earlier, the task ends at once with an `OperationCanceledException`.
Task<> Delay(double seconds, CancelToken token);

}  // namespace Engine
