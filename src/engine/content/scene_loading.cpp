/*
 * Loads scene files in steps and puts their objects into a scene. A worker prepares the archive
 * load, shares of several frames finish it, `Read` makes an empty scene, and `Activate` fills it.
 * The coroutine and the blocking calls work on one `State`, whose flags let whichever comes first
 * do a step and the other skip it. Two counters shared by all loads settle which single load wins.
 * Nothing here is locked, so everything but the worker's step belongs on one thread.
 */
#include "engine/content/scene_loading.h"

#include <fmt/format.h>

#include "engine/content/asset_archive.h"
#include "engine/content/asset_format.h"
#include "engine/content/scene_change.h"
#include "engine/content/stored_scene.h"
#include "engine/core/call_each.h"
#include "engine/files/io_exception.h"
#include "engine/files/system_path.h"
#include "engine/scene/destructions.h"
#include "engine/tasks/frame_share.h"
#include "engine/tasks/workers.h"

namespace Engine {
namespace {

constexpr double kShareAtHighPriority = 0.05;  // of a frame, in seconds
constexpr std::string_view kEnding = ".scene";

LoadingPriority priorityOfAll = LoadingPriority::Normal;
// Single loads, counted as they begin.
int64_t lastBegun = 0;
// The order of the latest single load that has activated. A load with a lower order has lost.
int64_t lastActivated = 0;

std::string_view SceneNameOf(std::string_view file) {
  file = NameOf(file);
  // Needs a file that ends in `kEnding`, or the length wraps around. "Town.scene" has 10
  // characters, and 10 - 6 leaves "Town".
  return file.substr(0, file.size() - kEnding.size());
}

/// The scene file with this name, or with this path, with or without its ending.
std::pair<AssetArchivePtr, Text> FindScene(const AssetArchivePtr& archive, const Text& name) {
  for (const AssetArchivePtr& place : archive ? std::vector{archive} : AssetArchives::All()) {
    for (const Text& file : place->Files()) {
      const std::string_view path = file.View();
      if (!AssetFormat::HasEnding(path, kEnding)) continue;
      if (SceneNameOf(path) == name || path == name || path.substr(0, path.size() - kEnding.size()) == name) {
        return {place, file};
      }
    }
  }
  throw FileNotFoundException(fmt::format("There is no scene {}.", name));
}

/// Everything at once from the main thread's turn, where no callback of a component runs; and from a blocking wait, where
/// one may. What it belongs to is kept until the end of the frame then.
void UnloadOthers(const Ref<Scene>& loaded) {
  std::vector<std::shared_ptr<SceneObject>> leaving;
  for (const Ref<Scene>& scene : Scene::Loaded()) {
    if (scene == loaded) continue;
    leaving.insert(leaving.end(), scene->Roots().begin(), scene->Roots().end());
    Scene::Unload(scene);
  }
  Destructions::Run();
  // The callback does nothing; its capture holds the shared pointers that keep the objects alive
  // until it is dropped.
  Destructions::Add([leaving] {});
}

}  // namespace

struct SceneOperation::State {
  AssetLoad load;
  Text path;
  LoadSceneMode mode;
  bool allowsActivation;
  double shareOfFrame = priorityOfAll == LoadingPriority::High ? kShareAtHighPriority : FrameShare::kUsual;
  // Reads `mode`, so it must be declared after it. Additive loads get 0, which is never compared.
  int64_t order = mode == LoadSceneMode::Single ? ++lastBegun : 0;
  Ref<Scene> scene;
  TaskSource<> read;
  bool isRead = false, isActivated = false;

  void Read() {
    if (isRead) return;
    load.Finish();
    isRead = true;
    // Only `Drop` can have set the flag before the scene is made.
    if (!isActivated) scene = Scene::Create(Text(SceneNameOf(path.View())), path);  // else it was dropped
    read.SetResult();
  }

