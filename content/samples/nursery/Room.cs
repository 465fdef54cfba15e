using Engine;
using Lumora.Nimbra.Interaction;
using Pivra;
using Scene = Pivra.Scene;

namespace Nursery {
  /// <summary>A room at bedtime: the ball goes into its basket and the picture to the wall, the clock is put on to eight,
  /// and the curtain is drawn. Then the moon rises. Whoever touches it finds the room untidy again, on the next evening.
  /// </summary>
  public class Room : Component {
    public Camera camera;
    public Canvas canvas;
    public SceneObject ball, basket, picture, frame, hand, clock, curtain, moon;
    int _untidy = 4;
    float _degrees;

    protected override void OnStart() {
      Vector3 floor = ball.Transform.Position, corner = picture.Transform.Position;
      ball.OnDrag3D(camera, Take, null, drag => Put(drag, basket, 1.5f, floor)).SetPositionLimit();
      picture.OnDrag2D(canvas, Take, null, drag => Put(drag, frame, 90 * canvas.ScaleFactor, corner));
      TurnEvent turn = null;
      turn = hand.OnTurn(camera, null, step => {
        _degrees -= step;
        if (_degrees < 60) return;
        hand.Transform.LocalEulerAngles = new Vector3(0, 0, 120);
        Finish(turn);
      }, null);
      hand.OnDown(() => Shake(clock, "tick"));
      curtain.OnDown(() => Shake(curtain, "rustle"));
      curtain.OnSlide(SlideEvent.Direction.从左到右, null, null, Draw);
    }

    static void Play(string sound) => Aud.GetChannel("room").Play("sounds/" + sound + ".wav", Aud.PlayPolicy.Multiple);

    static void Take(Component drag) => Play("take");

    static void Shake(SceneObject thing, string sound) {
      Tweens.ShakeRotation(thing.Transform, 0.4f, new Vector3(0, 0, 6));
      Play(sound);
    }

    /// <summary>Whatever isn't let go near its place returns home.</summary>
    void Put(Component drag, SceneObject place, float reach, Vector3 home) {
      bool isNear = Vector3.Distance(drag.Transform.Position, place.Transform.Position) < reach;
      Tweens.Move(drag.Transform, isNear ? place.Transform.Position : home, isNear ? 0.1f : 0.4f);
      if (isNear) Finish(drag);
    }

    void Draw() {
      Tweens.ScaleX(curtain.Transform, 2, 0.4f);
      Finish(curtain.GetComponent<SlideEvent>());
    }

    void Finish(Component gesture) {
      gesture.Enabled = false;
      Play("tidy");
      if (--_untidy == 0) InvokeAfter(0.8f, Sleep);
    }

    void Sleep() {
      Play("moon");
      Tweens.Move(moon.Transform, moon.Transform.Position + new Vector3(0, 2.6f, 0), 3);
      moon.OnClick(() => Scene.DirectSwitch("scenes/nursery.scene", Scene.LoadFrom.AssetBundle));
    }
  }
}
