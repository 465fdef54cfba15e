/*
 * Carries one download request from start to end through interruptions and retries. Public calls
 * go to the provider, which answers with StartEngine, InterruptEngine or CancelEngine; Run then
 * asks the gates, tells the start and attaches a downloader, whose events lead to Finish. All of
 * this hangs on `_run`, raised at each start and stop: a coroutine or event that holds an older
 * number must drop its result. State is settled before the done callbacks run, since these may
 * call straight back in.
 */
#include "host/subapps/schedule/super_download_entry.h"

#include "engine/core/guarded.h"
#include "host/base/json/lm_json.h"
#include "host/services/dl/dl.h"
#include "host/services/sys/device.h"
#include "host/subapps/schedule/schedule_log.h"
#include "host/subapps/schedule/super_download_man.h"
#include "host/subapps/schedule/super_download_provider.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;

namespace {

bool Has(InterruptPolicy policy, InterruptPolicy flag) {
  return (static_cast<int>(policy) & static_cast<int>(flag)) != 0;
}

ErrorPtr Cancelled() { return std::make_shared<DL::DownloadErrorException>(DL::ErrorType::Cancelled, "下载被取消"); }

}  // namespace

SubAppSuperDownloadEntry::SubAppSuperDownloadEntry(const std::shared_ptr<SubAppSuperDownloadProvider>& provider,
                                                   DownloadOptionsPtr options, ErrorPtr predefinedException)
    : _provider(provider), _options(std::move(options)), _predefinedException(std::move(predefinedException)) {
  if (!_options) throw ArgumentNullException("options");
}

void SubAppSuperDownloadEntry::StartDownload(bool forceDownload) {
  const auto provider = _provider.lock();
  if (provider && !_destroyed) provider->StartDownload(shared_from_this(), forceDownload);
}

void SubAppSuperDownloadEntry::CancelDownload() {
  const auto provider = _provider.lock();
  if (provider && !_destroyed) provider->CancelDownload(shared_from_this());
}

void SubAppSuperDownloadEntry::SetAnalyticsInfo(AnalyticsInfo info) {
  _analyticsInfo = std::move(info);
  auto* running = dynamic_cast<ITakesAnalytics*>(_downloader.get());
  if (!running || !_analyticsInfo) return;
  for (const auto& [key, value] : *_analyticsInfo) running->AddMoreInfo(key, value);
}

void SubAppSuperDownloadEntry::ClearCallbacks() {
  _hasRefObj = false;
  _refObj.reset();
  _onStarted = _onProgress = _onDone = nullptr;
}

IDownloadEntryPtr SubAppSuperDownloadEntry::SetRefObject(const IDestroyablePtr& refObj) {
  _hasRefObj = refObj != nullptr;
  _refObj = refObj;
  return shared_from_this();
}

// `_hasRefObj` is kept beside the weak pointer because an expired `_refObj` looks just like one
// that was never set, and only the latter is the caller's mistake and throws.
SubAppSuperDownloadEntry::SafeCallback SubAppSuperDownloadEntry::Bind(Callback callback) {
  if (!_hasRefObj) throw InvalidOperationException("请先调用SetRefObject方法");
  return callback ? std::make_shared<SafeAction<IDownloadEntryPtr>>(_refObj.lock(), std::move(callback)) : nullptr;
}

// The callback comes by value, so it outlives its own Invoke even if it calls ClearCallbacks or
// sets a successor.
void SubAppSuperDownloadEntry::Call(SafeCallback callback) {
  try {
    if (callback) callback->Invoke(shared_from_this());
  } catch (...) {
    LogException();
  }
}

IDownloadEntryPtr SubAppSuperDownloadEntry::SetCallbackStarted(Callback callback) {
  _onStarted = Bind(std::move(callback));
  // A caller who arrives after the start is told at once; `_isStillDownloading` covers an entry
  // that was told, then interrupted, and now waits.
  if (_hasToldStart || _isStillDownloading) Call(_onStarted);
  return shared_from_this();
}
IDownloadEntryPtr SubAppSuperDownloadEntry::SetCallbackProgress(Callback callback) {
  _onProgress = Bind(std::move(callback));
  return shared_from_this();
}
IDownloadEntryPtr SubAppSuperDownloadEntry::SetCallbackDone(Callback callback) {
  _onDone = Bind(std::move(callback));
  if (_isDone) Call(_onDone);
  return shared_from_this();
}

void SubAppSuperDownloadEntry::Dispose() {
  // Set first, the flag makes CanStart false, so a done callback told by this cancel can't start
  // the entry again. `_destroyed` comes last because CancelDownload does nothing on a destroyed
  // entry.
  if (std::exchange(_isDisposing, true)) return;
  CancelDownload();
  ClearCallbacks();
  _destroyed = true;
}

