#pragma once

#include "host/launch/startup/launch_procedure.h"

namespace App::Launcher {

/// Puts a procedure's own sections between those that every start has: before them the services and the defaults of
/// scene switches, after them the device's settings, the main sub-app's folder, the bundle cache, the downloads and the
/// global stage handlers.
class BasicLaunchProcedure : public ILaunchProcedure {
  REFLECT()
 public:
  void BuildStartup(Lumora::Corla::AppStartupster& startupster) override;

 protected:
  virtual void Build(Lumora::Corla::AppStartupster& startupster) = 0;  ///< Adds the procedure's own sections.

  /// Adds the only button of the cheat group "NIMBRA". It ends the running scene switch, then calls `action`.
  HIDDEN static void AddWayBack(const Engine::Text& button, Engine::Action<> action);
};

}  // namespace App::Launcher
