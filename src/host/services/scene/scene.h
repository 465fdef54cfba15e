#pragma once

#include "host/services/res/res.h"

namespace Pivra {

/// Changes of scene. A *session* leads from one scene through the loading scene to the next; there is one at a time.
///
///     Scene::DirectSwitch("Map");                               // and forget about it
///
///     auto session = Scene::GetOrCreateSession("maps/island", Scene::LoadFrom::AssetBundle, Scene::Tag::Module);
///     if (!session) return;                                     // the module is missing
///     session->AddBeforeProcess([] { return WarmUp(); });       // a task is awaited
///     co_await session->Begin();
///
///     Scene::GoBack();                                          // to the module's last scene
///
/// Use it on the main thread only.
class Scene {
  REFLECT(MainThread)
 public:
  enum class SwitchSessionState { Ready, Started, SceneLoaded, Ended };
  /// The phases of a switch. `PrepareUnloadPrevious` comes first, then the others in this order.
  enum class MiddlewareProcessPhase {
    BeforeUnloadPrevious,
    AfterUnloadPrevious,
    BeforeLoadTarget,
    AfterLoadTarget,
    Complete,
    PrepareUnloadPrevious
  };
  enum class LoadFrom { BuiltIn, AssetBundle };
  /// When the loading scene is left. With `Manual` it stays until `End` is called.
  enum class LeaveLoadingMode { AfterSceneLoaded, Manual };
  /// The importance of a scene for going back. `GoBack` with a tag returns to the newest scene that has this tag or a
  /// higher one.
  enum class Tag {
    Normal,
    Module,
    Title,
    Grade9 = 11,
    Grade8,
    Grade7,
    Grade6,
    Grade5,
    Grade4,
    Grade3,
    Grade2,
    Grade1,
    Welcome
  };

  class ISwitchSession;
  using ISwitchSessionPtr = std::shared_ptr<ISwitchSession>;
  class ISwitchSceneMiddleware;
  using ISwitchSceneMiddlewarePtr = std::shared_ptr<ISwitchSceneMiddleware>;
  class ISwitchSceneAnimation;
  using ISwitchSceneAnimationPtr = std::shared_ptr<ISwitchSceneAnimation>;
  class ISwitchSessionFactory;
  class ISceneActivator;
  class ISceneLoader;
  using ISceneLoaderPtr = std::shared_ptr<ISceneLoader>;
  class IGoBackInfo;
  class ISceneGoBackManager;

  class ActionMiddleware;  // these in middlewares.h
  class AsyncActionMiddleware;
  class DestroyAddedScenesMiddleware;

  /// Thrown when a switch is asked for while another one is running.
  class SwitchSceneAlreadyStartedException
      : public Engine::ErrorOf<SwitchSceneAlreadyStartedException, Engine::Exception> {
    REFLECT()
  };

  static void SetInstance(std::shared_ptr<ISwitchSessionFactory> sessionFactory);
  static void SetInstance(ISceneLoaderPtr sceneLoader);
  static void SetInstance(std::shared_ptr<ISceneGoBackManager> gobackManager);

  // What every new session gets.
  PROPERTY static float DefaultMinLoadingSceneStayTime();  ///< How long the loading scene stays at least, in seconds.
  static void SetDefaultMinLoadingSceneStayTime(float value);
  MARK(Layered) PROPERTY static ISwitchSceneAnimationPtr DefaultSwitchSceneAnimation();
  static void SetDefaultSwitchSceneAnimation(ISwitchSceneAnimationPtr value);
  MARK(Layered) PROPERTY static ISwitchSceneAnimationPtr DefaultSwichSceneAnimation() {
    return DefaultSwitchSceneAnimation();
  }
  static void SetDefaultSwichSceneAnimation(ISwitchSceneAnimationPtr value) {
    SetDefaultSwitchSceneAnimation(std::move(value));
  }
  /// Adds a middleware to all later sessions. Adding the same one twice does nothing.
  static void AddDefaultMiddleware(const ISwitchSceneMiddlewarePtr& middleware);
  static void AddDefaultMiddlewares(const std::vector<ISwitchSceneMiddlewarePtr>& middlewares);
  /// Removes all default middlewares that are a `t`. Those of derived classes are removed as well, whatever
  /// `exactMatch` says.
  static void RemoveDefaultMiddleware(const Engine::TypeInfo& t, bool exactMatch = false);
  template <class T>
  static void RemoveDefaultMiddleware(bool exactMatch = false) {
    RemoveDefaultMiddleware(Engine::TypeOf<T>(), exactMatch);
  }

