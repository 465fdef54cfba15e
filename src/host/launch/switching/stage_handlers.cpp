/*
 * Sets up and takes down what the host keeps around a sub-app: the log tag and the catalogs at the
 * start, VeskoKit at domain loading, and their removal at the two destroy stages. The launch mode
 * decides how far the removal goes, because tweens, rendering and frame rate are shared with a
 * game that may go on running.
 */
#include "host/launch/switching/stage_handlers.h"

#include <algorithm>

#include "engine/application/app.h"
#include "engine/drawing/rendering_reset.h"
#include "engine/input/touch_input.h"
#include "engine/tweens/tween.h"
#include "host/assets/catalog_kit.h"
#include "host/assets/content_catalogs.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/launch/switching/frame_rate.h"
#include "host/launch/switching/vesko_kit.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/go_back_manager.h"

namespace App::Main {

using namespace Engine;
using Lumora::Nimbra::NimbraLogHandler;
using Lumora::Nimbra::Assets::CatalogKit;
using Lumora::Nimbra::Assets::ContentCatalogs;
using Pivra::Impl::Scene::Nimbra::GoBackManager;

namespace {

// Looks for another instance with the same id, which is there when a sub-app was launched anew
// before the old one was gone.
bool StartsAgain(const SubAppPtr& ended) {
  return std::ranges::any_of(SubAppSystem::LoadedSubApps(), [&](const SubAppPtr& other) {
    return other != ended && other->Id() == ended->Id();
  });
}

}  // namespace

void SubAppStartingStageHandler::Handle(const SubAppPtr& subApp) {
  // Errors are logged on any thread, so what they name is fixed here.
  const auto& version = subApp->VersionInfo();
  const NimbraLogHandler::SubAppTag tag{subApp->Id(), version ? version->Version() : Text()};
  NimbraLogHandler::SetCurrentSubApp([tag] { return tag; });
  // Switched on for each sub-app, whatever the one before has left behind.
  Input::SetMultiTouchEnabled(true);
  const bool isBeside = subApp->LaunchMode() == SubAppLaunchMode::Multiple;
  isBeside ? ContentCatalogs::StartUpBeside(subApp->Id()) : ContentCatalogs::StartUp(subApp->Id());
  CatalogKit::StartUp();
}

void SubAppStartDomainLoadingHandler::Handle(const SubAppPtr&) { VeskoKit::StartUp(); }

void SubAppDestroyingStageHandler::Handle(const SubAppPtr& subApp) {
  // This ends tweens without regard to their owner, so a sub-app that ran beside a game must not
  // do it.
  if (subApp->LaunchMode() == SubAppLaunchMode::Single) Tweens::AbandonAll();
  VeskoKit::ClearUp();
}

void SubAppDestroyedStageHandler::Handle(const SubAppPtr& subApp) {
  ContentCatalogs::Destory(subApp->Id());
  // A sub-app of the other mode has run beside a game that goes on.
  if (subApp->LaunchMode() == SubAppLaunchMode::Single) {
    ResetRendering();
    Engine::App::SetFrameRate(UsualFrameRate());
  } else if (!StartsAgain(subApp)) {
    // The last visit is kept by id, so it is forgotten only when no other loaded instance shares
    // that id. With another kind of manager the cast gives null and nothing is done.
    const auto manager = std::dynamic_pointer_cast<GoBackManager>(Pivra::Scene::GoBackManager());
    if (manager) manager->ForgetLastVisit(subApp->Id());
  }
  // The next sub-app may be the current one by now and have set its own tag, which must stay.
  if (SubAppSystem::CurrentSubApp() == subApp) NimbraLogHandler::SetCurrentSubApp(nullptr);
}

}  // namespace App::Main
