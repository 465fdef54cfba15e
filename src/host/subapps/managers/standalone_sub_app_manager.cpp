/*
 * Tells what is installed and what is outdated in an app built around one master sub-app. The
 * constructor takes the master's id from the configuration and makes the server's catalog current,
 * and the segment checks rely on both. The record in the download folder says which segments are
 * installed, the catalog's record which are offered, and comparing the two shows whether an update
 * is due. This class remembers no answers, so a check reads the records anew.
 */
#include "host/subapps/managers/standalone_sub_app_manager.h"

#include "host/base/config/corla_cfg.h"
#include "host/subapps/catalog/server/bundle_sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

using namespace Engine;
using Lumora::Corla::CorlaCfg;

namespace {

// Null stands both for a missing record and for a segment that isn't in it, so callers needn't
// check the record first. Null entries in the list are skipped.
BundleSubAppDataModel::KeyResourceModelPtr FindSegment(const BundleSubAppDataModel::SubAppModelPtr& record,
                                                       const Text& name) {
  if (!record) return nullptr;
  for (const auto& resource : record->SegmentResources) {
    if (resource && SubAppDataHelper::MatchSectionName(resource->Key, "s", name)) return resource;
  }
  return nullptr;
}

}  // namespace

StandaloneSubAppManager::StandaloneSubAppManager() : _masterSubAppId(CorlaCfg::App()["code_name"]) {
  SubAppDataService::SetInstance(std::make_shared<Launcher::BundleSubAppDataService>());
  SubAppManageUtil::WriteIntegrityFile(SubAppPlaces::Of(_masterSubAppId).downloaded);
}

void StandaloneSubAppManager::Delete(const Text&) { throw NotSupportedException(); }

// The master counts as installed without a look at its places. Any other id must pass as a name
// before it is used to find them.
bool StandaloneSubAppManager::IsInstalled(const Text& id) {
  if (id == _masterSubAppId) return true;
  return SubAppManageUtil::IsSafeName(id) && SubAppPlaces::Of(id).whole != nullptr;
}

bool StandaloneSubAppManager::IsInstalled(const Text& id, const Text& segmentName) {
  return id == _masterSubAppId &&
         FindSegment(SubAppDataHelper::ReadCacheInfo(id, GetResourceDownloadPath(id)), segmentName);
}

// For the master, the record is read again for each name, so a long list costs as many reads.
StandaloneSubAppManager::Answers StandaloneSubAppManager::IsInstalled(const Text& id, const Names& segmentNames) {
  Answers answers;
  for (const Text& name : segmentNames) answers.Set(name, IsInstalled(id, name));
  return answers;
}

bool StandaloneSubAppManager::NeedsUpdateSegmentSync(const Text& id, const Text& segmentName) {
  if (id != _masterSubAppId) return false;
  // Either side may be null, when its record or the segment is missing, and `IsInvalidFileHash`
  // decides what that means. Other ids have returned by now, so they need no catalog.
  const auto offered = FindSegment(SubAppDataService::Require()->GetData(id), segmentName);
  const auto installed = FindSegment(SubAppDataHelper::ReadCacheInfo(id, GetResourceDownloadPath(id)), segmentName);
  return BundleSubAppDataModel::SubAppModel::IsInvalidFileHash(installed, offered);
}

StandaloneSubAppManager::Answers StandaloneSubAppManager::NeedsUpdateSegmentSync(const Text& id,
                                                                                 const Names& segmentNames) {
  Answers answers;
  for (const Text& name : segmentNames) answers.Set(name, NeedsUpdateSegmentSync(id, name));
  return answers;
}

Task<bool> StandaloneSubAppManager::NeedsUpdateSegment(Text id, Text segmentName) {
  co_return NeedsUpdateSegmentSync(id, segmentName);
}

SubAppVersionInfoPtr StandaloneSubAppManager::GetVersion(const Text& id) {
  return SubAppManageUtil::LoadVersion(GetSubAppResourceRoot(id));
}

ISubAppDownloadDetailPtr StandaloneSubAppManager::Download(const Text& id) { return Download(id, false); }
ISubAppDownloadDetailPtr StandaloneSubAppManager::Download(const Text&, bool) {
  throw NotSupportedException("单品不支持下载子包");
}

}  // namespace App::Main
