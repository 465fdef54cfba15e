using Engine;

namespace Wardrobe {
  /// <summary>Holds paint of one colour, or a pattern.</summary>
  public class Pot : Component, IPointerDownReceiver {
    public Color color;
    public Texture pattern;

    public void OnPointerDown(PointerEventData finger) => Owner.GetComponentInParents<PaintBox>().Choose(this);
  }
}
