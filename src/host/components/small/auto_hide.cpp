/*
 * Leaves the waiting to the engine's delayed calls; StartHide cancels its pending call first, so
 * that calling it twice doesn't hide twice.
 */
#include "host/components/small/auto_hide.h"

#include "engine/scene/scene_object.h"

namespace Hotfix {

void AutoHide::StartHide() {
  StopHide();
  InvokeAfter(Time, {this, &AutoHide::Hide});
}
void AutoHide::StopHide() { CancelInvokes({this, &AutoHide::Hide}); }
void AutoHide::Hide() { Owner()->SetActive(false); }

void AutoDestroy::OnStart() { Destroy(Owner(), _time); }

}  // namespace Hotfix
