#pragma once

#include "host/subapps/schedule/super_download.h"

/// What the scheduler's downloads are made by. Both kinds give one that runs already.
///
///     IOCShellExtensions::SetFactory(shell, std::make_shared<ModularSuperDownloaderFactory>());
namespace App::Main {

/// The app's own: a module for each thing that is wanted, also of the sub-apps that the request names further on.
class ModularSuperDownloaderFactory : public IDownloaderFactory {
  REFLECT()
 public:
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options) override {
    return CreateDownloader(options, nullptr);
  }
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options,
                                             const AnalyticsInfo& analyticsInfo) override;
};

/// Uses the downloads of the sub-app managers instead. They know no further sub-apps and no analytics entries.
class DefaultSuperDownloaderFactory : public IDownloaderFactory {
  REFLECT()
 public:
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options) override;
  ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options, const AnalyticsInfo&) override {
    return CreateDownloader(options);
  }
};

}  // namespace App::Main
