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
/// For the main thread.
class Scene {
  REFLECT()
 public:
  enum class SwitchSessionState { Ready, Started, SceneLoaded, Ended };
  /// A session comes through `PrepareUnloadPrevious` first, then through the others in this order.
  enum class MiddlewareProcessPhase {
    BeforeUnloadPrevious,
    AfterUnloadPrevious,
    BeforeLoadTarget,
    AfterLoadTarget,
    Complete,
    PrepareUnloadPrevious
  };
  enum class LoadFrom { BuiltIn, AssetBundle };
  /// With `Manual`, the loading scene stays until `End`.
  enum class LeaveLoadingMode { AfterSceneLoaded, Manual };
  /// Going back to a tag ends at the newest scene whose tag is at least that.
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

  /// A switch was asked for while another one runs.
  class SwitchSceneAlreadyStartedException
      : public Engine::ErrorOf<SwitchSceneAlreadyStartedException, Engine::Exception> {
    REFLECT()
  };

  static void SetInstance(std::shared_ptr<ISwitchSessionFactory> sessionFactory);
  static void SetInstance(ISceneLoaderPtr sceneLoader);
  static void SetInstance(std::shared_ptr<ISceneGoBackManager> gobackManager);

  // What every new session gets.
  PROPERTY static float DefaultMinLoadingSceneStayTime();  ///< In seconds.
  static void SetDefaultMinLoadingSceneStayTime(float value);
  PROPERTY static ISwitchSceneAnimationPtr DefaultSwitchSceneAnimation();
  static void SetDefaultSwitchSceneAnimation(ISwitchSceneAnimationPtr value);
  PROPERTY static ISwitchSceneAnimationPtr DefaultSwichSceneAnimation() { return DefaultSwitchSceneAnimation(); }
  static void SetDefaultSwichSceneAnimation(ISwitchSceneAnimationPtr value) {
    SetDefaultSwitchSceneAnimation(std::move(value));
  }
  static void AddDefaultMiddleware(const ISwitchSceneMiddlewarePtr& middleware);  ///< Once, however often it is added.
  static void AddDefaultMiddlewares(const std::vector<ISwitchSceneMiddlewarePtr>& middlewares);
  /// All that are a `t`. Derived classes go as well, `exactMatch` or not.
  static void RemoveDefaultMiddleware(const Engine::TypeInfo& t, bool exactMatch = false);
  template <class T>
  static void RemoveDefaultMiddleware(bool exactMatch = false) {
    RemoveDefaultMiddleware(Engine::TypeOf<T>(), exactMatch);
  }

  PROPERTY static ISwitchSessionPtr CurrentSession();
  PROPERTY static bool HasSession();  ///< One that hasn't ended; it may not have begun either.
  PROPERTY static bool IsSwitching();
  /// A new session, still to begin. Disposes one that never began; `SwitchSceneAlreadyStartedException` while one runs.
  static ISwitchSessionPtr GetOrCreateSession(const Engine::Text& sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn,
                                              Tag tag = Tag::Normal,
                                              const ISwitchSceneAnimationPtr& animation = nullptr);
  static void SessionRedirect(const ISwitchSessionPtr& session, const Engine::Text& sceneName, LoadFrom loadFrom,
                              Tag tag);

  // Sessions that are begun here are ended here, too, when they fail: the next switch finds everything ready.
  static void DirectSwitch(Engine::Text sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn, Tag tag = Tag::Normal,
                           ISwitchSceneAnimationPtr animation = nullptr);
  static Engine::Task<> DirectSwitchAsync(Engine::Text sceneName, LoadFrom loadFrom = LoadFrom::BuiltIn,
                                          Tag tag = Tag::Normal, ISwitchSceneAnimationPtr animation = nullptr);
  /// Loads a scene beside the current one. The next switch releases it, unless somebody does before.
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

/// One switch. Disposing it ends it at once.
class Scene::ISwitchSession : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text TargetScene() const = 0;
  PROPERTY virtual Scene::Tag Tag() const = 0;
  /// The loading scene stays at least so many seconds.
  PROPERTY virtual float MinLoadingSceneStayTime() const = 0;
  virtual void SetMinLoadingSceneStayTime(float value) = 0;
  PROPERTY virtual Scene::LeaveLoadingMode LeaveLoadingMode() const = 0;
  virtual void SetLeaveLoadingMode(Scene::LeaveLoadingMode value) = 0;
  PROPERTY virtual Engine::LoadSceneMode LoadSceneMode() const = 0;  ///< As it was begun.
  PROPERTY virtual SwitchSessionState State() const = 0;

