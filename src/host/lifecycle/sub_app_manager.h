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
  REFLECT(Shared, MainThread)
 public:
  using Text = Engine::Text;
  using Names = std::vector<Engine::Text>;
  /// The answers by name, in the order in which the names were given.
  using Answers = Engine::Dictionary<Engine::Text, bool>;

  virtual ~ISubAppManager() = default;
  PROPERTY virtual Text ProjectCode() const = 0;
  PROPERTY virtual Text ResourceRoot() const = 0;  ///< The folder that holds the folders of all downloaded sub-apps.
  /// Whether hot code should run in test mode. The host itself ignores this.
  MARK(Needed) PROPERTY virtual bool IsTestMode() const = 0;
  virtual void SetIsTestMode(bool value) = 0;
  PROPERTY virtual std::shared_ptr<ISubAppDownloadManager> DownloadManager() const = 0;

  virtual Text GetSubAppResourceRoot(const Text& id) const = 0;  ///< The folder from which the sub-app is read.
  /// The folder into which a download installs the sub-app.
  virtual Text GetResourceDownloadPath(const Text& id) const = 0;
  virtual void Delete(const Text& id) = 0;  ///< Deletes an installed sub-app and ends its downloads.

  /// Whether the sub-app is complete and usable in the app's language. A segment counts as installed only if its
  /// sub-app is.
  MARK(Needed) virtual bool IsInstalled(const Text& id) = 0;
  virtual bool IsInstalled(const Text& id, SegmentsDownloadPolicy policy) = 0;
  MARK(Needed) virtual bool IsInstalled(const Text& id, const Text& segmentName) = 0;
  virtual Answers IsInstalled(const Text& id, const Names& segmentNames) = 0;

  /// Whether the server offers something newer, by the catalog that was last received.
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
  MARK(Needed) virtual bool RemoveCatalog(const Text& subAppId) = 0;
  MARK(Needed) virtual bool RemoveSubCatalog(const Text& subAppId, const Text& identifier) = 0;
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
