/*
 * Accepts downloads through the ISubAppSuperDownloadProvider interface and keeps their entries in
 * a SuperDownloadQueue, which holds the running and the waiting ones as well as the limit on how
 * many run at once. Stage handlers and middlewares stand in lists of their own beside it. Taking a
 * finished entry out and starting the next one are separate calls, Leave and StartNext. The class
 * derives from enable_shared_from_this, so an object has to belong to a shared_ptr before it can
 * hand out pointers to itself.
 */
#pragma once

#include "host/services/log/log.h"
#include "host/subapps/schedule/super_download_entry.h"
#include "host/subapps/schedule/super_download_queue.h"

namespace App::Main {

/// The download scheduler. The start-up makes one, and `SubAppSuperDownloadMan::Current` gives it to everybody.
class SubAppSuperDownloadProvider
    : public ISubAppSuperDownloadProvider,
      public std::enable_shared_from_this<SubAppSuperDownloadProvider> {
  REFLECT()
 public:
  PROPERTY static std::shared_ptr<Pivra::Log::ILogger> Logger();  ///< None while there is no log.

  // Returned by value, so a caller's list doesn't change with the queue.
  std::vector<IDownloadEntryPtr> Entries() const override;
  // Gives the number as it was set, even one below 1, which only the queue's CanDownload raises to
  // 1.
  int32_t ConcurrentDownloadNumber() const override { return _queue.concurrentDownloadNumber; }
  // Only stores the number: by itself, a lower one interrupts nothing and a higher one starts
  // nothing.
  void SetConcurrentDownloadNumber(int32_t value) override { _queue.concurrentDownloadNumber = value; }
  Engine::Text PriorityTag() const override { return _priorityTag; }
  void SetPriorityTag(Engine::Text value) override { _priorityTag = std::move(value); }
  bool IsPaused() const override { return _isPaused; }
  void SetIsPaused(bool value) override;

  using ISubAppSuperDownloadProvider::AddDownload;
  // The overloads declared here would hide the interface's others if the using declaration above
  // didn't bring them in.
  IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, bool overwrite = false) override {
    return AddDownload(downloadOption, nullptr, overwrite);
  }
  IDownloadEntryPtr AddDownload(const DownloadOptionsPtr& downloadOption, const AnalyticsInfo& analyticsInfo,
                                bool overwrite = false) override;
  IDownloadEntryPtr GetEntry(const DownloadOptionsPtr& downloadOption) const override;
  bool IsInCharge(const IDownloadEntryPtr& entry) const override;
  void StartDownload(const IDownloadEntryPtr& entry, bool forceDownload = false) override;
  void CancelDownload(const IDownloadEntryPtr& entry) override;

  void AddStageHandler(const IDownloadStageHandlerPtr& stageHandler) override;
  void RemoveStageHandler(const IDownloadStageHandlerPtr& stageHandler) override;
  void AddDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) override;
  void RemoveDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) override;

  // Takes the entry by value, so that the task doesn't depend on a reference of the caller's.
  Engine::Task<Engine::ErrorPtr> Downloadable(IDownloadEntryPtr entry, Engine::CancelToken token) override;
  Engine::ErrorPtr TriggerStageHandler(SubAppSuperDownloadStage stage, const IDownloadEntryPtr& entry) override;
  void CancelAll() override;

  // For entries that are done.
  HIDDEN void Leave(const SuperDownloadQueue::EntryPtr& entry) { _queue.Dequeue(entry); }
  HIDDEN void StartNext();

 private:
  using EntryPtr = SuperDownloadQueue::EntryPtr;

  HIDDEN EntryPtr Find(const DownloadOptionsPtr& downloadOption) const;
  HIDDEN EntryPtr FirstRunning(const Engine::Delegate<bool(const DownloadOptions&)>& fits) const;
  /// Renews the entry that is there for the same files.
  HIDDEN void Update(const EntryPtr& entry, const DownloadOptionsPtr& request, bool overwrite);
  HIDDEN bool MakesRoomFor(const EntryPtr& entry, bool forceDownload);
  /// Puts a running entry back in line.
  HIDDEN void Interrupt(EntryPtr entry, bool jumpInLine);
  HIDDEN void Preempt(const EntryPtr& entry);
  HIDDEN void Resume();

  std::vector<IDownloadStageHandlerPtr> _stageHandlers;
  std::vector<IDownloadableMiddlewarePtr> _downloadableMiddlewares;
  HIDDEN SuperDownloadQueue _queue;
  HIDDEN Engine::CancelSource _cts = nullptr;  // of the latest question to the gates
  bool _isPaused = false;
  Engine::Text _priorityTag;
};

}  // namespace App::Main
