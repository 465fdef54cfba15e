#pragma once

#include "host/subapps/schedule/super_download.h"

namespace App::Main {

class SubAppSuperDownloadProvider;

/// A request of `SubAppSuperDownloadProvider`, which alone decides when its engine runs: the gates, the start's
/// handlers, and then a downloader.
///
/// Callbacks, gates and handlers may start, cancel or dispose any entry, this one too. So each run has a number, and
/// whoever has let others in looks whether it is still the same.
class SubAppSuperDownloadEntry : public IDownloadEntry, public std::enable_shared_from_this<SubAppSuperDownloadEntry> {
  REFLECT()
 public:
  static constexpr int32_t RETRY_TIMES = 3;  ///< How often the entry is tried again in its whole life.

  /// With a `predefinedException` every start ends in that.
  SubAppSuperDownloadEntry(const std::shared_ptr<SubAppSuperDownloadProvider>& provider, DownloadOptionsPtr options,
                           Engine::ErrorPtr predefinedException = nullptr);

  float Progress() const override { return _progress; }
  bool IsDownloading() const override { return _isDownloading; }
  Engine::ErrorPtr Exception() const override { return _exception; }
  DownloadOptionsPtr Options() const override { return _options; }
  ::App::Main::InterruptPolicy InterruptPolicy() const override { return _interruptPolicy; }
  void SetInterruptPolicy(::App::Main::InterruptPolicy value) override { _interruptPolicy = value; }

  void StartDownload(bool forceDownload) override;
  void CancelDownload() override;
  void SetAnalyticsInfo(AnalyticsInfo info) override;

  void ClearCallbacks() override;
  IDownloadEntryPtr SetRefObject(const Lumora::Corla::IDestroyablePtr& refObj) override;
  IDownloadEntryPtr SetCallbackStarted(Callback callback) override;
  IDownloadEntryPtr SetCallbackProgress(Callback callback) override;
  IDownloadEntryPtr SetCallbackDone(Callback callback) override;

  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }
  bool Destroyed() const override { return _destroyed; }
  void Dispose() override;
  Engine::Text ToString() const;  ///< Describes the entry, with all details in debug builds.

  // For the provider. It moves the entry to its new place in the queue first, so that callbacks may start it again.
  HIDDEN void StartEngine();
  HIDDEN void InterruptEngine();  ///< Breaks off a run that is to go on later.
  HIDDEN void CancelEngine();
  HIDDEN bool CanStart() const { return !_isDisposing; }

 private:
  using SafeCallback = std::shared_ptr<Lumora::Corla::SafeAction<IDownloadEntryPtr>>;
  enum class Retry { Allowed, Never };

  HIDDEN Engine::Task<> Run(uint64_t run);
  HIDDEN void Attach(ISubAppSuperDownloaderPtr downloader);
  HIDDEN void ReleaseDownloader();
  HIDDEN void OnDownloaderProgress(float progress);
  /// Ends a run. The entry is tried again if that may help; otherwise it is done, and the next one may start.
  HIDDEN void Finish(const Engine::ErrorPtr& error, Retry retry);
  HIDDEN bool SetIsDone(const Engine::ErrorPtr& error);
  /// What the downloader's end means for the entry.
  HIDDEN Engine::ErrorPtr Outcome() const;
  HIDDEN void ForgetInterruptions();
  HIDDEN void CancelGates();
  HIDDEN bool CanRetry() const;
  HIDDEN void TellDone();
  HIDDEN SafeCallback Bind(Callback callback);
  HIDDEN void Call(SafeCallback callback);

  std::weak_ptr<SubAppSuperDownloadProvider> _provider;
  DownloadOptionsPtr _options;
  Engine::ErrorPtr _predefinedException;
  AnalyticsInfo _analyticsInfo;
  ::App::Main::InterruptPolicy _interruptPolicy = InterruptPolicy::None;

  int32_t retryTimes = RETRY_TIMES;
  HIDDEN uint64_t _run = 0;  // changes with each start and each stop
  HIDDEN Engine::CancelSource _cts = nullptr;
  ISubAppSuperDownloaderPtr _downloader;
  HIDDEN Engine::Action<float> _onDownloaderProgress;
  HIDDEN Engine::Action<> _onDownloaderComplete;
  HIDDEN std::vector<ISubAppSuperDownloaderPtr> _interrupted;  // since the last real start
  HIDDEN bool _hasToldStart = false;                           // in this run
  bool _isStillDownloading = false;                            // it was interrupted after its start had been told

  float _progress = 0;
  Engine::ErrorPtr _exception;
  bool _isDownloading = false;
  bool _isDone = false;
  bool _isDisposing = false;
  bool _destroyed = false;

  bool _hasRefObj = false;
  HIDDEN std::weak_ptr<Lumora::Corla::IDestroyable> _refObj;
  HIDDEN SafeCallback _onStarted;
  HIDDEN SafeCallback _onProgress;
  HIDDEN SafeCallback _onDone;
  HIDDEN Engine::Event<> _complete;
};

}  // namespace App::Main
