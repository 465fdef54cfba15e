#pragma once

#include "host/hotcode/domains/halv_domain.h"
#include "host/launch/switching/casting_handler.h"

/// What an app that is one product chooses for the sub-app system. All folders are those that the sub-app manager names.
namespace App::Main {

class StandaloneHelper {
 public:
  static Engine::Text GetResRoot(const Engine::Text& id);
};

class StandaloneSubAppLoader : public ISubAppLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) override;
  Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) override;
};

class StandaloneAppDomainLoader : public Brannock::IAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  Brannock::HalvDomainPtr Load(const Engine::Text& codeName) override;  ///< None when there is no such file.
  Engine::Task<Brannock::HalvDomainPtr> LoadAsync(Engine::Text codeName) override;
};

/// Also looks for assets in the folder that the sub-app's segments are downloaded to.
class StandalonePreloadingResLoader : public ISubAppResPreloader {
  REFLECT()
 public:
  Engine::Task<> Preload(SubAppPtr subApp) override;
  Engine::Task<> UnloadAll(SubAppPtr subApp) override;
};

/// "Back" goes back by one scene, and "Quit" to the first one.
class StandaloneCastingHandler : public CastingHandler {
  REFLECT()
 public:
  void OnBack(const Engine::Value& data) override;
  void OnQuit(const Engine::Value& data) override;
};

}  // namespace App::Main
