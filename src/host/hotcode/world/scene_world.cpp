/*
 * Holds the current scene, the sub-scenes and the undead scenes, and calls their `Assemble` and
 * `Dispose` by name through reflection. `SwitchScene` disposes the sub-scenes, then the current
 * scene, and only then assembles the next one and tells the listeners. Errors of those two methods
 * end in `Call`, so one broken scene doesn't stop the sequence. All of this state is shared and
 * belongs to the main thread.
 */
#include "host/hotcode/world/scene_world.h"

#include <algorithm>

#include "engine/core/call_each.h"
#include "engine/core/console.h"
#include "engine/core/enum.h"
#include "engine/core/slow_assert.h"
#include "engine/hot/domain.h"
#include "engine/scene/scene.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/domains/s_object.h"
#include "host/services/log/log.h"

namespace Brannock {

using namespace Engine;
using Pivra::Log;

namespace {

/// Hot code has the list of objects in its hands; the host goes by their shells.
struct SceneList {
  std::vector<IObjectShellPtr> shells;
  // Hot code may hold this pointer, so the vector is changed in place and not replaced.
  SWorld::Scenes objects = std::make_shared<std::vector<Value>>();

  void Add(const IObjectShellPtr& scene) {
    shells.push_back(scene);
    objects->push_back(scene->Target());
  }
  void RemoveAt(size_t i) {
    // Searches by value, not by index, since hot code could have reordered its list. It needs the
    // shell's target, so it comes before the shell is erased.
    std::erase(*objects, shells[i]->Target());
    shells.erase(shells.begin() + static_cast<ptrdiff_t>(i));
  }
  void Clear() {
    shells.clear();
    objects->clear();
  }
};

struct World {
  Event<> sceneChanged;
  IObjectShellPtr currentScene;
  SceneList subScenes, undeadScenes;
};
World& State() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static auto& world = *new World();
  return world;
}

/// Without such a method there is nothing to do.
void Call(const IObjectShellPtr& scene, std::string_view name) {
  try {
    if (const auto* method = ILReflectCache::GetMethod(scene->Type(), name, 0)) {
      scene->Type()->Invoke(method, scene->Target());
    } else if (name == "Assemble") {
      // Thrown inside the `try`, so it is only logged. A missing `Dispose` passes silently.
      throw MissingMemberException(fmt::format("{} has no method Assemble.", scene->Type()->CLRType().FullName()));
    }
  } catch (...) {
    Log::Exception();
  }
}

// Looks the base class up in the scene's own domain. Without that class there, the answer is no.
bool DerivesFrom(const IObjectShellPtr& scene, std::string_view className) {
  const auto base = scene->Domain()->GetType(HalvUtil::GetClassFullName(className));
  return base && base->CLRType().Accepts(scene->Type()->CLRType());
}

void Unload(SceneList& scenes, const Value& scene) {
  // Lets callers pass an adaptor object as well as the instance itself. When there is no instance,
  // the loop below doesn't run.
  const Value instance = Hot::InterpretedInstance(scene);
  for (size_t i = scenes.shells.size(); instance && i-- > 0;) {
    if (scenes.shells[i]->Target() != instance) continue;
    // A copy keeps the shell alive after its removal. The scene leaves the list before `Dispose`,
    // so if it unloads itself in there, nothing is found and it isn't disposed twice.
    const auto shell = scenes.shells[i];
    scenes.RemoveAt(i);
    Call(shell, "Dispose");
    return;
  }
}

}  // namespace

Event<>& SWorld::OnSceneChanged() { return State().sceneChanged; }
Value SWorld::CurrentScene() { return State().currentScene ? State().currentScene->Target() : Value(); }
SWorld::Scenes SWorld::SubScenes() { return State().subScenes.objects; }
SWorld::Scenes SWorld::UndeadScenes() { return State().undeadScenes.objects; }
const std::shared_ptr<HalvTime>& SWorld::RootTime() { return HalvInternal::RootTime; }

