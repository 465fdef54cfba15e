#include "host/launch/switching/stage_handlers.h"

#include "engine/application/app.h"
#include "engine/drawing/rendering_reset.h"
#include "engine/gpu/screen.h"
#include "engine/input/touch_input.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody_2d.h"
#include "engine/scene/frame.h"
#include "engine/tweens/tween.h"
#include "host/assets/catalog_kit.h"
#include "host/assets/content_catalogs.h"
#include "host/base/global/layer_names.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/gameplay/painting/kept_objects.h"
#include "host/launch/switching/frame_rate.h"
#include "host/launch/switching/service_settings.h"
#include "host/launch/switching/vesko_kit.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/aud/aud.h"

namespace App::Main {

using namespace Engine;
using Lumora::Nimbra::NimbraLogHandler;
using Lumora::Nimbra::Assets::CatalogKit;
using Lumora::Nimbra::Assets::ContentCatalogs;

namespace {

/// Ends the loops and takes back the settings of a game that all games share.
void PrepareForNextGame() {
  for (const auto& channel : Pivra::Aud::Channels()) {
    for (const auto& sound : channel->AudioList()) {
      if (sound->Loop()) sound->Dispose();  // the others end by themselves
    }
  }
  Time::SetScale(1);
  Physics::SetGravity({0, -9.81f, 0});
  Physics2D::SetGravity({0, -9.81f});
  ResetRendering();
  Engine::App::SetFrameRate(UsualFrameRate());
  Screen::SetNeverSleeps(true);
  Lumora::Nimbra::Paint::ForgetPainters();
  LayerNames::Reset();
  RestoreServiceSettings();
}

}  // namespace

void SubAppStartingStageHandler::Handle(const SubAppPtr& subApp) {
  RememberServiceSettings();
  // Errors are logged on any thread, so what they name is fixed here.
  const auto& version = subApp->VersionInfo();
  const NimbraLogHandler::SubAppTag tag{subApp->Id(), version ? version->Version() : Text()};
  NimbraLogHandler::SetCurrentSubApp([tag] { return tag; });
  Input::SetMultiTouchEnabled(true);
  ContentCatalogs::StartUp(subApp->Id());
  CatalogKit::StartUp();
}

void SubAppStartDomainLoadingHandler::Handle(const SubAppPtr&) { VeskoKit::StartUp(); }

void SubAppDestroyingStageHandler::Handle(const SubAppPtr& subApp) {
  Tweens::KillAll();
  // A sub-app of the other mode runs beside a game that goes on.
  if (subApp->LaunchMode() == SubAppLaunchMode::Single) PrepareForNextGame();
  VeskoKit::ClearUp();
}

void SubAppDestroyedStageHandler::Handle(const SubAppPtr& subApp) {
  ContentCatalogs::Destory(subApp->Id());
  if (SubAppSystem::CurrentSubApp() == subApp) NimbraLogHandler::SetCurrentSubApp(nullptr);
}

}  // namespace App::Main