Text SubAppSuperDownloadEntry::ToString() const {
  if (!Device::IsDebugBuild()) return TypeOf<SubAppSuperDownloadEntry>().FullName();
  return LMJson::Serialize(Dictionary<Text, Value>{
      {"Options", _options->ToString()},
      {"IsDownloading", _isDownloading},
      {"IsDone", _isDone},
      {"Exception", _exception ? _exception->TypeName() : nullptr}});
}

void SubAppSuperDownloadEntry::StartEngine() {
  if (_isDownloading || _isDisposing) return;
  _isDone = false;
  _exception = nullptr;
  // The previous source may be cancelled already, so each run gets its own.
  _cts = CancelSource();
  _isDownloading = true;
  Forget(Run(++_run));
}

Task<> SubAppSuperDownloadEntry::Run(uint64_t run) {
  const auto self = shared_from_this();
  try {
    if (_predefinedException) co_return Finish(_predefinedException, Retry::Allowed);
    const auto provider = _provider.lock();
    if (!provider) throw NullReferenceException("The download scheduler is gone.");
    ErrorPtr objection = co_await provider->Downloadable(self, _cts.Token());
    if (run != _run) co_return;

    // An entry interrupted after its start was told goes on silently unless the policy asks for
    // the event again. Told in run 1 and interrupted (2), it resumes as run 3 and skips both the
    // callback and the OnStart handlers.
    const bool isTold = !_isStillDownloading || Has(_interruptPolicy, InterruptPolicy::CallEventOnRestart);
    if (!objection && isTold) {
      _hasToldStart = true;
      Call(_onStarted);
      objection = provider->TriggerStageHandler(SubAppSuperDownloadStage::OnStart, self);
      if (run != _run) co_return;
      if (!objection) _isStillDownloading = false;
    }
    if (objection) co_return Finish(objection, Retry::Never);

    const auto factory = SubAppSuperDownloadMan::Factory();
    if (!factory) throw NullReferenceException("The download scheduler has no factory.");
    auto downloader = factory->CreateDownloader(_options, _analyticsInfo);
    if (!downloader) throw NullReferenceException("The factory gave no downloader.");
    if (run == _run) Attach(std::move(downloader));
    else downloader->Dispose();
  } catch (...) {
    LogException();
    if (run == _run) Finish(CurrentError(), Retry::Allowed);
  }
}

void SubAppSuperDownloadEntry::Attach(ISubAppSuperDownloaderPtr downloader) {
  _downloader = std::move(downloader);
  // A downloader that is done already might not raise its event again, so its result is taken
  // before subscribing.
  if (_downloader->IsDone()) return Finish(Outcome(), Retry::Allowed);

  // The weak pointer avoids a cycle, as the entry owns the downloader and the downloader holds
  // these handlers. The run number silences an event that arrives after the run has ended.
  const auto whileItRuns = [weak = weak_from_this(), run = _run](auto react) {
    return [=](auto... arguments) {
      if (const auto self = weak.lock(); self && self->_run == run) react(*self, arguments...);
    };
  };
  _onDownloaderProgress = whileItRuns([](auto& self, float progress) { self.OnDownloaderProgress(progress); });
  _onDownloaderComplete = whileItRuns([](auto& self) { self.Finish(self.Outcome(), Retry::Allowed); });
  _downloader->AddOnProgress(_onDownloaderProgress);
  _downloader->AddComplete(_onDownloaderComplete);
}

void SubAppSuperDownloadEntry::ReleaseDownloader() {
  // Emptying `_downloader` first makes a nested call return at once, and unsubscribing before
  // Dispose keeps the entry from hearing of the disposal.
  const auto downloader = std::exchange(_downloader, nullptr);
  if (!downloader) return;
  downloader->RemoveOnProgress(_onDownloaderProgress);
  downloader->RemoveComplete(_onDownloaderComplete);
  downloader->Dispose();
  MainThread::Post([downloader] {});  // it stays alive for now: this may be running inside one of its events
}

void SubAppSuperDownloadEntry::OnDownloaderProgress(float progress) {
  const uint64_t run = _run;
  _progress = progress;
  Call(_onProgress);
  ErrorPtr objection;
  try {
    if (const auto provider = _provider.lock()) {
      objection = provider->TriggerStageHandler(SubAppSuperDownloadStage::OnProgress, shared_from_this());
    }
  } catch (...) {
    LogException();
    objection = CurrentError();
  }
  if (objection && run == _run) Finish(objection, Retry::Never);
}

