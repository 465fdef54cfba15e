using Engine;
using Pivra;

namespace Bubbles {
  /// <summary>Lives in the sea, and greets whoever touches it.</summary>
  public class Neighbour : Component, IPointerDownReceiver {
    public void OnPointerDown(PointerEventData data) {
      Aud.GetChannel("bubbles").Play("sounds/blub.wav", Aud.PlayPolicy.Multiple);
      Tweens.ShakeRotation(Transform, 0.6f, new Vector3(0, 0, 18));
    }
  }
}
