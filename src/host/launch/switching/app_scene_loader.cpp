/*
 * Loads a scene from the app package or through the resource manager, and wraps it in an activator
 * that suits its source. A built-in scene is finished once its operation has been awaited, whereas
 * a sub-app's scene still needs ActivateAsync, because the plain Activate does nothing for it.
 */
#include "host/launch/switching/app_scene_loader.h"

#include "host/launch/switching/app_global.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;
using Pivra::Scene;

Task<std::shared_ptr<Scene::ISceneActivator>> AppSceneLoader::Load(Text sceneName, Scene::LoadFrom from,
                                                                   Engine::LoadSceneMode mode) {
  switch (from) {
    case Scene::LoadFrom::BuiltIn: {
      const SceneOperationPtr operation = SceneLoading::LoadAsync(sceneName, mode);
      co_await *operation;
      co_return std::make_shared<BuiltInSceneActivator>(sceneName, operation);
    }
    case Scene::LoadFrom::AssetBundle: {
      // Only a disposed manager is replaced. One that was never set leads to the exception below.
      if (const auto& res = AppGlobal::Res(); res && res->Disposed()) {
        AppGlobal::SetRes(Pivra::Res::GetManager("App"));  // a game has disposed of it
      }
      // Read again after the possible replacement, and copied so that the manager outlives the
      // await.
      const auto res = AppGlobal::Res();
      if (!res) throw InvalidOperationException("There is no resource manager for the scenes of sub-apps.");
      const Pivra::Res::ISceneResPtr scene =
          co_await res->LoadSceneAsync(sceneName, false, mode == LoadSceneMode::Additive);
      if (scene->IsLoaded()) co_return std::make_shared<BundleSceneActivator>(scene);
      if (const ErrorPtr error = scene->Exception()) {
        Log::Error(fmt::format("加载失败： {} ==> {}", sceneName, error->ToText()));
      }
      // A failed load gives null, which callers must check; a missing manager throws instead.
      co_return nullptr;
    }
  }
  throw NotSupportedException();
}

Task<> BundleSceneActivator::ActivateAsync() {
  // The local copy keeps the scene alive across the await, even if the activator is destroyed
  // meanwhile.
  const Pivra::Res::ISceneResPtr scene = _sceneRes;
  Log::Info("=========== LoadSceneAsync Activate Start: " + scene->AssetName());
  co_await scene->ActivateAsync();
  Log::Info("=========== LoadSceneAsync Activate End: " + scene->AssetName());
}

}  // namespace App::Main
