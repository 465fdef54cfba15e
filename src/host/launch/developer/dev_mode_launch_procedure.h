#pragma once

#include "host/launch/startup/basic_launch_procedure.h"

namespace App::Launcher {

/// Starts the app in a developer's working project. Tools register it before the start; the app itself never does.
class DevModeLaunchProcedure : public BasicLaunchProcedure {
  REFLECT()
 public:
  static constexpr const char* NAME = "__dev__";

  Engine::Text ProjectCode() const override { return NAME; }
  void Launch() override;

 protected:
  void Build(Lumora::Corla::AppStartupster& startupster) override;
};

}  // namespace App::Launcher
