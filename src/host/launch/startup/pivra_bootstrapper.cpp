/*
 * Connects the host's services with their implementations. Most are registered as bootstrappers
 * under a short name, while the easing evaluator, the native bridge and the sub-app catalogs are
 * handed over as finished objects. The work is split into three entry points so that the caller
 * can place them separately in the start: the resources, the bulk of the services, and the caching
 * with its hook for videos.
 */
#include "host/launch/startup/pivra_bootstrapper.h"

#include "engine/files/files.h"
#include "engine/video/video_decoder.h"
#include "host/assets/asset_kit_bootstrapper.h"
#include "host/assets/sub_app_catalogs.h"
#include "host/audio/bootstrapper.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/diagnostics/logging/bootstrapper.h"
#include "host/launch/startup/app_ease_evaluator.h"
#include "host/net/cache/items/default_cache_item_factory.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/net/cache/url_caching.h"
#include "host/net/download/bootstrapper.h"
#include "host/net/request/bootstrapper.h"
#include "host/product/server/shell_bridge.h"
#include "host/product/sys/bootstrapper.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/cast/bootstrapper.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/temp_data/bootstrapper.h"

namespace Pivra::Impl {

void PivraBootstrapStarter::Execute() { PivraBootstrapper::Execute(); }

// Doesn't cover "Res", which only RegisterResources adds. A start that runs this alone has no
// bootstrapper for it from here.
void PivraBootstrapper::Execute() {
  Bootstrapper::AddBootstrapper("Log", std::make_shared<Log::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Save", std::make_shared<Save::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Cheat::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Sys", std::make_shared<Sys::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Cast", std::make_shared<Cast::Bootstrapper>());
  Bootstrapper::AddBootstrapper("DL", std::make_shared<DL::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Scene", std::make_shared<Scene::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Aud", std::make_shared<Aud::Bootstrapper>());
  Bootstrapper::AddBootstrapper("Request", std::make_shared<Request::Bootstrapper>());
  Bootstrapper::AddBootstrapper("TempData", std::make_shared<TempData::Bootstrapper>());
  Bootstrapper::AddBootstrapper("FiDi", std::make_shared<FiDi::Bootstrapper>());
  EaseEvaluatorManager::Add(std::make_shared<App::Main::AppEaseEvaluator>());
  Request::INativeBridge::Install(std::make_shared<Lumora::Nimbra::Product::ShellBridge>());
}

void PivraBootstrapper::RegisterResources() {
  using namespace Lumora::Nimbra::Assets;
  // The same AddBootstrapper mechanism as in Execute, kept apart so that it can run ahead of the
  // others.
  Bootstrapper::AddBootstrapper("Res", std::make_shared<AssetKitBootstrapper>());
  App::Main::IContentCatalogs::Install(std::make_shared<SubAppCatalogs>());
}

void PivraBootstrapper::InitializeCaching() {
  using namespace Engine;
  using namespace Lumora::Nimbra::Caching;
  NimbraCaching::Intiailize(std::make_shared<DefaultCacheItemFactory>());
  // The decoder gets the cache path in either case. For a URL with a cached file, GetFile runs
  // first and then the path is returned; for one without, no request is made here and the path
  // names a file that doesn't exist yet.
  VideoDecoder::SetKeeper([](const Text& url) {
    const Text path = UrlCaching::GetCachePath(url);
    // Called for its side effect only: the result is dropped.
    if (Files::FileExists(path)) UrlCaching::GetFile(url);  // which asks the server now and then whether it has changed
    return path;
  });
}

}  // namespace Pivra::Impl
