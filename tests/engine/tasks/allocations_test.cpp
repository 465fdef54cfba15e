/*
 * Counts heap allocations by replacing the global `operator new`, then awaits a finished task many
 * times. The replacement holds for the whole program, so the test compares two readings.
 */
#include <cstdlib>
#include <new>

#include <gtest/gtest.h>

#include "engine/tasks/task.h"

namespace {
// One count per thread, so allocations elsewhere don't disturb the test.
thread_local size_t allocations = 0;
}

void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// The memory comes from `malloc`, so both forms must give it back with `free`.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Engine {
namespace {

Task<int> Sum(const Task<int>& finished, int times) {  // the caller waits, so a reference does
  int sum = 0;
  for (int i = 0; i < times; ++i) sum += co_await finished;
  co_return sum;
}

TEST(Task, AwaitingWhatHasFinishedAllocatesNothing) {
  auto one = Task<int>::Completed(1);
  // Read after `one` exists, so its own allocation isn't counted.
  const size_t before = allocations;
  EXPECT_EQ(Sum(one, 100).Result(), 100);
  EXPECT_EQ(allocations - before, 1u) << "besides the coroutine itself";
}

}  // namespace
}  // namespace Engine
