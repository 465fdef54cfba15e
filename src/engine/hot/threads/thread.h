#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <span>

namespace Engine::Hot {

class Runtime;
struct Object;

/// Unwinds a thread whose domain was disposed. No hot code catches it, and no `finally` runs.
struct Aborted {};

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

  /// What the machine calls when the runtime's attention is raised: lets the heap take a step and other threads have
  /// their turn. Throws `Aborted`.
  void Attend();
};

/// Who may run in a domain: one thread at a time, the holder of its lock. Others get their turn at its next loop or call,
/// the main thread first, so a busy worker can't stall a frame.
class Threads {
 public:
  explicit Threads(Runtime& runtime);
  ~Threads();

  /// For the heap: the threads that are in the domain, running or waiting.
  void ForEach(const std::function<void(Thread&)>& visit);
  Thread* Current();  ///< Null unless the calling thread is in the domain.

  /// From any thread, without waiting: sets `isDisposed`, wakes and aborts all that are in the domain, and releases the
  /// runtime as soon as none is.
  void Dispose();
};

/// Takes the domain's lock for a scope; scopes may nest. Throws `ObjectDisposedException` when the domain is gone.
///
///     Entered entered(runtime);
///     Invoke(entered.thread, method);
class Entered {
 public:
  explicit Entered(Runtime& runtime);
  Entered(const Entered&) = delete;
  ~Entered();  ///< The last one to leave a disposed domain calls `Runtime::Release`.

  Thread& thread;
};

/// Lets go of the lock while `work` runs: for what may block, or wait for another thread that calls hot code. What the
/// thread's stack refers to stays where it is. Throws `Aborted` when the domain was disposed meanwhile.
template <class Work>
void Unlocked(Thread& thread, Work&& work);

}  // namespace Engine::Hot
