#pragma once

#include "engine/scene/scene.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/launch/switching/stage_handlers.h"

namespace App::Main {

/// Keeps in the crash reports where the user is: in which sub-app and scene, or on the way between two.
///
///     "SubApp" main>s12   "Scene" home>LD>Entry   "UserId" 00:main>s12:home>LD>Entry      the loading scene shows
///     "SubApp" main>s12   "Scene" home>entry      "UserId" 01:main>s12:home>entry         the game's first scene shows
///     "SubApp" main>s12   "Scene" entry           "UserId" 20:s12:entry                   three seconds later
class SceneTagManager {
  REFLECT()
 public:
  using Text = Engine::Text;

  static void Initialize();              ///< Called once, when the app starts.
  static Text GetSubAppId();             ///< The id of the current sub-app, shortened by `SimplyId`, or "NONE".
  static Text SimplyId(const Text& id);  ///< "s12" of "s12.story".
  static Text GetSceneNameFromPath(const Text& path);

  // A sub-app is on its way to its first scene.
  static void SetSubAppChangeMode(const Text& tarId);
  static void CleanSubAppChangeMode();

 private:
  struct SubAppChangeInfo {
    Text curId;
    Text tarId;
  };
  HIDDEN static void OnSceneChanged(Engine::Ref<Engine::Scene> previous, Engine::Ref<Engine::Scene> next);
  HIDDEN static Text GetSecondPart(bool isLoading, const Engine::Ref<Engine::Scene>& scene);
  HIDDEN static void Finalizes();

  inline static bool _initialized = false;
  inline static Text _lastSceneId = "EMPTY";
  inline static Text _curSceneId = "EMPTY";
  HIDDEN inline static std::optional<SubAppChangeInfo> _saChangeInfo;
  HIDDEN inline static Lumora::Corla::UnsafeGlobalTimer::IDPtr _finalizerTimeout;
};

class SceneTagManagerBeforeStartHandler : public SyncStageHandler {
  REFLECT()
 public:
  SceneTagManagerBeforeStartHandler() : SyncStageHandler(SubAppStageValue::BeforeStart) {}
  void Handle(const SubAppPtr& subApp) override { SceneTagManager::SetSubAppChangeMode(subApp->Id()); }
};
class SceneTagManagerStartedHandler : public SyncStageHandler {
  REFLECT()
 public:
  SceneTagManagerStartedHandler() : SyncStageHandler(SubAppStageValue::Started) {}
  void Handle(const SubAppPtr&) override { SceneTagManager::CleanSubAppChangeMode(); }
};

}  // namespace App::Main
