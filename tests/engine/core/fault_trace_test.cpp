/*
 * Checks, in child processes that die in the test's place, that a failed assertion and a signal
 * both write a trace with the name of the running test.
 */
#include "engine/core/fault_trace.h"

#include <csignal>

#include <gmock/gmock.h>

#include "engine/core/assert.h"

namespace Engine {
namespace {

using testing::AllOf;
using testing::HasSubstr;

TEST(FaultTrace, ShowsTheWayToAFailedAssertion) {
  const int legs = 3;
  EXPECT_DEATH(ENGINE_ASSERT(legs == 4), AllOf(HasSubstr("doesn't: legs == 4\n"), HasSubstr("ShowsTheWay")));
}

TEST(FaultTrace, ShowsTheWayToASignal) {
  const auto crash = [] {
    // Called within the child, so the test process itself keeps its signal handling.
    TraceFaults();
    std::abort();
  };
  EXPECT_EXIT(crash(), testing::KilledBySignal(SIGABRT), AllOf(HasSubstr("signal 6"), HasSubstr("ShowsTheWay")));
}

}  // namespace
}  // namespace Engine
