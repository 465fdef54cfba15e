/*
 * Narrows a sub-app download to chosen segments by changing its key and its wish, and relays the
 * events of a download detail to the scheduler's listeners.
 */
#include "host/subapps/modular/bundle_super_downloader.h"

namespace App::Main {

using namespace Engine;

namespace {

const DownloadOptions& RequireSegments(const DownloadOptionsPtr& options) {
  if (!options) throw ArgumentNullException("options");
  if (options->Segments().Span().empty()) throw ArgumentNullException("options.Segments");
  return *options;
}

}  // namespace

BundleSubAppSuperDownloader::BundleSubAppSuperDownloader(const DownloadOptionsPtr& options, const Text& resRoot)
    : BundleSubAppDownloader(
          nullptr, RequireSegments(options).SubAppId(), resRoot, SegmentsDownloadPolicy::None, options->OverrideLang()),
      _options(options) {}

// The order of the segments counts: the same two the other way round make another key.
Text BundleSubAppSuperDownloader::Key() const {
  return fmt::format("{}~{}", SubAppId(), fmt::join(_options->Segments().Span(), "|"));
}

SubAppInstaller::Wish BundleSubAppSuperDownloader::Wanted() const {
  SubAppInstaller::Wish wish = BundleSubAppDownloader::Wanted();
  wish.hasMain = !_options->OnlySegments();
  // `assign` drops any segments that the base class put into the wish; apart from `hasMain`, the
  // rest of it stays.
  wish.segments.assign(_options->Segments().begin(), _options->Segments().end());
  return wish;
}

BundleSubAppSuperDownloaderAdapter::BundleSubAppSuperDownloaderAdapter(const ISubAppDownloadDetailPtr& detail)
    : _detail(detail) {
  if (!detail) throw ArgumentNullException("detail");
  // The flag that comes with completion is dropped, so listeners learn just that the download has
  // ended.
  detail->SetCallbacks(_owner, [this](float progress) { _onProgress(progress); }, [this](bool) { _complete(); });
}

void BundleSubAppSuperDownloaderAdapter::Dispose() {
  _detail->Dispose();
  _owner->Dispose();
}

}  // namespace App::Main
