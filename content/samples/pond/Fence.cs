using System.Collections.Generic;
using System.Linq;
using Engine;
using Lumora.GamePlay;

namespace Pond {
  /// <summary>Many boards in a row. They are joined to one mesh, which is drawn faster than each on its own.</summary>
  public class Fence : Block {
    public int boards = 10;

    protected override Mesh Shape() {
      var places = new List<Matrix4x4> { Place(boards * 0.2f, 0.5f, new Vector3(boards * 0.4f, 0.1f, 0.05f)) };  // the rail
      for (int i = 0; i < boards; i++) places.Add(Place(0.2f + i * 0.4f, 0.4f, new Vector3(0.22f, 0.8f, 0.1f)));
      PMeshData board = Mesh.Cube();
      return PMeshTool.Combine(places.Select(place => board).ToArray(), places.ToArray());
    }

    static Matrix4x4 Place(float x, float y, Vector3 size) =>
        Matrix4x4.Translate(new Vector3(x, y, 0)) * Matrix4x4.Scale(size);
  }
}
