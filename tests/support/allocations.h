#pragma once

#include <atomic>

#include <sanitizer/allocator_interface.h>

/// Counts how often the program asks for memory, on all threads, while this lives. Only the address sanitizer can tell, so
/// in other builds it counts nothing.
///
///     Allocations allocations;
///     pond->Step(0);
///     EXPECT_EQ(allocations.Count(), 0u);
class Allocations {
 public:
  Allocations() {
#if __has_feature(address_sanitizer)
    [[maybe_unused]] static const int isCounting = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++_sum; }, [](const volatile void*) {});
#endif
    _before = _sum;
  }
  size_t Count() const { return _sum - _before; }

 private:
  static inline std::atomic<size_t> _sum = 0;
  size_t _before;
};
