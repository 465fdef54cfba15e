/*
 * Builds the splash and the toast from widgets, has ParentGate build the gate, and keeps a Ref to
 * each. A Ref tests false once its object is destroyed, which is how these methods know that a
 * screen is gone.
 */
#include "shell_screens/drawn_screens.h"

#include "shell_screens/parent_gate.h"
#include "shell_screens/widgets.h"

namespace Shell {

using namespace Engine;

namespace {

constexpr Color kSky{0.25f, 0.6f, 0.9f, 1}, kDark{0, 0, 0, 0.75f}, kWhite{1, 1, 1, 1};
constexpr float kToastSeconds = 2;

}  // namespace

void DrawnScreens::ShowSplash() {
  if (_splash) return;
  _splash = Widgets::Screen("Splash", 0);
  Widgets::Cover(_splash, kSky);
  Widgets::AddText(_splash, "Nimbra", 96, kWhite);
}
void DrawnScreens::HideSplash() {
  if (_splash) Destroy(_splash);
}

void DrawnScreens::ShowToast(const Text& text) {
  if (_toast) Destroy(_toast);
  // Order 2 puts it in front of the splash (0) and the parent gate (1).
  _toast = Widgets::Screen("Toast", 2);
  const Ref<Image> box = Widgets::AddBox(_toast, "Box", {0, -260}, {800, 80}, kDark);
  box->raycastTarget = false;
  Widgets::AddText(box->Owner(), text, 28, kWhite);
  // Holds this toast and not the member, which may name a newer one by then.
  box->InvokeAfter(kToastSeconds, [toast = _toast] { Destroy(toast); });
}

void DrawnScreens::AskParent(Action<bool> answered) {
  if (!_gate) _gate = ParentGate::Open(std::move(answered));
}

}  // namespace Shell
