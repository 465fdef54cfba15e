/*
 * Holds the list of loaded scenes, the oldest first, the active scene, and a separate scene for
 * what survives loads. `Create` appends a scene and activates it if there is no active one.
 * `Unload` tells the listeners, takes the scene out, destroys its objects and then chooses another
 * active scene, or creates one when none is left. Searches for components go through the loaded
 * scenes and then the separate one.
 */
#include "engine/scene/scene.h"

#include <algorithm>

#include "engine/core/call_each.h"
#include "engine/scene/destructions.h"

namespace Engine {
namespace {

struct World {
  std::vector<std::shared_ptr<Scene>> scenes;
  Scene* active = nullptr;
  // Not part of `scenes`, so `Unload` refuses it and `Loaded` leaves it out.
  Scene kept{"Kept"};
  Event<Ref<Scene>, Ref<Scene>> activeChanged;
  Event<Ref<Scene>, LoadSceneMode> wasLoaded;
  Event<Ref<Scene>> willUnload;
};

World& TheWorld() {
  static World& world = *new World();
  return world;
}

void Activate(Scene* scene) {
  World& world = TheWorld();
  Ref<Scene> before = world.active;
  // Set before the listeners are called, so that those who ask for the active scene get the new
  // one.
  world.active = scene;
  CallEach(world.activeChanged.Snapshot(), before, Ref<Scene>(scene));
}

}  // namespace

Scene::Scene(Text name, Text path) : _path(std::move(path)) { SetName(std::move(name)); }

Ref<Scene> Scene::Create(Text name, Text path) {
  World& world = TheWorld();
  Scene* scene = world.scenes.emplace_back(std::make_shared<Scene>(std::move(name), std::move(path))).get();
  if (!world.active) Activate(scene);
  return scene;
}

void Scene::Unload(Ref<Scene> scene) {
  if (!scene) return;
  World& world = TheWorld();
  auto self = std::ranges::find(world.scenes, scene.Get(), &std::shared_ptr<Scene>::get);
  if (self == world.scenes.end()) throw ArgumentException("What survives loads can't be unloaded.", "scene");
  // Keeps the scene alive once it has left the list.
  std::shared_ptr<Scene> unloaded = *self;
  CallEach(world.willUnload.Snapshot(), scene);
  // Searches again instead of using `self`, because a listener may have created or unloaded
  // scenes, which makes the iterator invalid.
  std::erase(world.scenes, unloaded);
  // Goes through a copy, since `KeepAcrossLoads` takes the root out of `_roots`. The loop after it
  // needs none: `Destroy` leaves the list alone until the queued destructions run.
  for (const auto& root : std::vector(unloaded->_roots)) {
    if (root->hideFlags == kHideAndDontSave) root->KeepAcrossLoads();
  }
  for (const auto& root : unloaded->_roots) Destroy(Ref<SceneObject>(root.get()));
  unloaded->Expire();
  Destructions::Add([unloaded] {});  // its objects stand in it until their own end
  if (world.active != unloaded.get()) return;
  // Cleared first, because `Create` activates its scene only when there is no active one.
  // Listeners therefore get no scene as the one from before.
  world.active = nullptr;
  if (world.scenes.empty()) Create("");
  else Activate(world.scenes.back().get());
}

Ref<Scene> Scene::Active() { return TheWorld().active ? Ref<Scene>(TheWorld().active) : Create(""); }

void Scene::SetActive(Ref<Scene> scene) {
  if (!scene) throw ArgumentNullException("scene");
  if (scene.Get() != TheWorld().active) Activate(scene.Get());
}

std::vector<Ref<Scene>> Scene::Loaded() {
  std::vector<Ref<Scene>> loaded;
  for (const auto& scene : TheWorld().scenes) loaded.push_back(scene.get());
  return loaded;
}

std::vector<Ref<Component>> Scene::FindComponents(const TypeInfo& type, bool inactiveToo) {
  std::vector<Ref<Component>> all;
  for (const Scene* scene : All()) {
    for (const auto& root : scene->_roots)
      std::ranges::move(root->GetComponentsInChildren(type, inactiveToo), std::back_inserter(all));
  }
  return all;
}

Event<Ref<Scene>, Ref<Scene>>& Scene::ActiveChanged() { return TheWorld().activeChanged; }
Event<Ref<Scene>, LoadSceneMode>& Scene::WasLoaded() { return TheWorld().wasLoaded; }
Event<Ref<Scene>>& Scene::WillUnload() { return TheWorld().willUnload; }

Scene& Scene::Kept() { return TheWorld().kept; }

std::vector<Scene*> Scene::All() {
  std::vector<Scene*> all;
  for (const auto& scene : TheWorld().scenes) all.push_back(scene.get());
  all.push_back(&Kept());
  return all;
}

}  // namespace Engine
