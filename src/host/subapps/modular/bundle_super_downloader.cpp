#include "host/subapps/modular/bundle_super_downloader.h"

#include "host/subapps/catalog/sub_app_manage_util.h"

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

Text BundleSubAppSuperDownloader::Key() const {
  return fmt::format("{}~{}", SubAppId(), fmt::join(_options->Segments().Span(), "|"));
}

BundleSubAppDownloader::Resources BundleSubAppSuperDownloader::WillDownloadFiles(const SubAppModelPtr& cacheInfo,
                                                                                 bool readOnly) {
  Resources files;
  if (!_options->OnlySegments()) files = BundleSubAppDownloader::WillDownloadFiles(cacheInfo, readOnly);
  if (Offered()) {
    for (const Text& name : _options->Segments()) {
      Resources ofSegment = Offered()->GetSegmentFiles(name, cacheInfo, Language(), true, readOnly);
      if (readOnly && ofSegment.empty() && !SubAppManageUtil::CheckIntegrity(ResRoot(), name)) {
        // The record has files whose installation was never marked as complete, so they are downloaded again.
        const auto nothing = std::make_shared<BundleSubAppDataModel::SubAppModel>();
        ofSegment = Offered()->GetSegmentFiles(name, nothing, Language(), true, true);
      }
      files.insert(files.end(), ofSegment.begin(), ofSegment.end());
    }
  }
  return files;
}

// A download of segments alone leaves the main marker as it is: it says nothing about the sub-app's main part.
void BundleSubAppSuperDownloader::RemoveIntegrityFiles() {
  if (!_options->OnlySegments()) BundleSubAppDownloader::RemoveIntegrityFiles();
  for (const Text& name : _options->Segments()) SubAppManageUtil::RemoveIntegrityFile(ResRoot(), name);
}

void BundleSubAppSuperDownloader::WriteIntegrityFiles() {
  if (!_options->OnlySegments()) BundleSubAppDownloader::WriteIntegrityFiles();
  for (const Text& name : _options->Segments()) SubAppManageUtil::WriteIntegrityFile(ResRoot(), name);
}

BundleSubAppSuperDownloaderAdapter::BundleSubAppSuperDownloaderAdapter(const ISubAppDownloadDetailPtr& detail)
    : _detail(detail) {
  if (!detail) throw ArgumentNullException("detail");
  detail->SetCallbacks(_owner, [this](float progress) { _onProgress(progress); }, [this](bool) { _complete(); });
}

void BundleSubAppSuperDownloaderAdapter::Dispose() {
  _detail->Dispose();
  _owner->Dispose();
}

}  // namespace App::Main
