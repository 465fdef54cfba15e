#pragma once

#include "engine/scene/scene.h"
#include "engine/tasks/async_operation.h"

namespace Engine {

class AssetArchive;
class AssetLoad;

enum class LoadingPriority { Low, Normal, High };

/// A scene that is being loaded. The operation is done once all objects of the scene exist. While `AllowsActivation` is
/// off, it reads everything, makes an empty scene and then waits.
class SceneOperation : public AsyncOperation {
  REFLECT()
 public:
  /// The progress from 0 to 1. It stays at 0.9 while the scene waits for its activation.
  PROPERTY float Progress() const;
  PROPERTY bool AllowsActivation() const;
  void SetAllowsActivation(bool allows);
  PROPERTY Ref<Scene> GetScene() const;  ///< The scene, or none until everything has been read.

  struct State;
  HIDDEN SceneOperation(std::shared_ptr<State> state, Task<> work);
  // These two block. `Read` returns when the scene waits for its activation, `Finish` when it is loaded, activated or
  // not.
  HIDDEN void Read();
  HIDDEN void Finish();
  /// Ends the load. The scene never shows, or goes again.
  HIDDEN void Drop();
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
  /// Loads a scene. The operation fails with a `FileNotFoundException` when there is no such scene.
  static SceneOperationPtr LoadAsync(const Text& name, LoadSceneMode mode = LoadSceneMode::Single);
  /// Loads a scene from an archive. `needed` are other archives that it needs.
  HIDDEN static SceneOperationPtr LoadAsync(std::shared_ptr<AssetArchive> archive, const Text& name, LoadSceneMode mode,
                                            bool activates, std::vector<std::shared_ptr<AssetArchive>> needed);
  /// Unloads a scene. Nothing happens when it has been unloaded already.
  static std::shared_ptr<AsyncOperation> UnloadAsync(Ref<Scene> scene);
  static std::shared_ptr<AsyncOperation> UnloadUnusedAssets();
  /// How much of each frame is used to make the assets of a scene: a few milliseconds, and some fifty at `High`. It counts
  /// for loads that begin later.
  PROPERTY static LoadingPriority Priority();
  static void SetPriority(LoadingPriority priority);
};

}  // namespace Engine
