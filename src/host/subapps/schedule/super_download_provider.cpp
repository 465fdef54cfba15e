/*
 * Decides which download entries run, which wait and which must give way. A request enters through
 * AddDownload, is matched with an existing entry or gets a new one, and goes to StartDownload,
 * which moves it to the running list or leaves it waiting; when an entry ends, StartNext fills the
 * place. The queue's lists and the entries' own flags must agree, so the queue is changed before
 * an engine is started or stopped. Callbacks can re-enter at these points, which is why several
 * loops walk copies and check again.
 */
#include "host/subapps/schedule/super_download_provider.h"

#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "host/services/dl/dl.h"
#include "host/subapps/schedule/schedule_log.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

namespace {

template <class T>
Text TypeNameOf(const std::shared_ptr<T>& object) {
  return ClassOf(*object).FullName();
}

std::shared_ptr<SubAppSuperDownloadEntry> Own(const IDownloadEntryPtr& entry) {
  if (auto own = std::dynamic_pointer_cast<SubAppSuperDownloadEntry>(entry)) return own;
  throw NotSupportedException("不支持的IDownloadEntry:" + TypeNameOf(entry));
}

ErrorPtr RequestCancelled() {
  return std::make_shared<DL::DownloadErrorException>(DL::ErrorType::Cancelled, "请求被取消");
}

template <class T>
bool Contains(const std::vector<T>& items, const auto& item) {
  return std::ranges::find(items, item) != items.end();
}

template <class T>
void AddOnce(std::vector<T>& items, const T& item, const char* parameter) {
  if (!item) throw ArgumentNullException(parameter);
  std::erase_if(items, [](const T& each) { return !IsAlive(each); });  // those of games that have ended
  if (!Contains(items, item)) items.push_back(item);
}

}  // namespace

std::shared_ptr<Log::ILogger> SubAppSuperDownloadProvider::Logger() {
  static std::shared_ptr<Log::ILogger> logger;  // a logger that nobody keeps is forgotten, and its level with it
  if (!logger) logger = Log::GetLogger("SubAppSuperDownloadProvider", Log::LogLevel::Info);
  return logger;
}

std::vector<IDownloadEntryPtr> SubAppSuperDownloadProvider::Entries() const {
  const auto all = _queue.All();
  return {all.begin(), all.end()};
}

auto SubAppSuperDownloadProvider::FirstRunning(const Delegate<bool(const DownloadOptions&)>& fits) const -> EntryPtr {
  const auto& running = _queue.Running();
  const auto found = std::ranges::find_if(running, [&](const auto& entry) { return fits(*entry->Options()); });
  return found == running.end() ? nullptr : *found;
}

IDownloadEntryPtr SubAppSuperDownloadProvider::GetEntry(const DownloadOptionsPtr& downloadOption) const {
  return Find(downloadOption);
}

// Entries being disposed are passed over, so a request for the same content gets a fresh entry
// instead of one that can't start.
auto SubAppSuperDownloadProvider::Find(const DownloadOptionsPtr& downloadOption) const -> EntryPtr {
  for (const EntryPtr& entry : _queue.All()) {
    if (entry->CanStart() && entry->Options()->ContentMatches(downloadOption)) return entry;
  }
  return nullptr;
}

bool SubAppSuperDownloadProvider::IsInCharge(const IDownloadEntryPtr& entry) const {
  return Contains(_queue.Running(), entry) || Contains(_queue.Waiting(), entry);
}

IDownloadEntryPtr SubAppSuperDownloadProvider::AddDownload(const DownloadOptionsPtr& downloadOption,
                                                           const AnalyticsInfo& analyticsInfo, bool overwrite) {
  if (!downloadOption) throw ArgumentNullException("downloadOption");
  const bool isPreferred = !_priorityTag.IsEmpty() && downloadOption->Tag == _priorityTag;
  // Force matters only when the queue is full. With priority tag "a", a request tagged "a" is
  // forced while a manual download tagged "b" runs; if the manual ones running are all tagged "a",
  // only DownloadFirst forces it.
  const bool force = downloadOption->DownloadStrategy == SuperDownloadStrategy::DownloadFirst ||
                     (isPreferred && FirstRunning([&](const DownloadOptions& running) {
                        return running.DownloadMode == SubAppDownloadMode::Manual && running.Tag != _priorityTag;
                      }));

  EntryPtr entry = Find(downloadOption);
  if (!entry) {
    entry = std::make_shared<SubAppSuperDownloadEntry>(shared_from_this(), downloadOption);
    if (analyticsInfo) entry->SetAnalyticsInfo(analyticsInfo);
    LogInfo("创建新Entry: {}", entry->ToString());
    _queue.Enqueue(entry, false);
  } else if (!_isPaused) {
    if (analyticsInfo) entry->SetAnalyticsInfo(analyticsInfo);
    Update(entry, downloadOption, overwrite);
    LogInfo("返回已有Entry: {}", entry->ToString());
  }
  if (_isPaused) LogInfo("下载队列已经被暂停,当前队列等待个数：{}", _queue.All().size());
  else StartDownload(entry, force);
  return entry;
}

