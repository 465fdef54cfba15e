using Engine;
using Lumora.Nimbra.DrawMask;
using Lumora.Nimbra.Paint;

/// What games paint with.
static class Paints {
  static Texture Brush() {
    var brush = new Texture(20, 20);
    for (int i = 0; i < 400; ++i) brush.SetPixel(i % 20, i / 20, Color.White);
    brush.Apply();
    return brush;
  }

  public static void PaintersAreMadeOnce() {
    var painter = NoAlphaCoverPaintManager.Instance;
    int touches = 0;
    painter.SetPaintSuccessAction(() => ++touches);
    painter.Init("Wall", Brush(), Texture.White(), null, 1, null, 100);
    painter.PaintMaxDistance = 0.5f;
    NoAlphaCoverPaintManager.Instance.PaintingByUV(new Vector2(0.5f, 0.5f), true, true);
    Check.Equal(1, touches);
    Check.True(System.Math.Abs(painter.GetProgress(0.5f) - 0.04f) < 1e-4f);
    Check.Equal(new Vector2(0.5f, 0.5f), painter.TextureCoord);
    painter.Destroy();
    Check.True(NoAlphaCoverPaintManager.Instance != painter);
  }

  public static void LayersAreSetUpLikePainters() {
    var painter = WithAlphaBlendPaintManager.Instance;
    painter.Init("Wall", Brush(), Texture.White(), null, WithAlphaBlendPaintManager.PaintType.UI, 1, null, 100);
    painter.PaintMaxDistance = 0.1f;
    Check.Equal(0.1f, UIPaintManager.Instance.PaintMaxDistance);
    painter.Destroy();
  }

  class Names : Lumora.Nimbra.Water2D.Pool<string> {
    int _made;
    protected override string CreatorFun() => $"new {++_made}";
    protected override void DestroyFun(string name) {}
    protected override void PushFun(string name) {}
  }
  public static void PoolsGiveBackWhatTheyGot() {
    var names = new Names();
    Check.Equal("new 1", names.Pop());
    names.Push("old");
    Check.Equal("old", names.Pop());
    Check.Equal("new 2", names.Pop());
  }

  public static void MasksAreDisposed() {
    using (var mask = new DrawMask(100, 100, 0, DrawMask.StandardWidth, DrawMask.StandardHeight)) {
      mask.Init(Shader.Find("Lumora/DrawMask"));
      mask.Readable = true;
      mask.Draw(Brush(), new Vector2(50, 50), 50);
      Check.True(System.Math.Abs(mask.GetPercent(0.5f) - 0.25f) < 1e-4f);
    }
    Check.Equal("_MASK_TEXTURE", DrawMaskConstants.Keywords.EnableMaskTexture);
  }
}
