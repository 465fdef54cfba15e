#pragma once

#include "host/launch/startup/basic_launch_procedure.h"

namespace App::Launcher {

/// The usual start: "main" ships with the app, all other sub-apps are installed from the maker's server.
class BundleLaunchProcedure : public BasicLaunchProcedure {
  REFLECT()
 public:
  Engine::Text ProjectCode() const override { return nullptr; }
  void Launch() override;

 protected:
  void Build(Lumora::Corla::AppStartupster& startupster) override;

 private:
  static void OnSubAppDataUpdated(bool changed);
};

}  // namespace App::Launcher
