#pragma once

#include "host/base/startup/app_startupster.h"

/// What this app does to start. The start-up finds the class by its name.
class AppStartup : public Lumora::Corla::AppStartupster {
  REFLECT()
 public:
  AppStartup();

  /// Its first step, which is enough for a tool: each service starts when it is first used.
  HIDDEN static void RegisterServices();
  HIDDEN static void InitializeCaching();  ///< For a tool that wants the URL cache, too.
};
