using Engine;
using Lumora.Nimbra.Interaction;
using Pivra;

namespace Stickers {
  /// <summary>Sticks to the meadow until a finger takes it somewhere else. The one that was touched last lies on top.</summary>
  public class Sticker : Component {
    public Meadow meadow;
    public Spot spot;

    static int _top;

    protected override void OnCreate() => Owner.OnDrag3D(Camera.Main, sticker => Take(), null, sticker => meadow.Put(this)).SetPositionLimit();

    public void Take() {
      Owner.GetComponent<SpriteRenderer>().sortingOrder = ++_top;
      Aud.GetChannel("stickers").Play("sounds/peel.wav", Aud.PlayPolicy.Multiple);
    }
  }

  /// <summary>What is saved of a sticker: where it sticks, and which one it is.</summary>
  public class Spot {
    public int picture;
    public bool isNight;
    public float x, y;
  }
}
