#pragma once

#include "host/services/log/log.h"
#include "host/subapps/install/bundle_sub_app_download_manager.h"

namespace App::Main {

/// What the managers of all builds have in common: their folder, their downloads, and the content catalogs.
class BasicSubAppManager : public ISubAppManager {
  REFLECT()
 public:
  ~BasicSubAppManager() override { _downloadManager->Leave(); }

  Text ProjectCode() const override { return _projectCode; }
  Text ResourceRoot() const override { return _resourceRoot; }
  std::shared_ptr<ISubAppDownloadManager> DownloadManager() const override { return _downloadManager; }
  Text GetSubAppResourceRoot(const Text& id) const override;
  Text GetResourceDownloadPath(const Text& id) const override;

  ISubAppSegmentDownloadDetailPtr DownloadSegment(const Text& id, const Text& segmentName) override {
    return _downloadManager->DownloadSegment(id, segmentName, false);
  }

  Engine::Task<bool> LoadCatalog(Text subAppId) override;
  Engine::Task<bool> LoadSubCatalog(Text subAppId, Text identifier) override;
  bool RemoveCatalog(const Text& subAppId) override;
  bool RemoveSubCatalog(const Text& subAppId, const Text& identifier) override;

 protected:
  BasicSubAppManager();

  HIDDEN virtual void LogInfo(const Engine::Value& line) const { Pivra::Log::Info(line); }
  /// Called before a sub-catalog in the app package is tried. Some managers log its path.
  HIDDEN virtual void LogBuiltInSubCatalog(const Text&) const {}
  HIDDEN virtual void LogError(const Engine::Value& line) const { Pivra::Log::Error(line); }

 private:
  /// The folder that has the file. None when the sub-app isn't there, or has no such file.
  HIDDEN Text FindCatalog(const Text& subAppId, const Text& fileName) const;

  Text _resourceRoot;
  Text _projectCode;
  std::shared_ptr<BundleSubAppDownloadManager> _downloadManager;
};

}  // namespace App::Main