  virtual void AddMiddlewares(const std::vector<ISwitchSceneMiddlewarePtr>& middlewares) = 0;
  virtual void AddMiddleware(const ISwitchSceneMiddlewarePtr& middleware) = 0;
  virtual void RemoveMiddleware(const Engine::TypeInfo& t, bool exactMatch = false) = 0;
  template <class T>
  void RemoveMiddleware(bool exactMatch = false) {
    RemoveMiddleware(Engine::TypeOf<T>(), exactMatch);
  }
  virtual void SetAnimation(const ISwitchSceneAnimationPtr& animation) = 0;  ///< None plays none.
  virtual void SetSceneLoader(const ISceneLoaderPtr& sceneLoader) = 0;

  /// Finishes with the switch; with `Manual`, when the target is loaded.
  virtual Engine::Task<> Begin() = 0;
  /// Loads the target beside the other scenes and makes it the active one.
  virtual Engine::Task<Res::ISceneResPtr> BeginAdditive() = 0;
  /// Ends a `Manual` session; before its target is loaded, as soon as that is.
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

/// Something that sessions do at one of their phases.
class Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  virtual ~ISwitchSceneMiddleware() = default;
  PROPERTY virtual MiddlewareProcessPhase ProcessPhase() const = 0;
  PROPERTY virtual bool IsAsyncProcess() const = 0;  ///< Which of the two is called.
  virtual void Process(const ISwitchSessionPtr& session) = 0;
  virtual Engine::Task<> ProcessAsync(ISwitchSessionPtr session) = 0;
};

/// What is seen during a switch, which waits for each of these.
class Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  virtual ~ISwitchSceneAnimation() = default;
  virtual Engine::Task<> CurrentToLoadingPhase() = 0;
  virtual Engine::Task<> LoadingPhaseComplete() = 0;  ///< The loading scene is up.
  virtual Engine::Task<> LoadingToTargetPhase() = 0;  ///< The target is loaded, and not active yet.
  virtual Engine::Task<> TargetPhaseComplete() = 0;
};

class Scene::ISwitchSessionFactory {
  REFLECT()
 public:
  virtual ~ISwitchSessionFactory() = default;
  virtual ISwitchSessionPtr Create(const Engine::Text& targetSceneName, LoadFrom loadFrom, Tag tag) = 0;
  /// Gives a session another target, while it hasn't loaded its own.
  virtual void Redirect(const ISwitchSessionPtr& session, const Engine::Text& targetSceneName, LoadFrom loadFrom,
                        Tag tag) = 0;
};

/// A loaded scene that waits for its turn.
class Scene::ISceneActivator {
  REFLECT()
 public:
  virtual ~ISceneActivator() = default;
  PROPERTY virtual Res::ISceneResPtr SceneRes() const = 0;
  PROPERTY virtual bool IsAsyncOperation() const = 0;  ///< Which of the two is called.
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

/// The scenes behind the current one. The sessions that it gives are still to begin; none when there is no scene.
class Scene::ISceneGoBackManager {
  REFLECT()
 public:
  virtual ~ISceneGoBackManager() = default;
  virtual ISwitchSessionPtr GoBack(const ISwitchSceneAnimationPtr& anim) = 0;  ///< To `Tag::Module`.
  virtual ISwitchSessionPtr GoBack(Tag tag, const ISwitchSceneAnimationPtr& anim) = 0;
  virtual ISwitchSessionPtr GoRoot(const ISwitchSceneAnimationPtr& anim) = 0;
  /// Where `GoBack` would go.
  virtual std::shared_ptr<IGoBackInfo> Peek(Tag tag = Tag::Module) = 0;
  virtual void Clear() = 0;  ///< Forgets the current scene, too.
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