void SWorld::Initialize() {
  // Each call adds these listeners again, so a second one would double the messages.
  Scene::WasLoaded() += [](const Ref<Scene>& scene, LoadSceneMode mode) {
    Console::Info(fmt::format("==============[SWorld] OnSceneLoaded {} {}", scene->Path(), Enum(mode).Name()));
  };
  Scene::ActiveChanged() += [](const Ref<Scene>& before, const Ref<Scene>& now) {
    Console::Info(
        fmt::format("==============[SWorld] OnSceneChange {} ==> {}", before ? before->Path() : Text(""), now->Path()));
  };
  Scene::WillUnload() += [](const Ref<Scene>& scene) {
    Console::Info(fmt::format("==============[SWorld] OnSceneUnloaded {}", scene->Path()));
  };
}

void SWorld::SwitchScene(const IObjectShellPtr& scene) {
  // These names are references into the shared state, so changes that scenes make during the calls
  // below show up here.
  auto& [sceneChanged, currentScene, subScenes, undeadScenes] = State();
  Console::Info("SWorld Switch Scene");
  // Scenes find themselves and each other here while they end, and one may unload another.
  for (const auto& subScene : std::vector(subScenes.shells)) {
    if (std::ranges::find(subScenes.shells, subScene) != subScenes.shells.end()) Call(subScene, "Dispose");
  }
  subScenes.Clear();
  // The copy holds the scene during its `Dispose`, which may itself change `currentScene`.
  if (const auto ended = currentScene) Call(ended, "Dispose");
  currentScene = nullptr;
  // Undead scenes aren't disposed here; those that are destroyed already just leave the lists.
  // Going backwards keeps the remaining indices right after a removal.
  for (size_t i = undeadScenes.shells.size(); i-- > 0;) {
    if (HalvUtil::CheckObjectDestroyed(undeadScenes.shells[i]->Target())) undeadScenes.RemoveAt(i);
  }
  if (scene) {
    if (!DerivesFrom(scene, "SScene")) {
      Console::Error("当前切换的场景并非SScene");
      return;
    }
    // Set before `Assemble`, so the scene finds itself as `CurrentScene` there. It stays current
    // even if `Assemble` fails.
    currentScene = scene;
    Call(scene, "Assemble");
  }
  // A listener that fails mustn't keep the next scene from coming.
  CallEach(sceneChanged.Snapshot());
}

Value SWorld::AddSubScene(const IDomainShellPtr& domain, const Text& sceneTypeName) {
  if (!domain) throw ArgumentNullException("domain");
  if (sceneTypeName.IsEmpty()) throw ArgumentNullException("sceneTypeName");
  const auto type = domain->GetType(sceneTypeName);
  if (!type) throw NullReferenceException("找不到名为\"" + sceneTypeName + "\"的类");
  const auto scene = type->CreateInstance();
  // The class is checked on the finished object, so the constructor of a refused class has run by
  // then.
  if (!scene || !DerivesFrom(scene, "SSubScene")) throw InvalidCastException("当前添加的场景并非SSubScene");
  State().subScenes.Add(scene);
  // The sub-scene's own code finds itself there while it is assembled.
  const auto base = domain->GetType(HalvUtil::GetClassFullName("SSubScene"));
  const auto* current = ILReflectCache::GetField(base, "__currentScene__", true);
  if (!current) throw NullReferenceException("SSubScene has no field __currentScene__.");
  // Static, hence no instance. It is one field for all sub-scenes of the domain and names the one
  // added last.
  current->Set({}, scene->Target());
  Call(scene, "Assemble");
  return scene->Target();
}

Value SWorld::InitializeUndeadScene(const IDomainShellPtr& domain) {
  if (!domain) throw ArgumentNullException("domain");
  const Text name = HalvUtil::GetClassFullName("UndeadScene");
  const auto type = domain->GetType(name);
  if (!type) throw NotSupportedException("找不到名为\"" + name + "\"的类");
  const auto scene = type->CreateInstance();
  Call(scene, "Assemble");
  // Unlike a sub-scene, it joins the list after `Assemble`, so it isn't in `UndeadScenes` while it
  // is being assembled.
  State().undeadScenes.Add(scene);
  return scene->Target();
}

void SWorld::UnloadSubScene(const Value& subScene) { Unload(State().subScenes, subScene); }
void SWorld::UnloadUndeadScene(const Value& undeadScene) { Unload(State().undeadScenes, undeadScene); }

}  // namespace Brannock
