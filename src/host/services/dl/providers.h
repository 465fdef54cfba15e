#pragma once

#include "engine/core/event.h"
#include "host/base/callbacks/simple_event.h"
#include "host/services/dl/download.h"

/// What the download service is made of.
namespace Pivra {

class DL::DownloadEvent : public Lumora::Corla::SimpleEvent<IDownloadDetailPtr> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};

/// Reports all downloads of the app, and keeps those that were added to it. For the main thread.
class DL::IDownloadManager {
  REFLECT()
 public:
  virtual ~IDownloadManager() = default;
  PROPERTY virtual DownloadEvent& OnProgress() = 0;
  PROPERTY virtual DownloadEvent& OnDone() = 0;  ///< Raised when a download has succeeded, failed or was stopped.
  /// The downloads that were added. C# gets a copy of the list.
  PROPERTY virtual const std::vector<IDownloadDetailPtr>& All() const = 0;
  /// The newest download with this key, or none.
  virtual IDownloadDetailPtr GetByKey(const Engine::Text& key) const = 0;
  /// Removes and disposes the downloads in the states that `mode` names. Those that haven't started stay.
  virtual void Clean(CleanMode mode) = 0;
};

class DL::IDownloadStatistics {
  REFLECT()
 public:
  virtual ~IDownloadStatistics() = default;
  /// Raised with the number of bytes that have just arrived, on any thread.
  PROPERTY virtual Engine::Event<int32_t>& OnDataTraffic() = 0;
};

/// Fetches into memory. The blocking ones log their failures, and give -1 or none.
class DL::IDownloadProviderSimple {
  REFLECT()
 public:
  virtual ~IDownloadProviderSimple() = default;
  virtual int64_t GetSize(const Engine::Text& url) = 0;
  virtual Engine::Task<int64_t> GetSizeAsync(Engine::Text url) = 0;
  virtual Engine::Bytes DownloadBytes(const Engine::Text& url) = 0;
  /// Gives the finished download, failed or not.
  virtual Engine::Task<IDownloadDetailResultPtr> DownloadBytesAsync(Engine::Text url) = 0;
  virtual IDownloadDetailResultPtr DownloadBytesDetail(const Engine::Text& url) = 0;  ///< Started.
  /// Inside this call when it has finished by then.
  virtual void DownloadBytesCallback(const Engine::Text& url, Engine::Action<IDownloadDetailResultPtr> callback) = 0;
  virtual IDownloadDetailResultPtr DownloadAudioClip(const Engine::Text& url) = 0;  ///< Started.
};

class DL::IDownloadProviderComplex {
  REFLECT()
 public:
  virtual ~IDownloadProviderComplex() = default;
  virtual IDownloadDetailPtr DownloadComplex(const Engine::Text& url, const Engine::Text& destPath,
                                             const ComplexDownloadOptionsPtr& options) = 0;  ///< Started.
};

class DL::IDownloadProviderQueue {
  REFLECT()
 public:
  virtual ~IDownloadProviderQueue() = default;
  virtual IDownloadQueuePtr Queue(const Engine::Array<QueueItemPtr>& items, const Engine::Text& defaultDir,
                                  const ComplexDownloadOptionsPtr& defaultOptions = nullptr) = 0;  ///< Started.
};

}  // namespace Pivra
