#pragma once

#include "engine/tasks/cancellation.h"
#include "host/services/awaitable.h"
#include "host/subapps/schedule/download_options.h"

/// The download scheduler: what sub-app downloads run, in which order, and who may object.
namespace App::Main {

enum class SubAppSuperDownloadStage { OnStart, OnProgress, OnDone };

/// What an interrupted download tells its requester.
enum class MARK(Flags) InterruptPolicy {
  None = 0,
  CallEventOnRestart = 1,    ///< That it has started, each time that it goes on.
  CallEventOnInterrupt = 2,  ///< That it is done, with an `Interrupted` error. It goes on later all the same.
};

/// For callers of their own: the scheduler takes truth values instead.
enum class QueuePolicy { WaitInLine, JumpInLine, ForceStartDownload };

/// Why the scheduler didn't start a download, or broke it off.
class SubAppSuperDownloadException : public Engine::ErrorOf<SubAppSuperDownloadException, Engine::Exception> {
  REFLECT()
 public:
  enum class ErrorType { NetworkDownloadRejected, NoStorageSpaceLeft, Interrupted, NetworkUnreachable };

  explicit SubAppSuperDownloadException(ErrorType type) : _type(type) {}

  PROPERTY ErrorType Type() const { return _type; }
  Engine::Text Message() const override;  ///< The type's name on a line of its own comes first.

 private:
  ErrorType _type;
};

/// What a download's analytics events tell beside their own entries.
using AnalyticsInfo = std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Value>>;

/// One scheduled request, from `AddDownload` on. It may wait, run, be interrupted, be retried, and be started again when
/// it is done. Disposing it cancels it for good.
class IDownloadEntry : public Lumora::Corla::IDestroyable, public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  using Ptr = std::shared_ptr<IDownloadEntry>;
  using Callback = Engine::Action<Ptr>;

  PROPERTY virtual float Progress() const = 0;  ///< 0 to 1, as last reported.
  PROPERTY virtual bool IsDownloading() const = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;  ///< None after a success.
  PROPERTY virtual DownloadOptionsPtr Options() const = 0;
  PROPERTY virtual ::App::Main::InterruptPolicy InterruptPolicy() const = 0;
  virtual void SetInterruptPolicy(::App::Main::InterruptPolicy value) = 0;

  virtual void StartDownload(bool forceDownload) = 0;
  virtual void CancelDownload() = 0;
  virtual void SetAnalyticsInfo(AnalyticsInfo info) = 0;

  // The owner comes first. Callbacks are called while it lives; one that comes too late is called at once.
  virtual void ClearCallbacks() = 0;  ///< Forgets the owner, too.
  virtual Ptr SetRefObject(const Lumora::Corla::IDestroyablePtr& refObj) = 0;
  virtual Ptr SetCallbackStarted(Callback callback) = 0;
  virtual Ptr SetCallbackProgress(Callback callback) = 0;
  virtual Ptr SetCallbackDone(Callback callback) = 0;
};
using IDownloadEntryPtr = IDownloadEntry::Ptr;

/// A gate that is asked before each start. None lets the download go ahead.
class IDownloadableMiddleware {
  REFLECT()
 public:
  virtual ~IDownloadableMiddleware() = default;
  PROPERTY virtual bool IsAsyncOperation() const = 0;  ///< Which of the two is asked.
  virtual Engine::ErrorPtr Downloadable(const IDownloadEntryPtr& entry) = 0;
  virtual Engine::Task<Engine::ErrorPtr> DownloadableAsync(IDownloadEntryPtr entry, Engine::CancelToken token) = 0;
};
using IDownloadableMiddlewarePtr = std::shared_ptr<IDownloadableMiddleware>;

/// Is told of one stage of every download. An error ends the download.
class IDownloadStageHandler {
  REFLECT()
 public:
  virtual ~IDownloadStageHandler() = default;
  PROPERTY virtual SubAppSuperDownloadStage Stage() const = 0;
  virtual Engine::ErrorPtr OnStage(const IDownloadEntryPtr& entry) = 0;
};
using IDownloadStageHandlerPtr = std::shared_ptr<IDownloadStageHandler>;

/// Runs as many downloads as may run at once, and keeps the others in line: those that a user asked for before those of
/// the app itself.
class ISubAppSuperDownloadProvider {
  REFLECT()
 public:
  virtual ~ISubAppSuperDownloadProvider() = default;
  PROPERTY virtual std::vector<IDownloadEntryPtr> Entries() const = 0;  ///< The running ones first.
  PROPERTY virtual int32_t ConcurrentDownloadNumber() const = 0;
  virtual void SetConcurrentDownloadNumber(int32_t value) = 0;  ///< At least one runs, whatever is set.
  /// Requests with this tag go first, and interrupt a user's request with another one.
  PROPERTY virtual Engine::Text PriorityTag() const = 0;
  virtual void SetPriorityTag(Engine::Text value) = 0;
  PROPERTY virtual bool IsPaused() const = 0;
  virtual void SetIsPaused(bool value) = 0;  ///< Interrupts all that run, or lets them go on.

  /// A request for the same files gives the entry that is there. That takes the new tag, strategy and, unless a user
  /// wanted it already, mode.
  virtual IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, bool overwrite = false) = 0;
  virtual IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, const AnalyticsInfo& analyticsInfo,
                                        bool overwrite = false) = 0;
  template <class T>
  IDownloadEntryPtr AddDownload(const DownloadOptionsPtr&, T*, bool = false) = delete;     // would be a truth value
  virtual IDownloadEntryPtr GetEntry(const DownloadOptionsPtr& downloadOption) const = 0;  ///< None when there is none.
  virtual bool IsInCharge(const IDownloadEntryPtr& entry) const = 0;                       ///< It runs or waits.
  /// Also while paused. With `forceDownload` a running one waits instead, if need be.
  virtual void StartDownload(const IDownloadEntryPtr& entry, bool forceDownload = false) = 0;
  virtual void CancelDownload(const IDownloadEntryPtr& entry) = 0;  ///< The next one starts.

  // Each is there once, however often it is added.
  virtual void AddStageHandler(const IDownloadStageHandlerPtr& stageHandler) = 0;
  virtual void RemoveStageHandler(const IDownloadStageHandlerPtr& stageHandler) = 0;
  virtual void AddDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) = 0;
  virtual void RemoveDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) = 0;

  /// Asks all gates, and gives the first objection. Another such question cancels this one.
  virtual Engine::Task<Engine::ErrorPtr> Downloadable(IDownloadEntryPtr entry, Engine::CancelToken token) = 0;
  /// Gives the first handler's error.
  virtual Engine::ErrorPtr TriggerStageHandler(SubAppSuperDownloadStage stage, const IDownloadEntryPtr& entry) = 0;
  virtual void CancelAll() = 0;
};

/// One run of a download, already started.
class ISubAppSuperDownloader : public Lumora::Corla::IDestroyable, public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  /// Comes before the disposal of a download that is to go on later: its end is no failure.
  virtual void Interrupt() = 0;
  PROPERTY virtual void AddOnProgress(Engine::Action<float> listener) = 0;
  PROPERTY virtual void RemoveOnProgress(const Engine::Action<float>& listener) = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
};
using ISubAppSuperDownloaderPtr = std::shared_ptr<ISubAppSuperDownloader>;

/// A downloader that takes further entries for its analytics event while it runs.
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
