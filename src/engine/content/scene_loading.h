#pragma once

#include "engine/scene/scene.h"
#include "engine/tasks/async_operation.h"

namespace Engine {

class AssetArchive;
class AssetLoad;

enum class LoadingPriority { Low, Normal, High };

/// A scene on its way. It is done once all its objects are there. While `AllowsActivation` is off it waits with everything
/// read, an empty scene already.
class SceneOperation : public AsyncOperation {
  REFLECT()
 public:
  PROPERTY float Progress() const;  ///< 0.9 while it waits for its activation.
  PROPERTY bool AllowsActivation() const;
  void SetAllowsActivation(bool allows);
  PROPERTY Ref<Scene> GetScene() const;  ///< None until everything is read.

  struct State;
  HIDDEN SceneOperation(std::shared_ptr<State> state, Task<> work);
  // Blocking: up to where it waits for its activation, and to its end in any case.
  HIDDEN void Read();
  HIDDEN void Finish();
  HIDDEN Task<> WhenRead() const;
  HIDDEN Task<> WhenActive() const;

 private:
  std::shared_ptr<State> _state;
  Task<> _work;
};
using SceneOperationPtr = std::shared_ptr<SceneOperation>;

/// Loads scenes by name: those of the app package, and those of open bundles.
///
/// A single load unloads all other scenes as it activates. Their last callbacks run before the new scene's first, and the
/// new scene is the active one by then. Of two single loads the one that began later wins: the other one's scene never
/// shows, and is gone when its operation is done.
class SceneLoading {
  REFLECT()
 public:
  /// Fails with a `FileNotFoundException` when there is no such scene.
  static SceneOperationPtr LoadAsync(const Text& name, LoadSceneMode mode = LoadSceneMode::Single);
  HIDDEN static SceneOperationPtr LoadAsync(std::shared_ptr<AssetArchive> archive, const Text& name, LoadSceneMode mode,
                                            bool activates, LoadingPriority priority);
  static std::shared_ptr<AsyncOperation> UnloadAsync(Ref<Scene> scene);  ///< Harmless when it is gone already.
  static std::shared_ptr<AsyncOperation> UnloadUnusedAssets();
  /// With `High`, making the scene's assets may hold up a frame; else it takes a few milliseconds of each.
  PROPERTY static LoadingPriority Priority();
  static void SetPriority(LoadingPriority priority);
};

}  // namespace Engine
