#pragma once

#include "engine/tasks/task.h"

namespace Brannock {

/// Options for hot code. The host doesn't read them.
struct SECSConfig {
  REFLECT()
  bool managedSceneSwitching = false;
};

/// The options of the hot-code layer.
struct HalvConfig {
  REFLECT()
  Engine::Text mainAssemblyName;    ///< Hot code from the app package that stays loaded all the time. Blank: none.
  bool mainAssemblyAutoRun = true;  ///< Whether the main assembly is also started.
  std::shared_ptr<SECSConfig> secs = std::make_shared<SECSConfig>();
};
using HalvConfigPtr = std::shared_ptr<HalvConfig>;

class IConfigLoader {
  REFLECT()
 public:
  virtual ~IConfigLoader() = default;
  virtual Engine::Task<HalvConfigPtr> Load() = 0;
};

/// Reads the options from the app package's file "Halv/config.json", whose keys are the fields above. Gives none when the
/// file is missing or blank.
class DefaultConfigLoader : public IConfigLoader {
  REFLECT()
 public:
  Engine::Task<HalvConfigPtr> Load() override;
};

}  // namespace Brannock
