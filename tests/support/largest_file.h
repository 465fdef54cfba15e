#pragma once

#include <atomic>
#include <csignal>

#include <sys/resource.h>
#include <unistd.h>

namespace Engine {

/// While it lives, any thread's write beyond this size of a file fails.
///
///     std::optional<LargestFile> limit(std::in_place, 100, LargestFile::Stick);
///     RunUntil([] { return LargestFile::isStuck.load(); });
class LargestFile {
 public:
  /// As a disk that doesn't answer: the write returns only when the test clears `isStuck`.
  static void Stick(int) {
    for (isStuck = true; isStuck;) usleep(1000);
  }
  static inline std::atomic<bool> isStuck = false;

  explicit LargestFile(rlim_t size, void (*beforeFailing)(int) = SIG_IGN)
      : _usualHandler(signal(SIGXFSZ, beforeFailing)) {
    getrlimit(RLIMIT_FSIZE, &_usual);
    const rlimit limit{size, _usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  LargestFile(const LargestFile&) = delete;
  ~LargestFile() {
    setrlimit(RLIMIT_FSIZE, &_usual);
    signal(SIGXFSZ, _usualHandler);
  }

 private:
  rlimit _usual;
  void (*_usualHandler)(int);
};

}  // namespace Engine
