#pragma once

#include "host/product/welcome/welcome_start_splash_context.h"

namespace Lumora::Nimbra::Product {

/// How the welcome screen is entered. Neither changes anything yet.
struct WelcomeOptions {
  REFLECT()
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
/// Without a shell nothing but the start of the splash does anything. For the main thread.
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
  /// An `InvalidOperationException` before the shell has ended the splash. Only the first call counts.
  static void CloseSplashScreen();

  static void Enter() { Enter(std::make_shared<WelcomeOptions>()); }
  static void Enter(const WelcomeOptionsPtr& options);
  static Engine::Task<> EnterTask(WelcomeOptionsPtr options);
  static void Leave();  ///< Nothing before the splash is closed.
  static void Skip();   ///< In and out again, a tenth of a second later.

 private:
  HIDDEN static Engine::Task<> SkipTask();

  HIDDEN inline static InitializeState _initState = InitializeState::NotInitialized;
  HIDDEN inline static bool _isShown = false;
  HIDDEN inline static bool _isSplashClosed = false;
  HIDDEN inline static bool _isFirstEntry = true;
  HIDDEN inline static std::shared_ptr<WelcomeStartSplashContext> _splashContext;
};

}  // namespace Lumora::Nimbra::Product
