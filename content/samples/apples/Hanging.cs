using Engine;
using Pivra;

namespace Apples {
  /// <summary>Hangs on a tree until it is touched. Then it falls, and another one grows.</summary>
  public class Hanging : Component, IPointerDownReceiver {
    public SceneObject apple;

    public void OnPointerDown(PointerEventData data) {
      if (Transform.LocalScale.x < 1) return;  // it still grows
      Aud.GetChannel("apples").Play("sounds/pluck.wav", Aud.PlayPolicy.Multiple);
      apple.CopyTo(Transform.Position, Quaternion.Identity).Destroy(8);
      Transform.LocalScale = Vector3.Zero;
      Tweens.Scale(Transform, 1, 2);
    }
  }
}