bool SubAppSuperDownloadEntry::SetIsDone(const ErrorPtr& error) {
  if (_isDone || _destroyed) return false;
  if (error) LogInfo("下载失败: {}\n{}", _options->ToString(), error->Message());
  else LogInfo("下载成功: {}", _options->ToString());
  _isDownloading = _hasToldStart = false;
  _isDone = true;
  _exception = error;
  CancelGates();
  return true;
}

void SubAppSuperDownloadEntry::CancelGates() {
  Guarded([&] { _cts.Cancel(); });
}

/// When a run finds nothing to download, because an interrupted one was past stopping and has installed everything, the
/// download has succeeded.
ErrorPtr SubAppSuperDownloadEntry::Outcome() const {
  const ErrorPtr error = _downloader->Exception();
  const auto* own = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  const bool isEmpty = own && own->ErrorType() == DL::ErrorType::DataEmpty;
  return isEmpty && std::ranges::any_of(_interrupted, &ISubAppSuperDownloader::HasInstalled) ? nullptr : error;
}

// With `retryTimes` at 3 and a Timeout every time, the first three ends leave 2, 1 and 0, and the
// fourth is final. A retry goes straight to StartEngine: the entry keeps its place among the
// running, and no done callback hears of it.
void SubAppSuperDownloadEntry::Finish(const ErrorPtr& error, Retry retry) {
  if (!SetIsDone(error)) return;
  ++_run;
  ReleaseDownloader();
  if (retry == Retry::Allowed && CanRetry()) {
    LogInfo("正在重试下载({})：{}", retryTimes, _options->ToString());
    --retryTimes;
    return StartEngine();
  }
  const auto provider = _provider.lock();
  // StartDownload throws for an entry that is not downloading yet still stands among the running,
  // so the entry leaves before a done callback can start it again.
  if (provider) provider->Leave(shared_from_this());
  ForgetInterruptions();
  TellDone();
  if (provider) provider->StartNext();
}

void SubAppSuperDownloadEntry::ForgetInterruptions() {
  _isStillDownloading = false;
  _interrupted.clear();
}

// Judges the error that SetIsDone has just stored. Other exception types, such as the one for a
// missing factory, are final even with tries left.
bool SubAppSuperDownloadEntry::CanRetry() const {
  const auto* error = dynamic_cast<const DL::DownloadErrorException*>(_exception.get());
  if (!error || retryTimes <= 0 || Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) return false;
  switch (error->ErrorType()) {
    case DL::ErrorType::Timeout:
    case DL::ErrorType::HttpError:
    case DL::ErrorType::NetworkError:
    case DL::ErrorType::ChecksumMismatch:
    case DL::ErrorType::ContentIncomplete:
    case DL::ErrorType::FileNumberMismatch: return true;
    default: return false;
  }
}

// A throwing callback does not keep the handlers from being asked, and an objection at this stage
// is dropped because nothing is left to stop.
void SubAppSuperDownloadEntry::TellDone() {
  const auto self = shared_from_this();
  try {
    _complete();
    if (const auto onDone = _onDone) onDone->Invoke(self);
  } catch (...) {
    LogException();
  }
  try {
    if (const auto provider = _provider.lock()) {
      provider->TriggerStageHandler(SubAppSuperDownloadStage::OnDone, self);
    }
  } catch (...) {
    LogException();  // the entry must leave the queue all the same
  }
}

// Raising the number first makes the downloader's reaction to Interrupt go unheard. The `|=`
// matters at a second interruption: a run that resumed silently has `_hasToldStart` false, and the
// earlier true must survive.
void SubAppSuperDownloadEntry::InterruptEngine() {
  ++_run;
  _isStillDownloading |= std::exchange(_hasToldStart, false);
  _isDownloading = false;
  CancelGates();
  if (_downloader) {
    _downloader->Interrupt();
    _interrupted.push_back(_downloader);
  }
  ReleaseDownloader();
  // With this policy the entry counts as done while it waits in the queue; StartEngine clears that
  // when it goes on.
  if (Has(_interruptPolicy, InterruptPolicy::CallEventOnInterrupt) &&
      SetIsDone(std::make_shared<SubAppSuperDownloadException>(SubAppSuperDownloadException::ErrorType::Interrupted))) {
    TellDone();
  }
}

// An entry that is already done, for instance one told as interrupted, gives no news, so its end
// is not told twice.
void SubAppSuperDownloadEntry::CancelEngine() {
  ++_run;
  ForgetInterruptions();
  const bool isNews = SetIsDone(Cancelled());
  ReleaseDownloader();
  if (isNews) TellDone();
}

}  // namespace App::Main
