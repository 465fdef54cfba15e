#pragma once

#include "engine/core/attribute.h"
#include "host/hotcode/domains/shells.h"

namespace Brannock {

/// The scene was registered in this domain already.
class LaunchingInfoAlreadyExistsException
    : public Engine::ErrorOf<LaunchingInfoAlreadyExistsException, Engine::Exception> {
  REFLECT()
 public:
  using ErrorOf::ErrorOf;
};

/// For older hot code, which marks its scene classes with it. The host doesn't read it: use `HalvSceneLauncher`.
class SceneEntranceAttribute : public Engine::Attribute {
  REFLECT()
 public:
  explicit SceneEntranceAttribute(Engine::Text sceneName) : _sceneName(std::move(sceneName)) {}
  PROPERTY const Engine::Text& SceneName() const { return _sceneName; }
  PROPERTY bool MatchFullPath = false;

 private:
  const Engine::Text _sceneName;
};

/// Which class of hot code drives which scene. Hot code registers its own, usually while it starts:
///
///     HalvSceneLauncher.AddLaunchInfo(bridge.Domain, "scenes/island.scene", typeof(IslandScene));
///
/// For the main thread.
class HalvSceneLauncher {
  REFLECT()
 public:
  using Text = Engine::Text;

  class SceneLaunchInfo;

  /// The class must derive from `Brannock.SScene`. Keys differ by more than letter case within a domain.
  static void AddLaunchInfo(const IDomainShellPtr& domain, const Text& sceneResKey, const Engine::TypeInfo* targetType);

  /// Makes an object of the first class that is registered for a scene of this name, and makes it the current scene.
  /// Classes of `preferred` come first: games may give their scenes equal names. None when there is no such class.
  HIDDEN static IObjectShellPtr TryLaunch(const Text& sceneName, const IDomainShellPtr& preferred = nullptr);
  /// Whether the name ends with the registered key, or names the file that the key is, with or without ".scene". Letter
  /// case doesn't matter.
  HIDDEN static bool TryMatchSceneName(const SceneLaunchInfo& info, const Text& sceneName);
  /// Forgets a domain's scene classes. Called when the domain ends.
  HIDDEN static void Clear(const IDomainShellPtr& domain);
};

class HalvSceneLauncher::SceneLaunchInfo {
 public:
  SceneLaunchInfo(Text sceneName, const Engine::TypeInfo& targetType)
      : _sceneName(std::move(sceneName)), _targetType(targetType) {}
  const Text& SceneName() const { return _sceneName; }
  const Engine::TypeInfo& TargetType() const { return _targetType; }

 private:
  Text _sceneName;
  const Engine::TypeInfo& _targetType;
};

}  // namespace Brannock
