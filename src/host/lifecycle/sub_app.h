#pragma once

#include "host/base/callbacks/simple_event.h"
#include "host/base/container/pellix.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/lifecycle/sub_app_launch_args.h"
#include "host/lifecycle/sub_app_launch_mode.h"
#include "host/lifecycle/sub_app_stage_value.h"
#include "host/lifecycle/sub_app_version_info.h"
#include "host/services/cast/cast.h"
#include "host/services/scene/scene.h"

namespace App::Main {

class ISubAppStageHandler;
using ISubAppStageHandlerPtr = std::shared_ptr<ISubAppStageHandler>;

/// One launch of a sub-app, from the moment that its folder was read to the end of its unloading. Launching the same
/// sub-app again makes a new record; both then share the caster of that id.
///
///     auto game = co_await SubAppSystem::CreateAsync("s12");
///     game->LaunchArgs()->EntryResKey = "scenes/island";
///     co_await game->StartupAsync();
///
/// For the main thread.
class SubApp : public std::enable_shared_from_this<SubApp> {
  REFLECT()
 public:
  enum class StateValue {
    Loaded,    ///< Read from its folder, and not started.
    Starting,  ///< On its way to its first scene. A start that failed leaves the record here.
    Running,   ///< Its first scene is ready.
    Unloaded,  ///< At its end, even if a step of the unloading failed.
  };

  class DisposeEvent : public Lumora::Corla::SimpleEvent<std::shared_ptr<SubApp>> {
    REFLECT()
   public:
    using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
  };

  /// Takes the caster that is registered under the id, and the global stage handlers as they stand now.
  SubApp(const Engine::Text& id, SubAppLaunchMode launchMode, const SubAppLaunchArgsPtr& launchArgs,
         const SubAppVersionInfoPtr& versionInfo);

  PROPERTY DisposeEvent& OnDispose() { return _onDispose; }  ///< Raised once, while the sub-app is unloaded.
  /// The sub-app's code. None before it is loaded, and when it couldn't be.
  PROPERTY const Brannock::HalvDomainPtr& Domain() const { return _domain; }
  void SetDomain(const Brannock::HalvDomainPtr& value) { _domain = value; }
  PROPERTY const Pivra::Cast::ICasterPtr& Caster() const { return _caster; }
  PROPERTY const Engine::Text& Id() const { return _id; }
  /// Whether the app begins with this one: the main sub-app, or the one product of a standalone app.
  HIDDEN bool IsRoot() const { return IsRoot(_id); }
  HIDDEN static bool IsRoot(const Engine::Text& id);
  PROPERTY StateValue State() const { return _state; }
  void SetState(StateValue value) { _state = value; }
  PROPERTY bool IsActive() const { return _state == StateValue::Starting || _state == StateValue::Running; }
  /// Holds the scene switch of a start. None before and after it.
  PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& StartupSession() const { return _startupSession; }
  void SetStartupSession(const std::shared_ptr<Lumora::Corla::Pellix>& value) { _startupSession = value; }
  /// The sub-app's own services. They go with it.
  PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }
  PROPERTY SubAppLaunchMode LaunchMode() const { return _launchMode; }
  PROPERTY const SubAppLaunchArgsPtr& LaunchArgs() const { return _launchArgs; }
  PROPERTY const SubAppVersionInfoPtr& VersionInfo() const { return _versionInfo; }

  /// The entry of that key, ignoring case. A blank key gives the first entry.
  SubAppEntryDataPtr GetEntry(const Engine::Text& resKey) const;
  /// The handler runs after the global ones. One that is there already isn't added again.
  void AddStageHandler(const ISubAppStageHandlerPtr& handler);

  /// Takes a loaded sub-app to its entry scene; does nothing in any other state. When its entry scene isn't ready yet,
  /// the task finishes earlier, and the loading scene stays until the scene says "SceneReady".
  Engine::Task<> StartupAsync(Pivra::Scene::ISwitchSceneAnimationPtr animation = nullptr);
  Engine::Task<> UnloadAsync();

  // The steps of a start, in their order.
  Engine::Task<> StartupBeforeSceneLoads(Engine::Text sceneName);
  void CheckRedirect();  ///< Lets the sub-app's code choose another entry scene.
  Engine::Task<> StartupAfterSceneLoaded(Engine::Text sceneName);
  void EndStartupSessionByEvent();  ///< Listens for "SceneReady".
  Engine::Task<> EndStartupSession();

  /// Runs the handlers of a stage one after another. The error of one is logged, and the next runs.
  Engine::Task<> HandleStage(SubAppStageValue stageVal);
  /// The steps of the unloading. Whoever calls this while they run waits for the same ones.
  Engine::Task<> UnloadAsyncInternal();

 private:
  Pivra::Scene::ISwitchSessionPtr SwitchOfStart() const;
  void SetSwitchOfStart(const Pivra::Scene::ISwitchSessionPtr& session);
  Engine::Task<> BeforeStart();
  Engine::Task<> LeaveLoadingScene();
  void ThrowIfUnloaded() const;  ///< What is left of a start is dropped once the unloading has begun.
  Engine::Task<> Unload(Engine::TaskSource<> unloaded);

  DisposeEvent _onDispose;
  std::vector<ISubAppStageHandlerPtr> _stageHandlers;
  Brannock::HalvDomainPtr _domain;
  Pivra::Cast::ICasterPtr _caster;
  Engine::Text _id;
  StateValue _state = StateValue::Loaded;
  std::shared_ptr<Lumora::Corla::Pellix> _startupSession;
  std::shared_ptr<Lumora::Corla::Pellix> _ioc;
  SubAppLaunchMode _launchMode;
  SubAppLaunchArgsPtr _launchArgs;
  SubAppVersionInfoPtr _versionInfo;
  Engine::Task<> _unloading;  ///< Empty until somebody unloads the sub-app.
};
using SubAppPtr = std::shared_ptr<SubApp>;

}  // namespace App::Main
