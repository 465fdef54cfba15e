using Engine;
using Pivra;

namespace Pond {
  /// <summary>Shakes at a touch, with a sound of its own.</summary>
  public class Shaken : Component, IPointerDownReceiver {
    public string sound;
    public float degrees = 5;

    public void OnPointerDown(PointerEventData data) {
      Tweens.ShakeRotation(Transform, 0.5f, new Vector3(0, 0, degrees));
      Aud.GetChannel("pond").Play(sound, Aud.PlayPolicy.Multiple);
    }
  }
}
