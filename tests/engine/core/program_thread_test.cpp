#include "engine/core/program_thread.h"

#include <cstdio>
#include <thread>

#include <gtest/gtest.h>
#include <unistd.h>

namespace Engine {
namespace {

TEST(ProgramThread, EndsWhileAnotherThreadWaitsForInput) {
  const auto end = [] {
    alarm(10);
    int ends[2];
    if (pipe(ends) != 0 || dup2(ends[0], STDIN_FILENO) < 0) return;
    std::thread(std::getchar).detach();
    while (ftrylockfile(stdin) == 0) funlockfile(stdin);
    ProgramThread::End(7);
  };
  EXPECT_EXIT(end(), testing::ExitedWithCode(7), "");
}

}  // namespace
}  // namespace Engine
