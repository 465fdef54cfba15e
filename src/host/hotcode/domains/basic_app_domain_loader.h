#pragma once

#include "host/hotcode/domains/strategies.h"

namespace Brannock {

/// Loads hot code from the app package: the file "Halv/Assemblies/NAME/Release.dll", or "Debug.dll" when the section "app"
/// of the configuration has `halv_dll_load_mode = 1`.
class BasicAppDomainLoader : public IAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  HalvDomainPtr Load(const Engine::Text& codeName) override;
  Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName) override;  ///< Throws `NotImplementedException`.

 protected:
  Engine::Text basePath;  ///< A blank path stands for "Halv/Assemblies".

 private:
  HIDDEN static Engine::Text GetBuildType();
};

}  // namespace Brannock
