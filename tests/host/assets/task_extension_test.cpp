/*
 * Checks that TimeoutAfter passes on a task's result or error if it ends within the limit and
 * gives a timeout error if not.
 */
#include "host/assets/task_extension.h"

#include <gtest/gtest.h>

#include "engine/tasks/manual_clock.h"
#include "support/turns.h"

namespace Lumora::Nimbra::Assets {
namespace {

using namespace Engine;

Task<int> After(double seconds) {
  co_await Delay(seconds);
  if (seconds == 3) throw InvalidOperationException("Broken");
  co_return 5;
}

TEST(TaskExtension, LimitsHowLongATaskIsWaitedFor) {
  const ManualClock clock;
  const std::tuple<double, double, const char*> cases[] = {
      {1, 0.5, "The operation has timed out."}, {1, 2, "5"}, {3, 4, "Broken"}};
  for (const auto& [takes, limit, expected] : cases) {
    const Task<int> limited = TaskExtension::TimeoutAfter(After(takes), limit);
    // Each turn moves the clock by a tenth, so a limit of 0.5 passes well before a task of 1 ends.
    EXPECT_TRUE(RunUntil([&] {
      ManualClock::Advance(0.1);
      return limited.IsCompleted();
    }));
    EXPECT_EQ(limited.Error() ? limited.Error()->Message() : Text(std::to_string(limited.Result())), expected);
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
