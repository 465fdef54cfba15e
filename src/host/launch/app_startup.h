#pragma once

#include "host/base/startup/app_startupster.h"

/// What this app does to start: the sections of the launch procedure that the configuration asks for, and then its
/// launch. The start-up finds the class by its name.
class AppStartup : public Lumora::Corla::AppStartupster {
  REFLECT()
 public:
  AppStartup();

  /// For a tool, which needs no more of the start: each service begins when it is first used.
  HIDDEN static void RegisterServices();
};