  void Activate() {
    Read();
    // The flag is set before the work, so a second call, be it from the coroutine after a blocking
    // `Finish` or from a callback below, returns at once.
    if (!scene || std::exchange(isActivated, true)) return;  // it may have been unloaded before it was shown
    if (mode == LoadSceneMode::Single) {
      // Say loads 1 and 2 have begun and 2 activates first: `lastActivated` is 2, so load 1 finds
      // 1 < 2 and gives up its scene.
      if (order < lastActivated) return Scene::Unload(scene);
      lastActivated = order;
      UnloadOthers(scene);
      SceneChanges()();
    }
    load.Finish().As<std::shared_ptr<StoredScene>>()->Document().AddTo(scene, load);
    CallEach(Scene::WasLoaded().Snapshot(), scene, mode);
  }
};

namespace {

Task<> Load(std::shared_ptr<SceneOperation::State> state) {
  try {
    co_await Workers::Compute([state] { state->load.Prepare(); });
    co_await FrameShare::Run([state] { return state->load.FinishNext(); }, state->shareOfFrame);
    state->Read();
  } catch (...) {
    // Whoever waits for `WhenRead` gets the error here, and whoever waits for `WhenActive` gets it
    // from the rethrow.
    state->read.SetError(CurrentError());
    throw;
  }
  while (state->scene && !state->allowsActivation && !state->isActivated) co_await Yield();
  // Does nothing when a blocking `Finish` or a `Drop` has ended the wait above.
  state->Activate();
}

}  // namespace

SceneOperation::SceneOperation(std::shared_ptr<State> state, Task<> work)
    : AsyncOperation(work), _state(std::move(state)), _work(std::move(work)) {}

float SceneOperation::Progress() const { return IsDone() ? 1 : _state->scene ? 0.9f : 0; }
bool SceneOperation::AllowsActivation() const { return _state->allowsActivation; }
void SceneOperation::SetAllowsActivation(bool allows) { _state->allowsActivation = allows; }
Ref<Scene> SceneOperation::GetScene() const { return _state->scene; }
void SceneOperation::Read() { _state->Read(); }
void SceneOperation::Finish() { _state->Activate(); }
void SceneOperation::Drop() {
  // Set first, so that a load still under way makes no scene in `Read` and `Activate` adds no
  // objects.
  _state->isActivated = true;
  Scene::Unload(_state->scene);
}
Task<> SceneOperation::WhenRead() const { return _state->read.Get(); }
Task<> SceneOperation::WhenActive() const { return _work; }

SceneOperationPtr SceneLoading::LoadAsync(const Text& name, LoadSceneMode mode) {
  return LoadAsync(nullptr, name, mode, true, {});
}

SceneOperationPtr SceneLoading::LoadAsync(AssetArchivePtr archive, const Text& name, LoadSceneMode mode, bool activates,
                                          std::vector<AssetArchivePtr> needed) {
  const auto [place, file] = FindScene(archive, name);
  std::shared_ptr<SceneOperation::State> state(
      new SceneOperation::State{{place, file, TypeOf<StoredScene>(), std::move(needed)}, file, mode, activates});
  return std::make_shared<SceneOperation>(state, Engine::Load(state));
}

std::shared_ptr<AsyncOperation> SceneLoading::UnloadAsync(Ref<Scene> scene) {
  Scene::Unload(scene);
  return std::make_shared<AsyncOperation>(Yield());
}

std::shared_ptr<AsyncOperation> SceneLoading::UnloadUnusedAssets() {
  for (const AssetArchivePtr& archive : AssetArchives::All()) archive->DropUnused();
  return std::make_shared<AsyncOperation>(Yield());
}

Event<>& SceneChanges() {
  static auto& changes = *new Event<>();
  return changes;
}

LoadingPriority SceneLoading::Priority() { return priorityOfAll; }
void SceneLoading::SetPriority(LoadingPriority priority) { priorityOfAll = priority; }

}  // namespace Engine
