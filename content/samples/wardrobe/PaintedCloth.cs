using Engine;
using Lumora.Nimbra.Paint;
using Pivra;

namespace Wardrobe {
  /// <summary>White cloth to paint on. It has the same painting the next time.</summary>
  public class PaintedCloth : Rubbed {
    public const int Threads = 512;  // the pixels of a canvas, in each direction

    static Save.IRegion Saved => Save.Provider.GetRegion("wardrobe");
    Texture _painting = Texture.White();

    protected override void OnCreate() {
      var kept = new Texture(1, 1);
      if (Saved.Has(Name) && kept.LoadImage(Saved.BytesValue[Name])) _painting = kept;
    }

    /// <summary>The bear wears only one such cloth at a time, which then has the painter for itself.</summary>
    protected override void OnEnable() {
      NoAlphaCoverPaintManager.Instance.ChangePaintTarget(Name, _painting, Threads);
      _painting = NoAlphaCoverPaintManager.Instance.GetRenderTexture();
      Owner.GetComponent<SkinnedMeshRenderer>().SharedMaterial.SetTexture("_Paint", _painting);
    }

    protected override void OnRub(RayHit place) {
      NoAlphaCoverPaintManager.Instance.PaintingByUV(Owner.GetComponent<Sheet>().PlaceAt(place.point), false, true);
    }

    protected override void OnRelease() {
      NoAlphaCoverPaintManager.Instance.EndPaint();
      Texture picture = NoAlphaCoverPaintManager.Instance.SaveTexture((RenderTexture)_painting, null, false, false, null);
      Saved.BytesValue[Name] = picture.ToPng();
    }
  }
}
