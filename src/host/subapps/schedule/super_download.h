#pragma once

#include "engine/tasks/cancellation.h"
#include "host/services/awaitable.h"
#include "host/subapps/schedule/download_options.h"

/// The download scheduler. It decides which downloads of sub-apps run, and in which order.
namespace App::Main {

enum class SubAppSuperDownloadStage { OnStart, OnProgress, OnDone };

/// Which callbacks an interrupted download calls.
enum class MARK(Flags) InterruptPolicy {
  None = 0,
  CallEventOnRestart = 1,  ///< The callback for the start is called each time the download continues.
  /// The callback for the end is called with an `Interrupted` error, though the download continues later.
  CallEventOnInterrupt = 2,
};

/// Ways to put a download in line. The scheduler's own functions take bools in place of these.
enum class QueuePolicy { WaitInLine, JumpInLine, ForceStartDownload };

/// The reason why the scheduler didn't start a download, or interrupted it.
class SubAppSuperDownloadException : public Engine::ErrorOf<SubAppSuperDownloadException, Engine::Exception> {
  REFLECT()
 public:
  enum class ErrorType { NetworkDownloadRejected, NoStorageSpaceLeft, Interrupted, NetworkUnreachable };

  explicit SubAppSuperDownloadException(ErrorType type) : _type(type) {}

  PROPERTY ErrorType Type() const { return _type; }
  Engine::Text Message() const override;  ///< The message, after a line with the name of the error's type.

 private:
  ErrorType _type;
};

/// Further entries for the events that a download reports to analytics.
using AnalyticsInfo = std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Value>>;

/// One request that the scheduler has taken. It may wait, run, be interrupted and be tried again, and it can be started
/// again when it is done. Disposing it cancels it for good.
class IDownloadEntry : public Lumora::Corla::IDestroyable, public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  using Ptr = std::shared_ptr<IDownloadEntry>;
  using Callback = Engine::Action<Ptr>;

  PROPERTY virtual float Progress() const = 0;  ///< The progress from 0 to 1, as it was last reported.
  PROPERTY virtual bool IsDownloading() const = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;  ///< The error, or none after a success.
  PROPERTY virtual DownloadOptionsPtr Options() const = 0;
  PROPERTY virtual ::App::Main::InterruptPolicy InterruptPolicy() const = 0;
  virtual void SetInterruptPolicy(::App::Main::InterruptPolicy value) = 0;

  virtual void StartDownload(bool forceDownload) = 0;
  virtual void CancelDownload() = 0;
  virtual void SetAnalyticsInfo(AnalyticsInfo info) = 0;

  // The owner comes first. Callbacks are called while it lives; one that comes too late is called at once.
  virtual void ClearCallbacks() = 0;  ///< Removes all callbacks and their owner.
  virtual Ptr SetRefObject(const Lumora::Corla::IDestroyablePtr& refObj) = 0;
  virtual Ptr SetCallbackStarted(Callback callback) = 0;
  virtual Ptr SetCallbackProgress(Callback callback) = 0;
  virtual Ptr SetCallbackDone(Callback callback) = 0;
};
using IDownloadEntryPtr = IDownloadEntry::Ptr;

/// Decides before each start whether a download may run. It gives an error to refuse it, or none to allow it.
class IDownloadableMiddleware {
  REFLECT()
 public:
  virtual ~IDownloadableMiddleware() = default;
  /// Whether the asynchronous function is called, and not the plain one.
  PROPERTY virtual bool IsAsyncOperation() const = 0;
  virtual Engine::ErrorPtr Downloadable(const IDownloadEntryPtr& entry) = 0;
  virtual Engine::Task<Engine::ErrorPtr> DownloadableAsync(IDownloadEntryPtr entry, Engine::CancelToken token) = 0;
};
using IDownloadableMiddlewarePtr = std::shared_ptr<IDownloadableMiddleware>;

/// Is called at one stage of every download. When it gives an error, the download ends.
class IDownloadStageHandler {
  REFLECT()
 public:
  virtual ~IDownloadStageHandler() = default;
  PROPERTY virtual SubAppSuperDownloadStage Stage() const = 0;
  virtual Engine::ErrorPtr OnStage(const IDownloadEntryPtr& entry) = 0;
};
using IDownloadStageHandlerPtr = std::shared_ptr<IDownloadStageHandler>;

