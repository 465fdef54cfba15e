/*
 * Checks that work handed to workers runs less urgently than the thread that calls for it and
 * leaves a core free, and that work shared over frames keeps to its time in a turn. The jobs count
 * themselves while they run, and the tests compare those counts with the limits.
 */
#include "engine/tasks/workers.h"

#include <numeric>
#include <thread>

#include <gmock/gmock.h>
#include <sys/resource.h>

#include "engine/tasks/frame_share.h"
#include "support/turns.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

TEST(Workers, LeaveTheProcessorToTheMainThread) {
  // A nice value falls as urgency rises, hence the minus: a thread at nice 10 gives -10, which is
  // less than the 0 of a normal one.
  const auto urgency = [] { return -getpriority(PRIO_PROCESS, static_cast<id_t>(gettid())); };
  EXPECT_LT(Workers::Run(urgency).Result(), urgency());
  const auto ofNext = [&] { return Workers::Run(urgency).Result(); };
  EXPECT_EQ(Workers::Run(ofNext).Result(), Workers::Run(urgency).Result()) << "whoever calls for a worker";
}

TEST(Workers, ComputeOnFewerCoresThanThereAre) {
  std::atomic<int> running = 0, most = 0;
  std::vector<Task<>> jobs;
  for (int i = 0; i < 100; ++i) {
    jobs.push_back(Workers::Compute([&] {
      const int now = ++running;
      // A failed exchange reloads before, so the loop ends once the peak is at least now.
      for (int before = most; before < now && !most.compare_exchange_weak(before, now);) continue;
      std::this_thread::sleep_for(1ms);
      --running;
    }));
  }
  for (const Task<>& job : jobs) job.Wait();
  EXPECT_GE(most, 1);
  EXPECT_LE(most, std::max(static_cast<int>(std::thread::hardware_concurrency()) - 1, 1));
}

TEST(FrameShare, SpreadsAllWorkOverTheFrames) {
  std::vector<int> steps(1);  // in each turn
  std::vector<Task<>> work;
  for (int i = 0; i < 4; ++i) {
    work.push_back(FrameShare::Run([&, left = 5]() mutable {
      ++steps.back();
      std::this_thread::sleep_for(3ms);
      return --left > 0;
    }));
  }
  ASSERT_TRUE(RunUntil([&] {
    steps.push_back(0);
    return std::ranges::all_of(work, [](const Task<>& each) { return each.IsCompleted(); });
  }));
  EXPECT_EQ(std::accumulate(steps.begin(), steps.end(), 0), 4 * 5);
  // One step of 3 ms leaves room for a second to begin; after two, 6 ms are beyond the share.
  EXPECT_LE(std::ranges::max(steps), 2) << "a frame's share is 4 ms";
}

}  // namespace
}  // namespace Engine
