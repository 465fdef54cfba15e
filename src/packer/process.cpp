/*
 * Runs a program to its end with both output streams going to one file in memory, then hands back
 * its exit code and that text. Each call has its own file and child, so calls share no state here.
 */
#include "packer/process.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/exception.h"

namespace Packer {
namespace {

// `pread` names its offset because the child's writing has moved the one that both share. A failed
// read gives an empty text.
std::string ReadAll(int file) {
  std::string text(static_cast<size_t>(lseek(file, 0, SEEK_END)), '\0');
  const ssize_t count = pread(file, text.data(), text.size(), 0);
  text.resize(count < 0 ? 0 : static_cast<size_t>(count));
  return text;
}

}  // namespace

ProcessResult RunProcess(const std::vector<std::string>& command, const std::string& folder) {
  std::vector<char*> arguments;
  for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
  arguments.push_back(nullptr);

  // Output goes to memory that is read afterwards, so nobody waits for a full pipe.
  const int output = memfd_create("output", MFD_CLOEXEC);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  // The copies made here stay open in the program, while `output` itself closes there by its flag.
  posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
  posix_spawn_file_actions_adddup2(&actions, output, STDERR_FILENO);
  posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
  pid_t child = 0;
  const int error = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  int status = 0;
  if (error == 0) waitpid(child, &status, 0);
  // A program killed by signal 9 gives 137, as in a shell. After a failed start `status` is still
  // 0, but the throw below keeps that result from the caller.
  ProcessResult result{WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), ReadAll(output)};
  close(output);
  // Thrown only now, so that the file in memory is closed first.
  if (error != 0) throw Engine::InvalidOperationException(fmt::format("{} can't be started.", command[0]));
  return result;
}

}  // namespace Packer
