#pragma once

#include "host/base/callbacks/simple_event.h"
#include "host/services/dl/dl.h"

/// How sub-apps are downloaded, as callers see it.
namespace App::Main {

/// One download of a sub-app. Disposing it stops the download.
///
///     auto download = SubAppSystem::Manager()->Download("s12");
///     download->SetCallbacks(panel, [](float progress) { ... }, [](bool success) { ... });
///     co_await download;
class ISubAppDownloadDetail : public Pivra::IYieldableAndAwaitable, public Engine::IDisposable {
  REFLECT()
 public:
  /// The key by which `ISubAppDownloadManager::GetByKey` finds this download.
  PROPERTY virtual Engine::Text Key() const = 0;
  PROPERTY virtual Engine::Text SubAppId() const = 0;
  MARK(Needed) PROPERTY virtual Pivra::DL::DownloadStatus Status() const = 0;
  MARK(Needed) PROPERTY virtual float Progress() const = 0;  ///< The progress from 0 to 1.
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  virtual void Stop() = 0;
  /// Sets both callbacks, which replace earlier ones and are called only while `owner` lives. When the download has
  /// ended already, `onDone` is called at once.
  virtual void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                            Engine::Action<bool> onDone) = 0;
};
using ISubAppDownloadDetailPtr = std::shared_ptr<ISubAppDownloadDetail>;

class ISubAppSegmentDownloadDetail : public virtual ISubAppDownloadDetail {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text SegmentName() const = 0;
};
using ISubAppSegmentDownloadDetailPtr = std::shared_ptr<ISubAppSegmentDownloadDetail>;

class SubAppDownloadEvent : public Lumora::Corla::SimpleEvent<ISubAppDownloadDetailPtr> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};

class ISubAppDownloadManager {
  REFLECT()
 public:
  virtual ~ISubAppDownloadManager() = default;
  PROPERTY virtual SubAppDownloadEvent& OnProgress() = 0;
  PROPERTY virtual SubAppDownloadEvent& OnDone() = 0;  ///< Raised when a download has succeeded, failed or was stopped.
  /// All downloads, the oldest first.
  PROPERTY virtual const std::vector<ISubAppDownloadDetailPtr>& DownloadList() const = 0;
  /// The newest download with this key, or none.
  virtual ISubAppDownloadDetailPtr GetByKey(const Engine::Text& key) const = 0;

  // These forget and dispose downloads. What hasn't started has no status that `mode` could name.
  /// Removes the download with this key or, unless `exact`, all whose keys contain it.
  virtual void Clean(const Engine::Text& key, bool exact) = 0;
  virtual void Clean(Pivra::DL::CleanMode mode) = 0;

  // Without `overwrite`, a download that runs already is given again.
  virtual ISubAppDownloadDetailPtr Download(const Engine::Text& id, bool overwrite) = 0;
  virtual ISubAppDownloadDetailPtr Download(const Engine::Text& id, bool includeAllSegments, bool overwrite) = 0;
  virtual ISubAppSegmentDownloadDetailPtr DownloadSegment(const Engine::Text& id, const Engine::Text& segmentName,
                                                          bool overwrite) = 0;
};

}  // namespace App::Main