/// Runs a limited number of downloads at once, and lets the others wait. Those that a user has asked for come before
/// those of the app itself.
class ISubAppSuperDownloadProvider {
  REFLECT(Shared, MainThread)
 public:
  virtual ~ISubAppSuperDownloadProvider() = default;
  PROPERTY virtual std::vector<IDownloadEntryPtr> Entries() const = 0;  ///< All requests, the running ones first.
  PROPERTY virtual int32_t ConcurrentDownloadNumber() const = 0;
  /// Sets how many downloads may run at once. Less than 1 counts as 1.
  virtual void SetConcurrentDownloadNumber(int32_t value) = 0;
  /// Requests with this tag come first, and even interrupt a user's request that has another tag.
  PROPERTY virtual Engine::Text PriorityTag() const = 0;
  virtual void SetPriorityTag(Engine::Text value) = 0;
  PROPERTY virtual bool IsPaused() const = 0;
  virtual void SetIsPaused(bool value) = 0;  ///< Interrupts all running downloads, or lets them continue.

  /// Adds a request. When there is one for the same files already, its entry is given back, with the tag and the
  /// strategy of the new request. It also takes the new mode, unless a user has asked for it before.
  virtual IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, bool overwrite = false) = 0;
  virtual IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, const AnalyticsInfo& analyticsInfo,
                                        bool overwrite = false) = 0;
  template <class T>
  IDownloadEntryPtr AddDownload(const DownloadOptionsPtr&, T*, bool = false) = delete;  // would be a truth value
  /// The entry for a request, or none.
  virtual IDownloadEntryPtr GetEntry(const DownloadOptionsPtr& downloadOption) const = 0;
  virtual bool IsInCharge(const IDownloadEntryPtr& entry) const = 0;  ///< Whether the entry is running or waiting.
  /// Starts an entry, even while the scheduler is paused. With `forceDownload`, a running download is interrupted for
  /// it if need be.
  virtual void StartDownload(const IDownloadEntryPtr& entry, bool forceDownload = false) = 0;
  /// Cancels an entry, and starts the next one in line.
  virtual void CancelDownload(const IDownloadEntryPtr& entry) = 0;

  // Each is there once, however often it is added.
  virtual void AddStageHandler(const IDownloadStageHandlerPtr& stageHandler) = 0;
  virtual void RemoveStageHandler(const IDownloadStageHandlerPtr& stageHandler) = 0;
  virtual void AddDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) = 0;
  virtual void RemoveDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) = 0;

  /// Asks all middlewares whether the download may run, and gives the first error. A further call cancels this one.
  virtual Engine::Task<Engine::ErrorPtr> Downloadable(IDownloadEntryPtr entry, Engine::CancelToken token) = 0;
  /// Calls the handlers of a stage, and gives the first error.
  virtual Engine::ErrorPtr TriggerStageHandler(SubAppSuperDownloadStage stage, const IDownloadEntryPtr& entry) = 0;
  virtual void CancelAll() = 0;
};

/// One run of a download, which has been started already.
class ISubAppSuperDownloader : public Lumora::Corla::IDestroyable, public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  /// Called before a download is disposed that will continue later. Its end then doesn't count as a failure.
  virtual void Interrupt() = 0;
  PROPERTY virtual void AddOnProgress(Engine::Action<float> listener) = 0;
  PROPERTY virtual void RemoveOnProgress(const Engine::Action<float>& listener) = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  /// Whether it has installed anything. That may also happen after it was disposed, because the last steps of an
  /// installation can't be stopped.
  HIDDEN virtual bool HasInstalled() const { return false; }
};
using ISubAppSuperDownloaderPtr = std::shared_ptr<ISubAppSuperDownloader>;

/// A downloader that can get further entries for its analytics event while it runs.
class ITakesAnalytics {
 public:
  virtual ~ITakesAnalytics() = default;
  virtual void AddMoreInfo(const Engine::Text& key, const Engine::Value& value) = 0;
};

class IDownloaderFactory {
  REFLECT()
 public:
  virtual ~IDownloaderFactory() = default;
  virtual ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options) = 0;
  virtual ISubAppSuperDownloaderPtr CreateDownloader(const DownloadOptionsPtr& options,
                                                     const AnalyticsInfo& analyticsInfo) = 0;
};

}  // namespace App::Main
