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
  static void Install(std::shared_ptr<IScreens> screens);  ///< Installs the screens. None removes the present ones.

  virtual ~IScreens() = default;
  virtual void ShowSplash() = 0;
  virtual void HideSplash() = 0;
  virtual void ShowToast(const Engine::Text& text) = 0;
  /// Asks a question that only an adult can answer, and calls `answered` once. Does nothing while a question is shown.
  virtual void AskParent(Engine::Action<bool> answered) = 0;
};

/// The same functions for the shell's methods. Any thread may call them.
namespace Screens {
void ShowSplash();
void HideSplash();
void ShowToast(const Engine::Text& text);
void AskParent();  ///< Also sends the app the answer.
}  // namespace Screens

}  // namespace Shell
