/*
 * Lets the system's threads run hot code in a domain one at a time, and releases the runtime once
 * nobody is inside after disposal. `Entered` takes the lock through `Threads::Enter`, which finds
 * or makes the calling thread's `Thread`, and gives it back through `Leave`. In between, `Attend`
 * answers a raised `attention`: it steps the heap, hands the lock on or unwinds. `_lock` decides
 * who runs, while `_mutex` serves waking.
 */
#include "engine/hot/threads/thread.h"

#include <sys/mman.h>

#include "engine/hot/runtime.h"
#include "engine/tasks/main_thread.h"

namespace Engine::Hot {
namespace {

thread_local Runtime* innermost = nullptr;

/// Only reserved. Frames take more room than compiled ones, and a depth-first search may need a million of them.
constexpr size_t kStackSize = size_t{128} << 20;
constexpr int32_t kMainId = Thread::kMainId;

// The main thread gets 1 and others count up from 2, so 0 stays free to mean "none yet" here and
// "no holder" in `_holder`.
int32_t OwnId() {
  static std::atomic<int32_t> last = kMainId;
  [[gnu::tls_model("initial-exec")]] static thread_local int32_t id = 0;
  if (!id) [[unlikely]]
    id = MainThread::IsCurrent() ? kMainId : ++last;
  return id;
}

/// Ends with the calling thread. The main thread's never does: destructors of statics may still call hot code.
std::weak_ptr<void> OwnLife() {
  static const auto& eternal = *new auto(std::make_shared<char>());
  if (OwnId() == kMainId) return eternal;
  static thread_local const auto life = std::make_shared<char>();
  return life;
}

/// Costs memory only where it is touched.
std::byte* ReserveStack() {
  void* stack = mmap(nullptr, kStackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (stack == MAP_FAILED) throw OutOfMemoryException("There is no room for the stack of another thread.");
  return static_cast<std::byte*>(stack);
}

[[noreturn]] void Refuse() { throw ObjectDisposedException("The domain has been disposed."); }

}  // namespace

Thread::Thread(Runtime& owner)
    : runtime(owner), bottom(ReserveStack()), top(bottom), limit(bottom + kStackSize), id(OwnId()), _life(OwnLife()) {}

Thread::~Thread() { munmap(bottom, kStackSize); }

void Thread::Attend() {
  // Lowered before the checks, so that a request raised while they run stays up for the next call.
  runtime.attention = false;
  if (runtime.isDisposed) runtime.Abort();
  if (runtime.heap->IsStepDue()) runtime.heap->Step();
  if (!_exclusive && runtime.threads._lock.IsWanted()) runtime.threads.GiveWay(*this);
}

void Thread::EndExclusive() {
  // `Attend` may have lowered the flag during the section without giving way, so a turn that is
  // due has to be announced again.
  if (--_exclusive == 0 && runtime.threads._lock.IsWanted()) runtime.attention = true;
}

Threads::Threads(Runtime& runtime) : _runtime(runtime), _lock(runtime.attention) {}

Threads::~Threads() = default;

void Threads::ForEach(const std::function<void(Thread&)>& visit) {
  for (const auto& thread : _threads) visit(*thread);
}

Thread* Threads::Current() {
  // A match means that the calling thread has the lock, so `_latest` can't change under it. A
  // thread that let go in the middle of its visit is found below by its `_visits`.
  if (_holder.load(std::memory_order_relaxed) == OwnId()) return _latest;
  std::lock_guard guard(_mutex);
  for (const auto& thread : _threads) {
    if (thread->id == OwnId() && thread->_visits) return thread.get();
  }
  return nullptr;
}

Thread& Threads::Enter() {
  if (!_lock.Enter()) Refuse();
  try {
    // `Dispose` sets the flag before it closes the lock, so a thread may still get in between the
    // two. It leaves through the catch block, and releases the runtime if it was the last.
    if (_runtime.isDisposed) Refuse();
    Thread& thread = _latest && _latest->id == OwnId() ? *_latest : Admit();
    ++thread._visits;
    Hold(thread);
    return thread;
  } catch (...) {
    if (_lock.Leave(false)) Release();
    throw;
  }
}

/// The calling thread's own, which it keeps between its visits.
Thread& Threads::Admit() {
  for (const auto& thread : _threads) {
    if (thread->id == OwnId()) return *thread;
  }
  std::lock_guard guard(_mutex);
  // The sweep may destroy the `Thread` that this points to.
  _latest = nullptr;
  std::erase_if(_threads, [](const auto& thread) { return thread->_life.expired(); });
  return *_threads.emplace_back(std::make_unique<Thread>(_runtime));
}

void Threads::Leave() {
  const bool comesBackSoon = --_latest->_visits > 0 || _latest->id == kMainId;
  // Cleared while the lock is still held; later it could wipe out the id of the next holder.
  _holder.store(0, std::memory_order_relaxed);
  if (_lock.Leave(comesBackSoon)) Release();
}

void Threads::GiveWay(Thread& thread) {
  _holder.store(0, std::memory_order_relaxed);
  _lock.GiveWay();
  Hold(thread);
  if (_runtime.isDisposed) _runtime.Abort();
}

void Threads::Park(Thread& thread, double seconds, bool runsPosted) {
  Suspend(thread, false);
  std::unique_lock guard(_mutex);
  auto isOver = [&] { return thread._isWoken || _runtime.isDisposed; };
  if (!runsPosted) {
    thread._woken.wait_for(guard, std::chrono::duration<double>(seconds), isOver);
  } else if (!isOver()) {
    // From here on `Wake` posts an empty task, because nobody waits on `_woken` in this branch.
    // Set under `_mutex` right after the test, so no `Wake` falls between.
    thread._awaitsPosts = true;
    guard.unlock();
    MainThread::WaitForPost(seconds);
    guard.lock();
    thread._awaitsPosts = false;
  }
  thread._isWoken = false;
  guard.unlock();
  if (runsPosted) MainThread::RunPosted();
  Resume(thread, false);
}

void Threads::Wake(int32_t id) {
  std::lock_guard guard(_mutex);
  for (const auto& thread : _threads) {
    if (thread->id == id) Wake(*thread);
  }
}

void Threads::Wake(Thread& thread) {
  if (std::exchange(thread._isWoken, true)) return;
  if (thread._awaitsPosts) MainThread::Post([] {});
  else thread._woken.notify_one();
}

void Threads::Dispose() {
  if (_runtime.isDisposed.exchange(true)) return;
  // Raised after `isDisposed`, because `Attend` lowers it and then reads that flag; in the other
  // order the holder could miss the disposal.
  _runtime.attention = true;
  _departing = _runtime.weak_from_this().lock();
  {
    std::lock_guard guard(_mutex);
    for (const auto& thread : _threads) Wake(*thread);
  }
  if (_lock.Close()) Release();
}

void Threads::Release() {
  // Keeps the runtime alive to the end of the function. Declared before the guard, so `_mutex` is
  // unlocked before this reference goes.
  const std::shared_ptr<Runtime> runtime = std::move(_departing);
  _runtime.Release();
  std::lock_guard guard(_mutex);
  _latest = nullptr;
  _threads.clear();
}

Entered::Entered(Runtime& runtime)
    : isNested(runtime.threads._holder.load(std::memory_order_relaxed) == OwnId()),
      thread(isNested ? *runtime.threads._latest : runtime.threads.Enter()) {
  if (isNested && runtime.isDisposed) Refuse();
  _outer = std::exchange(innermost, &runtime);
}

Runtime* Entered::Innermost() { return innermost; }

Entered::~Entered() {
  innermost = _outer;
  if (!isNested) thread.runtime.threads.Leave();
}

}  // namespace Engine::Hot
