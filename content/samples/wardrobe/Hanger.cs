using Engine;
using Lumora.Nimbra.ChangeCloth;

namespace Wardrobe {
  /// <summary>A piece that hangs in the wardrobe. A touch puts it on.</summary>
  public class Hanger : Component, IPointerDownReceiver {
    public PartCloth cloth;

    public void OnPointerDown(PointerEventData finger) => Owner.GetComponentInParents<Closet>().Change(this);

    /// <summary>An empty place stays visible as a shadow, so that one can take the piece off again there.</summary>
    public void Show(bool hangs) {
      Owner.GetComponentInChildren<SpriteRenderer>().color = hangs ? Color.White : new Color(0, 0, 0, 0.2f);
    }
  }
}
