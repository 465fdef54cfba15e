/*
 * Checks in child processes that the program can end with a chosen code while another thread
 * blocks on input, and can start itself again under its own name.
 */
#include "engine/core/program_thread.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>
#include <sys/wait.h>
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
    // The loop above leaves once the other thread holds the lock of stdin, so the end comes while
    // that lock is taken.
    ProgramThread::End(7);
  };
  EXPECT_EXIT(end(), testing::ExitedWithCode(7), "");
}

TEST(ProgramThread, StartsAgainUnderItsOwnName) {
  const pid_t child = fork();
  if (child == 0) {
    char name[] = "again", filter[] = "--gtest_filter=none";
    char* arguments[] = {name, filter, nullptr};
    ProgramThread::End(1, arguments);
  }
  siginfo_t ended;
  // WNOWAIT leaves the child unreaped, so its entry in /proc can still be read below.
  ASSERT_EQ(waitid(P_PID, static_cast<id_t>(child), &ended, WEXITED | WNOWAIT), 0);
  EXPECT_EQ(ended.si_status, 0);
  std::string name;
  std::getline(std::ifstream(fmt::format("/proc/{}/comm", child)), name);
  EXPECT_EQ(name, std::filesystem::read_symlink("/proc/self/exe").filename().string().substr(0, 15));
  waitpid(child, nullptr, 0);
}

}  // namespace
}  // namespace Engine
