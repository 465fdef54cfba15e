/*
 * Answers what the parts of a story ask about the running sub-app: its id, its saved data, its
 * videos and the classes of its interactions. Paths and saved data are looked up by `GetSubAppID`,
 * which throws when no sub-app runs.
 */
#include "host/story/common/story_model.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;

bool StoryModel::IsDebug() {
  static const bool isDebug = Pivra::Device::IsDebugBuild();
  return isDebug;
}

const std::shared_ptr<Dictionary<Text, Text>>& StoryModel::TypeMapping() {
  static const auto mapping = std::make_shared<Dictionary<Text, Text>>();
  return mapping;
}
void StoryModel::AddTypeMapping(const Text& sceneResKey, const Text& typeName) {
  using App::Main::SubAppSystem;
  // Held weakly, so that the mapping doesn't keep a finished game alive.
  static std::weak_ptr<App::Main::SubApp> game;  // whose classes these are
  const App::Main::SubAppPtr owner = game.lock();
  // The entries are dropped only when their owner is neither running nor valid any more. While it
  // is still valid, what another game adds joins them, and the owner stays the same.
  if (owner != SubAppSystem::Running() && !SubAppSystem::IsSubAppValid(owner)) {
    ClearTypeMapping();
    game = SubAppSystem::Running();
  }
  TypeMapping()->Add(sceneResKey, typeName);
}
void StoryModel::ClearTypeMapping() { TypeMapping()->Clear(); }

Pivra::Save::IRegionPtr StoryModel::Data() {
  const auto regions = Pivra::Save::Regions();
  // Null when there are no regions at all. The id isn't asked for then.
  return regions ? (*regions)[GetSubAppID()] : nullptr;
}

Text StoryModel::GetSubAppID() {
  const App::Main::SubAppPtr running = App::Main::SubAppSystem::Running();
  if (!running) throw NullReferenceException("No sub-app is running.");
  return running->Id();
}

Text StoryModel::GetVideoPath(const Text& filename, const Text& language) {
  return App::Main::SubAppManageUtil::GetVideoRootPath(GetSubAppID(), language) + "/" + filename;
}

}  // namespace Lumora::Nimbra::Story