void SubAppSuperDownloadProvider::Update(const EntryPtr& entry, const DownloadOptionsPtr& request, bool overwrite) {
  if (const auto other = FirstRunning([&](const DownloadOptions& running) {
        return running.DownloadMode == SubAppDownloadMode::Automatic && !running.ContentMatches(request);
      })) {
    Preempt(other);
  }
  DownloadOptions& options = *entry->Options();
  if (!overwrite && options.Tag == request->Tag && options.DownloadMode == request->DownloadMode) return;
  options.Tag = request->Tag;
  // The mode only ever rises from Automatic: when an automatic request meets a manual entry, the
  // entry takes the request's tag and strategy but stays Manual.
  if (options.DownloadMode == SubAppDownloadMode::Automatic) options.DownloadMode = request->DownloadMode;
  options.DownloadStrategy = request->DownloadStrategy;
  if (Contains(_queue.Waiting(), entry)) {
    _queue.Dequeue(entry);
    _queue.Enqueue(entry, false);
  }
  LogInfo("更新Entry的DownloadMode: {}", entry->ToString());
}

void SubAppSuperDownloadProvider::StartDownload(const IDownloadEntryPtr& entry, bool forceDownload) {
  if (!entry) throw ArgumentNullException("entry");
  LogInfo("正在准备下载 forceDownload: {}", Value(forceDownload).ToText());
  const EntryPtr own = Own(entry);
  if (!own->CanStart()) return;
  // The entry's flag and its place among the running must agree; a mismatch throws here, before
  // the queue is changed on false grounds.
  if (own->IsDownloading() != Contains(_queue.Running(), entry)) {
    throw DL::DownloadErrorException(DL::ErrorType::InternalError, "entry的IsDownloading状态和队列状态不匹配!");
  }
  if (own->IsDownloading()) return LogInfo("当前Entry正在下载: {}", own->ToString());
  if (!MakesRoomFor(own, forceDownload)) {
    _queue.Enqueue(own, false);
    return LogInfo("已超过同时最大下载量，开始排队: {}", own->ToString());
  }
  if (!own->CanStart() || own->IsDownloading()) return;  // a callback of the interrupted entry has changed this one

  LogInfo("开始下载Entry: {}", own->ToString());
  // The entry joins the running list before its engine starts, because the engine may call back at
  // once, and the check above would then find flag and list at odds.
  _queue.Enqueue(own, false);
  _queue.MoveToDownloadQueue(own);
  own->StartEngine();
}

// On a full queue a manual entry first displaces an automatic one, forced or not. Only force goes
// further: with priority tag "a" and running tags "a" and "b", the one tagged "b" gives way;
// without such an entry it is the first in the list.
bool SubAppSuperDownloadProvider::MakesRoomFor(const EntryPtr& entry, bool forceDownload) {
  if (_queue.CanDownload()) return true;
  if (entry->Options()->DownloadMode == SubAppDownloadMode::Manual) {
    if (const auto automatic = FirstRunning([](const DownloadOptions& running) {
          return running.DownloadMode == SubAppDownloadMode::Automatic;
        })) {
      Preempt(automatic);
      return true;
    }
  }
  if (!forceDownload) return false;
  // A callback of the interrupted entry may start another and fill the place again, so the room is
  // checked each round, and the bound ends a loop that callbacks would keep going.
  for (int tries = 0; tries < 99 && !_queue.CanDownload(); ++tries) {
    const auto lessWanted = FirstRunning([&](const DownloadOptions& running) {
      return !_priorityTag.IsEmpty() && running.Tag != _priorityTag;
    });
    Preempt(lessWanted ? lessWanted : _queue.Running().front());
  }
  return true;
}

void SubAppSuperDownloadProvider::Preempt(const EntryPtr& entry) {
  LogInfo("停止下载Entry: {}", entry->ToString());
  Interrupt(entry, false);
}

// `entry` comes by value because the caller's reference may lie in the running list that Dequeue
// changes. It is waiting again before InterruptEngine tells anybody, so a callback may start it.
void SubAppSuperDownloadProvider::Interrupt(EntryPtr entry, bool jumpInLine) {
  _queue.Dequeue(entry);
  _queue.Enqueue(entry, jumpInLine);
  entry->InterruptEngine();
}

void SubAppSuperDownloadProvider::CancelDownload(const IDownloadEntryPtr& entry) {
  if (!entry) return;
  const EntryPtr own = Own(entry);
  LogInfo("停止下载Entry: {}", own->ToString());
  _queue.Dequeue(own);
  own->CancelEngine();
  StartNext();
}

