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
  /// From now on, when a sub-app gets stuck, all sub-apps are ended, with whatever they have left in the way, and the first
  /// one starts afresh. When that gets stuck within a minute, it isn't tried again until the user asks for it.
  HIDDEN static void RestartWhenStuck(const Engine::Text& firstSubApp);
};

}  // namespace App::Launcher
