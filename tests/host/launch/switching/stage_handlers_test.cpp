#include "host/launch/switching/stage_handlers.h"

#include "engine/input/touch_input.h"
#include "engine/tweens/tween.h"
#include "host/assets/content_catalogs.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/launch/switching/host_app.h"

namespace App::Main {
namespace {

using Lumora::Nimbra::NimbraLogHandler;
using Lumora::Nimbra::Assets::ContentCatalogs;

TEST_F(HostApp, PreparesEverySubAppAndCleansUpBehindIt) {
  RegisterModule("Res");
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyedStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartDomainLoadingHandler>());
  const SubAppPtr game = Enter("game");
  Input::SetMultiTouchEnabled(false);
  game->HandleStage(SubAppStageValue::Starting).Wait();
  game->HandleStage(SubAppStageValue::StartDomainLoading).Wait();
  EXPECT_TRUE(Input::MultiTouchEnabled());
  ASSERT_TRUE(ContentCatalogs::Current());
  EXPECT_EQ(ContentCatalogs::Current()->Name(), "game");
  const ErrorPtr error = InvalidOperationException("boom").Share();
  EXPECT_THAT(NimbraLogHandler::GetFormatedExceptionString(error).String(), testing::StartsWith("game-0.0.0@"));

  bool isOver = false;
  const TweenPtr tween = Tweens::Float(0, 1, 1, [](float) {})->OnComplete([&] { isOver = true; });
  game->HandleStage(SubAppStageValue::Destroying).Wait();
  EXPECT_FALSE(tween->IsActive());
  EXPECT_FALSE(isOver);
  game->HandleStage(SubAppStageValue::Destroyed).Wait();
  EXPECT_FALSE(ContentCatalogs::Current());
  EXPECT_THAT(NimbraLogHandler::GetFormatedExceptionString(error).String(), testing::StartsWith("Invalid"));
}

}  // namespace
}  // namespace App::Main
