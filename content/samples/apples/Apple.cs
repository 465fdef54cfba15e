using Engine;
using Pivra;

namespace Apples {
  /// <summary>Falls. When it is touched, it jumps to the basket.</summary>
  public class Apple : Component, IPointerDownReceiver, ICollisionReceiver2D {
    const float JumpTime = 0.9f;

    bool _hasLanded;

    public void OnPointerDown(PointerEventData data) {
      Vector3 way = SceneObject.Find("Basket").Transform.Position - Transform.Position;
      Owner.GetComponent<Rigidbody2D>().Velocity =
          new Vector2(way.x, way.y) / JumpTime - Physics2D.Gravity * (JumpTime / 2);
    }

    public void OnCollisionEnter2D(Collision2D collision) {
      if (!_hasLanded) Aud.GetChannel("apples").Play("sounds/thud.wav", Aud.PlayPolicy.Multiple);
      _hasLanded = true;
    }
    public void OnCollisionStay2D(Collision2D collision) {}
    public void OnCollisionExit2D(Collision2D collision) {}
  }
}
