#pragma once

#include "host/hotcode/domains/strategies.h"

namespace Brannock {

/// Loads hot code that the app package brings along: "Halv/Assemblies/NAME/Release.dll". With `halv_dll_load_mode = 1` in
/// the configuration's section "app" that is "Debug.dll".
class BasicAppDomainLoader : public IAppDomainLoader {
  REFLECT()
 public:
  bool IsAsyncLoader() const override { return false; }
  HalvDomainPtr Load(const Engine::Text& codeName) override;
  Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName) override;  ///< `NotImplementedException`.

 protected:
  Engine::Text basePath;  ///< Blank: "Halv/Assemblies".

 private:
  HIDDEN static Engine::Text GetBuildType();
};

}  // namespace Brannock
