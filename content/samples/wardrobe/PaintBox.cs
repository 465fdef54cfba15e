using Engine;
using Lumora.Nimbra.Paint;

namespace Wardrobe {
  /// <summary>The pots of paint. The finger paints with the one that was touched last, which is larger than the others.</summary>
  public class PaintBox : Component {
    public Texture brush;
    Pot _chosen;

    protected override void OnCreate() {
      NoAlphaCoverPaintManager.Instance.Init("", brush, Texture.White(), null, 1, null, PaintedCloth.Threads);
      NoAlphaCoverPaintManager.Instance.PaintMaxDistance = 0.02f;
    }
    protected override void OnStart() => Choose(Owner.GetComponentInChildren<Pot>());
    protected override void OnDestroy() => NoAlphaCoverPaintManager.Instance.Destroy();

    public void Choose(Pot pot) {
      if (_chosen) Tweens.Scale(_chosen.Transform, 1, 0.2f);
      _chosen = pot;
      Tweens.Scale(pot.Transform, 1.25f, 0.3f).SetEase(EaseKind.OutBack);
      if (pot.pattern) NoAlphaCoverPaintManager.Instance.SetBrushTexture(brush, pot.pattern, true);
      else NoAlphaCoverPaintManager.Instance.SetPaintColor(brush, pot.color, true);
    }
  }
}
