/*
 * Runs the host's stage handlers against the state of the engine and the services. One test drives
 * a sub-app's stages by hand and looks at input, catalogs, tweens and rendering after them; the
 * other ends a game that has changed audio, layers and checksums, and looks at what is left. This
 * state is global, so the order of the steps is part of each test.
 */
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
#include "support/as_game.h"
#include "support/heard.h"

namespace App::Main {
namespace {

using Lumora::Nimbra::NimbraLogHandler;
using Lumora::Nimbra::Assets::ContentCatalogs;
using Lumora::Nimbra::Paint::PaintManager;

TEST_F(HostApp, PreparesEverySubAppAndCleansUpBehindIt) {
  RegisterModule("Res");
  // Global handlers act on whichever sub-app reaches their stage, so the guest further down goes
  // through them as well.
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyedStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartDomainLoadingHandler>());
  const SubAppPtr game = Enter("game");
  // Switched off first, so that the expectation below shows a change and not a default.
  Input::SetMultiTouchEnabled(false);
  game->HandleStage(SubAppStageValue::Starting).Wait();
  game->HandleStage(SubAppStageValue::StartDomainLoading).Wait();
  EXPECT_TRUE(Input::MultiTouchEnabled());
  ASSERT_TRUE(ContentCatalogs::Current());
  EXPECT_EQ(ContentCatalogs::Current()->Name(), "game");
  const ErrorPtr error = InvalidOperationException("boom").Share();
  // The prefix is the current game's id and version; Made gives no version info, which reads as
  // 0.0.0.
  EXPECT_THAT(NimbraLogHandler::GetFormatedExceptionString(error).String(), testing::StartsWith("game-0.0.0@"));

  bool isOver = false;
  // The flag tells a tween that was stopped from one that ran to its end, as both are inactive
  // afterwards.
  const TweenPtr tween = Tweens::Float(0, 1, 1, [](float) {})->OnComplete([&] { isOver = true; });
  Rendering::SetFog(true);
  Rendering::SetQualityLevel(1);
  Graphics::SetGlobalFloat(Shader::PropertyId("_Wind"), 3);
  game->HandleStage(SubAppStageValue::Destroying).Wait();
  EXPECT_FALSE(tween->IsActive());
  EXPECT_FALSE(isOver);
  const auto guest =
      std::make_shared<SubApp>("guest", SubAppLaunchMode::Multiple, std::make_shared<SubAppLaunchArgs>(), nullptr);
  guest->HandleStage(SubAppStageValue::Destroyed).Wait();
  EXPECT_TRUE(Rendering::Fog()) << "it ran beside the game, which goes on";

  game->HandleStage(SubAppStageValue::Destroyed).Wait();
  EXPECT_FALSE(Rendering::Fog());
  EXPECT_EQ(Rendering::QualityLevel(), 1) << "this is the device's, not the game's";
  EXPECT_EQ(Graphics::GetGlobalVector(Shader::PropertyId("_Wind")), Vector4());
  EXPECT_FALSE(ContentCatalogs::Current());
  // The same error has lost its prefix, so the prefix comes from the running game and isn't stored
  // in the error.
  EXPECT_THAT(NimbraLogHandler::GetFormatedExceptionString(error).String(), testing::StartsWith("Invalid"));
}

TEST_F(HostApp, TakesBackWhatAGameHasChangedInTheServices) {
  using Pivra::Impl::DL::Default::ChecksumVerifyRegistry;
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  // The result is dropped: the first use fills the registry of checksums, which the game below
  // purges.
  Pivra::DL::Manager();
  {
    const AsGame game;
    const auto options = std::make_shared<Pivra::Aud::PlayOptions>();
    // Without the loop the sound could run out by itself during the frames below, and its disposal
    // would prove nothing.
    options->Loop = true;
    const auto channel = Pivra::Aud::GetChannel("music");
    const auto music = channel->Play("theme", Tone(1), options);
    channel->SetMute(true);
    const auto painter = PaintManager::Instance();
    LayerNames::Set(8, "toys");
    ChecksumVerifyRegistry::Purge();
    Frame::Step(0.1f);
    game.guest->End();
    EXPECT_FALSE(music->Disposed()) << "it fades out";
    // Ten steps of 0.1 give the fade one more second.
    for (int frame = 0; frame < 10; ++frame) Frame::Step(0.1f);
    EXPECT_TRUE(music->Disposed());
    EXPECT_NE(PaintManager::Instance(), painter);
  }
  EXPECT_FALSE(Pivra::Aud::GetChannel("music")->Mute());
  EXPECT_THROW(LayerNames::Find("toys"), ArgumentException);
  EXPECT_TRUE(ChecksumVerifyRegistry::GetVerifier("md5")) << "no archive could be checked";
}

}  // namespace
}  // namespace App::Main
