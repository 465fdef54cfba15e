/*
 * Hands each call to the installed screens on the main thread, whichever thread it came from. What
 * the parent gate answers goes back to the app as a message, "1" or "0".
 */
#include "shell/screens.h"

#include "engine/core/console.h"
#include "engine/tasks/main_thread.h"
#include "shell/app_messages.h"

namespace Shell {

using namespace Engine;

namespace {

class NoScreens : public IScreens {
 public:
  void ShowSplash() override {}
  void HideSplash() override {}
  void ShowToast(const Text&) override {}
  void AskParent(Action<bool> answered) override {
    // The refusal comes from a timer and not from within the call.
    Timers::Start(AppMessages::kMoment, [answered] { answered(false); });
  }
};

std::shared_ptr<IScreens>& Installed() {
  // Never deleted, so calls during the program's exit still find it.
  static auto& screens = *new std::shared_ptr<IScreens>(std::make_shared<NoScreens>());
  return screens;
}

}  // namespace

void IScreens::Install(std::shared_ptr<IScreens> screens) {
  Installed() = screens ? std::move(screens) : std::make_shared<NoScreens>();
}

void Screens::ShowSplash() {
  // The screens are looked up when this runs, so an Install in the meantime counts.
  MainThread::RunOrPost([] { Installed()->ShowSplash(); });
}
void Screens::HideSplash() {
  MainThread::RunOrPost([] { Installed()->HideSplash(); });
}
void Screens::ShowToast(const Text& text) {
  Console::Info("Toast: " + text);
  MainThread::RunOrPost([text] { Installed()->ShowToast(text); });
}
void Screens::AskParent() {
  MainThread::RunOrPost([] {
    Installed()->AskParent([](bool isAdult) { AppMessages::Send("VERIFY_CALLBACK", isAdult ? "1" : "0"); });
  });
}

}  // namespace Shell
