/*
 * Keeps one container, made at first use, in which the app's start registers the download provider
 * and the downloader factory, and from which both are resolved anew at each call, so that a
 * replacement counts from the next lookup on.
 */
#include "host/subapps/schedule/super_download_man.h"

namespace App::Main {

using namespace Engine;

namespace {

const SubAppSuperDownloadMan::IOCShellPtr& Shell() {
  static const auto shell = std::make_shared<SubAppSuperDownloadMan::IOCShell>();
  return shell;
}

// Shared by both setters, with T as the key under which the instance is found again. A null
// instance withdraws the registration instead of storing a null, while a null shell throws.
template <class T>
void Install(const SubAppSuperDownloadMan::IOCShellPtr& shell, const std::shared_ptr<T>& instance) {
  if (!shell) throw ArgumentNullException("shell");
  if (instance) shell->IOC()->Set<T>(nullptr, true).ToSingleInstance(instance);
  else shell->IOC()->Remove<T>();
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
  Install(shell, provider);
}
void IOCShellExtensions::SetFactory(const SubAppSuperDownloadMan::IOCShellPtr& shell,
                                    const std::shared_ptr<IDownloaderFactory>& downloaderFactory) {
  Install(shell, downloaderFactory);
}

}  // namespace App::Main
