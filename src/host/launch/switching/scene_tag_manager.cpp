/*
 * Keeps the crash reporter's SubApp, Scene and UserId values in step with the active scene. Two
 * stage handlers set and clear a pending sub-app change, and each change of scene builds the
 * values from that and from the remembered scene names. Once a scene other than the loading scene
 * has been active for three seconds, a timer replaces the transition by the scene alone.
 */
#include "host/launch/switching/scene_tag_manager.h"

#include "engine/content/asset_format.h"
#include "engine/core/console.h"
#include "engine/core/unicode.h"
#include "host/base/crash/crash_reporter.h"
#include "host/base/package/scene_file_ending.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/scene/scene.h"

namespace App::Main {

using namespace Engine;
using Lumora::Corla::CrashReporter;
using Lumora::Corla::UnsafeGlobalTimer;

namespace {

constexpr const char* kLoadingScene = "__Loading__";
constexpr float kSecondsToFinalize = 3;
constexpr char refObj = 0;  // its address owns the timer

void SetUser(const Text& id) {
  CrashReporter::SetCustomInfo("UserId", id);
  Console::Info("STM scene changed:" + id);
}

}  // namespace

void SceneTagManager::Initialize() {
  if (std::exchange(_initialized, true)) return;
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SceneTagManagerBeforeStartHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SceneTagManagerStartedHandler>());
  Scene::ActiveChanged() += &OnSceneChanged;
}

Text SceneTagManager::GetSubAppId() {
  const SubAppPtr running = SubAppSystem::Running();
  return running ? SimplyId(running->Id()) : "NONE";
}
// An id without a dot stays whole, since find then gives npos and substr takes everything.
Text SceneTagManager::SimplyId(const Text& id) { return id.View().substr(0, id.View().find('.')); }
Text SceneTagManager::GetSceneNameFromPath(const Text& path) {
  constexpr std::string_view kEnding = Lumora::Corla::kSceneFileEnding;
  std::string_view name = path.View();
  // Without a slash rfind gives npos, and adding 1 wraps it to 0, so nothing is cut off.
  name.remove_prefix(name.rfind('/') + 1);
  if (AssetFormat::HasEnding(name, kEnding)) name.remove_suffix(kEnding.size());
  return name;
}

void SceneTagManager::SetSubAppChangeMode(const Text& tarId) {
  Console::Info("STM starting:" + tarId);
  // The current id is read now, so the tag goes on naming the sub-app that is being left, even if
  // Running changes before the new one has started.
  _saChangeInfo = {GetSubAppId(), SimplyId(tarId)};
}
void SceneTagManager::CleanSubAppChangeMode() {
  Console::Info("STM started:" + (_saChangeInfo ? _saChangeInfo->tarId : Text("")));
  _saChangeInfo = std::nullopt;
}

void SceneTagManager::OnSceneChanged(Ref<Scene>, Ref<Scene> next) {
  // The old timer has to go first, or it could report a settled scene in the middle of this
  // transition.
  UnsafeGlobalTimer::Remove(std::exchange(_finalizerTimeout, nullptr));
  const bool isLoading = Unicode::EqualsIgnoreCase(next->Name(), kLoadingScene);
  // GetSecondPart also moves the remembered scene names on, so it must run just once for each
  // change.
  const Text scene = GetSecondPart(isLoading, next);
  const Text subApp = _saChangeInfo ? _saChangeInfo->curId + ">" + _saChangeInfo->tarId : GetSubAppId();
  CrashReporter::SetCustomInfo("SubApp", subApp);
  CrashReporter::SetCustomInfo("Scene", scene);
  // The first digit is 0 during a sub-app change, the second 0 while the loading scene shows. A
  // switch within s12 thus begins with "10:s12:" and then "11:s12:".
  SetUser(fmt::format("{}{}:{}:{}", _saChangeInfo ? 0 : 1, isLoading ? 0 : 1, subApp, scene));
  if (!isLoading) _finalizerTimeout = UnsafeGlobalTimer::AddTimeout(&refObj, &Finalizes, kSecondsToFinalize);
}

Text SceneTagManager::GetSecondPart(bool isLoading, const Ref<Scene>& scene) {
  if (!isLoading) {
    _curSceneId = Unicode::ToLower(scene->Name());
    return _lastSceneId + ">" + _curSceneId;
  }
  // Only the loading scene moves _lastSceneId on. Coming from home it becomes "home", which the
  // target scene then uses for "home>entry".
  _lastSceneId = _curSceneId;
  const Text target =
      Pivra::Scene::HasSession() ? GetSceneNameFromPath(Pivra::Scene::CurrentSession()->TargetScene()) : Text("");
  return Unicode::Trim(target).empty() ? _lastSceneId + ">LD" : _lastSceneId + ">LD>" + target;
}

void SceneTagManager::Finalizes() {
  _finalizerTimeout = nullptr;
  CrashReporter::SetCustomInfo("Scene", _curSceneId);
  SetUser("20:" + GetSubAppId() + ":" + _curSceneId);
}

}  // namespace App::Main
