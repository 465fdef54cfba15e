#pragma once

#include "host/product/welcome/welcome_start_splash_context.h"

namespace Lumora::Nimbra::Product {

/// How the welcome screen is entered. Neither option has an effect yet.
struct WelcomeOptions {
  REFLECT(Shared)
  bool iosNoWelcomeAd = false;
  bool noWelcomeUI = false;
};
using WelcomeOptionsPtr = std::shared_ptr<WelcomeOptions>;

/// The two screens that the native shell draws over the app: the splash at the start, and the welcome screen around the
/// main sub-app's first scene.
///
///     auto splash = Welcome::StartSplashScreen();
///     ...
///     co_await splash;                    // the shell has had its say
///     Welcome::CloseSplashScreen();
///     Welcome::Enter();
///
/// Without a shell nothing but the start of the splash does anything. Use it on the main thread only.
class Welcome {
  REFLECT()
 public:
  enum class InitializeState { NotInitialized, Initializing, Initialized };

  PROPERTY static InitializeState InitState() { return _initState; }
  static void SetInitState(InitializeState value) { _initState = value; }
  PROPERTY static bool IsShown() { return _isShown; }
  static void SetIsShown(bool value) { _isShown = value; }

  static void CreateSplashContext();
  static std::shared_ptr<WelcomeStartSplashContext> StartSplashScreen();
  static Engine::Task<std::shared_ptr<WelcomeStartSplashContext>> StartSplashScreenAsync();
  MARK(HandleNativeMessage("END_SPLASH")) static void EndSplashScreen();
  MARK(HandleNativeMessage("END_SPLASH")) static void EndSplashScreen1(const Engine::Text& data);
  /// Closes the splash. Throws `InvalidOperationException` as long as the shell hasn't ended it. Only the first call
  /// does anything.
  static void CloseSplashScreen();

  static void Enter() { Enter(std::make_shared<WelcomeOptions>()); }
  static void Enter(const WelcomeOptionsPtr& options);
  static Engine::Task<> EnterTask(WelcomeOptionsPtr options);
  static void Leave();  ///< Leaves the welcome screen. Does nothing before the splash is closed.
  static void Skip();   ///< Enters the welcome screen and leaves it again after a tenth of a second.

 private:
  HIDDEN static Engine::Task<> SkipTask();

  HIDDEN inline static InitializeState _initState = InitializeState::NotInitialized;
  HIDDEN inline static bool _isShown = false;
  HIDDEN inline static bool _isSplashClosed = false;
  HIDDEN inline static bool _isFirstEntry = true;
  HIDDEN inline static std::shared_ptr<WelcomeStartSplashContext> _splashContext;
};

}  // namespace Lumora::Nimbra::Product
