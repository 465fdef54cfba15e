#pragma once

#include "host/launch/startup/basic_launch_procedure.h"

namespace App::Launcher {

/// Starts an app that is one product: the sub-app that the configuration's `code_name` names.
class StandaloneLaunchProcedure : public BasicLaunchProcedure {
  REFLECT()
 public:
  static constexpr const char* NAME = "x";
  static constexpr const char* APP_FOLDER = "app-launch";

  Engine::Text ProjectCode() const override { return NAME; }
  void Launch() override;

 protected:
  void Build(Lumora::Corla::AppStartupster& startupster) override;
};

/// Starts the app for tests with users: it always launches the sub-app that asks them questions.
class UELaunchProcedure : public StandaloneLaunchProcedure {
  REFLECT()
 public:
  Engine::Text ProjectCode() const override { return "ue"; }
  void Launch() override;

 protected:
  void Build(Lumora::Corla::AppStartupster& startupster) override;
};

}  // namespace App::Launcher
