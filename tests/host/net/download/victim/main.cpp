#include <csignal>
#include <filesystem>
#include <iostream>

#include <sys/wait.h>
#include <unistd.h>

#include "engine/tasks/main_thread.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/dl/dl.h"

/// Processes that download one file, for tests to kill: download_victim URL PATH SECTIONS file|queue. It is told
///
///     start MD5      with "-" for no checksum
///     kill, wait     both answer with the status of the process, which is 0 when the file has arrived
///
/// Each is forked from this one, which does nothing else: under the sanitizers a program takes long to load.
namespace {

using namespace Engine;
using Pivra::DL;

DL::IDownloadDetailPtr QueueOfOne(const Text& url, const Text& path, const DL::ComplexDownloadOptionsPtr& options) {
  const auto item = std::make_shared<DL::QueueItem>(url);
  item->FileName = path;
  return DL::QueueFiles(std::vector{item}, std::filesystem::path(path.View()).parent_path().string(), options);
}

int Download(const Text& url, const Text& path, int32_t sections, bool isQueued, const Text& md5) {
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  auto options = std::make_shared<DL::ComplexDownloadOptions>(md5 == "-" ? "" : "md5", md5, true, sections);
  auto download = isQueued ? QueueOfOne(url, path, options) : DL::DownloadFile(url, path, options);
  while (!download->IsDone()) {
    MainThread::WaitForPost(1);
    MainThread::RunPosted();
  }
  if (download->Exception()) Console::Exception(download->Exception());
  return download->Exception() ? 1 : 0;
}

int Reap(pid_t victim, bool kills) {
  int status = -1;
  if (victim <= 0) return status;
  if (kills) kill(victim, SIGKILL);
  waitpid(victim, &status, 0);
  return status;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 5) return 2;
  pid_t victim = 0;
  for (std::string order, md5; std::cin >> order;) {
    if (order != "start") {
      std::cout << Reap(std::exchange(victim, 0), order == "kill") << std::endl;
    } else if (std::cin >> md5 && (victim = fork()) == 0) {
      dup2(STDERR_FILENO, STDOUT_FILENO);
      return Download(arguments[1], arguments[2], std::atoi(arguments[3]), Text(arguments[4]) == "queue", md5);
    }
  }
  Reap(victim, true);
}
