#pragma once

#include "host/base/container/pellix.h"
#include "host/subapps/schedule/super_download.h"

namespace App::Main {

/// Gives access to the download scheduler.
///
///     auto entry = SubAppSuperDownloadMan::Current()->AddDownload(DownloadOptions::ForSubApp("s12"));
///     entry->SetRefObject(panel)->SetCallbackDone([](const IDownloadEntryPtr& entry) { ... });
///
/// The app's start sets the implementation:
///
///     SubAppSuperDownloadMan::Initialize([](const auto& shell) {
///       IOCShellExtensions::SetProvider(shell, provider);
///       IOCShellExtensions::SetFactory(shell, factory);
///     });
class SubAppSuperDownloadMan {
  REFLECT(MainThread)
 public:
  class IOCShell {
    REFLECT()
   public:
    PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }

   private:
    std::shared_ptr<Lumora::Corla::Pellix> _ioc = std::make_shared<Lumora::Corla::Pellix>();
  };
  using IOCShellPtr = std::shared_ptr<IOCShell>;

  static void Initialize(const Engine::Action<IOCShellPtr>& configAction);

  // None until one is set.
  PROPERTY static std::shared_ptr<ISubAppSuperDownloadProvider> Current();
  PROPERTY static std::shared_ptr<IDownloaderFactory> Factory();
};

/// Sets the parts of the download scheduler. None removes the present one.
class IOCShellExtensions {
  REFLECT()
 public:
  MARK(Extension)
  static void SetProvider(const SubAppSuperDownloadMan::IOCShellPtr& shell,
                          const std::shared_ptr<ISubAppSuperDownloadProvider>& provider);
  MARK(Extension)
  static void SetFactory(const SubAppSuperDownloadMan::IOCShellPtr& shell,
                         const std::shared_ptr<IDownloaderFactory>& downloaderFactory);
};

}  // namespace App::Main
