#include "host/subapps/schedule/super_download_man.h"

namespace App::Main {

using namespace Engine;

namespace {

const SubAppSuperDownloadMan::IOCShellPtr& Shell() {
  static const auto shell = std::make_shared<SubAppSuperDownloadMan::IOCShell>();
  return shell;
}

}  // namespace

void SubAppSuperDownloadMan::Initialize(const Action<IOCShellPtr>& configAction) {
  if (configAction) configAction(Shell());
}

std::shared_ptr<ISubAppSuperDownloadProvider> SubAppSuperDownloadMan::Current() {
  return Shell()->IOC()->Resolve<ISubAppSuperDownloadProvider>();
}
std::shared_ptr<IDownloaderFactory> SubAppSuperDownloadMan::Factory() {
  return Shell()->IOC()->Resolve<IDownloaderFactory>();
}

void IOCShellExtensions::SetProvider(const SubAppSuperDownloadMan::IOCShellPtr& shell,
                                     const std::shared_ptr<ISubAppSuperDownloadProvider>& provider) {
  shell->IOC()->Set<ISubAppSuperDownloadProvider>(nullptr, true).ToSingleInstance(provider);
}
void IOCShellExtensions::SetFactory(const SubAppSuperDownloadMan::IOCShellPtr& shell,
                                    const std::shared_ptr<IDownloaderFactory>& downloaderFactory) {
  shell->IOC()->Set<IDownloaderFactory>(nullptr, true).ToSingleInstance(downloaderFactory);
}

}  // namespace App::Main