  PROPERTY static ISwitchSessionPtr CurrentSession();
  PROPERTY static bool HasSession();  ///< Whether there is a session that hasn't ended. It may not have begun yet.
  PROPERTY static bool IsSwitching();
  /// Makes a session, which `Begin` starts. An earlier session that was never started is disposed. Throws
  /// `SwitchSceneAlreadyStartedException` while another session is running.
  static ISwitchSessionPtr GetOrCreateSession(const Engine::Text& sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn,
                                              Tag tag = Tag::Normal,
                                              const ISwitchSceneAnimationPtr& animation = nullptr);
  /// Begins a session. One that fails is ended here, so that the next switch finds everything ready.
  HIDDEN static Engine::Task<> BeginSession(ISwitchSessionPtr session);
  static void SessionRedirect(const ISwitchSessionPtr& session, const Engine::Text& sceneName, LoadFrom loadFrom,
                              Tag tag);

  // Sessions that are begun here are ended here, too, when they fail: the next switch finds everything ready.
  static void DirectSwitch(Engine::Text sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn, Tag tag = Tag::Normal,
                           ISwitchSceneAnimationPtr animation = nullptr);
  static Engine::Task<> DirectSwitchAsync(Engine::Text sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn,
                                          Tag tag = Tag::Normal, ISwitchSceneAnimationPtr animation = nullptr);
  /// Loads a scene in addition to the current one. It is released by the next switch, if not earlier.
  static Engine::Task<Res::ISceneResPtr> AddSceneAsync(Engine::Text sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn,
                                                       ISwitchSceneAnimationPtr animation = nullptr);

  PROPERTY static std::shared_ptr<ISceneGoBackManager> GoBackManager();
  static void TagCurrentScene(Tag tag);
  static void SetCurrentSceneTag(const Engine::Text& key, LoadFrom loadFrom = LoadFrom::BuiltIn, Tag tag = Tag::Normal);
  // Nothing happens when there is nowhere to go back to.
  static void GoBack(ISwitchSceneAnimationPtr switchAnim = nullptr);
  static void GoBack(Tag sceneTag, ISwitchSceneAnimationPtr switchAnim = nullptr);
  static void GoRoot(ISwitchSceneAnimationPtr switchAnim = nullptr);
  static ISwitchSessionPtr GoBackSession(const ISwitchSceneAnimationPtr& switchAnim = nullptr);
  static ISwitchSessionPtr GoBackSession(Tag sceneTag, const ISwitchSceneAnimationPtr& switchAnim = nullptr);
  static ISwitchSessionPtr GoRootSession(const ISwitchSceneAnimationPtr& switchAnim = nullptr);
};

/// One switch from scene to scene. Disposing the session ends it at once.
class Scene::ISwitchSession : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text TargetScene() const = 0;
  PROPERTY virtual Scene::Tag Tag() const = 0;
  /// How long the loading scene stays at least, in seconds.
  PROPERTY virtual float MinLoadingSceneStayTime() const = 0;
  virtual void SetMinLoadingSceneStayTime(float value) = 0;
  PROPERTY virtual Scene::LeaveLoadingMode LeaveLoadingMode() const = 0;
  virtual void SetLeaveLoadingMode(Scene::LeaveLoadingMode value) = 0;
  /// Whether the session replaces the present scenes or adds one.
  PROPERTY virtual Engine::LoadSceneMode LoadSceneMode() const = 0;
  PROPERTY virtual SwitchSessionState State() const = 0;

  virtual void AddMiddlewares(const std::vector<ISwitchSceneMiddlewarePtr>& middlewares) = 0;
  virtual void AddMiddleware(const ISwitchSceneMiddlewarePtr& middleware) = 0;
  virtual void RemoveMiddleware(const Engine::TypeInfo& t, bool exactMatch = false) = 0;
  template <class T>
  void RemoveMiddleware(bool exactMatch = false) {
    RemoveMiddleware(Engine::TypeOf<T>(), exactMatch);
  }
  /// Sets the animation to play during the switch. None plays no animation.
  virtual void SetAnimation(const ISwitchSceneAnimationPtr& animation) = 0;
  virtual void SetSceneLoader(const ISceneLoaderPtr& sceneLoader) = 0;

  /// Starts the switch. The task ends with the switch or, with `LeaveLoadingMode::Manual`, as soon as the new scene is
  /// loaded.
  virtual Engine::Task<> Begin() = 0;
  /// Loads the new scene in addition to the others and makes it the active one.
  virtual Engine::Task<Res::ISceneResPtr> BeginAdditive() = 0;
  /// Ends a session with `LeaveLoadingMode::Manual`. When the new scene isn't loaded yet, the session ends as soon as
  /// it is.
  virtual Engine::Task<> End() = 0;

