#pragma once

#include "host/subapps/managers/basic_sub_app_manager.h"

namespace App::Main {

/// The sub-apps of an app that is one product: the master sub-app, which the configuration names, and others that ship
/// inside the package. Only segments of the master are ever downloaded.
class StandaloneSubAppManager : public BasicSubAppManager {
  REFLECT()
 public:
  StandaloneSubAppManager();  ///< Makes the server's catalog the current one.

  bool IsTestMode() const override { return _isTestMode; }
  void SetIsTestMode(bool value) override { _isTestMode = value; }
  void Delete(const Text& id) override;  ///< `NotSupportedException`

  bool IsInstalled(const Text& id) override;
  bool IsInstalled(const Text& id, SegmentsDownloadPolicy) override { return IsInstalled(id); }
  bool IsInstalled(const Text& id, const Text& segmentName) override;
  Answers IsInstalled(const Text& id, const Names& segmentNames) override;
  bool NeedsUpdateSync(const Text&) override { return false; }
  bool NeedsUpdateSync(const Text&, SegmentsDownloadPolicy) override { return false; }
  bool NeedsUpdateSegmentSync(const Text& id, const Text& segmentName) override;
  Answers NeedsUpdateSegmentSync(const Text& id, const Names& segmentNames) override;
  Engine::Task<bool> NeedsUpdate(Text) override { return Engine::Task<bool>::Completed(false); }
  Engine::Task<bool> NeedsUpdateSegment(Text id, Text segmentName) override;
  SubAppVersionInfoPtr GetVersion(const Text& id) override;

  // `NotSupportedException`
  ISubAppDownloadDetailPtr Download(const Text& id) override;
  ISubAppDownloadDetailPtr Download(const Text& id, bool includeAllSegments) override;

 protected:
  HIDDEN void LogBuiltInSubCatalog(const Text& path) const override { LogInfo("CatalogPath " + path); }

 private:
  Text _masterSubAppId;
  bool _isTestMode = false;
};

}  // namespace App::Main
