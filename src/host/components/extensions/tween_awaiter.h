#pragma once

#include "engine/tweens/tween.h"
#include "host/services/awaitable.h"

namespace App::Main {

/// Waits for the end of a tween. With `cancelOnKilled`, a tween that was killed throws in whoever waits. Code that waits for
/// a tween whose object is destroyed doesn't go on.
///
///     await ball.Transform.DoShakePosition();                                                      // in C#
///     co_await std::make_shared<TweenAwaiter>(TweenLibraryExtension::DoShakePosition(ball), true);
class TweenAwaiter
    : public Pivra::IYieldableAndAwaitable,
      public Pivra::IYieldableAndAwaitableVoidResult,
      public Engine::INotifyCompletion {
  REFLECT()
 public:
  /// Done already, and without a tween.
  static const std::shared_ptr<TweenAwaiter> Empty;
  explicit TweenAwaiter(const Engine::TweenPtr& t, bool cancelOnKilled = false);

  PROPERTY void AddComplete(Engine::Action<> callback) override;
  PROPERTY void RemoveComplete(const Engine::Action<>& callback) override;
  PROPERTY bool IsDone() const override;
  void SetIsDone(bool value);
  /// Throws an `OperationCanceledException` when the tween was killed and this was made with `cancelOnKilled`. A finished
  /// tween is killed right after whoever waits for it has gone on.
  void GetResult() const override;

  // What C# needs to await the tween itself.
  PROPERTY bool IsCompleted() const { return IsDone(); }
  void OnCompleted(Engine::Action<> continuation) const override;

 private:
  struct State;  // which the tween holds, too
  HIDDEN std::shared_ptr<State> _state;
  bool _cancelOnKilled;
};

}  // namespace App::Main
