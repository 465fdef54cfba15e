using Engine;
using Lumora.Nimbra.DrawMask;

namespace Wardrobe {
  /// <summary>A mirror that is covered with steam, which a finger wipes off. It shows what its own camera sees.</summary>
  public class Mirror : Rubbed {
    public Camera view;
    public Texture brush;
    public Vector2 size;  // in pixels
    public Bear bear;

    DrawMask _wiped;
    Vector2 _last;
    bool _isRubbed, _isClean;

    protected override void OnCreate() {
      _wiped = new DrawMask((int)size.x, (int)size.y, 0, DrawMask.StandardWidth, DrawMask.StandardHeight);
      _wiped.Init(Shader.Find("Lumora/DrawMask"));
      _wiped.Readable = true;
      view.target = new RenderTexture((int)size.x, (int)size.y, 24);

      Owner.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
      Owner.AddComponent<MeshCollider>().SharedMesh = Mesh.Quad();
      var glass = new Material(Shader.Find("Wardrobe/Mirror")) { MainTexture = view.target };
      glass.SetTexture("_MaskTexture", _wiped.InternalTexture);
      Owner.AddComponent<MeshRenderer>().SharedMaterial = glass;
      DrawFace();
    }
    protected override void OnDestroy() => _wiped.Dispose();

    /// <summary>Somebody has been here before, and shows how it is done.</summary>
    void DrawFace() {
      Wipe(new Vector2(0.35f, 0.62f));
      Wipe(new Vector2(0.65f, 0.62f));
      for (float x = -1; x <= 1; x += 0.1f) Wipe(new Vector2(0.5f + 0.22f * x, 0.36f + 0.08f * x * x));
    }

    void Wipe(Vector2 place, float width = 26) => _wiped.Draw(brush, Vector2.Multiply(place, size), width);

    protected override void OnRub(RayHit place) {
      if (!_isRubbed) _last = place.uv;
      _isRubbed = true;
      for (float part = 0.1f; part <= 1; part += 0.1f) Wipe(Vector2.Lerp(_last, place.uv, part), 90);
      _last = place.uv;
    }

    protected override void OnRelease() {
      _isRubbed = false;
      if (_isClean || _wiped.GetPercent(0.5f) < 0.8f) return;
      _isClean = true;
      _wiped.Add(1);  // the rest, too
      bear.Cheer();
    }
  }
}
