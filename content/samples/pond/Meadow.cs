using System.Collections.Generic;
using Engine;

namespace Pond {
  /// <summary>A flat piece of ground, in many small triangles. Grass grows on each of them.</summary>
  public class Meadow : Component {
    public Material grass;
    public int width = 20, depth = 10;

    protected override void OnCreate() {
      var corners = new List<Vector3>();
      var triangles = new List<int>();
      for (int z = 0; z <= depth; z++) {
        for (int x = 0; x <= width; x++) {
          int corner = corners.Count;
          corners.Add(new Vector3(x * 0.4f, 0, z * 0.4f));
          if (x == width || z == depth) continue;
          triangles.AddRange(new[] { corner, corner + width + 1, corner + 1 });
          triangles.AddRange(new[] { corner + 1, corner + width + 1, corner + width + 2 });
        }
      }
      var ground = new Mesh { Vertices = corners.ToArray(), Triangles = triangles.ToArray() };
      ground.RecalculateNormals();
      Owner.AddComponent<MeshFilter>().SharedMesh = ground;
      Owner.AddComponent<MeshRenderer>().SharedMaterial = grass;
    }
  }
}
