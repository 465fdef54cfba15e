#pragma once

#include "host/base/container/pellix.h"
#include "host/lifecycle/sub_app_manager.h"
#include "host/lifecycle/sub_app_strategies.h"

namespace App::Main {

/// Starts sub-apps, knows those that are loaded, and ends them.
///
///     SubAppSystem::Launch("s12");                       // ends the others, except those launched as Multiple
///     auto story = co_await SubAppSystem::LaunchAsync("s12.story", SubAppLaunchMode::Multiple);
///     if (auto manager = SubAppSystem::Manager()) manager->Download("s13");
///
/// A sub-app must be installed before it can be launched. For the main thread.
class SubAppSystem {
  REFLECT(MainThread)
 public:
  /// Holds the strategies that the launch procedure chose. The first one also gives every scene switch the middlewares
  /// that run a sub-app's scene classes.
  class IOCShell {
    REFLECT()
   public:
    IOCShell();
    PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }

   private:
    std::shared_ptr<Lumora::Corla::Pellix> _ioc = std::make_shared<Lumora::Corla::Pellix>();
  };
  using IOCShellPtr = std::shared_ptr<IOCShell>;

  static void Configure(const Engine::Action<IOCShellPtr>& configure);
  PROPERTY static std::shared_ptr<Lumora::Corla::Pellix> IOC();
  PROPERTY static ISubAppLoaderPtr Loader();    ///< `NullReferenceException` before one was set.
  PROPERTY static ISubAppManagerPtr Manager();  ///< None before the launch procedure has set one.
  /// The manager, for those who can't go on without one: `NullReferenceException` when there is none.
  HIDDEN static ISubAppManagerPtr RequireManager();

  // Every sub-app that is created later gets these handlers.
  static void AddGlobalStageHandler(const ISubAppStageHandlerPtr& handler);
  static void RemoveGlobalStageHandler(const ISubAppStageHandlerPtr& handler);
  HIDDEN static const std::vector<ISubAppStageHandlerPtr>& GlobalStageHandlers();

  PROPERTY static const std::vector<SubAppPtr>& LoadedSubApps();  ///< The oldest first.
  static SubAppPtr GetSubApp(const Engine::Text& subAppId);       ///< The oldest one with exactly this id, or none.
  PROPERTY static const SubAppPtr& CurrentSubApp();
  static void SetCurrentSubApp(const SubAppPtr& value);
  static bool IsCurrentValid();
  /// The current sub-app, if it is valid. After the end of one that has run beside others, none is current, and this is the
  /// last of those that are left.
  HIDDEN static SubAppPtr Running();
  static bool IsSubAppValid(const SubAppPtr& subApp);

  /// Reads a sub-app's folder without starting it. None when there is no such folder.
  static Engine::Task<SubAppPtr> CreateAsync(Engine::Text subAppId,
                                             SubAppLaunchMode launchMode = SubAppLaunchMode::Single);
  static Engine::Task<SubAppPtr> LaunchAsync(Engine::Text subAppId, Pivra::Scene::ISwitchSceneAnimationPtr anim,
                                             SubAppLaunchMode launchMode = SubAppLaunchMode::Single);
  static Engine::Task<SubAppPtr> LaunchAsync(Engine::Text subAppId,
                                             SubAppLaunchMode launchMode = SubAppLaunchMode::Single);
  // These log what fails.
  static void Launch(const Engine::Text& subAppId, const Pivra::Scene::ISwitchSceneAnimationPtr& anim,
                     SubAppLaunchMode launchMode = SubAppLaunchMode::Single);
  static void Launch(const Engine::Text& subAppId, SubAppLaunchMode launchMode = SubAppLaunchMode::Single);
  /// Starts at the entry of that index in "entries.json", or at the usual one when there is no such index.
  static void Launch(const Engine::Text& subAppId, int32_t entryIndex);

  /// Makes a loaded sub-app the current one. This ends an earlier one with its id and, if it was launched as Single, all
  /// others that aren't Multiple, the newest first.
  static Engine::Task<> TrySwitch(SubAppPtr subApp);

  /// The sub-app that starts with this scene switch, or none.
  HIDDEN static SubAppPtr StartedBy(const Pivra::Scene::ISwitchSessionPtr& session);
  /// Raised when a sub-app couldn't start or show its next scene, or has unloaded itself, so that no button on the screen
  /// works. It brings none when the user has ended a scene switch that took too long.
  HIDDEN static Engine::Event<SubAppPtr>& GotStuck();

  static Engine::Task<> UnloadAsync(SubAppPtr subApp);
  static Engine::Task<bool> UnloadAsync(Engine::Text subAppId);  ///< False when none with this id is loaded.
  static void Unload(const SubAppPtr& subApp);                   ///< Logs what fails.
  static bool Unload(const Engine::Text& subAppId);

  // Questions to the manager. Without one nothing happens, and the answers are none and false.
  static ISubAppDownloadDetailPtr Download(const Engine::Text& subAppId);
  static bool IsInstalled(const Engine::Text& subAppId);
  static void Delete(const Engine::Text& subAppId);
  static Engine::Task<bool> NeedsUpdate(Engine::Text subAppId);
};

/// Each of these replaces a strategy; none removes it.
class SubAppSystemIOCExtensions {
  REFLECT()
 public:
  MARK(Extension)
  static void SetAppDomainLoader(const SubAppSystem::IOCShellPtr& shell,
                                 const std::shared_ptr<Brannock::IAppDomainLoader>& loader);
  MARK(Extension)
  static void SetSubAppLoader(const SubAppSystem::IOCShellPtr& shell, const ISubAppLoaderPtr& loader);
  MARK(Extension)
  static void SetResPreloader(const SubAppSystem::IOCShellPtr& shell, const ISubAppResPreloaderPtr& preloader);
  MARK(Extension)
  static void SetSubAppManager(const SubAppSystem::IOCShellPtr& shell, const ISubAppManagerPtr& manager);
  MARK(Extension)
  static void SetCastingHandler(const SubAppSystem::IOCShellPtr& shell, const ISubAppCastingHandlerPtr& handler);
};

}  // namespace App::Main
