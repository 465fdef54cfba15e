#pragma once

#include <optional>

#include "host/base/json/lm_json_object.h"
#include "host/services/scene/scene.h"

namespace Lumora::Nimbra::Product {

/// Shows a full-screen ad while the app changes from one scene to the next. This only happens where the app is
/// published abroad.
///
///     InsertADAutoShow::Settings()->dontShowAtFirstEntry = true;
///     InsertADAutoShow::Settings()->DisableForSeconds(30);
///
/// A sub-app can name scenes before which no ad is shown, in its launch option "insertAdAutoExcludeScenes".
class InsertADAutoShow : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  class MoreSettings;

  PROPERTY static bool Disable() { return _disable; }
  static void SetDisable(bool value) { _disable = value; }
  PROPERTY static const std::shared_ptr<MoreSettings>& Settings();

  static void Init();  ///< Adds this to all changes of scene. Call it once, at the app's start.
  // These two do nothing.
  static void ExcludeScene([[maybe_unused]] const Engine::Text& sceneResKey) {}
  static void RemoveExcludeScene([[maybe_unused]] const Engine::Text& sceneResKey) {}

  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::BeforeLoadTarget;
  }
  bool IsAsyncProcess() const override { return true; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr session) override;

  /// What it looks at of a sub-app.
  struct SubApp {
    Engine::Text id;
    std::shared_ptr<Corla::LMJsonDictionary> options;  ///< None when it was started without launch arguments.
    Engine::Text firstEntry;                           ///< The scene's key; none without entries.
  };
  /// What this class needs of the sub-app system. The launch layer sets these functions.
  struct Surroundings {
    Engine::Delegate<std::optional<SubApp>()> currentSubApp;
    Engine::Delegate<bool(bool isPaused)> pauseDownloads;  ///< Gives whether they were paused before.
    Engine::Action<> addStageHandler;  ///< One that calls `SetTargetSubApp` before a sub-app starts.
  };
  HIDDEN inline static Surroundings surroundings;
  HIDDEN static void SetTargetSubApp(SubApp subApp) { _target = std::move(subApp); }

 private:
  HIDDEN static bool IsWanted(const Engine::Text& targetScene);

  HIDDEN inline static bool _disable = false;
  HIDDEN inline static std::optional<SubApp> _target;  // whose start brings the next change of scenes
};

class InsertADAutoShow::MoreSettings {
  REFLECT()
 public:
  ~MoreSettings();

  MARK(Shared) bool tempDisable = false;      ///< Ends with the game that sets it. The others stay.
  bool dontShowAtFirstEntry = false;          ///< Shows no ad before the first scene of a sub-app.
  bool dontShowWhenSwitchToSubApp = false;    ///< Shows no ad when a sub-app other than "main" starts.
  bool dontShowWhenSwitchBackSubApp = false;  ///< Shows no ad when the app returns to the sub-app "main".
  bool interruptSubAppDownloads = false;      ///< Pauses the downloads of sub-apps while an ad is shown.

  PROPERTY bool Disabled() const;
  /// Shows no ads for this time from now on. It replaces the time of an earlier call.
  void DisableForSeconds(float seconds);
  void RemoveDisableForSeconds();
  void ResumeDisableForSeconds();

 private:
  bool _disableForSeconds = false;
};

}  // namespace Lumora::Nimbra::Product
