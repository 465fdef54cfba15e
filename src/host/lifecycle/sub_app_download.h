#pragma once

#include "host/base/callbacks/simple_event.h"
#include "host/services/dl/dl.h"

/// How sub-apps are downloaded, as callers see it.
namespace App::Main {

/// One download of a sub-app, from its request on. Disposing it stops it.
///
///     auto download = SubAppSystem::Manager()->Download("s12");
///     download->SetCallbacks(panel, [](float progress) { ... }, [](bool success) { ... });
///     co_await download;
class ISubAppDownloadDetail : public Pivra::IYieldableAndAwaitable, public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text Key() const = 0;  ///< For `ISubAppDownloadManager::GetByKey`.
  PROPERTY virtual Engine::Text SubAppId() const = 0;
  PROPERTY virtual Pivra::DL::DownloadStatus Status() const = 0;
  PROPERTY virtual float Progress() const = 0;  ///< 0 to 1.
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  virtual void Stop() = 0;
  /// Both are called while `owner` lives, and replace earlier ones. A finished download calls `onDone` at once.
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
  PROPERTY virtual SubAppDownloadEvent& OnDone() = 0;  ///< Succeeded, failed or stopped.
  PROPERTY virtual const std::vector<ISubAppDownloadDetailPtr>& DownloadList() const = 0;  ///< The oldest first.
  virtual ISubAppDownloadDetailPtr GetByKey(const Engine::Text& key) const = 0;            ///< The newest one.

  // These forget and dispose downloads. What hasn't started has no status that `mode` could name.
  virtual void Clean(const Engine::Text& key, bool exact) = 0;  ///< Otherwise all keys that contain it.
  virtual void Clean(Pivra::DL::CleanMode mode) = 0;

  // Without `overwrite`, a download that runs already is given again.
  virtual ISubAppDownloadDetailPtr Download(const Engine::Text& id, bool overwrite) = 0;
  virtual ISubAppDownloadDetailPtr Download(const Engine::Text& id, bool includeAllSegments, bool overwrite) = 0;
  virtual ISubAppSegmentDownloadDetailPtr DownloadSegment(const Engine::Text& id, const Engine::Text& segmentName,
                                                          bool overwrite) = 0;
};

}  // namespace App::Main
