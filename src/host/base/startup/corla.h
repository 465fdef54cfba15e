#pragma once

#include "host/base/startup/startup_section.h"

namespace Lumora::Corla {

/// Starts the base library: the crash reporter first, so that it hears of everything after it, then the index of the
/// app package. Only the first call in a process does anything.
class CorlaStarter : public IAsyncAppStartup {
  REFLECT()
 public:
  Engine::Task<> ExecuteAsync() override;
  void Initialize() { ExecuteAsync().Wait(); }
};

/// The base library as a whole.
struct CORLA {
  static constexpr const char* AssemblyName = "Lumora.Corla";
  static constexpr int16_t SCRIPT_EXECUTION_ORDER = -1000;
  static const std::shared_ptr<CorlaStarter>& Starter();
};

}  // namespace Lumora::Corla
