using System;
using Engine;

namespace Wardrobe {
  /// <summary>A bone goes from its object to its end. The nearer the paper lies, the more it follows the bone.</summary>
  public class Bone : Component {
    public Vector3 end;          // as seen from the object
    public float thickness = 1;  // of the limb around it

    public float PullAt(Vector3 point) {
      Vector3 start = Transform.Position, way = Transform.PointToWorld(end) - start;
      float part = Vector3.Dot(point - start, way) / Vector3.Dot(way, way);
      float distance = Vector3.Distance(point, Vector3.Lerp(start, start + way, part)) / thickness;
      return (float)Math.Pow(0.1 + distance * distance, -5);
    }
  }
}
