#pragma once

#include "engine/tasks/cancellation.h"
#include "host/assets/loaders/loader_live_cache.h"
#include "host/assets/loaders/loader_util.h"
#include "host/base/callbacks/simple_event.h"

namespace Lumora::Nimbra::Loaders {

class LoaderBase;

/// Why a loader has failed. Its message is that of the inner error, if there is one.
class LoaderException : public Engine::ErrorOf<LoaderException, Engine::Exception> {
  REFLECT()
 public:
  explicit LoaderException(Engine::Text message) : ErrorOf(std::move(message)) {}
  explicit LoaderException(Engine::ErrorPtr innerException) : ErrorOf("加载遇到异常", std::move(innerException)) {}
  PROPERTY Engine::Text Message() const override;
};

/// Decides when a loader may run.
class ILoaderQueue {
  REFLECT()
 public:
  virtual ~ILoaderQueue() = default;
  /// Ends when the loader may run. A loader that waits already gets the same task again.
  virtual Engine::Task<> EnqueueAsync(const Engine::Ref<LoaderBase>& loader) = 0;
  PROPERTY virtual float LoadTimeout() const = 0;
  virtual void SetLoadTimeout(float value) = 0;
};
using ILoaderQueuePtr = std::shared_ptr<ILoaderQueue>;

/// Loads one thing and shows it below its own object. The derived classes know where it comes from.
///
///     loader->loadType = LoaderUtil::LoadType::Sprite;
///     loader->url = "https://example.com/cat.png";
///     loader->LoadCallback([loader] { if (loader->Exception) ShowError(); });
///
/// A loader that is done ignores further loads until `Reset`, which also removes what it has shown. So a list cell that is
/// used again calls `Reset`, sets the next address, and calls `Load`. That works at any time, in the middle of a load too.
class LoaderBase : public Engine::Component {
  REFLECT()
 public:
  class LoadEvent : public Corla::SimpleEvent<Engine::Ref<LoaderBase>> {
    REFLECT()
   public:
    using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
  };

  bool loadOnStart = false;
  LoaderUtil::LoadType loadType = LoaderUtil::LoadType::Prefab;
  LoaderUtil::LoadOptionsPtr options = std::make_shared<LoaderUtil::LoadOptions>();

  /// Raised with the loader when it is done, and when it is destroyed.
  PROPERTY LoadEvent& loadComplete() { return _loadComplete; }
  MARK(Unsaved) PROPERTY bool IsLoading = false;
  MARK(Unsaved) PROPERTY bool IsDone = false;         ///< True after a failure, too.
  MARK(Unsaved) PROPERTY Engine::ErrorPtr Exception;  ///< Why the last load failed, or none.
  MARK(Unsaved) PROPERTY ILoaderQueuePtr Queue;  ///< Where loads wait for their turn. Without one they start at once.
  MARK(Unsaved) PROPERTY LoaderLiveCachePoolPtr CachePool;  ///< Where the loader keeps and finds what can be shared.
  MARK(Unsaved) PROPERTY float LoadTimeout = 0;  ///< In seconds. Kept for the loader's users: loaders don't apply it.

  void Load();
  /// Loads, and calls `onComplete` when the loader is done. It is also called after later loads, until the next call of
  /// this or of `Load`.
  void LoadCallback(Engine::Action<> onComplete);
  /// Ends when the loader is done or the load was cancelled. A failure is told by `Exception`; the task never fails.
  virtual Engine::Task<> LoadAsync(Engine::CancelToken token = {});
  /// Ends a running load, removes what was loaded, and makes the loader ready for the next load.
  virtual void Reset();

  // For derived classes: the load has ended, with an error or without.
  MARK(Method) void SetIsDone() { SetIsDone(Engine::ErrorPtr()); }
  MARK(Method) void SetIsDone(const Engine::Text& message);  ///< Fails with this message, and logs it.
  MARK(Method) virtual void SetIsDone(const Engine::ErrorPtr& exception);
  bool CheckIsDone() const { return IsDone || _destroyed || IsDestroyed(); }  ///< Whether it is done or destroyed.

  /// For queues: calls `action` once, when the present or next load ends in whatever way.
  HIDDEN void CallAtEnd(Engine::Action<> action) { _atEnd.push_back(std::move(action)); }

 protected:
  void OnStart() override;
  void OnDestroy() override;
  /// Loads the resource and returns the new object below this one, or none. The loader lives until the task has ended, but
  /// it may be reset or destroyed meanwhile: then the token has fired, and the loader mustn't be changed any more.
  virtual Engine::Task<Engine::Ref<Engine::SceneObject>> LoadResource(Engine::CancelToken token) = 0;
  HIDDEN [[noreturn]] void ThrowNotSupported() const;  ///< The class can't load what `loadType` says.

 private:
  HIDDEN static Engine::Task<> Run(std::shared_ptr<LoaderBase> self, Engine::CancelToken token);
  HIDDEN void TellEnd();

  /// Cancels the present load. A load that finds another source here has been replaced, and ends.
  HIDDEN Engine::CancelSource _masterCts = nullptr;
  HIDDEN Engine::Action<> _completeCallback;
  HIDDEN std::vector<Engine::Action<>> _atEnd;
  HIDDEN LoadEvent _loadComplete;
  HIDDEN Engine::Ref<Engine::SceneObject> _child;
  bool _destroyed = false;
};

}  // namespace Lumora::Nimbra::Loaders
