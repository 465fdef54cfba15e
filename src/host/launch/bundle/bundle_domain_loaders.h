#pragma once

#include "host/hotcode/domains/halv_domain.h"

namespace App::Main {

/// Loads the code of the current sub-app from its folder.
class BundleAppDomainLoader : public Brannock::IAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return true; }
  Brannock::HalvDomainPtr Load(const Engine::Text& codeName) override;
  Engine::Task<Brannock::HalvDomainPtr> LoadAsync(Engine::Text codeName) override;

  /// `basePath` is the folder that holds "hotfix.dll.bytes".
  static Engine::Task<Brannock::HalvDomainPtr> LoadDomain(Engine::Text codeName, Engine::Text basePath);
};

/// Loads the code that stays for the whole run, "daemon.dll.bytes" of the main sub-app.
class BundleDaemonAppDomainLoader : public Brannock::IDaemonAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  Brannock::IDomainShellPtr Load() override;  ///< None when there is no such file.
  Engine::Task<Brannock::IDomainShellPtr> LoadAsync() override;

  HIDDEN static constexpr const char* kFileName = "daemon.dll.bytes";
};

}  // namespace App::Main
