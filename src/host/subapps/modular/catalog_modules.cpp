#include "host/subapps/modular/catalog_modules.h"

#include <ranges>

#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/segments_download_util.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/files/archives.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

using Model = BundleSubAppDataModel;
using SubAppModel = Model::SubAppModel;
using Resources = std::vector<Model::ResourceModelPtr>;

namespace {

/// The record to compare with when the real one is complete, but the marker is missing. In that case the last run was
/// killed between writing the two. If nothing were downloaded now, no run would ever write the marker.
Model::SubAppModelPtr Nothing() { return std::make_shared<SubAppModel>(); }

/// An archive without an address can't be downloaded, so it must not count as installed either.
bool HasNoAddress(const Model::ResourceModelPtr& file) { return file && file->DownloadUrls.Span().empty(); }

}  // namespace

CatalogModule::CatalogModule(const Text& subAppId, const Text& language)
    : _subAppId(subAppId), _language(language.IsEmpty() ? Device::Language() : language) {
  if (subAppId.IsBlank()) throw ArgumentNullException("subAppId");
  SubAppManageUtil::RequireSafeName(subAppId, "subAppId");
  _targetDirectory = SubAppSystem::RequireManager()->GetResourceDownloadPath(subAppId);
  _subAppModel = SubAppDataService::Require()->GetData(subAppId);
}

Task<Resources> CatalogModule::GetDownloadFiles() {
  co_await Prepare();
  if (!_subAppModel) co_return Resources();
  co_await KeepArchives(DownloadTempDirectory(), _subAppModel->Addresses());
  // After a run that was broken off, the record must be read from the disk, and not from memory.
  if (!SubAppManageUtil::IsValid(_targetDirectory, true)) SubAppCacheInfoCenter::Expire(_subAppId);
  _installed = SubAppCacheInfoCenter::GetCache(_subAppId, _targetDirectory);
  _files = Compare(*_subAppModel, _installed, true);
  co_return _files;
}

Task<> CatalogModule::RemoveIntegrityFiles() {
  co_await SubAppCacheInfoCenter::SaveWithoutAsync(_subAppId, _targetDirectory, _installed, _files);
  for (const Text& segment : Markers()) SubAppManageUtil::RemoveIntegrityFile(_targetDirectory, segment);
}

Task<> CatalogModule::SaveCacheInfo() {
  Compare(*_subAppModel, _installed, false);
  return SubAppCacheInfoCenter::SaveCacheAsync(_subAppId, _targetDirectory, _installed);
}

void CatalogModule::WriteIntegrityFiles() {
  // The sub-app's own marker is written last, so that the others are there when it is.
  for (const Text& segment : std::views::reverse(Markers())) {
    SubAppManageUtil::WriteIntegrityFile(_targetDirectory, segment);
  }
}

SubAppMainPartDownloader::SubAppMainPartDownloader(const Text& subAppId, bool includeAllSegments, const Text& language)
    : CatalogModule(subAppId, language.IsBlank() ? nullptr : language), _includeAllSegments(includeAllSegments) {}

Task<> SubAppMainPartDownloader::Prepare() {
  const Text folder = TargetDirectory();
  if (!SubAppManageUtil::CheckIntegrity(folder) || SubAppManageUtil::IsValid(folder, false)) co_return;
  Log::Info("子包完整性出现缺陷，正在删除子包文件夹：" + folder);
  co_await FiDi::DeleteAsync(folder);
}

Resources SubAppMainPartDownloader::Compare(const SubAppModel& all, const SubAppModelPtr& installed, bool readOnly) {
  SubAppModel offered = all;
  std::vector<Model::KeyResourceModelPtr> segments;
  std::ranges::remove_copy_if(all.SegmentResources, std::back_inserter(segments), &HasNoAddress);
  offered.SegmentResources = Array<Model::KeyResourceModelPtr>(std::span<const Model::KeyResourceModelPtr>(segments));
  _lacksSegments = segments.size() < all.SegmentResources.Span().size();

  Resources files = offered.GetDownloadFiles(Language(), installed, _includeAllSegments, readOnly);
  if (!readOnly || !files.empty() || SubAppManageUtil::CheckIntegrity(TargetDirectory())) return files;
  return offered.GetDownloadFiles(Language(), Nothing(), _includeAllSegments, readOnly);
}

std::vector<Text> SubAppMainPartDownloader::Markers() const {
  if (_includeAllSegments && !_lacksSegments) return {nullptr, SubAppManageUtil::ALL_SEGMENTS};
  return {nullptr};
}

Resources SegmentsModule::Compare(const SubAppModel& offered, const SubAppModelPtr& installed, bool readOnly) {
  const bool isCurrent = offered.IsCurrent(*installed);
  if (!readOnly) {
    for (const Text& name : _segmentsWithFiles) offered.GetSegmentFiles(name, installed, Language(), isCurrent, false);
    return {};
  }
  Resources files;
  _segmentsWithFiles.clear();
  for (const Text& name : SegmentNames()) {
    Resources ofSegment = offered.GetSegmentFiles(name, installed, Language(), isCurrent, true);
    if (ofSegment.empty() && !SubAppManageUtil::CheckIntegrity(TargetDirectory(), name)) {
      ofSegment = offered.GetSegmentFiles(name, Nothing(), Language(), true, true);
    }
    if (std::ranges::any_of(ofSegment, &HasNoAddress)) {
      Log::Warning(fmt::format("The segment {} of {} has an archive without an address.", name, SubAppId()));
      continue;
    }
    if (!ofSegment.empty()) _segmentsWithFiles.push_back(name);
    files.insert(files.end(), ofSegment.begin(), ofSegment.end());
  }
  return files;
}

SubAppSegmentsDownloader::SubAppSegmentsDownloader(const Text& subAppId, const Array<Text>& segmentNames,
                                                   const Text& language)
    : SegmentsModule(subAppId, language), _segments(segmentNames) {
  if (segmentNames.Span().empty()) throw ArgumentNullException("segmentNames");
}

SubAppExtraSegmentsDownloader::SubAppExtraSegmentsDownloader(
    const Text& subAppId, ::App::Main::SegmentsDownloadPolicy segmentsDownloadPolicy, const Text& language)
    : SegmentsModule(subAppId, language), _segmentsDownloadPolicy(segmentsDownloadPolicy) {}

Task<> SubAppExtraSegmentsDownloader::Prepare() {
  _segments = SegmentsDownloadUtil::GetPolicySegmentsComplex(SubAppId(), _segmentsDownloadPolicy, true);
  return Task<>::Completed();
}

}  // namespace App::Main
