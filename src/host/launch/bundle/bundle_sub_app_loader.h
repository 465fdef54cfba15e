#pragma once

#include "host/lifecycle/sub_app_strategies.h"

namespace App::Main {

/// Reads sub-apps from their folders: the downloaded one, or else the one that the app package ships. Whether a
/// sub-app is installed and current is decided before, by the sub-app manager.
class BundleSubAppLoader : public ISubAppLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) override;
  Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) override;

  SubAppPtr LoadMainSubApp(SubAppLaunchMode launchMode);
  SubAppPtr LoadSubApp(const Engine::Text& id, SubAppLaunchMode mode);
  /// None, and a line in the log, when the folder has no entries.
  static SubAppPtr DoLoadSubApp(const Engine::Text& id, const Engine::Text& resRoot, SubAppLaunchMode launchMode);
  /// None when the file holds no list.
  HIDDEN static Engine::Array<SubAppEntryDataPtr> ReadEntries(const Lumora::Corla::LMJsonObject& json);
};

}  // namespace App::Main
