using Engine;

namespace Pond {
  /// <summary>A box of one colour.</summary>
  public class Block : Component {
    public Color color;
    Material _paint;

    protected override void OnCreate() {
      _paint = new Material(Shader.Find("Standard")) { MainColor = color };
      Owner.AddComponent<MeshFilter>().SharedMesh = Shape();
      Owner.AddComponent<MeshRenderer>().SharedMaterial = _paint;
    }

    protected virtual Mesh Shape() => Mesh.Cube();

    public void Tint(Color tint) => _paint.MainColor = tint;
    public void Paint(string shader) => _paint.Shader = Shader.Find(shader);
  }
}
