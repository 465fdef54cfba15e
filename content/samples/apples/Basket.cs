using System;
using Engine;
using Pivra;

namespace Apples {
  /// <summary>Follows a finger to the left and right, and keeps what falls into it.</summary>
  public class Basket : Component, IDragReceiver, ITriggerReceiver2D {
    public Score score;

    public void OnDrag(PointerEventData data) {
      Vector3 finger = Camera.Main.ScreenToWorld(new Vector3(data.position.x, data.position.y, 10));
      Transform.Position = new Vector3(finger.x, Transform.Position.y, 0);
    }

    protected override void OnUpdate() {
      float reach = Camera.Main.orthographicSize * Camera.Main.Aspect - 1;  // less when the screen was turned
      Vector3 place = Transform.Position;
      if (Math.Abs(place.x) > reach) Transform.Position = new Vector3(Math.Sign(place.x) * reach, place.y, 0);
    }

    public void OnTriggerEnter2D(Collider2D other) {
      score.Add();
      Aud.GetChannel("apples").Play("sounds/plop.wav", Aud.PlayPolicy.Multiple);
      Tweens.ShakeScale(Transform, 0.3f, new Vector3(0.1f, 0.15f, 0));
      other.Owner.Destroy();
    }
    public void OnTriggerStay2D(Collider2D other) {}
    public void OnTriggerExit2D(Collider2D other) {}
  }
}
