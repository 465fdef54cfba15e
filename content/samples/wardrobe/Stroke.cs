using System;
using System.Collections.Generic;
using ChineseCharacters;
using Engine;

namespace Wardrobe {
  /// <summary>A stroke of the letter. It is a band along the path of the <c>WordMesh</c> beside it.</summary>
  public class Stroke : Rubbed {
    public float width = 0.42f;

    const int Steps = 8;  // between two points of the path

    public WordMesh Word => Owner.GetComponent<WordMesh>();

    protected override void OnRub(RayHit place) => Owner.GetComponentInParents<Letter>().Write(this, place.uv.x);

    /// <summary>Where the path is at a part of its length, from 0 to 1.</summary>
    public Vector3 PointAt(float part) {
      Vector3[] path = Word.PathPoints;
      int last = path.Length - 1, from = Math.Min((int)(part * last), last - 1);
      return WriteUtility.CatmullRomPoint(path[Math.Max(from - 1, 0)], path[from], path[from + 1], path[Math.Min(from + 2, last)],
                                          part * last - from);
    }

    protected override void OnCreate() {
      int count = (Word.PathPoints.Length - 1) * Steps;
      var edges = new List<Vector3>();
      var places = new List<Vector2>();
      var triangles = new List<int>();
      for (int i = 0; i <= count; i++) {
        float part = (float)i / count;
        Vector3 way = (PointAt(Math.Min(part + 0.01f, 1)) - PointAt(Math.Max(part - 0.01f, 0))).Normalized;
        Vector3 side = new Vector3(-way.y, way.x, 0) * (width / 2);
        edges.AddRange(new[] { PointAt(part) - side, PointAt(part) + side });
        places.AddRange(new[] { new Vector2(part, 0), new Vector2(part, 1) });
        if (i < count) triangles.AddRange(new[] { 2 * i, 2 * i + 1, 2 * i + 2, 2 * i + 2, 2 * i + 1, 2 * i + 3 });
      }
      Owner.GetComponent<MeshFilter>().SharedMesh =
          new Mesh { Vertices = edges.ToArray(), Uv = places.ToArray(), Triangles = triangles.ToArray() };
    }
  }
}
