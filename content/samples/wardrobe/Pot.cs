using Engine;
using Pivra;

namespace Wardrobe {
  /// <summary>Holds paint of one colour, or a pattern.</summary>
  public class Pot : Component, IPointerDownReceiver {
    public Color color;
    public Texture pattern;

    public void OnPointerDown(PointerEventData finger) {
      Aud.GetChannel("finger").Play("sounds/dip.wav", Aud.PlayPolicy.Multiple);
      Owner.GetComponentInParents<PaintBox>().Choose(this);
    }
  }
}
