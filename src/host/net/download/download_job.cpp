/*
 * Builds the errors of downloads and carries a download from running to its end. `Error` stores
 * the exception and calls `Done`, which marks the end once and then tells the waiters, the owner
 * and the manager in the order that the derived class chose. `SetCallbacks` moves itself to the
 * main thread, since `_callbacks` has no lock. The flags and the exception can be read from other
 * threads.
 */
#include "host/net/download/download_job.h"

#include "engine/core/call_each.h"
#include "engine/files/io_exception.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

ErrorPtr DownloadError(ErrorType type, Text text) {
  return std::make_shared<DL::DownloadErrorException>(type, std::move(text));
}

ErrorPtr DownloadError(ErrorType type, const ErrorPtr& cause) {
  if (auto* own = dynamic_cast<const DL::DownloadErrorException*>(cause.get())) type = own->ErrorType();
  // Reads the message from `cause`, which therefore must not be null.
  return std::make_shared<DL::DownloadErrorException>(type, cause->Message(), cause);
}

bool IsOfStorage(const ErrorPtr& error) {
  return dynamic_cast<const IOException*>(error.get()) || dynamic_cast<const UnauthorizedAccessException*>(error.get());
}

ErrorPtr StorageOrInternalError(const ErrorPtr& cause) {
  return DownloadError(IsOfStorage(cause) ? ErrorType::StorageIOError : ErrorType::InternalError, cause);
}

Task<> NextPass(Task<> work) { return WhenAny({std::move(work), Delay(kSecondsBetweenReports)}); }

template <std::derived_from<DL::IDownloadDetail> Contract>
DL::DownloadStatus DownloadJob<Contract>::Status() const {
  using enum DL::DownloadStatus;
  // Comes first, so a stopped download stays `Stopped` even after it is done or has an error.
  if (_stopped) return Stopped;
  if (!_isDone) return Running;
  return Exception() ? Failed : Success;
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Action<float> onProgress,
                                         Action<bool> onDone) {
  if (!MainThread::IsCurrent()) {
    // `self` keeps the download alive until the main thread has run the call.
    return MainThread::Post([=, self = this->shared_from_this()] { self->SetCallbacks(owner, onProgress, onDone); });
  }
  // A finished download tells its listeners nothing more, so a late caller gets its answer here at
  // once, without a look at the owner.
  if (!IsDone()) _callbacks = {owner != nullptr, owner, std::move(onProgress), std::move(onDone)};
  else if (onDone) onDone(!Exception());
}

template <std::derived_from<DL::IDownloadDetail> Contract>
bool DownloadJob<Contract>::Callbacks::IsOwnerAlive() const {
  // False as well when no owner was ever given. `hasOwner` tells that case from an owner that is
  // gone.
  auto held = owner.lock();
  return held && !held->Destroyed();
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::ReportProgressToOwner() {
  if (!_callbacks.IsOwnerAlive()) _callbacks = {};
  else if (auto onProgress = _callbacks.onProgress) Guarded([&] { onProgress(this->Progress()); });
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::ReportProgressToManager() {
  if (auto manager = DL::Manager()) manager->OnProgress().Trigger(this->shared_from_this());
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::ReportDoneToManager() {
  if (auto manager = DL::Manager()) manager->OnDone().Trigger(this->shared_from_this());
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::ReportDoneToOwner() {
  // Takes the callbacks out first, so that what they hold is released after this call, and a
  // callback can't be found here a second time.
  Callbacks callbacks = std::exchange(_callbacks, {});
  // With an owner, it must still be alive. Without one, the callback is called just for kinds of
  // download that set `needsOwner` to false.
  const bool isWanted = callbacks.hasOwner ? callbacks.IsOwnerAlive() : !_reporting.needsOwner;
  if (isWanted && callbacks.onDone) Guarded([&] { callbacks.onDone(!Exception()); });
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::ReportDoneToWaiters() {
  CallEach(_complete.Take());
}

template <std::derived_from<DL::IDownloadDetail> Contract>
void DownloadJob<Contract>::Done() {
  // The flag is set before the listeners are told, so they already see the final `Status`. The
  // exchange lets one caller through when two threads end the download together.
  if (_isDone.exchange(true)) return;
  auto self = this->shared_from_this();  // a listener may drop it
  for (Listener listener : _reporting.order) {
    switch (listener) {
      case Listener::Waiters: ReportDoneToWaiters(); break;
      case Listener::Owner: ReportDoneToOwner(); break;
      case Listener::Manager: ReportDoneToManager(); break;
    }
  }
}

// The members are defined in this file, so a further contract needs its own line here and in the
// header, or it won't link.
template class DownloadJob<DL::IDownloadDetail>;
template class DownloadJob<DL::IDownloadDetailResult>;
template class DownloadJob<DL::IDownloadQueue>;

}  // namespace Pivra::Impl::DL::Default
