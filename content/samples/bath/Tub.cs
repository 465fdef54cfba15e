using Engine;
using Lumora.GamePlay;

namespace Bath {
  /// <summary>Tells toys how high the water stands, and takes their splashes. All places are in the world.</summary>
  public class Tub : Component {
    PWaterSolver _surface;

    protected override void OnCreate() => _surface = Owner.GetComponent<PWaterSolver>();

    public float HeightAt(Vector3 place) {
      float height = _surface.GetHeight(Transform.PointToLocal(place));
      return Transform.PointToWorld(new Vector3(0, height, 0)).y;
    }

    public void Splash(Vector3 place, float power) {
      Vector3 center = Transform.PointToLocal(place);
      center.y = 0;
      _surface.InputImpact(new ImpactInfo { center = center, radius = 0.04f, power = power, weights = new Vector2(4, 0) });
    }
  }
}
