#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

namespace Shell {

/// What the shell draws over the app. A program with a screen brings it:
///
///     IScreens::Install(std::make_shared<DrawnScreens>());
///
/// Without it there is nothing to see, and nobody gets through the parent gate. All of it happens on the main thread.
class IScreens {
 public:
  static void Install(std::shared_ptr<IScreens> screens);  ///< None takes it away again.

  virtual ~IScreens() = default;
  virtual void ShowSplash() = 0;
  virtual void HideSplash() = 0;
  virtual void ShowToast(const Engine::Text& text) = 0;
  /// Asks what only an adult knows, and calls `answered` once. While it is asking already, nothing happens.
  virtual void AskParent(Engine::Action<bool> answered) = 0;
};

/// The same for the shell's methods, which any thread may call.
namespace Screens {
void ShowSplash();
void HideSplash();
void ShowToast(const Engine::Text& text);
void AskParent();  ///< And tells the app who has answered.
}  // namespace Screens

}  // namespace Shell
