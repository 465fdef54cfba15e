/*
 * Lets a finger drag this object and passes its place on to the paper as that of the corner. A
 * drag begins with a press on the collider and lasts until the release, even when the finger
 * leaves the collider.
 */
#include "host/gameplay/book/simple_input.h"

#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"

namespace Lumora::GamePlay {

using namespace Engine;

void SimpleInput::OnUpdate() {
  if (!InputCamera) return;
  if (!_rect) _rect = GetTransform().As<UiTransform>();
  if (!_collider) _collider = Owner()->GetComponent<BoxCollider>();

  const Vector3 finger = Input::MousePosition();
  if (RayHit hit; Input::IsMouseDown(0) && _collider && _collider->Raycast(InputCamera->ScreenRay(finger), hit, 9999))
    _onhitted = true;
  if (Input::IsMousePressed(0) && _onhitted) {
    // A screen point has no depth of its own, so the object keeps its present one.
    const float depth = InputCamera->WorldToScreen(GetTransform()->Position()).z;
    GetTransform()->SetPosition(InputCamera->ScreenToWorld({finger.x, finger.y, depth}));
    // Read after the move, so that the paper gets the new place.
    if (_paper && _rect) _paper->Tick(Rectangle::At(_rect->AnchoredPosition()), true);
  }
  if (Input::IsMouseUp(0)) _onhitted = false;
}

}  // namespace Lumora::GamePlay
