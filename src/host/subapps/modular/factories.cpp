/*
 * Builds and starts the scheduler's downloads in two ways. The modular factory turns a request and
 * the requests linked to it into one list of steps, adds the analytics values and then starts the
 * whole. The default factory makes a single download for the first request alone and wraps it in
 * an adapter. Both return while the download may still be running, so callers follow it through
 * the returned object.
 */
#include "host/subapps/modular/factories.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/segments_download_util.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/modular/bundle_super_downloader.h"
#include "host/subapps/modular/catalog_modules.h"
#include "host/subapps/modular/modular_sub_app_downloader.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;

namespace {

// An id without a catalog record ends the creation with an exception, before any step has started.
bool HasExtraSegments(const Text& subAppId) {
  const auto offered = SubAppDataService::Require()->GetData(subAppId);
  if (!offered) throw NullReferenceException("SubAppDataService.Current.GetData = null");
  return std::ranges::count(offered->Tags, SegmentsDownloadUtil::TAG_SPECIAL_SEGMENTS) > 0;
}

// The steps are added in the order main part, named segments, extra segments. A request that gets
// all three has shares of 0.7 + 0.3 + 0.2 = 1.2, so the shares are weights that needn't add up to
// one.
void AddModules(ModularSubAppDownloader& downloader, const DownloadOptions& options) {
  const Text& id = options.SubAppId();
  const Text& language = options.OverrideLang();
  const SegmentsDownloadPolicy policy = options.SegmentsDownloadPolicy();
  const bool hasAll = policy == SegmentsDownloadPolicy::All;
  if (!options.OnlySegments()) {
    downloader.AddModule(std::make_shared<SubAppMainPartDownloader>(id, hasAll, language));
  }
  if (!options.Segments().Span().empty()) {
    downloader.AddModule(std::make_shared<SubAppSegmentsDownloader>(id, options.Segments(), language));
  }
  // Comes after the main part, because the sub-app's own list of segments is needed. With `All`
  // the main part already asks for every segment, and with `None` there is nothing to add; in both
  // cases the catalog isn't asked.
  if (!hasAll && policy != SegmentsDownloadPolicy::None && HasExtraSegments(id)) {
    downloader.AddModule(std::make_shared<SubAppExtraSegmentsDownloader>(id, policy, language));
  }
}

}  // namespace

ISubAppSuperDownloaderPtr ModularSuperDownloaderFactory::CreateDownloader(const DownloadOptionsPtr& options,
                                                                          const AnalyticsInfo& analyticsInfo) {
  if (!options) throw ArgumentNullException("options");
  const auto downloader = std::make_shared<ModularSubAppDownloader>(options->SubAppId(), options->OverrideLang());
  // The first request gives the downloader its id and language, and linked ones add just their
  // steps. The chain has to end in null, as nothing else stops the loop.
  for (const DownloadOptions* next = options.get(); next; next = next->CorrelateOptions().get()) {
    if (next != options.get()) Log::Info("正在添加关联子包下载,ID: " + next->SubAppId());
    AddModules(*downloader, *next);
  }
  if (analyticsInfo) {
    for (const auto& [key, value] : *analyticsInfo) downloader->AddMoreInfo(key, value);
  }
  downloader->AddMoreInfo("downloadMode", static_cast<int32_t>(options->DownloadMode));
  // Steps and analytics values are complete by now, so the download starts with the full list.
  downloader->StartDownload();
  return downloader;
}

ISubAppSuperDownloaderPtr DefaultSuperDownloaderFactory::CreateDownloader(const DownloadOptionsPtr& options) {
  if (!options) throw ArgumentNullException("options");
  const Text folder = SubAppSystem::RequireManager()->GetResourceDownloadPath(options->SubAppId());
  std::shared_ptr<BundleSubAppDownloader> download;
  // Asking for all segments outranks naming some: a request with both takes the plain download,
  // and its names aren't used.
  if (!options->IncludeAllSegments() && !options->Segments().Span().empty()) {
    download = std::make_shared<BundleSubAppSuperDownloader>(options, folder);
  } else {
    download = std::make_shared<BundleSubAppDownloader>(
        nullptr, options->SubAppId(), folder, options->IncludeAllSegments(), options->OverrideLang());
  }
  // Nobody awaits this task; its outcome is read through the adapter's `IsDone` and `Exception`.
  Forget(download->StartDownload());
  return std::make_shared<BundleSubAppSuperDownloaderAdapter>(download);
}

}  // namespace App::Main
