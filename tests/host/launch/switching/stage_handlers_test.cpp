#include "host/launch/switching/stage_handlers.h"

#include "engine/drawing/rendering.h"
#include "engine/gpu/graphics.h"
#include "engine/input/touch_input.h"
#include "engine/tweens/tween.h"
#include "host/assets/content_catalogs.h"
#include "host/audio/bootstrapper.h"
#include "host/base/global/layer_names.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/gameplay/painting/paint_managers.h"
#include "host/launch/switching/host_app.h"
#include "host/net/download/bootstrapper.h"
#include "host/net/download/checksum/checksum_verifier.h"
#include "host/services/aud/aud.h"
#include "host/services/save/save.h"
#include "support/heard.h"

namespace App::Main {
namespace {

using Lumora::Nimbra::NimbraLogHandler;
using Lumora::Nimbra::Assets::ContentCatalogs;
using Lumora::Nimbra::Paint::PaintManager;

TEST_F(HostApp, PreparesEverySubAppAndCleansUpBehindIt) {
  RegisterModule("Res");
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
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
  const auto options = std::make_shared<Pivra::Aud::PlayOptions>();
  options->Loop = true;
  const auto music = Pivra::Aud::GetChannel("music")->Play("theme", Tone(1), options);
  EXPECT_TRUE(music->IsPlaying());
  Time::SetScale(0);
  Rendering::SetFog(true);
  Rendering::SetQualityLevel(1);
  Graphics::SetGlobalFloat(Shader::PropertyId("_Wind"), 3);
  const auto painter = PaintManager::Instance();
  LayerNames::Set(8, "toys");
  game->HandleStage(SubAppStageValue::Destroying).Wait();
  EXPECT_FALSE(tween->IsActive());
  EXPECT_FALSE(isOver);
  EXPECT_TRUE(music->Disposed());
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FALSE(Rendering::Fog());
  EXPECT_EQ(Rendering::QualityLevel(), 1) << "this is the device's, not the game's";
  EXPECT_EQ(Graphics::GetGlobalVector(Shader::PropertyId("_Wind")), Vector4());
  EXPECT_NE(PaintManager::Instance(), painter);
  EXPECT_THROW(LayerNames::Find("toys"), ArgumentException);

  Time::SetScale(0.5);
  const auto guest =
      std::make_shared<SubApp>("guest", SubAppLaunchMode::Multiple, std::make_shared<SubAppLaunchArgs>(), nullptr);
  guest->HandleStage(SubAppStageValue::Destroying).Wait();
  EXPECT_EQ(Time::Scale(), 0.5) << "it ran beside the game, which goes on";

  game->HandleStage(SubAppStageValue::Destroyed).Wait();
  EXPECT_FALSE(ContentCatalogs::Current());
  EXPECT_THAT(NimbraLogHandler::GetFormatedExceptionString(error).String(), testing::StartsWith("Invalid"));
}

TEST_F(HostApp, PutsBackWhatAGameHasChangedInTheServices) {
  using Pivra::DL;
  using Pivra::Save;
  using Pivra::Impl::DL::Default::ChecksumVerifyRegistry;
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  RegisterModule("Aud");
  DL::defaultRequestTimeout = 10;
  const SubAppPtr game = Enter("game");
  SubAppStartingStageHandler().Handle(game);

  Save::Provider()->SetSavingPolicy(Save::SavingPolicy::Manual);
  DL::defaultRequestTimeout = 0.5;
  DL::downloadBufferSize = 1;
  Switch::SetDefaultMinLoadingSceneStayTime(60);
  ChecksumVerifyRegistry::Purge();
  SubAppDestroyingStageHandler().Handle(game);
  EXPECT_EQ(Save::Provider()->SavingPolicy(), Save::SavingPolicy::Cached) << "the next game's progress would be lost";
  EXPECT_EQ(DL::defaultRequestTimeout, 10);
  EXPECT_EQ(DL::downloadBufferSize, 81920);
  EXPECT_EQ(Switch::DefaultMinLoadingSceneStayTime(), 1);
  EXPECT_TRUE(ChecksumVerifyRegistry::GetVerifier("md5")) << "no archive could be checked";
}

}  // namespace
}  // namespace App::Main
