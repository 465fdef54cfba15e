#pragma once

#include <array>

#include "host/net/download/synchronized.h"
#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

using ErrorType = DL::ErrorType;

Engine::ErrorPtr DownloadError(ErrorType type, Engine::Text text);
/// With the message of `cause`, and that as its inner error. A download's own error keeps its type.
Engine::ErrorPtr DownloadError(ErrorType type, const Engine::ErrorPtr& cause);
/// The same, typed by its cause: `StorageIOError` when a file couldn't be written, otherwise `InternalError`.
Engine::ErrorPtr StorageOrInternalError(const Engine::ErrorPtr& cause);
bool IsOfStorage(const Engine::ErrorPtr& error);

inline constexpr double kSecondsBetweenReports = 0.1;
/// Ends when the next report of progress is due, or earlier when `work` ends. An error of `work` isn't thrown here.
Engine::Task<> NextPass(Engine::Task<> work);

/// Who is told of a download's end: those who await it, the owner of the callbacks, and `DL::Manager`. Each kind of
/// download has an order of its own, and callers rely on it.
enum class Listener { Waiters, Owner, Manager };

/// The base of all downloads: it has their key, their error and their listeners. A listener's error is logged, and
/// changes nothing for the download or the other listeners. It runs on the main thread. Other threads may read its
/// state, and what they call is done on the main thread soon afterwards.
///
/// It lives in a `shared_ptr`. A running download keeps itself alive, so that callers needn't.
template <std::derived_from<DL::IDownloadDetail> Contract>
class DownloadJob : public Contract, public std::enable_shared_from_this<DownloadJob<Contract>> {
 public:
  Engine::Text Key() const override {
    const Engine::Text key = _key;
    return key.IsEmpty() ? this->Url() : key;
  }
  void SetKey(Engine::Text value) override { _key = std::move(value); }
  DL::DownloadStatus Status() const override;
  Engine::ErrorPtr Exception() const override { return _exception; }
  void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                    Engine::Action<bool> onDone) override;

  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

 protected:
  struct Reporting {
    std::array<Listener, 3> order;  ///< In which the listeners are told of the end.
    bool needsOwner = true;         ///< Whether a done callback is called only when it was given with an owner.
  };
  explicit DownloadJob(Reporting reporting) : _reporting(reporting) {}

  template <class Self>
  std::shared_ptr<Self> Share(Self*) {
    return std::static_pointer_cast<Self>(this->shared_from_this());
  }

  /// Gives `Progress` to the owner. Without a living one, both callbacks are dropped for good.
  void ReportProgressToOwner();
  void ReportProgressToManager();
  void ReportDoneToManager();

  void Done();  ///< Ends the download and tells all listeners. Only the first call does anything.
  /// Replaces the error, also of a finished download; then `Done`.
  void Error(ErrorType type, const auto& textOrCause) {
    _exception = DownloadError(type, textOrCause);
    Done();
  }

  Synchronized<Engine::ErrorPtr> _exception;
  std::atomic<bool> _isDone = false;
  std::atomic<bool> _stopped = false;

 private:
  struct Callbacks {
    bool IsOwnerAlive() const;

    bool hasOwner = false;
    std::weak_ptr<Lumora::Corla::IDestroyable> owner;  // which may hold the download
    Engine::Action<float> onProgress;
    Engine::Action<bool> onDone;
  };
  void ReportDoneToOwner();
  void ReportDoneToWaiters();

  Reporting _reporting;
  Synchronized<Engine::Text> _key;
  Callbacks _callbacks;
  Engine::Event<> _complete;
};

extern template class DownloadJob<DL::IDownloadDetail>;
extern template class DownloadJob<DL::IDownloadDetailResult>;
extern template class DownloadJob<DL::IDownloadQueue>;

}  // namespace Pivra::Impl::DL::Default
