#pragma once

#include "engine/tasks/task.h"

namespace Brannock {

/// For hot code; the host doesn't read it.
struct SECSConfig {
  REFLECT()
  bool managedSceneSwitching = false;
};

/// What the hot-code layer is started with.
struct HalvConfig {
  REFLECT()
  Engine::Text mainAssemblyName;    ///< Hot code of the app package that runs beside all sub-apps; blank: none.
  bool mainAssemblyAutoRun = true;  ///< Whether it is started, too, and not only loaded.
  std::shared_ptr<SECSConfig> secs = std::make_shared<SECSConfig>();
};
using HalvConfigPtr = std::shared_ptr<HalvConfig>;

class IConfigLoader {
  REFLECT()
 public:
  virtual ~IConfigLoader() = default;
  virtual Engine::Task<HalvConfigPtr> Load() = 0;
};

/// Reads the app package's "Halv/config.json", whose keys are the fields above. None when it is missing or blank.
class DefaultConfigLoader : public IConfigLoader {
  REFLECT()
 public:
  Engine::Task<HalvConfigPtr> Load() override;
};

}  // namespace Brannock
