/*
 * Checks the job scheduler and the native array through their public calls. Jobs are chained by
 * handing one job's handle to the next, and completing the last handle waits for the whole chain.
 * Many bodies write to locals of the test by reference, so those locals have to outlive the jobs.
 * The array tests use no jobs: they look at memory that copies share and at ranges that must
 * throw.
 */
#include "engine/jobs/jobs.h"

#include <atomic>
#include <numeric>
#include <thread>

#include <gtest/gtest.h>

#include "engine/core/guarded.h"
#include "engine/jobs/native_array.h"

namespace Engine {
namespace {

TEST(Jobs, DoEveryIndexOnce) {
  // Pairs of count and batch. They include a batch larger than the count (5 by 100), a batch of 0,
  // and counts of 0 and -3, which must run nothing.
  for (const auto& [count, batch] : {std::pair(1000, 7), {1000, 1}, {5, 100}, {1, 0}, {0, 4}, {-3, 4}}) {
    std::vector<int> done(1000);
    const JobHandle job = Jobs::ScheduleEach(count, batch, [&](int32_t index) { ++done[index]; });
    job.Complete();
    EXPECT_TRUE(job.IsCompleted());
    // For a count of -3 the max keeps the end at begin(), as an iterator before it would be
    // undefined. For 5 by 100 the indices 5 to 999 must stay 0.
    const auto end = done.begin() + std::max(count, 0);
    EXPECT_TRUE(std::all_of(done.begin(), end, [](int times) { return times == 1; })) << count << " by " << batch;
    EXPECT_TRUE(std::all_of(end, done.end(), [](int times) { return times == 0; }));
  }
  EXPECT_TRUE(JobHandle().IsCompleted());
  JobHandle().Complete();
}

TEST(Jobs, WaitForTheJobBefore) {
  // A wrong order would show up only now and then, hence the many rounds.
  for (int round = 0; round < 200; ++round) {
    std::vector<int> numbers(64);
    const JobHandle fill = Jobs::ScheduleEach(64, 8, [&](int32_t index) { numbers[index] = index; });
    // A job without indices still has to pass the wait on, or the doubling could start before the
    // filling has ended.
    const JobHandle none = Jobs::ScheduleEach(0, 1, [](int32_t) {}, fill);
    const JobHandle twice = Jobs::ScheduleEach(64, 4, [&](int32_t index) { numbers[index] *= 2; }, none);
    int sum = 0;
    Jobs::Schedule([&] { sum = std::accumulate(numbers.begin(), numbers.end(), 0); }, twice).Complete();
    // 0 to 63 add up to 63 * 64 / 2 = 2016, and doubled that is 63 * 64.
    ASSERT_EQ(sum, 63 * 64);
  }
}

TEST(Jobs, GoOnWithoutAnyoneWaiting) {
  std::atomic<bool> isDone = false;
  std::atomic<bool> mayStart = false;
  const JobHandle first = Jobs::Schedule([&] { mayStart.wait(false); });
  // Nobody calls Complete in this test, so this job has to start by itself once the first one
  // ends.
  const JobHandle last = Jobs::Schedule([&] { isDone = true; }, first);
  EXPECT_FALSE(last.IsCompleted());
  mayStart = true;
  mayStart.notify_all();
  while (!last.IsCompleted()) std::this_thread::yield();
  EXPECT_TRUE(isDone);
}

TEST(Jobs, MayWaitForOthersInside) {
  std::atomic<int> sum = 0;
  // If Complete merely blocked its thread, the outer jobs could occupy all workers and the inner
  // ones would never run. Each inner job adds 0 to 99, which is 4950.
  auto outer = [&](int32_t) { Jobs::ScheduleEach(100, 3, [&](int32_t inner) { sum += inner; }).Complete(); };
  Jobs::ScheduleEach(100, 1, outer).Complete();
  EXPECT_EQ(sum, 100 * 4950);
}

TEST(Jobs, HandOnTheirFirstErrorAndStopThere) {
  std::vector<Text> unhandled;
  UnhandledError() += [&](const ErrorPtr& error) { unhandled.push_back(error->Message()); };
  const JobHandle broken = Jobs::ScheduleEach(100, 1, [](int32_t) { throw InvalidOperationException("broken"); });
  bool hasRun = false;
  const JobHandle after = Jobs::Schedule([&] { hasRun = true; }, broken);
  EXPECT_THROW(after.Complete(), InvalidOperationException);
  EXPECT_THROW(broken.Complete(), InvalidOperationException);
  // Here the job before has already failed when the new one is scheduled, and the error must still
  // be handed on.
  EXPECT_THROW(Jobs::Schedule([&] { hasRun = true; }, broken).Complete(), InvalidOperationException);
  EXPECT_FALSE(hasRun);
  // An error that Complete has thrown counts as seen and isn't reported a second time.
  EXPECT_TRUE(unhandled.empty());
}

TEST(Jobs, ReportAnErrorThatNobodySees) {
  std::atomic<bool> isReported = false;
  UnhandledError() += [&](const ErrorPtr&) {
    isReported = true;
    isReported.notify_all();
  };
  // The handle is dropped at once, so the error can come out only through UnhandledError. Without
  // a report the wait below would never end.
  Jobs::Schedule([] { throw InvalidOperationException("lost"); });
  isReported.wait(false);
}

TEST(Jobs, LetGoOfWhatTheyHold) {
  const auto held = std::make_shared<int>();
  const JobHandle job = Jobs::ScheduleEach(10, 1, [held](int32_t) {});
  job.Complete();
  // The handle still exists here, so the body and its copy of the pointer must go when the job
  // ends, not with the handle.
  EXPECT_EQ(held.use_count(), 1);
}

TEST(NativeArray, SharesItsMemoryUntilItIsDisposed) {
  NativeArray<float> numbers(3), copy = numbers;
  EXPECT_EQ(reinterpret_cast<uintptr_t>(numbers.Data()) % 64, 0u);
  copy[1] = 2;
  EXPECT_EQ(numbers[1], 2);
  numbers.Resize(5);
  EXPECT_EQ(copy.Length(), 5);
  // Resizing keeps the 2 at index 1 and fills the new places with zero, so the sum is 2 + 0.
  EXPECT_EQ(copy[1] + copy[4], 2);
  numbers.Dispose();
  numbers.Dispose();
  EXPECT_FALSE(copy.IsCreated());
  EXPECT_THROW(copy[0], IndexOutOfRangeException);
  // A disposed array can be made anew by resizing it, and it starts out with zeros again.
  copy.Resize(1);
  EXPECT_EQ(copy[0], 0);
}

TEST(NativeArray, RefusesWhatLiesOutside) {
  const std::vector<int> items{1, 2, 3, 4};
  const NativeArray<int> numbers(items);
  EXPECT_EQ(numbers.Slice(1, 3)[0], 2);
  EXPECT_EQ(numbers.Slice(4, 0).size(), 0u);
  // With 4 items a slice may start at 4 if it is empty, but not at 5. In the last pair start +
  // length doesn't fit into 32 bits, so a plain sum would overflow.
  for (const auto& [start, length] : {std::pair(-1, 2), {2, 3}, {0, -1}, {5, 0}, {1, INT32_MAX}}) {
    EXPECT_THROW(numbers.Slice(start, length), ArgumentOutOfRangeException) << start << ", " << length;
  }
  EXPECT_THROW(numbers.CopyFrom(items, 1), ArgumentOutOfRangeException);
  EXPECT_THROW(numbers[4], IndexOutOfRangeException);
  EXPECT_THROW(NativeArray<int>(-1), ArgumentOutOfRangeException);
}

}  // namespace
}  // namespace Engine
