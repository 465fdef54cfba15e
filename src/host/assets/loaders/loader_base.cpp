/*
 * Carries a load from its request to its end: it waits for a load that is already running, then
 * for the queue, lets the derived class load, and reports the result through `SetIsDone`.
 * `_masterCts` marks the run that owns the loader, so a run that finds another source there throws
 * its object away. `Reset` cancels that run and removes what is shown, and both ways of ending
 * call the actions in `_atEnd`, on which queues rely.
 */
#include "host/assets/loaders/loader_base.h"

#include "engine/core/enum.h"
#include "engine/core/types.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;
using Pivra::Log;

namespace {

constexpr double kPollingInterval = 0.1;

void LogLine(Log::LogLevel level, const Text& line) {
  static const auto logger = Log::GetLogger("Loaders");
  if (!logger) return;
  if (level == Log::LogLevel::Error) logger->Error(line);
  else logger->Info(line);
}

}  // namespace

Text LoaderException::Message() const { return InnerException() ? InnerException()->Message() : Exception::Message(); }

void LoaderBase::OnStart() {
  if (loadOnStart) Load();
}

void LoaderBase::Load() { LoadCallback(nullptr); }

void LoaderBase::LoadCallback(Action<> onComplete) {
  _completeCallback = std::move(onComplete);
  Forget(LoadAsync());
}

Task<> LoaderBase::LoadAsync(CancelToken token) {
  return Run(std::static_pointer_cast<LoaderBase>(shared_from_this()), std::move(token));
}

// Static and given a shared pointer, so the loader's memory outlives every suspension even if the
// loader is destroyed meanwhile.
Task<> LoaderBase::Run(std::shared_ptr<LoaderBase> self, CancelToken token) {
  while (self->IsLoading && !self->CheckIsDone()) co_await Delay(kPollingInterval);
  // If the awaited load has finished, its result serves this caller too. After a `Reset` the
  // loader isn't done, and this run loads anew.
  if (self->CheckIsDone()) co_return;

  self->IsLoading = true;
  self->Exception = nullptr;
  const CancelSource source = CancelSource::Linked({token});
  const CancelSource before = std::exchange(self->_masterCts, source);
  if (before) {
    if (!before.IsCancellationRequested()) before.Cancel();
    before.Dispose();
  }
  const CancelToken ownToken = source.Token();

  Ref<SceneObject> child;
  ErrorPtr error;
  try {
    if (const ILoaderQueuePtr queue = self->Queue) co_await queue->EnqueueAsync(self.get());
    ownToken.ThrowIfCancellationRequested();
    if (!self->CheckIsDone()) child = co_await self->LoadResource(ownToken);
  } catch (...) {
    error = CurrentError();
  }

  // The token tells whether this run still owns the loader. If not, the fields may belong to a
  // later load and must stay untouched.
  if (self->IsDestroyed() || !(self->_masterCts.Token() == ownToken)) {  // somebody has reset or destroyed the loader
    Destroy(child);
    if (self->IsDestroyed()) self->TellEnd();  // one that was never active has no `OnDestroy`
    co_return;
  }
  self->_child = child;
  // The run still owns the loader, so the caller's token has fired, not `Reset`. A cancellation
  // that was thrown is an error and goes to `SetIsDone` instead.
  if (!error && !self->IsDone && source.IsCancellationRequested()) {
    LogLine(Log::LogLevel::Info, "下载超时");
    self->Reset();
    co_return;
  }
  self->SetIsDone(error);
}

void LoaderBase::Reset() {
  IsDone = false;
  IsLoading = false;
  // The load resumes inside `Cancel`, and must find that it is over.
  const CancelSource source = std::exchange(_masterCts, nullptr);
  if (source) {
    if (!source.IsCancellationRequested()) source.Cancel();
    source.Dispose();
  }
  Destroy(std::exchange(_child, nullptr));
  TellEnd();
}

void LoaderBase::OnDestroy() {
  Reset();
  // From here on `CheckIsDone` holds, so a load begun by a listener below ends without loading.
  _destroyed = true;
  // References to the loader read as none by now. Listeners must learn whose load has ended, so theirs work once more.
  const Ref<LoaderBase> self(this);
  self.Handle()->object = this;
  _loadComplete.Trigger(self);
  Expire();
}

void LoaderBase::SetIsDone(const Text& message) {
  LogLine(Log::LogLevel::Error, message);
  SetIsDone(LoaderException(message).Share());
}

void LoaderBase::SetIsDone(const ErrorPtr& exception) {
  // The first end counts. When a derived class has already called this, the call from `Run`
  // changes nothing.
  if (CheckIsDone()) return;
  const auto self = shared_from_this();  // the callbacks may destroy it
  if (exception) {
    // Other errors are wrapped, and `Message` still shows the inner text.
    const bool isOwn = dynamic_cast<const LoaderException*>(exception.get());
    Exception = isOwn ? exception : LoaderException(exception).Share();
  }
  IsLoading = false;
  IsDone = true;
  // The callbacks may begin the next load, which isn't to end here.
  const auto atEnd = std::exchange(_atEnd, {});
  if (const Action<> callback = _completeCallback; callback && callback.IsAlive()) Guarded(callback);
  _loadComplete.Trigger(Ref<LoaderBase>(this));
  for (const Action<>& action : atEnd) action();
}

void LoaderBase::ThrowNotSupported() const {
  throw NotSupportedException(
      fmt::format("A {} can't load the type {}.", Types::Of(*this).Name(), Enum(loadType).Name()));
}

void LoaderBase::TellEnd() {
  // The list is emptied before the calls, so each action runs once, and one added meanwhile waits
  // for the next end.
  for (const Action<>& action : std::exchange(_atEnd, {})) action();
}

}  // namespace Lumora::Nimbra::Loaders
