#include "host/launch/app_startup.h"

#include "host/assets/asset_kit_bootstrapper.h"
#include "host/assets/sub_app_catalogs.h"
#include "host/base/config/corla_cfg.h"
#include "host/diagnostics/logging/bootstrapper.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/net/cache/items/default_cache_item_factory.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/net/download/bootstrapper.h"
#include "host/net/request/bootstrapper.h"
#include "host/product/server/shell_bridge.h"
#include "host/product/startup/product_global.h"
#include "host/product/startup/product_starter.h"
#include "host/product/sys/bootstrapper.h"
#include "host/services/cast/bootstrapper.h"
#include "host/services/cheat/bootstrapper.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/services/log/log.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/save/save.h"
#include "host/services/sys/sys.h"
#include "host/services/temp_data/bootstrapper.h"
#include "host/subapps/modular/factories.h"
#include "host/subapps/schedule/gates.h"
#include "host/subapps/schedule/super_download_man.h"
#include "host/subapps/schedule/super_download_provider.h"

using namespace Engine;
using namespace Pivra;
using namespace Lumora::Nimbra;
using Lumora::Corla::CorlaCfg;

namespace {

void ReadConfiguration() {
  Text code = CorlaCfg::App().GetString("project_code");
  Log::Info(code.IsEmpty() ? "No project code is configured." : "Project code: " + code);
}

void CountStarts() {
  auto starts = (*Save::Regions())["app"]->IntValue()["starts"];
  starts = starts + 1;
  Log::Info(fmt::format("Start number {}", starts.Get()));
}

void InitializeDownloadScheduler() {
  using namespace App::Main;
  SubAppSuperDownloadMan::Initialize([](const SubAppSuperDownloadMan::IOCShellPtr& shell) {
    auto provider = std::make_shared<SubAppSuperDownloadProvider>();
    provider->SetConcurrentDownloadNumber(Sys::Perf()->Overall() == Sys::PerfLevel::Poor ? 1 : 2);
    provider->AddDownloadableMiddleware(std::make_shared<BasicDownloadableMiddleware>());
    IOCShellExtensions::SetProvider(shell, provider);
    IOCShellExtensions::SetFactory(shell, std::make_shared<ModularSuperDownloaderFactory>());
  });
}

}  // namespace

void AppStartup::RegisterServices() {
  Bootstrapper::AddBootstrapper("Res", std::make_shared<Assets::AssetKitBootstrapper>());
  Bootstrapper::AddBootstrapper("Log", std::make_shared<Impl::Log::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Save", std::make_shared<Impl::Save::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Impl::Cheat::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Cast", std::make_shared<Impl::Cast::Bootstrapper>());
  Bootstrapper::AddBootstrapper("TempData", std::make_shared<Impl::TempData::Bootstrapper>());
  Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Impl::FiDi::Bootstrapper>());
  Bootstrapper::AddBootstrapper("DL", std::make_shared<Impl::DL::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Request", std::make_shared<Impl::Request::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Sys", std::make_shared<Impl::Sys::Bootstrapper>());
  Impl::Request::INativeBridge::Install(std::make_shared<Product::ShellBridge>());
  ::App::Main::IContentCatalogs::Install(std::make_shared<Assets::SubAppCatalogs>());
}

void AppStartup::InitializeCaching() {
  using namespace Lumora::Nimbra::Caching;
  NimbraCaching::Intiailize(std::make_shared<DefaultCacheItemFactory>());
}

AppStartup::AppStartup() {
  Lumora::Nimbra::NimbraLogHandler::Initialize();
  AddSection(&RegisterServices, "Services");
  AddSection(&ReadConfiguration, "Configuration");
  AddSection([] { Sys::Perf()->Evaluate(); }, "Performance");
  AddSection(Product::ProductGlobal::Starter());
  AddSection(&InitializeCaching, "NimbraCaching.Initialize");
  AddSection(&InitializeDownloadScheduler, "SubAppSuperDownloadMan.Initialize");
  AddSection(&CountStarts, "Starts");
}
