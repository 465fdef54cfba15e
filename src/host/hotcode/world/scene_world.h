#pragma once

#include "engine/core/event.h"
#include "host/hotcode/domains/shells.h"

namespace Brannock {

class HalvTime;

/// The scene objects of hot code that are alive. One is the current scene: it drives the engine's scene that is shown.
/// Sub-scenes go with it, and undead scenes stay until they are unloaded or have disposed themselves.
///
///     SWorld.OnSceneChanged += () => Log.Info("Now: " + SWorld.CurrentScene);
///     var shop = (ShopScene)SWorld.AddSubScene(bridge.Domain, "Toys.ShopScene");
///     SWorld.UnloadSubScene(shop);
///
/// Errors of a scene's own `Assemble` and `Dispose` are logged. For the main thread.
class SWorld {
  REFLECT(MainThread)
 public:
  using Value = Engine::Value;
  using Text = Engine::Text;

  PROPERTY static Engine::Event<>& OnSceneChanged();   ///< The current scene is another one, or none.
  PROPERTY static Value CurrentScene();                ///< Or none.
  using Scenes = std::shared_ptr<std::vector<Value>>;  ///< The list itself, which follows all changes.
  PROPERTY static Scenes SubScenes();
  PROPERTY static Scenes UndeadScenes();
  PROPERTY static const std::shared_ptr<HalvTime>& RootTime();

  HIDDEN static void Initialize();  ///< From then on, the console tells of the engine's scenes.
  /// Ends the current scene and its sub-scenes, and assembles the next one. None leaves the world without a scene.
  HIDDEN static void SwitchScene(const IObjectShellPtr& scene);

  /// Makes and assembles a scene of a class that derives from `Brannock.SSubScene`.
  static Value AddSubScene(const IDomainShellPtr& domain, const Text& sceneTypeName);
  /// Makes and assembles a `Brannock.UndeadScene`: another one each time.
  static Value InitializeUndeadScene(const IDomainShellPtr& domain);
  // Scenes that aren't there are ignored.
  static void UnloadSubScene(const Value& subScene);
  static void UnloadUndeadScene(const Value& undeadScene);
};

}  // namespace Brannock
