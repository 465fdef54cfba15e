/*
 * Hands the current screen size to the subclass through CheckScale when created and enabled, then
 * on shape changes and by a repeating call until disabled.
 */
#include "host/interaction/screen/screen_adapter.h"

#include "engine/gpu/screen.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void BaseScreenAdapter::CheckScreen() {
  CheckScale(static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height()));
}

void BaseScreenAdapter::OnCreate() {
  OnAwake();
  CheckScreen();
}
void BaseScreenAdapter::OnEnable() {
  CheckScreen();  // it may have changed since
  Screen::Changed(Screen::Follower::Shape) += {Ref(this), &BaseScreenAdapter::CheckScreen};
  InvokeEvery(1, 1, {this, &BaseScreenAdapter::CheckScreen});
}
void BaseScreenAdapter::OnDisable() {
  // Target and method match those in OnEnable, so both registrations end with the component's
  // enabled time.
  Screen::Changed(Screen::Follower::Shape) -= {Ref(this), &BaseScreenAdapter::CheckScreen};
  CancelInvokes({this, &BaseScreenAdapter::CheckScreen});
}

}  // namespace Lumora::Nimbra::Interaction
