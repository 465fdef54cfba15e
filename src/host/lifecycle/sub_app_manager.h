#pragma once

#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_download.h"
#include "host/lifecycle/sub_app_version_info.h"

namespace App::Main {

/// The sub-apps on this device. "main" is the one that the app itself begins with.
///
///     auto manager = SubAppSystem::Manager();
///     if (!manager->IsInstalled(id) || manager->NeedsUpdateSync(id)) co_await manager->Download(id);
class ISubAppManager {
  REFLECT()
 public:
  using Text = Engine::Text;
  using Names = std::vector<Engine::Text>;
  using Answers = Engine::Dictionary<Engine::Text, bool>;  ///< By name, in the order of the question.

  virtual ~ISubAppManager() = default;
  PROPERTY virtual Text ProjectCode() const = 0;
  PROPERTY virtual Text ResourceRoot() const = 0;  ///< Below it lie the folders of downloaded sub-apps.
  PROPERTY virtual bool IsTestMode() const = 0;    ///< For hot code; the host doesn't act on it.
  virtual void SetIsTestMode(bool value) = 0;
  PROPERTY virtual std::shared_ptr<ISubAppDownloadManager> DownloadManager() const = 0;

  virtual Text GetSubAppResourceRoot(const Text& id) const = 0;    ///< The folder that it is read from.
  virtual Text GetResourceDownloadPath(const Text& id) const = 0;  ///< The folder that a download installs into.
  virtual void Delete(const Text& id) = 0;                         ///< Ends its downloads, too.

  /// Complete and usable in the app's language. A segment counts only with its sub-app.
  virtual bool IsInstalled(const Text& id) = 0;
  virtual bool IsInstalled(const Text& id, SegmentsDownloadPolicy policy) = 0;
  virtual bool IsInstalled(const Text& id, const Text& segmentName) = 0;
  virtual Answers IsInstalled(const Text& id, const Names& segmentNames) = 0;

  /// Whether the server has something newer, as far as its catalog is known here.
  virtual bool NeedsUpdateSync(const Text& id) = 0;
  virtual bool NeedsUpdateSync(const Text& id, SegmentsDownloadPolicy policy) = 0;
  virtual bool NeedsUpdateSegmentSync(const Text& id, const Text& segmentName) = 0;
  virtual Answers NeedsUpdateSegmentSync(const Text& id, const Names& segmentNames) = 0;
  virtual Engine::Task<bool> NeedsUpdate(Text id) = 0;
  virtual Engine::Task<bool> NeedsUpdateSegment(Text id, Text segmentName) = 0;

  virtual SubAppVersionInfoPtr GetVersion(const Text& id) = 0;

  // These start a download, or give the one that runs.
  virtual ISubAppDownloadDetailPtr Download(const Text& id) = 0;
  virtual ISubAppDownloadDetailPtr Download(const Text& id, bool includeAllSegments) = 0;
  virtual ISubAppSegmentDownloadDetailPtr DownloadSegment(const Text& id, const Text& segmentName) = 0;

  // The catalogs of a sub-app's content.
  virtual Engine::Task<bool> LoadCatalog(Text subAppId) = 0;
  virtual Engine::Task<bool> LoadSubCatalog(Text subAppId, Text identifier) = 0;
  virtual bool RemoveCatalog(const Text& subAppId) = 0;
  virtual bool RemoveSubCatalog(const Text& subAppId, const Text& identifier) = 0;
};
using ISubAppManagerPtr = std::shared_ptr<ISubAppManager>;

/// A manager that remembers its answers for a while. Whoever changes what is installed tells it.
class ISubAppInfoCaching {
  REFLECT()
 public:
  virtual ~ISubAppInfoCaching() = default;
  virtual void InvalidateCache() = 0;
  virtual void InvalidateCache(const Engine::Text& id) = 0;
  virtual void InvalidateCache(const Engine::Text& id, const Engine::Text& segment) = 0;
};

}  // namespace App::Main
