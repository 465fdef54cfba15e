#include "engine/tasks/main_thread.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/dl/dl.h"

/// A process for tests to kill: download_victim URL PATH MD5 SECTIONS. It ends with 0 when the file has arrived.
int main(int count, char** arguments) {
  using namespace Engine;
  using Pivra::DL;
  if (count != 5) return 2;
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  const Text md5 = arguments[3];
  auto options =
      std::make_shared<DL::ComplexDownloadOptions>(md5.IsEmpty() ? "" : "md5", md5, true, std::atoi(arguments[4]));
  auto download = DL::DownloadFile(arguments[1], arguments[2], options);
  while (!download->IsDone()) {
    MainThread::WaitForPost(1);
    MainThread::RunPosted();
  }
  if (download->Exception()) Console::Exception(download->Exception());
  return download->Exception() ? 1 : 0;
}
