#pragma once

#include <cstdlib>
#include <filesystem>
#include <iostream>

#include <gtest/gtest.h>

#include "engine/core/program_thread.h"

/// Runs a part of a test in a process of its own: nothing takes an installed service away again.
///
///     InNewProcess([] {
///       EXPECT_FALSE(Log::DefaultLogger());
///     });
template <class Life>
void InNewProcess(Life life) {
  // A copy of this process would lack its other threads. Where there are some, the program begins anew.
  const auto threads = std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
  if (threads > 1) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    setenv("GTEST_DEATH_TEST_STYLE", "threadsafe", true);  // tells the new program how it was started
  }
  auto tellFailures = [] {
    const auto& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int part = 0; part < result.total_part_count(); ++part) std::cerr << result.GetTestPartResult(part);
  };
  EXPECT_EXIT((life(), tellFailures(), Engine::ProgramThread::End(testing::Test::HasFailure())),
              testing::ExitedWithCode(0), "");
}
