/*
 * Fits downloads of single sub-apps to the scheduler's interface. The first class is a download
 * whose options must name at least one segment. The second wraps a download detail: it asks the
 * detail for its state and error but keeps listeners of its own, which the detail's callbacks
 * reach through it. Neither constructor starts a download; that is up to the creator.
 */
#pragma once

#include "host/subapps/install/bundle_sub_app_downloader.h"
#include "host/subapps/schedule/super_download.h"

/// With these classes the scheduler can use the downloads of the sub-app managers.
namespace App::Main {

/// Downloads a sub-app with some of its segments, or these segments alone.
class BundleSubAppSuperDownloader : public BundleSubAppDownloader {
  REFLECT()
 public:
  BundleSubAppSuperDownloader(const DownloadOptionsPtr& options, const Text& resRoot);

  Text Key() const override;  ///< "s12~songs|levels"

 protected:
  HIDDEN SubAppInstaller::Wish Wanted() const override;

 private:
  // `Key` and `Wanted` read this at each call, so it has to stay unchanged while the download is
  // in use.
  DownloadOptionsPtr _options;
};

class BundleSubAppSuperDownloaderAdapter : public ISubAppSuperDownloader {
  REFLECT()
 public:
  explicit BundleSubAppSuperDownloaderAdapter(const ISubAppDownloadDetailPtr& detail);

  // Does nothing, so the wrapped download runs on.
  void Interrupt() override {}
  void AddOnProgress(Engine::Action<float> listener) override { _onProgress += std::move(listener); }
  void RemoveOnProgress(const Engine::Action<float>& listener) override { _onProgress -= listener; }
  Engine::ErrorPtr Exception() const override { return _detail->Exception(); }
  bool Destroyed() const override { return _owner->Destroyed(); }
  void Dispose() override;
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _detail->IsDone(); }

 private:
  ISubAppDownloadDetailPtr _detail;
  // The detail's callbacks are registered under this object, and `Destroyed` answers from it, not
  // from the detail.
  std::shared_ptr<Lumora::Corla::SimpleDestroyable> _owner = std::make_shared<Lumora::Corla::SimpleDestroyable>();
  HIDDEN Engine::Event<float> _onProgress;
  HIDDEN Engine::Event<> _complete;
};

}  // namespace App::Main
