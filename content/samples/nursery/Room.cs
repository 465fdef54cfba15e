using Engine;
using Lumora.Nimbra.Interaction;

namespace Nursery {
  /// <summary>A room at bedtime: the ball goes into its basket and the picture to the wall, the clock is put on to eight,
  /// and the curtain is drawn. Then the moon rises.</summary>
  public class Room : Component {
    public Camera camera;
    public Canvas canvas;
    public SceneObject ball, basket, picture, frame, hand, curtain, moon;
    int untidy = 4;
    float degrees;

    protected override void OnStart() {
      ball.OnDrag3D(camera, null, null, drag => Put(drag, basket, 1.5f)).SetPositionLimit();
      picture.OnDrag2D(canvas, null, null, drag => Put(drag, frame, 60));
      TurnEvent turn = null;
      turn = hand.OnTurn(camera, null, step => {
        degrees -= step;
        if (degrees < 60) return;
        hand.Transform.LocalEulerAngles = new Vector3(0, 0, 120);
        Finish(turn);
      }, null);
      curtain.OnSlide(SlideEvent.Direction.从左到右, null, null, Draw);
    }

    void Put(Component drag, SceneObject place, float reach) {
      if (Vector3.Distance(drag.Transform.Position, place.Transform.Position) > reach) return;
      drag.Transform.Position = place.Transform.Position;
      Finish(drag);
    }

    void Draw() {
      curtain.Transform.LocalScale = new Vector3(2.4f, 1, 1);
      Finish(curtain.GetComponent<SlideEvent>());
    }

    void Finish(Component gesture) {
      gesture.Enabled = false;
      if (--untidy == 0) moon.SetActive(true);
    }
  }
}
