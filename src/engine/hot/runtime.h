#pragma once

#include <atomic>
#include <memory>
#include <typeindex>
#include <unordered_map>

#include "engine/hot/border/border.h"
#include "engine/hot/border/guests.h"
#include "engine/hot/heap/heap.h"
#include "engine/hot/machine/machine.h"
#include "engine/hot/options.h"
#include "engine/hot/threads/thread.h"
#include "engine/hot/types/loader.h"

namespace Engine {
class HotCode;
}

namespace Engine::Hot {

/// The inside of a domain: its parts, which reach each other through it. Everything of the domain that the host holds
/// shares this object. So the object outlives its parts, and `Entered` then throws.
class Runtime : public std::enable_shared_from_this<Runtime> {
 public:
  explicit Runtime(Options given);
  ~Runtime();

  const Options options;
  const std::shared_ptr<Engine::HotCode> guest;  ///< What the host keeps for the domain.
  /// Raised when running code should call `Thread::Attend`: for the heap, a waiting thread or disposal.
  std::atomic<bool> attention = false;
  std::atomic<bool> isDisposed = false;
  std::atomic<int> exitCode = 0;  ///< `Environment.ExitCode`; `Environment.Exit` sets it and disposes the domain.
  Threads threads;

  // These exist until `Release`.
  std::unique_ptr<Heap> heap;
  std::unique_ptr<Guests> guests;
  std::unique_ptr<Border> border;
  std::unique_ptr<Loader> loader;

  /// The domain's only object of type `T`, which is constructed with the runtime at its first use. It is for state that
  /// only one source file knows. A call costs a look-up in a hash table.
  template <class T>
  T& Part() {
    std::shared_ptr<void>& part = _parts[typeid(T)];
    if (!part) part = std::make_shared<T>(*this);
    return *static_cast<T*>(part.get());
  }

  /// What a thread does when it finds that the domain is disposed.
  [[noreturn]] void Abort();
  /// Frees the parts. `Threads` calls it once, when the domain is disposed and no thread is in it.
  void Release();

 private:
  std::unordered_map<std::type_index, std::shared_ptr<void>> _parts;
};

// Every call of the host from hot code passes through these two.
inline void Threads::Hold(Thread& thread) {
  _latest = &thread;
  _holder.store(thread.id, std::memory_order_relaxed);
}

inline void Threads::Suspend(Thread& thread, bool isBrief) {
  Threads& threads = thread.runtime.threads;
  threads._holder.store(0, std::memory_order_relaxed);
  threads._lock.Release(isBrief);
}

inline void Threads::Resume(Thread& thread, bool isBrief) {
  Threads& threads = thread.runtime.threads;
  threads._lock.Acquire(isBrief);
  threads.Hold(thread);
  if (thread.runtime.isDisposed.load(std::memory_order_relaxed)) thread.runtime.Abort();
}

/// Runs `work(thread)` in the domain for the host: a hot exception leaves as the host's error, and a disposal meanwhile
/// as `ObjectDisposedException`.
template <class Work>
decltype(auto) Visit(Runtime& runtime, Work&& work) {
  Entered entered(runtime);
  struct Stay {
    explicit Stay(Thread& visitor) : thread(visitor) { thread.runtime.border->Arrive(thread); }
    ~Stay() { thread.runtime.border->Leave(thread); }
    Thread& thread;
  };
  try {
    try {
      const Stay stay(entered.thread);
      return work(entered.thread);
    } catch (const Thrown& thrown) {
      runtime.border->ToHost(entered.thread, *thrown.exception)->Throw();
      __builtin_unreachable();
    }
  } catch (const Aborted&) {
    throw ObjectDisposedException("The domain has been disposed.");
  }
}

}  // namespace Engine::Hot
