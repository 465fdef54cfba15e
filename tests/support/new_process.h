#pragma once

#include <cstdlib>

#include <gtest/gtest.h>

/// Runs a part of a test in a process of its own: nothing takes an installed service away again.
///
///     InNewProcess([] {
///       EXPECT_FALSE(Log::DefaultLogger());
///     });
template <class Life>
void InNewProcess(Life life) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT((life(), std::exit(testing::Test::HasFailure())), testing::ExitedWithCode(0), "");
}
