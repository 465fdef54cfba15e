/*
 * Carries a cancel signal from sources to callbacks through one `CancelState`, shared by a source,
 * its tokens and their registrations. Registering files a callback under a rising id; cancelling
 * sets the flag, then takes the callbacks out one by one and runs them without the lock. Parents
 * and timers hold a state only weakly, so neither keeps it alive.
 */
#include "engine/tasks/cancellation.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "engine/tasks/timers.h"

namespace Engine {

struct CancelState {
  std::mutex mutex;
  std::condition_variable ran;
  // Set under the mutex, but tokens and sources read it without locking.
  std::atomic<bool> cancelled{false};
  bool disposed = false;
  std::map<uint64_t, Action<>> callbacks;
  // Counts up before use, so the first id is 1 and 0 in `running` means none.
  uint64_t lastId = 0;
  uint64_t running = 0;  // the callback that runs right now, and where
  std::thread::id runner;
  uint64_t timer = 0;
  std::vector<CancelToken::Registration> links;

  ~CancelState() {
    if (timer) Timers::Stop(timer);
  }

  void Cancel() {
    std::unique_lock lock(mutex);
    // A second call returns here, even while the first is still running callbacks.
    if (cancelled.exchange(true)) return;
    ErrorPtr first;
    runner = std::this_thread::get_id();
    while (!callbacks.empty()) {  // newest first: the innermost work stops before what it is part of
      auto last = std::prev(callbacks.end());
      running = last->first;
      Action<> callback = std::move(last->second);
      callbacks.erase(last);
      lock.unlock();
      try {
        callback();
      } catch (...) {
        if (!first) first = CurrentError();
      }
      // Frees what the callback holds before `running` is cleared, so a `Reset` that waits returns
      // only after that, and does it unlocked because the captures may come back here.
      callback = nullptr;
      lock.lock();
      running = 0;
      ran.notify_all();
    }
    lock.unlock();
    if (first) first->Throw();
  }
};

bool CancelToken::IsCancellationRequested() const { return _state && _state->cancelled; }

void CancelToken::ThrowIfCancellationRequested() const {
  if (IsCancellationRequested()) throw OperationCanceledException(*this);
}

CancelToken::Registration CancelToken::Register(Action<> callback) const {
  Registration registration;
  if (!_state) return registration;
  {
    std::lock_guard lock(_state->mutex);
    // Checked under the lock that `Cancel` takes to set the flag, so a callback is either filed in
    // time to be run or called below, never lost.
    if (!_state->cancelled) {
      registration._state = _state;
      registration._id = ++_state->lastId;
      _state->callbacks.emplace(registration._id, std::move(callback));
      return registration;
    }
  }
  callback();
  return registration;
}

CancelToken::Registration& CancelToken::Registration::operator=(Registration&& other) noexcept {
  if (this != &other) {
    // The old callback is unregistered, or waited for, before the new one takes its place.
    Reset();
    _state = std::move(other._state);
    _id = other._id;
  }
  return *this;
}

void CancelToken::Registration::Reset() {
  auto state = std::move(_state);
  if (!state) return;
  Action<> dropped;  // goes after the lock: whatever it holds may come back here
  std::unique_lock lock(state->mutex);
  auto entry = state->callbacks.find(_id);
  if (entry != state->callbacks.end()) {
    dropped = std::move(entry->second);
    state->callbacks.erase(entry);
  } else if (state->runner != std::this_thread::get_id()) {
    state->ran.wait(lock, [&] { return state->running != _id; });
  }
}

CancelSource::CancelSource() : _state(std::make_shared<CancelState>()) {}

CancelSource CancelSource::Linked(std::span<const CancelToken> tokens) {
  CancelSource source;
  std::weak_ptr<CancelState> state = source._state;  // a parent that lives on doesn't keep its children
  for (const CancelToken& token : tokens) {
    // When the token has fired already, this runs inside `Register` and locks the new source's
    // mutex, so that lock is taken only afterwards.
    auto link = token.Register([state] {
      if (auto child = state.lock()) child->Cancel();
    });
    std::lock_guard lock(source._state->mutex);
    source._state->links.push_back(std::move(link));
  }
  return source;
}

CancelToken CancelSource::Token() const {
  CancelToken token;
  token._state = _state;
  return token;
}

bool CancelSource::IsCancellationRequested() const { return _state && _state->cancelled; }

void CancelSource::Cancel() const {
  if (auto state = _state) state->Cancel();  // a callback may end this very source
}

void CancelSource::CancelAfter(double seconds) const {
  if (!_state) return;
  std::unique_lock lock(_state->mutex);
  if (_state->timer) Timers::Stop(std::exchange(_state->timer, 0));
  // After `CancelAfter(5)`, `CancelAfter(-1)` stops the first timer and starts none.
  if (seconds < 0 || _state->disposed || _state->cancelled) return;
  if (seconds == 0) {
    // `Cancel` locks the same mutex, which can't be locked twice by one thread.
    lock.unlock();
    return Cancel();
  }
  std::weak_ptr<CancelState> state = _state;
  _state->timer = Timers::Start(seconds, [state] {
    if (auto source = state.lock()) source->Cancel();
  });
}

void CancelSource::Dispose() const {
  if (!_state) return;
  // Destroyed after the lock is released: ending a link may wait for a parent's callback, which
  // itself needs this mutex to cancel the source.
  std::vector<CancelToken::Registration> links;
  {
    std::lock_guard lock(_state->mutex);
    _state->disposed = true;
    if (_state->timer) Timers::Stop(std::exchange(_state->timer, 0));
    links.swap(_state->links);
  }
}

}  // namespace Engine
