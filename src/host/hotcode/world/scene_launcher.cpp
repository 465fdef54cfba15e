/*
 * Keeps a list of scene classes for each domain and picks one by scene name. `AddLaunchInfo`
 * checks a class and files it, `TryLaunch` finds the first match, creates the object and hands it
 * to `SWorld::SwitchScene`. Domains are compared by `Raw()`, so different shells of one domain
 * share an entry.
 */
#include "host/hotcode/world/scene_launcher.h"

#include <algorithm>

#include "engine/core/unicode.h"
#include "engine/files/system_path.h"
#include "host/base/package/scene_file_ending.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/world/scene_world.h"

namespace Brannock {

using namespace Engine;

namespace {

struct DomainScenes {
  IDomainShellPtr domain;
  std::vector<HalvSceneLauncher::SceneLaunchInfo> scenes;
};

/// In the order in which the domains registered their first scene.
std::vector<DomainScenes>& Registered() {
  static auto& all = *new std::vector<DomainScenes>();
  // Hooks `Clear` up once, at the first use of the list. The entries hold their `TypeInfo` by
  // reference, so they have to go when their domain ends.
  [[maybe_unused]] static const bool clearsAtTheEnd = [] {
    HalvDomain::Ending() += &HalvSceneLauncher::Clear;
    return true;
  }();
  return all;
}

// Adds an empty entry for a domain that is new. The reference holds only until the outer list
// changes.
std::vector<HalvSceneLauncher::SceneLaunchInfo>& ScenesOf(const IDomainShellPtr& domain) {
  auto& all = Registered();
  const auto found = std::ranges::find(all, domain->Raw(), [](const auto& entry) { return entry.domain->Raw(); });
  if (found != all.end()) return found->scenes;
  return all.emplace_back(DomainScenes{domain, {}}).scenes;
}

std::string WithoutEnding(std::string_view path) {
  constexpr std::string_view kEnding = Lumora::Corla::kSceneFileEnding;
  std::string name(path);
  // Cuts out the ending wherever it occurs, not just at the end, and searches from the start again
  // after each cut.
  for (size_t at; (at = name.find(kEnding)) != name.npos;) name.erase(at, kEnding.size());
  return name;
}

}  // namespace

void HalvSceneLauncher::AddLaunchInfo(const IDomainShellPtr& domain, const Text& sceneResKey,
                                      const TypeInfo* targetType) {
  if (!domain) throw ArgumentNullException("domain");
  if (sceneResKey.IsBlank()) throw ArgumentNullException("sceneResKey");
  if (!targetType) throw ArgumentNullException("targetType");
  const auto base = domain->GetType(HalvUtil::GetClassFullName("SScene"));
  if (!base) throw NullReferenceException("目标热更工程没有集成Halv.SECS");
  if (!base->CLRType().Accepts(*targetType)) {
    throw InvalidCastException(fmt::format("目标类型:{}并未继承于SScene, 无法添加", targetType->FullName()));
  }
  // Comes after the checks, so a refused class leaves no empty entry behind.
  auto& scenes = ScenesOf(domain);
  const Text key = Unicode::ToLower(sceneResKey);
  if (std::ranges::any_of(scenes, [&](const auto& info) { return Unicode::ToLower(info.SceneName()) == key; })) {
    throw LaunchingInfoAlreadyExistsException(sceneResKey);
  }
  scenes.emplace_back(sceneResKey, *targetType);
}

bool HalvSceneLauncher::TryMatchSceneName(const SceneLaunchInfo& info, const Text& sceneName) {
  const Text key = Unicode::ToLower(info.SceneName()), name = Unicode::ToLower(sceneName);
  const std::string_view file = NameOf(name);
  // The key "scenes/island.scene" fits "Assets/Scenes/Island.scene" by its end, and the key
  // "Island" fits it by the file name. The key "scenes/island" doesn't: the name goes on with the
  // ending, and only the name is cut down to its file, not the key.
  return name.View().ends_with(key.View()) || WithoutEnding(file) == WithoutEnding(key);
}

IObjectShellPtr HalvSceneLauncher::TryLaunch(const Text& sceneName, const IDomainShellPtr& preferred) {
  if (sceneName == nullptr) throw NullReferenceException("The scene has no name.");
  auto all = Registered();  // a copy, since constructors of scenes may register others
  if (preferred) {
    // Stable, so the order of registration holds within both groups: A, B, C with C preferred
    // becomes C, A, B.
    std::ranges::stable_partition(all, [&](const auto& entry) { return entry.domain->Raw() == preferred->Raw(); });
  }
  for (const auto& [domain, scenes] : all) {
    const auto found =
        std::ranges::find_if(scenes, [&](const auto& info) { return TryMatchSceneName(info, sceneName); });
    if (found == scenes.end()) continue;
    // If no object comes of it, the search goes on with the next domain, not with further scenes
    // of this one.
    if (auto scene = domain->CreateInstance(found->TargetType().FullName())) {
      SWorld::SwitchScene(scene);
      return scene;
    }
  }
  return nullptr;
}

void HalvSceneLauncher::Clear(const IDomainShellPtr& domain) {
  if (domain) std::erase_if(Registered(), [&](const auto& entry) { return entry.domain->Raw() == domain->Raw(); });
}

}  // namespace Brannock
