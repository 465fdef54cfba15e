#pragma once

#include <condition_variable>
#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/hot/threads/lock.h"

namespace Engine::Hot {

class Runtime;
struct Class;
struct Object;

/// Unwinds a thread whose domain was disposed. No hot code catches it, and no `finally` runs.
struct Aborted {};

/// A place in hot code: `pc` lies behind the first byte of an instruction, at most at its end.
struct Position {
  const std::byte* pc = nullptr;
  std::byte* frame = nullptr;
};

/// What one thread of the system has in one domain: its stack of hot frames.
class Thread {
 public:
  explicit Thread(Runtime& owner);
  Thread(const Thread&) = delete;
  ~Thread();

  Runtime& runtime;
  /// The stack grows upwards, from `bottom` towards `limit`. Whenever C++ runs, all that is in use lies below `top`.
  std::byte* bottom;
  std::byte* top;
  std::byte* limit;
  Object* exception = nullptr;  ///< The last that was `Thrown`; a root.
  Object* self = nullptr;       ///< Its `System.Threading.Thread`, once somebody asked; a root.
  /// Frames that wait for their finally blocks while a filter runs in their place. The heap reads them like the stack.
  std::vector<std::byte> aside;
  /// A frame whose finally block runs while an exception is under way. An exception of the same class that leaves the
  /// frame meanwhile is caught in the same place, by the guard of that number.
  struct Unwinding {
    std::byte* frame;
    const Class* thrown;
    std::byte* catcher;
    uint32_t guard;
  };
  std::vector<Unwinding> unwindings;  ///< The innermost last.
  Position at;                        ///< Where the innermost hot code stands, whenever C++ runs.
  std::byte* ceiling = nullptr;       ///< A frame that would begin above it is a stack overflow.

  /// What the machine calls when the runtime's attention is raised: lets the heap take a step and other threads have
  /// their turn. Throws `Aborted`.
  void Attend();
  /// Between these two calls, `Attend` lets no other thread run. They are for short sections of the class library.
  void BeginExclusive() { ++_exclusive; }
  void EndExclusive();

  static constexpr int32_t kMainId = 1;
  const int32_t id;  ///< The number of the system's thread, the same in all domains.
  bool IsMain() const { return id == kMainId; }

 private:
  friend class Threads;

  int32_t _visits = 0;
  int32_t _exclusive = 0;
  std::weak_ptr<void> _life;  ///< Expires with the system's thread.
  std::condition_variable _woken;
  bool _isWoken = false;
  bool _awaitsPosts = false;
};

/// Who may run in a domain: one thread at a time, the holder of its lock. Others get their turn at its next loop or call,
/// the main thread first, so a busy worker can't stall a frame.
class Threads {
 public:
  explicit Threads(Runtime& runtime);
  ~Threads();

  /// For the heap: the threads that are in the domain, running or waiting, and those that may come back.
  void ForEach(const std::function<void(Thread&)>& visit);
  Thread* Current();  ///< Null unless the calling thread is in the domain.

  /// From any thread, without waiting: sets `isDisposed`, wakes and aborts all that are in the domain, and releases the
  /// runtime as soon as none is.
  void Dispose();

  /// Blocks until `Wake`, at most this long, and may return for no reason. A `Wake` that came before counts. With
  /// `runsPosted` the main thread takes the engine's next turn instead, if that comes first. Throws `Aborted`.
  void Park(Thread& thread, double seconds, bool runsPosted);
  void Wake(int32_t id);
  void GiveWay(Thread& thread);  ///< To a thread that waits for the lock, before its time. Throws `Aborted`.

 private:
  friend class Entered;
  friend class Thread;
  template <class Work>
  friend void Unlocked(Thread& thread, Work&& work);

  Thread& Enter();
  void Leave();
  Thread& Admit();
  static void Suspend(Thread& thread, bool isBrief = true);
  static void Resume(Thread& thread, bool isBrief = true);
  void Hold(Thread& thread);
  void Wake(Thread& thread);
  void Release();

  Runtime& _runtime;
  Lock _lock;
  std::atomic<int32_t> _holder = 0;  ///< The id of the thread that has the lock.
  Thread* _latest = nullptr;         ///< That thread, or the last that had it.
  std::mutex _mutex;                 ///< For waking. Who changes `_threads` has both this and the lock.
  std::vector<std::unique_ptr<Thread>> _threads;
  /// Keeps the runtime from its disposal to its release, because its owner may drop it while threads are inside.
  std::shared_ptr<Runtime> _departing;
};

/// Takes the domain's lock for a scope; scopes may nest. Throws `ObjectDisposedException` when the domain is gone.
///
///     Entered entered(runtime);
///     Invoke(entered.thread, method);
///
/// The runtime lives until the scope ends. Two threads that hold one domain each and enter the other would wait for ever,
/// so what may reach another domain runs `Unlocked`.
class Entered {
 public:
  explicit Entered(Runtime& runtime);
  Entered(const Entered&) = delete;
  ~Entered();  ///< The last one to leave a disposed domain calls `Runtime::Release`.

  /// The domain that the calling thread has entered last and not left yet, or null.
  static Runtime* Innermost();

  const bool isNested;  ///< The thread had the lock already.
  Thread& thread;

 private:
  Runtime* _outer;
};

/// Lets go of the lock while `work` runs: for what may block, or wait for another thread that calls hot code. What the
/// thread's stack refers to stays where it is. Throws `Aborted` when the domain was disposed meanwhile.
template <class Work>
void Unlocked(Thread& thread, Work&& work) {
  Threads::Suspend(thread);
  try {
    work();
  } catch (...) {
    Threads::Resume(thread);
    throw;
  }
  Threads::Resume(thread);
}

}  // namespace Engine::Hot
