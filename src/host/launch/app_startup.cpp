#include "host/launch/app_startup.h"

#include "engine/core/console.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/launch/bundle/bundle_launch_procedure.h"
#include "host/launch/standalone/standalone_launch_procedure.h"
#include "host/launch/startup/pivra_bootstrapper.h"

using namespace App::Launcher;
using namespace Engine;
using Lumora::Corla::CorlaCfg;

void AppStartup::RegisterServices() {
  Pivra::Impl::PivraBootstrapper::RegisterResources();
  Pivra::Impl::PivraBootstrapper::Execute();
}

AppStartup::AppStartup() {
  LaunchProcedure::Register(std::make_shared<StandaloneLaunchProcedure>());
  LaunchProcedure::Register(std::make_shared<UELaunchProcedure>());
  Lumora::Nimbra::NimbraLogHandler::Initialize();

  auto procedure = LaunchProcedure::Launch(CorlaCfgExtensions::ProjectCode(CorlaCfg::App()), *this);
  if (!procedure) {
    LaunchProcedure::Register(std::make_shared<BundleLaunchProcedure>());
    procedure = LaunchProcedure::Launch(nullptr, *this);
  }
  AddSection(
      [procedure] {
        Console::Info("当前启动器全称:" + std::string(Types::Of(*procedure).FullName()));
        procedure->Launch();
      },
      "AppLaunch");
}
