/*
 * Gives tests a sub-app manager that needs no downloads. It knows the folder of a sub-app, a fixed
 * version and whether sub-apps count as installed. The other members do nothing or return empty
 * values, so code under test may call Install's manager only for those facts.
 */
#pragma once

#include "host/subapps/sub_apps.h"

namespace App::Main {

/// Only says where sub-apps are, and that they are installed or not.
struct Whereabouts : ISubAppManager {
  // Puts the manager into the static SubAppSystem, so it has to run before the code that looks one
  // up. The caller can change isInstalled through the returned pointer.
  static std::shared_ptr<Whereabouts> Install() {
    auto manager = std::make_shared<Whereabouts>();
    SubAppSystem::Configure([&](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppManager(shell, manager); });
    return manager;
  }
  Text ProjectCode() const override { return "x"; }
  Text GetSubAppResourceRoot(const Text& id) const override { return SubAppTest::At("subapp/" + id); }
  bool IsInstalled(const Text&) override { return isInstalled; }
  // Decides the answer of the three overloads that return bool. The one for several names returns
  // no answers either way.
  bool isInstalled = true;

  Text ResourceRoot() const override { return nullptr; }
  bool IsTestMode() const override { return false; }
  void SetIsTestMode(bool) override {}
  std::shared_ptr<ISubAppDownloadManager> DownloadManager() const override { return nullptr; }
  Text GetResourceDownloadPath(const Text&) const override { return nullptr; }
  void Delete(const Text&) override {}
  bool IsInstalled(const Text&, SegmentsDownloadPolicy) override { return isInstalled; }
  bool IsInstalled(const Text&, const Text&) override { return isInstalled; }
  Answers IsInstalled(const Text&, const Names&) override { return {}; }
  bool NeedsUpdateSync(const Text&) override { return false; }
  bool NeedsUpdateSync(const Text&, SegmentsDownloadPolicy) override { return false; }
  bool NeedsUpdateSegmentSync(const Text&, const Text&) override { return false; }
  Answers NeedsUpdateSegmentSync(const Text&, const Names&) override { return {}; }
  // This is a null task, not one completed with false, so code that waits for the outcome can't be
  // tested with it.
  Task<bool> NeedsUpdate(Text) override { return nullptr; }
  Task<bool> NeedsUpdateSegment(Text, Text) override { return nullptr; }
  // Tests compare this number with what is sent to the server, so changing it here changes their
  // expected requests.
  SubAppVersionInfoPtr GetVersion(const Text&) override { return std::make_shared<SubAppVersionInfo>("1.2.3"); }
  ISubAppDownloadDetailPtr Download(const Text&) override { return nullptr; }
  ISubAppDownloadDetailPtr Download(const Text&, bool) override { return nullptr; }
  ISubAppSegmentDownloadDetailPtr DownloadSegment(const Text&, const Text&) override { return nullptr; }
  Task<bool> LoadCatalog(Text) override { return nullptr; }
  Task<bool> LoadSubCatalog(Text, Text) override { return nullptr; }
  bool RemoveCatalog(const Text&) override { return false; }
  bool RemoveSubCatalog(const Text&, const Text&) override { return false; }
};

}  // namespace App::Main
