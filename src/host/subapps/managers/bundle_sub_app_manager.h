#pragma once

#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "host/subapps/catalog/sub_app_basic_info_cache.h"
#include "host/subapps/managers/basic_sub_app_manager.h"

namespace App::Main {

/// The sub-apps of an app that installs them from the maker's server. Its answers are remembered for about a minute, or
/// until a download or a new catalog changes them.
class BundleSubAppManager : public BasicSubAppManager, public ISubAppInfoCaching {
  REFLECT()
 public:
  BundleSubAppManager();  ///< Makes the server's catalog the current one.

  bool IsTestMode() const override { return _isTestMode; }
  void SetIsTestMode(bool value) override;  ///< Only in debug builds.
  void Delete(const Text& id) override;

  bool IsInstalled(const Text& id) override { return IsInstalled(id, SegmentsDownloadPolicy::None); }
  bool IsInstalled(const Text& id, SegmentsDownloadPolicy policy) override;
  bool IsInstalled(const Text& id, const Text& segmentName) override;
  Answers IsInstalled(const Text& id, const Names& segmentNames) override;
  bool NeedsUpdateSync(const Text& id) override;
  /// The policy changes nothing: segments are looked at only when their sub-app is current.
  bool NeedsUpdateSync(const Text& id, SegmentsDownloadPolicy) override { return NeedsUpdateSync(id); }
  bool NeedsUpdateSegmentSync(const Text& id, const Text& segmentName) override;
  Answers NeedsUpdateSegmentSync(const Text& id, const Names& segmentNames) override;
  Engine::Task<bool> NeedsUpdate(Text id) override;
  Engine::Task<bool> NeedsUpdateSegment(Text id, Text segmentName) override;
  SubAppVersionInfoPtr GetVersion(const Text& id) override;

  ISubAppDownloadDetailPtr Download(const Text& id) override { return Download(id, false); }
  ISubAppDownloadDetailPtr Download(const Text& id, bool includeAllSegments) override;

  void InvalidateCache() override { _infoCache.Purge(); }
  void InvalidateCache(const Text& id) override { _infoCache.RemoveCache(id); }
  void InvalidateCache(const Text& id, const Text& segment) override { _infoCache.RemoveCache(id, segment); }

 protected:
  HIDDEN void LogInfo(const Engine::Value& line) const override;
  HIDDEN void LogError(const Engine::Value& line) const override;

 private:
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;
  HIDDEN bool HasPolicySegments(const Text& id, SegmentsDownloadPolicy policy);
  HIDDEN bool IsSegmentInstalled(const Text& id, const Text& folder, const SubAppModelPtr& installed, const Text& name);
  HIDDEN bool IsSegmentOutdated(const Text& id, const Text& folder, const SubAppModelPtr& installed, const Text& name);

  bool _isTestMode;
  HIDDEN std::shared_ptr<Pivra::Log::ILogger> _logger;
  HIDDEN SubAppBasicInfoCache _infoCache;
};

}  // namespace App::Main
