using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

class Toy : Component {
  protected override void OnStart() {
    Camera camera = Camera.Main;
    Owner.OnDown(() => Transform.LocalScale *= 1.1f);
    Transform.OnClick(click => Shout(click.PointerEventData.position));
    DragEvent3D drag = Owner.OnDrag3D(camera, null, d => d.CircleLimit(Vector3.Zero, 5), d => Drop(d.Owner));
    drag.SetAxisLimit(LimitShaft.Y, Vector3.Up).SetPositionLimit(left: 100).OnOffset(d => d.SetOffset(new Vector2(0, 80)));
    drag.OnBeginDrag(d => Shout(d.PointerEventData.position)).SetUpdatePositionState(drag.UpdatePositionState);
    Owner.OnTurn(camera, null, angle => Steer(angle), null).SetTurnDirection(TurnEvent.TurnDirectionType.无方向);
    Owner.OnRotate360(rotateDirection: Rotate360.RotateDirection.Null).OnUpdate(turn => Steer(turn.x));
    EightDirectionEvent.Ins.SetContinue().OnUpdate(direction => Steer((int)direction));
  }

  void Shout(Vector2 where) {}
  void Drop(SceneObject what) {}
  void Steer(float angle) {}
}

static class GesturesClient {
  static void Lay(SceneObject card, Canvas canvas, UiTransform screen, List<SceneObject> others, DragEvent2D[] drags) {
    DragEvent2D drag = card.OnDrag2D(canvas, null, null, null).SetAreaLimit(canvas.Owner).SetLimitShaft(LimitShaft.X);
    GesturesExtension.CloseOtherDragEvent2D(others, drag);
    GesturesExtension.OpenAllDragEvent2D(drags);
    card.OnSlide(SlideEvent.Direction.从右到左, null, null, () => card.SetActive(false)).OnUpdate((way, data) => {});
    card.OnVDrag(null, screen, Camera.Main, null, null, null).SetOffset();
    card.OnVDown(null, screen, Camera.Main, down => card.SetActive(Physics.Raycast(down.GetRay(Vector2.Zero))));
    card.OnArc(screen, screen, screen, null).OnProgressUpdate(progress => {}).SetProgress(0.5f);
    card.OnEventTrigger().OnPointerEnter(data => {}).OnMove(data => {});
  }
}
