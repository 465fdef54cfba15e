#pragma once

#include "host/lifecycle/sub_app_manager.h"

namespace App::Main {

/// The downloads of a sub-app manager, one after another: what is asked for while one runs waits for its end.
class BundleSubAppDownloadManager
    : public ISubAppDownloadManager,
      public std::enable_shared_from_this<BundleSubAppDownloadManager> {
  REFLECT()
 public:
  using Text = Engine::Text;

  explicit BundleSubAppDownloadManager(ISubAppManager& manager);
  HIDDEN void Leave() { _manager = nullptr; }  ///< Its sub-app manager is destroyed, so nothing new is downloaded.

  SubAppDownloadEvent& OnProgress() override { return _onProgress; }
  SubAppDownloadEvent& OnDone() override { return _onDone; }
  const std::vector<ISubAppDownloadDetailPtr>& DownloadList() const override { return _downloadList; }
  ISubAppDownloadDetailPtr GetByKey(const Text& key) const override;
  void Clean(const Text& key, bool exact) override;
  void Clean(Pivra::DL::CleanMode mode) override;
  ISubAppDownloadDetailPtr Download(const Text& id, bool overwrite) override { return Download(id, false, overwrite); }
  ISubAppDownloadDetailPtr Download(const Text& id, bool includeAllSegments, bool overwrite) override;
  ISubAppSegmentDownloadDetailPtr DownloadSegment(const Text& id, const Text& segmentName, bool overwrite) override;

 private:
  HIDDEN Text FolderOf(const Text& id) const;
  /// The running download with this key, if there is one. With `overwrite` it is stopped, and none is given.
  HIDDEN ISubAppDownloadDetailPtr Join(const Text& key, bool overwrite) const;
  HIDDEN void Add(const ISubAppDownloadDetailPtr& download);
  HIDDEN void CleanWhere(const Engine::Delegate<bool(const ISubAppDownloadDetail&)>& matches);
  bool CanStartDownload() const;
  void ItemOnDone(ISubAppDownloadDetailPtr item);

  HIDDEN ISubAppManager* _manager;
  std::vector<ISubAppDownloadDetailPtr> _downloadList;
  HIDDEN SubAppDownloadEvent _onProgress;
  HIDDEN SubAppDownloadEvent _onDone;
};

}  // namespace App::Main