void SubAppSuperDownloadProvider::StartNext() {
  const auto& waiting = _queue.Waiting();
  if (!_queue.CanDownload() || waiting.empty()) return;
  const auto preferred = std::ranges::find_if(waiting, [&](const EntryPtr& entry) {
    const auto options = entry->Options();
    return !_priorityTag.IsEmpty() && options->Tag == _priorityTag &&
           options->DownloadMode == SubAppDownloadMode::Manual;
  });
  // Copied, since StartDownload changes the list behind `waiting`. With priority tag "a" and "b"
  // manual, "a" automatic, "a" manual waiting, the third is chosen, as preference needs both the
  // tag and Manual.
  const EntryPtr next = preferred == waiting.end() ? waiting.front() : *preferred;
  StartDownload(next);
}

void SubAppSuperDownloadProvider::SetIsPaused(bool value) {
  // The flag changes before any entry is interrupted, so a callback that calls AddDownload during
  // the loop only queues its request. Setting the present value again does nothing.
  if (value == std::exchange(_isPaused, value)) return;
  if (!value) return Resume();
  for (const auto& entry : std::vector(_queue.Running())) {
    if (Contains(_queue.Running(), entry)) Interrupt(entry, true);  // a callback of another one may have cancelled it
  }
  LogInfo("下载暂停,当前队列等待个数：{}", _queue.All().size());
  if (!_isPaused) Resume();  // a callback has ended the pause, but the entries after it were interrupted, too
}

void SubAppSuperDownloadProvider::Resume() {
  if (_queue.Waiting().empty()) return LogInfo("暂停恢复");
  LogInfo("暂停恢复, 正在重启下载");
  // Each start may change the waiting list or use the last place, so the loop walks a copy and
  // checks both before the next.
  for (const auto& entry : std::vector(_queue.Waiting())) {
    if (_queue.CanDownload() && Contains(_queue.Waiting(), entry)) StartDownload(entry);
  }
}

// StartNext is not called in between, as it would start entries that are about to be cancelled.
void SubAppSuperDownloadProvider::CancelAll() {
  for (const auto& entry : _queue.All()) {
    LogInfo("停止并移除下载Entry: {}", entry->ToString());
    _queue.Dequeue(entry);
    entry->CancelEngine();
  }
}

void SubAppSuperDownloadProvider::AddStageHandler(const IDownloadStageHandlerPtr& stageHandler) {
  AddOnce(_stageHandlers, stageHandler, "stageHandler");
}
void SubAppSuperDownloadProvider::RemoveStageHandler(const IDownloadStageHandlerPtr& stageHandler) {
  std::erase(_stageHandlers, stageHandler);
}
void SubAppSuperDownloadProvider::AddDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) {
  AddOnce(_downloadableMiddlewares, middleware, "middleware");
}
void SubAppSuperDownloadProvider::RemoveDownloadableMiddleware(const IDownloadableMiddlewarePtr& middleware) {
  std::erase(_downloadableMiddlewares, middleware);
}

// Asks the gates in order until one objects; null means the download may go on. Exceptions become
// the returned objection, so Run treats them alike and does not retry.
Task<ErrorPtr> SubAppSuperDownloadProvider::Downloadable(IDownloadEntryPtr entry, CancelToken token) {
  const auto self = shared_from_this();
  Guarded([&] { _cts.Cancel(); });
  // Each check cancels the one before it through `_cts`. The local copy matters after a wait:
  // `_cts` may belong to a later check by then, and only `cts` tells whether this one was
  // overtaken.
  const CancelSource cts = _cts = CancelSource();
  const CancelSource linked = CancelSource::Linked({cts.Token(), token});
  ErrorPtr error;
  try {
    for (const auto& gate : std::vector(_downloadableMiddlewares)) {
      if (!IsAlive(gate)) continue;
      if (gate->IsAsyncOperation()) {
        error = co_await gate->DownloadableAsync(entry, linked.Token());
        if (cts.IsCancellationRequested()) error = RequestCancelled();
      } else {
        error = gate->Downloadable(entry);
      }
      LogInfo("正在确认是否可下载: sync, {}, ex: {}", TypeNameOf(gate), error ? error->ToText() : "");
      if (error) break;
    }
  } catch (const OperationCanceledException&) {
    error = RequestCancelled();
  } catch (...) {
    error = CurrentError();
  }
  linked.Dispose();
  co_return error;
}

// The first objection keeps later handlers from being asked. An exception passes to the caller; at
// OnStart, Run may then retry, which it never does for a returned objection.
ErrorPtr SubAppSuperDownloadProvider::TriggerStageHandler(SubAppSuperDownloadStage stage,
                                                          const IDownloadEntryPtr& entry) {
  if (!entry) return nullptr;
  for (const auto& handler : std::vector(_stageHandlers)) {
    if (!IsAlive(handler) || handler->Stage() != stage) continue;
    LogInfo("开始触发事件：{}, Handler: {}", Value(stage).ToText(), TypeNameOf(handler));
    if (ErrorPtr error = handler->OnStage(entry)) return error;
  }
  return nullptr;
}

}  // namespace App::Main