  // At `BeforeLoadTarget`, `AfterLoadTarget` and `Complete`.
  virtual void AddBeforeProcess(Engine::Action<> process) = 0;
  virtual void AddBeforeProcess(Engine::Delegate<Engine::Task<>()> process) = 0;
  virtual void AddBeforeProcess(Engine::Action<ISwitchSessionPtr> process) = 0;
  virtual void AddBeforeProcess(Engine::Delegate<Engine::Task<>(ISwitchSessionPtr)> process) = 0;
  virtual void AddAfterProcess(Engine::Action<> process) = 0;
  virtual void AddAfterProcess(Engine::Delegate<Engine::Task<>()> process) = 0;
  virtual void AddAfterProcess(Engine::Action<ISwitchSessionPtr> process) = 0;
  virtual void AddAfterProcess(Engine::Delegate<Engine::Task<>(ISwitchSessionPtr)> process) = 0;
  virtual void AddCompleteCallback(Engine::Action<> callback) = 0;
};

/// Does something at one phase of every session.
class Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  virtual ~ISwitchSceneMiddleware() = default;
  PROPERTY virtual MiddlewareProcessPhase ProcessPhase() const = 0;
  /// Whether the asynchronous function is called, and not the plain one.
  PROPERTY virtual bool IsAsyncProcess() const = 0;
  virtual void Process(const ISwitchSessionPtr& session) = 0;
  virtual Engine::Task<> ProcessAsync(ISwitchSessionPtr session) = 0;
};

/// The animation that is shown during a switch. The switch waits for each of these functions.
class Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  virtual ~ISwitchSceneAnimation() = default;
  virtual Engine::Task<> CurrentToLoadingPhase() = 0;
  virtual Engine::Task<> LoadingPhaseComplete() = 0;  ///< Called when the loading scene is visible.
  virtual Engine::Task<> LoadingToTargetPhase() = 0;  ///< Called when the new scene is loaded but not active yet.
  virtual Engine::Task<> TargetPhaseComplete() = 0;
};

class Scene::ISwitchSessionFactory {
  REFLECT()
 public:
  virtual ~ISwitchSessionFactory() = default;
  virtual ISwitchSessionPtr Create(const Engine::Text& targetSceneName, LoadFrom loadFrom, Tag tag) = 0;
  /// Lets a session load another scene than planned. This is possible until it has begun to load.
  virtual void Redirect(const ISwitchSessionPtr& session, const Engine::Text& targetSceneName, LoadFrom loadFrom,
                        Tag tag) = 0;
};

/// A scene that is loaded and waits to be activated.
class Scene::ISceneActivator {
  REFLECT()
 public:
  virtual ~ISceneActivator() = default;
  PROPERTY virtual Res::ISceneResPtr SceneRes() const = 0;
  /// Whether the asynchronous function is called, and not the plain one.
  PROPERTY virtual bool IsAsyncOperation() const = 0;
  virtual void Activate() = 0;
  virtual Engine::Task<> ActivateAsync() = 0;
};

class Scene::ISceneLoader {
  REFLECT()
 public:
  virtual ~ISceneLoader() = default;
  virtual Engine::Task<std::shared_ptr<ISceneActivator>> Load(Engine::Text sceneName, LoadFrom from,
                                                              Engine::LoadSceneMode loadSceneMode) = 0;
};

/// Remembers the earlier scenes. These functions give a session that hasn't begun yet, or none when there is no scene
/// to go back to.
class Scene::ISceneGoBackManager {
  REFLECT()
 public:
  virtual ~ISceneGoBackManager() = default;
  /// Goes back to a scene with `Tag::Module`.
  virtual ISwitchSessionPtr GoBack(const ISwitchSceneAnimationPtr& anim) = 0;
  virtual ISwitchSessionPtr GoBack(Tag tag, const ISwitchSceneAnimationPtr& anim) = 0;
  virtual ISwitchSessionPtr GoRoot(const ISwitchSceneAnimationPtr& anim) = 0;
  /// Tells which scene `GoBack` would return to.
  virtual std::shared_ptr<IGoBackInfo> Peek(Tag tag = Tag::Module) = 0;
  virtual void Clear() = 0;  ///< Forgets all earlier scenes and the current one.
  virtual void SetCurrentScene(const Engine::Text& key, LoadFrom loadFrom, Tag tag) = 0;
  virtual void TagCurrentScene(Tag tag) = 0;
};

class Scene::IGoBackInfo {
  REFLECT()
 public:
  virtual ~IGoBackInfo() = default;
  PROPERTY virtual Engine::Text SceneName() const = 0;
  PROPERTY virtual Scene::LoadFrom LoadFrom() const = 0;
  PROPERTY virtual Scene::Tag Tag() const = 0;
};

}  // namespace Pivra
