#pragma once

#include "host/subapps/schedule/super_download.h"

/// The factories that make the scheduler's downloads. They give downloads that are running already.
///
///     IOCShellExtensions::SetFactory(shell, std::make_shared<ModularSuperDownloaderFactory>());
namespace App::Main {

/// The factory that the app uses. Its downloads have a module for each thing that is wanted, also for the further
/// requests in `CorrelateOptions`.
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
