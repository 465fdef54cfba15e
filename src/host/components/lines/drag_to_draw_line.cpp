/*
 * Lets the player drag a bottle and pour a line from its mouth. Each drag step checks whether the
 * mouth, seen from the camera, lies over `Area`; if so the bottle tilts and `DrawSalad` feeds
 * points to `_controller`, otherwise the line ends and the bottle stands up. `isrotate` is set as
 * soon as a tilt begins, `_canDraw` when it completes. `OnUpdate` passes the settings to the
 * controller and ticks it.
 */
#include "host/components/lines/drag_to_draw_line.h"

#include "engine/application/app.h"
#include "engine/physics/collider.h"
#include "engine/tweens/tween.h"
#include "host/interaction/gestures/gestures_extension.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Nimbra::Interaction;

namespace {

constexpr int32_t kFrameRate = 30;
constexpr float kPressedScale = 1.1f, kMoveTime = 0.1f, kTurnTime = 0.2f;
constexpr Vector3 kTilted = {0, 0, 150};

}  // namespace

void DragToDrawLine::OnCreate() { Engine::App::SetFrameRate(kFrameRate); }

void DragToDrawLine::OnStart() {
  Engine::App::SetFrameRate(kFrameRate);
  _originPos = Saladbottle->GetTransform()->Position();
  // Only x is kept, and it is later used for the whole scale, so the bottle should be scaled
  // evenly.
  _originScale = Saladbottle->GetTransform()->LocalScale().x;
  const Ref<SceneObject> mouth = Saladbottle->FindChild("瓶口");
  if (!mouth) throw InvalidOperationException("The bottle has no child \"瓶口\".");
  _SaladbottleAni = Saladbottle->GetComponent<Animator>();
  const Ref<DragToDrawLine> me = this;
  _dragEvent3D = GesturesExtension::OnDrag3D(Saladbottle, _maincamera, {me, &DragToDrawLine::OnDown},
                                             {me, &DragToDrawLine::OnDraw}, {me, &DragToDrawLine::OnUp});
  _dragEvent3D->SetLimitShaft(LimitShaft::Y);
  // `OnUpdate` does nothing until this is set.
  _bottleMouth = mouth;
}

void DragToDrawLine::OnDestroy() {
  // Empty callbacks replace the ones bound to this component, so later drags don't call into it.
  if (_dragEvent3D) _dragEvent3D->OnDown({})->OnDrag(DragEvent3D::Callback())->OnDragEnd({});
}

void DragToDrawLine::OnUpdate() {
  if (!_bottleMouth) return;
  _controller.Setup(LineTemplate, _bottleMouth->GetTransform(), lineWidth, drawStepDis, lineSmoothness, FadeCount,
                    MinWidth, BreakTime);
  _controller.Tick();
}

void DragToDrawLine::OnDown(const Drag&) {
  // Based on the scale from the start, so repeated presses don't add up: 2 always becomes 2.2.
  Tweens::Scale(Saladbottle->GetTransform(), kPressedScale * _originScale, kMoveTime);
}

void DragToDrawLine::OnDraw(const Drag&) {
  constexpr float kFar = 2000;
  const Vector3 eye = _maincamera->GetTransform()->Position();
  const Ray toMouth = Ray::From(eye, _bottleMouth->GetTransform()->Position() - eye);
  // Each collider of `Area` is tested on its own, so other objects between camera and area don't
  // matter.
  CheckEnterArea(std::ranges::any_of(Area->GetComponents<Collider>(), [&](const Ref<Collider>& collider) {
    RayHit hit;
    return collider->Raycast(toMouth, hit, kFar);
  }));
}

void DragToDrawLine::OnUp(const Drag&) { OnEnddrag(); }

void DragToDrawLine::Squeeze(bool isSqueezed) {
  if (_SaladbottleAni) _SaladbottleAni->SetBool("Squeeze", isSqueezed);
}

void DragToDrawLine::CheckEnterArea(bool isray) {
  if (!isray) {
    _controller.EndDrawLine();
    // Already upright: without this, every drag step outside the area would start the turn anew.
    if (!isrotate) return;
    _canDraw = false;
    return PutUpright();
  }
  if (!isrotate) {
    isrotate = true;
    const Ref<Transform> bottle = Saladbottle->GetTransform();
    // Ends a turn back to upright that may still be running, so that two turns don't compete.
    Tweens::KillAll(bottle);
    Tweens::Turn(bottle, kTilted, kTurnTime)->OnComplete([me = Ref<DragToDrawLine>(this)] {
      if (!me) return;
      me->_canDraw = true;
      me->Squeeze(true);
    });
  }
  DrawSalad();
}

/// Ends a tilt that isn't complete yet, too, which would otherwise squeeze the bottle while it stands there.
void DragToDrawLine::PutUpright() {
  const Ref<Transform> bottle = Saladbottle->GetTransform();
  isrotate = false;
  Tweens::KillAll(bottle);
  Squeeze(false);
  Tweens::Turn(bottle, {}, kTurnTime);
}

void DragToDrawLine::OnEnddrag() {
  _controller.EndDrawLine();
  if (isrotate) PutUpright();
  else Squeeze(false);
  // Must follow `PutUpright`, whose `KillAll` would otherwise end these new tweens as well.
  TurnBack();
}

void DragToDrawLine::TurnBack() {
  Tweens::Move(Saladbottle->GetTransform(), _originPos, kMoveTime);
  Tweens::Scale(Saladbottle->GetTransform(), _originScale, kMoveTime);
}

void DragToDrawLine::DrawSalad() {
  // An `Offset` of zero pours straight down; (0.1, 0, 0) slants the ray to (0.1, -1, 0).
  const Ray pour = Ray::From(_bottleMouth->GetTransform()->Position(), Vector3{0, -1, 0} + Offset);
  RayHit hit;
  if (!Physics::Raycast(pour, hit) || !_canDraw) return;
  // Only a collider with "pz" somewhere in its name takes the line; a hit on another one adds no
  // point.
  if (hit.collider->Name().View().find("pz") != std::string_view::npos) _controller.Draw(hit.point, DropTime);
}

void DragToDrawLine::BakeMesh() {
  if (BakeMeshContainer) BakeMeshContainer->SetMesh(_controller.GetTotalMesh(false));
}

}  // namespace App::Main
