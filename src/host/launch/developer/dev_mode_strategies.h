#pragma once

#include "host/launch/bundle/bundle_domain_loaders.h"
#include "host/launch/bundle/bundle_preloading_res_loader.h"
#include "host/launch/bundle/bundle_sub_app_loader.h"
#include "host/launch/switching/bundle_go_back_manager.h"

/// What a developer's working project chooses for the sub-app system. The open scene counts as the sub-app "__dev__";
/// its settings lie in "Assets/Hotfix/~Config", below the working folder. Every other sub-app is loaded as usual.
namespace App::Main {

struct DevMode {
  static constexpr const char* SUBAPP_ID = "__dev__";
  static constexpr const char* CONFIG_FOLDER = "Assets/Hotfix/~Config";
  /// Holds the project's latest builds of "_Hotfix.dll" and "_Daemon.dll".
  static constexpr const char* ASSEMBLY_FOLDER = "Library/Assemblies";
};

class DevModeSubAppLoader : public ISubAppLoader {
  REFLECT()
 public:
  /// Makes "__dev__" start on the scene that is open, without a switch. Set while the project's first start lasts.
  static inline bool noSceneSwitching = false;

  bool IsAsyncLoader() const override { return false; }
  SubAppPtr Load(const Engine::Text& subAppId, SubAppLaunchMode launchMode) override;
  Engine::Task<SubAppPtr> LoadAsync(Engine::Text subAppId, SubAppLaunchMode launchMode) override;

 private:
  BundleSubAppLoader _bundleLoader;
};

class DevModeAppDomainLoader : public Brannock::IAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return true; }
  Brannock::HalvDomainPtr Load(const Engine::Text& codeName) override;
  Engine::Task<Brannock::HalvDomainPtr> LoadAsync(Engine::Text codeName) override;

 private:
  BundleAppDomainLoader _bundleLoader;
};

class DevModeDaemonAppDomainLoader : public Brannock::IDaemonAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  Brannock::IDomainShellPtr Load() override;
  Engine::Task<Brannock::IDomainShellPtr> LoadAsync() override;
};

class DevModePreloadingResLoader : public ISubAppResPreloader {
  REFLECT()
 public:
  Engine::Task<> Preload(SubAppPtr subApp) override;
  Engine::Task<> UnloadAll(SubAppPtr subApp) override;

 private:
  std::shared_ptr<BundlePreloadingResLoader> _bundleLoader = std::make_shared<BundlePreloadingResLoader>();
};

/// Without an earlier scene, "Quit" leads to the project.
class DevModeCastingHandler : public BundleCastingHandler {
  REFLECT()
 public:
  DevModeCastingHandler() : BundleCastingHandler(DevMode::SUBAPP_ID) {}
};
class DevModeGoBackManager : public BundleGoBackManager {
  REFLECT()
};

/// The scene that a developer has open has no key of its own, so going back leads to the project's first entry.
class DevModeSubAppStartingStageHandler : public ISubAppStageHandler {
  REFLECT()
 public:
  SubAppStageValue Stage() const override { return SubAppStageValue::StartDomainLoading; }
  bool IsAsync() const override { return false; }
  void Handle(const SubAppPtr& subApp) override;
  Engine::Task<> HandleAsync(SubAppPtr subApp) override;
};

}  // namespace App::Main
