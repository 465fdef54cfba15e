/*
 * Drives both screens by calling the native shell, and keeps the progress in static fields that
 * the calls check before they act. The splash goes from its start through the shell's END_SPLASH
 * message, which wakes those who wait on the context, to `CloseSplashScreen`. After that `Enter`
 * and `Leave` show and remove the welcome screen, and `Leave` needs a closed splash as well as a
 * shown screen.
 */
#include "host/product/welcome/welcome.h"

#include "host/product/analytics/analytics.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "host/product/native/open_protocol.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;
using ContextPtr = std::shared_ptr<WelcomeStartSplashContext>;

namespace {

constexpr double kLookSeconds = 0.1;

const std::shared_ptr<Log::ILogger>& Logger() {
  static const auto logger = Log::GetLogger("WelcomeModule");
  return logger;
}
void LogInfo(const char* text) {
  if (const auto& logger = Logger()) logger->Info(Value(text));
}

void Mark(const char* code) { Analytics::Talvane()->Event("NIMBRA_STARTUP", code); }

}  // namespace

void WelcomeStartSplashContext::StartSplash() {
  const Task<> start = StartSplashAsync();
  // The callback holds its own copy of the task, so it can still read the error after this method
  // has returned.
  start.Then([start] {
    const ErrorPtr error = start.Error();
    if (const auto& logger = error ? Logger() : nullptr) logger->Exception(error);
  });
}

Task<> WelcomeStartSplashContext::StartSplashAsync() {
  // A second call returns at once, even while the first is still waiting for the message handler
  // to start.
  if (std::exchange(_started, true)) co_return;
  while (!NativeMessageHandlerCtrl::Started()) co_await Delay(kLookSeconds);
  Mark("30");
  LegacyFunctions::CallStatic("startSplash");
}

void WelcomeStartSplashContext::SetComplete() {
  LogInfo("SplashComplete");
  // Set before the callbacks run, so that one of them asking `IsDone` gets true.
  _isDone = true;
  _complete();
}

void Welcome::CreateSplashContext() {
  // The one context serves the whole run, so starting again doesn't set the state back to
  // Initializing.
  if (_splashContext) return;
  _initState = InitializeState::Initializing;
  _splashContext = std::make_shared<WelcomeStartSplashContext>();
}

ContextPtr Welcome::StartSplashScreen() {
  CreateSplashContext();
  _splashContext->StartSplash();
  return _splashContext;
}

Task<ContextPtr> Welcome::StartSplashScreenAsync() {
  CreateSplashContext();
  co_await _splashContext->StartSplashAsync();
  co_return _splashContext;
}

void Welcome::EndSplashScreen() {
  // Ignores an end without a start, and a second end. Two methods are marked for the same message,
  // so the callbacks still run once if both are called.
  if (!_splashContext || _splashContext->IsDone()) return;
  Mark("55");
  LogInfo("EndSplash");
  _initState = InitializeState::Initialized;
  _splashContext->SetComplete();
}
void Welcome::EndSplashScreen1(const Text&) { EndSplashScreen(); }

void Welcome::CloseSplashScreen() {
  // Without a shell the left side already returns, and `_isSplashClosed` stays false.
  if (!Native::HasShell() || std::exchange(_isSplashClosed, true)) return;
  Mark("70");
  if (_initState != InitializeState::Initialized) {
    throw InvalidOperationException("EndSplash阶段尚未抵达，请先调用StartSplash并且等待StartSplash过程结束");
  }
  Mark("71");
  LegacyFunctions::CallStatic("intoGame");
  LogInfo("CloseSplash");
}

Task<> Welcome::EnterTask(WelcomeOptionsPtr) {
  if (!_isSplashClosed) co_await Delay(kLookSeconds);
  LegacyFunctions::CallStatic(_isFirstEntry ? "initHomePage" : "goBackToHomePage");
  Log::Info(Value(_isFirstEntry ? "WelcomeScene: Enter0" : "WelcomeScene: Enter1"));
  OpenProtocol::Invoke("business/addWelcomeUI", nullptr);
  // Changed after both uses above, so the first entry asks for "initHomePage" and later ones for
  // "goBackToHomePage".
  _isFirstEntry = false;
  _isShown = true;
}

void Welcome::Enter(const WelcomeOptionsPtr& options) {
  if (Native::HasShell()) Forget(EnterTask(options));
}

void Welcome::Leave() {
  if (!Native::HasShell() || !_isShown || !_isSplashClosed) return;
  LegacyFunctions::CallStatic("intoGame");
  OpenProtocol::Invoke("business/removeWelcomeUI", nullptr);
  Log::Info("WelcomeScene: Leave");
  _isShown = false;
}

Task<> Welcome::SkipTask() {
  const auto options = std::make_shared<WelcomeOptions>();
  options->noWelcomeUI = true;
  co_await EnterTask(options);
  co_await Delay(kLookSeconds);
  Leave();
}
void Welcome::Skip() {
  if (Native::HasShell()) Forget(SkipTask());
}

}  // namespace Lumora::Nimbra::Product
