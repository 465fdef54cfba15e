using Engine;
using Pivra;

namespace Pond {
  /// <summary>Goes out at a touch, and on again at the next one.</summary>
  public class Lantern : Component, IPointerDownReceiver {
    public Block glass;

    public void OnPointerDown(PointerEventData data) {
      var light = Owner.GetComponent<Light>();
      light.Enabled = !light.Enabled;
      glass.Tint(light.Enabled ? glass.color : new Color(0.3f, 0.32f, 0.45f, 1));
      Aud.GetChannel("pond").Play("sounds/lamp.wav", Aud.PlayPolicy.Multiple);
    }
  }
}
