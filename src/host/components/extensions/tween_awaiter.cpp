/*
 * Turns the end of a tween into something that code can wait for. The tween's callbacks hold the
 * shared `State` and not the awaiter, so they stay valid when the awaiter is gone first.
 */
#include "host/components/extensions/tween_awaiter.h"

#include "engine/tasks/task_canceled_exception.h"

namespace App::Main {

using namespace Engine;

struct TweenAwaiter::State {
  bool isDone = false;
  bool failed = false;
  Event<> complete;

  void TweenCompletes() {
    // Several signals may report the same end; the exchange lets just the first one call the
    // waiters.
    if (!std::exchange(isDone, true)) complete();
  }
  void TweenFailed() {
    // Set before the waiters run, because they read it through `GetResult`.
    failed = true;
    TweenCompletes();
  }
};

const std::shared_ptr<TweenAwaiter> TweenAwaiter::Empty = std::make_shared<TweenAwaiter>(nullptr);

TweenAwaiter::TweenAwaiter(const TweenPtr& t, bool cancelOnKilled)
    : _state(std::make_shared<State>()), _cancelOnKilled(cancelOnKilled) {
  if (!t || !t->IsActive()) {
    _state->isDone = true;
    return;
  }
  t->OnComplete([state = _state] { state->TweenCompletes(); });
  if (cancelOnKilled) t->OnKill([state = _state] { state->TweenFailed(); });
  // Catches an end that no callback above has reported, so that waiters aren't left hanging.
  t->WhenComplete().Then([state = _state] {
    if (!state->isDone) state->TweenFailed();
  });
}

void TweenAwaiter::AddComplete(Action<> callback) { _state->complete += std::move(callback); }
void TweenAwaiter::RemoveComplete(const Action<>& callback) { _state->complete -= callback; }
bool TweenAwaiter::IsDone() const { return _state->isDone; }
void TweenAwaiter::SetIsDone(bool value) { _state->isDone = value; }

void TweenAwaiter::GetResult() const {
  if (_state->failed && _cancelOnKilled) throw TaskCanceledException();
}

void TweenAwaiter::OnCompleted(Action<> continuation) const {
  if (_state->isDone) continuation();
  else _state->complete += std::move(continuation);
}

}  // namespace App::Main
