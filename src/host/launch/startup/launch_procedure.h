#pragma once

#include "host/base/config/corla_cfg.h"
#include "host/base/startup/app_startupster.h"

namespace App::Launcher {

/// One way of starting the app. The configuration's project code chooses it.
class ILaunchProcedure {
  REFLECT()
 public:
  virtual ~ILaunchProcedure() = default;
  PROPERTY virtual Engine::Text ProjectCode() const = 0;                      ///< None for the usual procedure.
  virtual void BuildStartup(Lumora::Corla::AppStartupster& startupster) = 0;  ///< Adds the procedure's sections.
  virtual void Launch() = 0;  ///< The last section calls it: it launches the first sub-app.
};
using ILaunchProcedurePtr = std::shared_ptr<ILaunchProcedure>;

/// The procedures that the app knows. The first one whose project code is exactly the one asked for is taken.
class LaunchProcedure {
  REFLECT()
 public:
  static void Register(const ILaunchProcedurePtr& procedure);
  /// Lets the procedure add its sections. None when there is none of that project code.
  static ILaunchProcedurePtr Launch(const Engine::Text& projectCode, Lumora::Corla::AppStartupster& startupster);
};

/// What the start needs of the configuration's section "app".
class CorlaCfgExtensions {
 public:
  using Section = Lumora::Corla::CorlaCfg::AppClass;

  static Engine::Text ProjectCode(const Section& app) { return app.GetString("project_code"); }
  static Engine::Text SubAppCodeName(const Section& app) { return app.GetString("code_name"); }
  static bool IsStandaloneApp(const Section& app) { return ProjectCode(app) == "x"; }
};

}  // namespace App::Launcher
