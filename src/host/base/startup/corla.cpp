/*
 * Runs the two initializers of the base library in a fixed order, behind a flag that lets only the
 * first call through, and hands out one shared starter.
 */
#include "host/base/startup/corla.h"

#include "host/base/crash/crash_reporter.h"
#include "host/base/package/kelvane_loader.h"

namespace Lumora::Corla {

using namespace Engine;

Task<> CorlaStarter::ExecuteAsync() {
  static bool initialized = false;
  if (std::exchange(initialized, true)) co_return;
  CrashReporter::Initialize();
  KelvaneLoader::Initialize();
}

const std::shared_ptr<CorlaStarter>& CORLA::Starter() {
  // The pointer is made on first use and never destroyed, so the reference stays valid during the
  // exit of the process.
  static const auto& starter = *new auto(std::make_shared<CorlaStarter>());
  return starter;
}

}  // namespace Lumora::Corla
